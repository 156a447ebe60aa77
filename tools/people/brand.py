"""Made the rules of the ring, and looks like somebody who could have done without."""
from glb import add

from . import body
from .body import lock, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="e0a078", ink="2c1c18", hair="c24a24", cloth="a8452f", deep="7c2f24", pants="4a4048",
                lining="5a2018", sash="f0c04a", leather="5e3a28")
FACE = [("noses-rosy.png", 0, -0.144, 0.32), ("eyes-keen.png", 0, 0.02, 0.95)]
UP = (0, 1, 0)


def hair(skin):
    """None on top; all of it has gone to the beard."""
    for _, sign in SIDES:
        lock(skin, [add(body.HEAD, at) for at in ((0, -0.096, 0.264), (sign * 0.07, -0.104, 0.268),
                                                  (sign * 0.15, -0.135, 0.245), (sign * 0.215, -0.19, 0.2))],
             0.042, 0.034, shade=0.82)
        lock(skin, over_head([(sign * 7, 67), (sign * 26, 58), (sign * 48, 64)], 1.03, 5), 0.03, 0.02, shade=0.7)
        lock(skin, over_head([(sign * 84, 74), (sign * 80, 96), (sign * 66, 122)], 1.06, 5), 0.075, 0.036)
    bones = lambda at: body.spread(-at[1], [(-1.44, "Head"), (-1.34, "HairFront"), (-1.24, "HairFront"),
                                            (-1.1, "HairFrontTip")])
    for x, low, wide, z in ((-0.15, 1.27, 0.095, 0.2), (0.15, 1.27, 0.095, 0.2), (0, 1.22, 0.13, 0.25)):
        lock(skin, [(x * 1.3, 1.5, z - 0.03), (x * 1.35, 1.42, z), (x * 1.2, 1.34, z + 0.02), (x, low, z + 0.02)],
             wide, 0.075, bones=bones, segments=9)
    for _, sign in SIDES:  # two plaits, with rings
        body.braid(skin, [(sign * 0.06, 1.33, 0.27), (sign * 0.08, 1.2, 0.285), (sign * 0.09, 1.06, 0.27)], 0.048,
                   "hair", bones, 5)
        skin.ball((sign * 0.085, 1.09, 0.275), (0.036, 0.018, 0.036), "sash", bones, 0.85, 9, 4)


def shoulders(skin):
    for side, sign in SIDES:
        bones = {side + "Shoulder": 0.35, side + "UpperArm": 0.65}
        for x, y, wide, paint in ((0.26, 1.165, 0.1, "sash"), (0.25, 1.185, 0.112, "leather"), (0.2, 1.25, 0.1, "sash"),
                                  (0.19, 1.265, 0.118, "leather")):
            skin.ball((sign * x, y, 0), (wide, 0.055, wide), paint, bones, 0.76, 12, 5, (sign * 0.6, 0.8, 0))


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    hair(skin)
    body.tunic(skin, "cloth", "deep", 0.58, 0.24, 1.22, 0.015, 0.02, 0.05)
    shoulders(skin)
    # The sash says who is in charge.
    strap = [(0.215, 0.94, 0.06), (0.14, 1.02, 0.19), (0.02, 1.12, 0.2), (-0.11, 1.22, 0.175), (-0.15, 1.325, 0.04),
             (-0.14, 1.28, -0.13), (-0.06, 1.2, -0.185), (0.04, 1.1, -0.195), (0.14, 1.01, -0.17), (0.215, 0.94, -0.03)]
    skin.sweep([Ring(at, 0.05, 0.02, "sash", 0.74) for at in strap], body.trunk(), 8, front=(0.3, 0.3, 1))
    body.belt(skin, "leather", 1.22, 0.022, high=0.085)
    skin.sweep([Ring((0.14, 0.56, 0.15), 0.055, 0.014, "sash", 0.6), Ring((0.15, 0.74, 0.155), 0.05, 0.014, "sash",
                                                                          0.75),
                Ring((0.15, 0.92, 0.13), 0.03, 0.014, "sash", 0.7)], body.trunk(0.75, 0.25), 8, UP)
    body.arms(skin, "skin", "leather", -0.002, 1.3, top="cloth")
    body.leg(skin, "pants", "leather", "sash", 1.2, 0.3, long=1.12)
    return skin, FACE, {"clips": {"idle": "Idle_Proud"}, "posture": "proud"}
