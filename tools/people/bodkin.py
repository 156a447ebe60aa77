"""Measures twice, cuts once, and has a saw on her back in case she didn't."""
from glb import add

from . import body
from .body import cap, lock, ON_HEAD, over_head
from .paint import Paints, smooth
from .skin import Ring, Skin

PAINTS = Paints(skin="e4b08a", ink="3a2a26", hair="a9764a", cloth="6f95b8", deep="4b6c8c", pants="5d5a6e",
                lining="3a5068", leather="96633c", scarf="d9523e", wood="e3b35f", pale="b57d4c", iron="b9c6d2",
                sole="43322e")
FACE = [("mouths-crooked.png", 0, -0.305, 0.555), ("noses-freckled.png", 0, -0.144, 1.021),
        ("eyes-round.png", 0, 0.033, 0.999)]


def kerchief(skin):
    """Tied at the nape, over a fringe that has got away."""
    reach = lambda turn: 44 + 30 * smooth(0, 70, abs(turn)) + 44 * smooth(80, 150, abs(turn))
    cap(skin, reach, "scarf", 1.12, grooves=0, segments=26, rows=7)
    knot = (0, 1.47, -0.285)
    skin.ball(knot, (0.05, 0.04, 0.035), "scarf", ON_HEAD, 0.8, 8, 4)
    bones = lambda at: body.spread(-at[1], [(-1.46, "Head"), (-1.36, "HairBack")])
    for x in (-0.11, 0.09):
        lock(skin, [knot, add(knot, (x * 0.5, -0.06, -0.03)), add(knot, (x, -0.15, -0.03)),
                    add(knot, (x * 1.25, -0.23, -0.01))],
             0.055, 0.016, "scarf", bones)
    for stops, wide in (([(-26, 40), (-12, 56), (14, 66)], 0.05), ([(4, 40), (24, 56), (50, 72)], 0.055),
                        ([(-40, 42), (-50, 62), (-58, 86)], 0.045)):
        lock(skin, over_head(stops, 1.06, 5), wide, 0.03)
    # A pencil behind the ear.
    skin.sweep([Ring((0.3, 1.6, 0.17), 0.002, 0.002, "ink", 0.5), Ring((0.303, 1.606, 0.14), 0.014, 0.014, "cream",
                                                                       0.8),
                Ring((0.303, 1.606, 0.14), 0.014, 0.014, "wood", 0.8),
                Ring((0.31, 1.65, -0.1), 0.014, 0.014, "wood", 0.8)], ON_HEAD, 6)


def saw(skin):
    """Across the back, with its handle over the shoulder."""
    from_, to = (-0.25, 0.76, -0.24), (0.2, 1.3, -0.25)
    at = lambda share: tuple(a + (b - a) * share for a, b in zip(from_, to))
    skin.sweep([Ring(at(0), 0.05, 0.009, "iron", 0.7), Ring(at(0.5), 0.08, 0.009, "iron", 0.85),
                Ring(at(1), 0.1, 0.009, "iron", 0.8)], body.ABOVE, 8)
    skin.sweep([Ring(at(0.97), 0.1, 0.02, "wood", 0.6), Ring(at(1.08), 0.105, 0.024, "wood", 0.85),
                Ring(at(1.2), 0.075, 0.024, "wood", 0.75), Ring(at(1.25), 0.02, 0.015, "wood", 0.75)], body.ABOVE, 8)


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    kerchief(skin)
    body.tunic(skin, "cloth", "deep", 0.56, 0.225, 1.02, folds=0.02)
    # A leather apron down to the boots.
    skin.sweep([Ring((0, 0.42, 0.2), 0.19, 0.02, "leather", 0.55), Ring((0, 0.6, 0.2), 0.185, 0.025, "leather", 0.7),
                Ring((0, 0.78, 0.172), 0.165, 0.03, "leather", 0.75), Ring((0, 0.95, 0.14), 0.14, 0.028, "leather",
                                                                           0.7),
                Ring((0, 1.18, 0.136), 0.1, 0.02, "leather", 0.85)], body.trunk(0.75, 0.25), 12, (0, 1, 0))
    body.belt(skin, "leather", 1.02, 0.006, high=0.035, buckle=None)
    for x, high in ((-0.08, 0.06), (-0.045, 0.1), (0.075, 0.075)):  # what sticks out of the pocket
        skin.sweep([Ring((x, 0.7, 0.212), 0.014, 0.012, "iron", 0.7),
                    Ring((x, 0.76 + high, 0.205), 0.016, 0.012, "iron",
                                                                          0.9)], body.trunk(0.75, 0.25), 6)
    skin.ball((0, 0.7, 0.2), (0.12, 0.065, 0.034), "pale", body.trunk(0.75, 0.25), 0.72, 10, 4)
    saw(skin)
    body.arms(skin, "cloth", "cream", 0.004, 1.04)
    body.leg(skin, "pants", "leather", None, 1.04, 0.26, long=1.05)
    return skin, FACE, {"clips": {"idle": "Idle_Proud"}}
