"""Has counted everything up to the hedge, twice, and has it all in writing."""
from glb import add

from . import body
from .body import cap, hairline, lock, ON_HEAD, over_head
from .paint import Paints
from .skin import Ring, Skin

PAINTS = Paints(skin="f4cfae", ink="3a2a22", hair="c8553a", cloth="8a9a45", deep="5f6f30", pants="7a5238",
                lining="46532a", paper="fff5da", ribbon="c23f4e", feather="e8503f", white="fff8ea", leather="7a4a2c")
FACE = [("mouths-smile.png", 0, -0.305, 0.555), ("noses-freckled.png", 0, -0.144, 1.021),
        ("eyes-spectacled.png", 0, 0.033, 0.999)]
UP = (0, 1, 0)


def hair(skin):
    """Cut by herself, along a ruler."""
    cap(skin, hairline(62, 66, 132, 62, 90), out=1.08, parts=0)
    for turn in (-48, -30, -12, 6, 24, 42):
        lock(skin, over_head([(turn * 0.8, 44), (turn, 58), (turn, 70)], 1.09, 4), 0.05, 0.03)
    for turn in (66, 88, 112, 138, 165, 195, 222, 248, 272, 294):
        lock(skin, over_head([(turn, 66), (turn, 100), (turn, 132)], 1.14, 5), 0.068, 0.04)


def hat(skin):
    """Folded up behind, pointed ahead, with a feather that is longer than she is wide."""
    rings = []
    for high, wide, deep, z, paint, shade in ((1.735, 0.275, 0.275, 0.0, "deep", 0.4),
                                              (1.715, 0.36, 0.4, 0.03, "deep", 0.65),
                                              (1.735, 0.365, 0.405, 0.03, "cloth", 0.85),
                                              (1.79, 0.3, 0.33, 0.02, "cloth", 0.6),
                                              (1.8, 0.268, 0.275, 0, "ribbon", 0.7),
                                              (1.845, 0.25, 0.262, 0, "ribbon", 0.8),
                                              (1.85, 0.245, 0.258, 0, "cloth", 0.66),
                                              (1.94, 0.175, 0.225, -0.01, "cloth", 0.78),
                                              (2.0, 0.07, 0.17, -0.02, "cloth", 0.9),
                                              (2.005, 0.01, 0.1, -0.02, "cloth", 0.9)):
        rings.append(Ring((0, high, z - 0.01), wide, deep, paint, shade, tip=0.09))
    skin.sweep(rings, ON_HEAD, 24, UP, ends=(False, True))
    bones = lambda at: body.spread(at[1], [(1.84, "Head"), (2.0, "HeadHat"), (2.18, "HeadHatTip")])
    places = [(0.235, 1.8, 0.06), (0.28, 1.93, -0.02), (0.3, 2.07, -0.14), (0.29, 2.18, -0.28), (0.26, 2.22, -0.42),
              (0.23, 2.2, -0.5)]
    skin.sweep([Ring(at, wide, wide * 0.4, paint, 0.78) for at, wide, paint in zip(
        places, (0.008, 0.05, 0.075, 0.075, 0.05, 0.006), ("white", "feather", "feather", "feather", "white",
                                                           "white"))],
        bones, 8, front=(1, 0.1, 0.9))


def scrolls(skin):
    """In a quiver on her back."""
    bones = body.ABOVE
    from_, to = (0.12, 0.82, -0.22), (-0.14, 1.26, -0.26)
    at = lambda share: tuple(a + (b - a) * share for a, b in zip(from_, to))
    skin.sweep([Ring(at(0), 0.075, 0.065, "leather", 0.5), Ring(at(0.05), 0.095, 0.08, "leather", 0.7),
                Ring(at(0.9), 0.115, 0.1, "leather", 0.8), Ring(at(0.98), 0.12, 0.105, "gold", 0.8),
                Ring(at(1), 0.1, 0.085, "lining", 0.3)], bones, 12)
    for x, z, long in ((0.05, 0.02, 1.42), (-0.045, 0.035, 1.34), (0.0, -0.045, 1.5), (-0.06, -0.03, 1.26)):
        foot, top = add(at(0.8), (x * 0.8, 0, z)), add(at(long), (x * 1.4, 0, z))
        skin.sweep([Ring(foot, 0.034, 0.034, "paper", 0.6), Ring(top, 0.036, 0.036, "paper", 0.85),
                    Ring(top, 0.016, 0.016, "paper", 0.35)], bones, 8)
        near = lambda share: tuple(a + (b - a) * share for a, b in zip(foot, top))
        skin.sweep([Ring(near(0.6), 0.039, 0.039, "ribbon", 0.7), Ring(near(0.7), 0.039, 0.039, "ribbon", 0.8)], bones,
                   8)


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    hair(skin)
    hat(skin)
    body.tunic(skin, "cloth", "deep", 0.6, 0.24, 0.98, folds=0.05, border=0.03)
    body.mantle(skin, 1.13, [(0, "deep")], "gold", 0.05, 9, 0.02)
    scrolls(skin)
    body.belt(skin, "leather", 0.98)
    # A book of numbers, always at hand.
    skin.sweep([Ring((-0.18, 0.78, 0.09), 0.026, 0.06, "ribbon", 0.6),
                Ring((-0.178, 0.9, 0.085), 0.026, 0.06, "ribbon", 0.8)],
               body.trunk(), 8, UP)
    body.arms(skin, "paper", "cloth", 0.012, 0.96, top="deep")
    body.leg(skin, "pants", "leather", "cloth", 0.98, 0.3)
    return skin, FACE, {"clips": {"idle": "Idle_Restless"}}
