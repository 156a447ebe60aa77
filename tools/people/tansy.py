"""Under a leaf that she has borrowed, and will give back."""
import math

from glb import add, unit

from . import body
from .body import cap, hairline, lock, ON_HEAD, on_head, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="d8a078", hair="6b4028", cloth="f3d35c", deep="d9a93a", pants="8a6a44", lining="7d6a30",
                leaf="5fa548", vein="a6d672", cream="fff6dd", button="ffcf3d", leather="8b5e3d")
FACE = [("mouths-smile.png", 0, -0.305, 0.555), ("noses-rosy.png", 0, -0.144, 0.266),
        ("eyes-gentle.png", 0, 0.033, 0.999)]


def hair(skin):
    cap(skin, hairline(58, 66, 126, 62, 100), out=1.06)
    for turn in (-36, -12, 12, 36):
        lock(skin, over_head([(turn * 0.8, 46), (turn, 60), (turn * 1.1 + 6, 72)], 1.08, 4), 0.055, 0.03)
    for _, sign in SIDES:  # in two buns behind the ears
        skin.ball(on_head(sign * 112, 98, 1.3), (0.095, 0.09, 0.09), "hair", ON_HEAD, 0.72, 10, 6)
        skin.ball(on_head(sign * 112, 98, 1.12), (0.05, 0.05, 0.05), "button", ON_HEAD, 0.8, 8, 4)


def leaf(skin):
    """Heart-shaped, its tip over the brow; the stalk stands up."""
    rings = []
    shape = [(1.0, 1.715, 0.4), (1.02, 1.73, 0.62), (0.86, 1.8, 0.74), (0.64, 1.865, 0.78), (0.4, 1.91, 0.8),
             (0.18, 1.935, 0.82), (0.03, 1.94, 0.82)]
    turns = [360 * i / 30 for i in range(30)]

    def out(turn):  # how far it reaches: notched behind, pointed ahead
        around = math.radians(turn)
        ahead = max(math.cos(around), 0) ** 6
        behind = max(-math.cos(around), 0) ** 14
        return 0.43 + 0.12 * ahead - 0.17 * behind + 0.012 * math.cos(11 * around)
    for share, high, shade in shape:
        row = []
        for turn in turns:
            around = math.radians(turn)
            far = out(turn) * share
            vein = 0.16 * (math.cos(9 * around) > 0.93)
            dip = 0.2 * far * far * math.cos(2 * around) - 0.05 * share * max(math.cos(around), 0)
            row.append(((far * math.sin(around), high + dip, far * math.cos(around) - 0.02), (shade, vein)))
        rings.append(row)
    skin.join([[(at, skin.paints.uv("vein" if vein else "leaf", shade)) for at, (shade, vein) in row] for row in rings],
              ON_HEAD, ends=(True, True))
    bones = {"Head": 0.4, "HeadHat": 0.6}
    skin.sweep([Ring((0, 1.92, -0.03), 0.03, 0.03, "vein", 0.6), Ring((0.01, 2.0, -0.05), 0.018, 0.018, "vein", 0.75),
                Ring((0.04, 2.09, -0.09), 0.015, 0.015, "vein", 0.8), Ring((0.09, 2.13, -0.12), 0.02, 0.02, "vein",
                                                                           0.9)],
               bones, 7)


def buttons(skin):
    """A bunch of what she is called after."""
    middle = (-0.2, 1.845, 0.2)
    for x, y, z in ((0, 0, 0.02), (0.06, 0.02, 0), (-0.055, 0.01, -0.01), (0.025, 0.055, -0.015), (-0.03, 0.05, -0.03),
                    (0.03, -0.045, 0.03)):
        skin.ball(add(middle, (x, y, z)), (0.036, 0.026, 0.036), "button", ON_HEAD, 0.8, 8, 4, unit((x, 0.6, 0.8)))


def make():
    skin = Skin(PAINTS)
    body.head(skin, ears=False)
    hair(skin)
    leaf(skin)
    buttons(skin)
    body.tunic(skin, "cloth", "cream", 0.34, 0.3, 1.0, 0.015, 0.08, 0.05, follows=0.85, behind=0.6, top="leaf")
    body.mantle(skin, 1.1, [(0, "leaf")], "vein", 0.12, 7, 0.018)  # cut in leaves
    # An apron with a trowel in it.
    skin.sweep([Ring((0, 0.5, 0.245), 0.14, 0.02, "cream", 0.6), Ring((0, 0.68, 0.212), 0.135, 0.024, "cream", 0.75),
                Ring((0, 0.93, 0.15), 0.11, 0.024, "cream", 0.8)], body.trunk(0.85, 0.6), 12, (0, 1, 0))
    skin.sweep([Ring((0.05, 0.68, 0.238), 0.016, 0.014, "leather", 0.7),
                Ring((0.05, 0.79, 0.216), 0.018, 0.015, "leather", 0.85)], body.trunk(0.85, 0.6), 6)
    skin.ball((0.03, 0.655, 0.222), (0.07, 0.05, 0.026), "leaf", body.trunk(0.85, 0.6), 0.75, 9, 4)
    body.belt(skin, "leather", 1.0, 0.014, high=0.035, buckle=None)
    body.arms(skin, "cloth", "cream", 0.02, top="leaf")
    body.leg(skin, "pants", "leather", "vein", 1.0, 0.2)
    return skin, FACE, {"clips": {"idle": "Idle_Shy"}}
