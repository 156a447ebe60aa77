"""As old as the marsh, and on better terms with it than most. The frog is a lodger."""
from glb import add

from . import body, hats
from .body import cap, hairline, lock, ON_HEAD
from .paint import Paints
from .pose import SIDES
from .skin import Skin

PAINTS = Paints(skin="d7b79a", ink="2c2a22", hair="9fb39a", cloth="4f7468", deep="35524a", lining="233a34",
                reed="b7a662", moss="7fa646", frog="9bd04a", white="fffdf0", leather="4f4032", sole="2f2822",
                clay="b4663f")
FACE = [("mouths-crooked.png", 0, -0.305, 0.555), ("noses-long.png", 0, -0.144, 0.266),
        ("eyes-sleepy.png", 0, 0.033, 0.999)]


def hair(skin):
    """It has been wet for years."""
    cap(skin, hairline(60, 70, 130, 62, 100), out=1.06)
    for _, sign in SIDES:
        side = ("Left" if sign > 0 else "Right") + "Hair"
        bones = lambda at, side=side: body.spread(-at[1], [(-1.56, "Head"), (-1.48, side), (-1.34, side),
                                                           (-1.2, side + "Tip")])
        for x, z, low, wide in ((0.25, 0.12, 1.12, 0.05), (0.285, 0.02, 1.0, 0.07)):
            lock(skin, [(sign * x * 0.95, 1.66, z), (sign * (x + 0.02), 1.5, z + 0.01), (sign * x, 1.33, z + 0.03),
                        (sign * (x + 0.03), 1.18, z + 0.02), (sign * (x + 0.005), low, z + 0.04)], wide, 0.045,
                 bones=bones)
    bones = lambda at: body.spread(-at[1], [(-1.52, "Head"), (-1.44, "HairBack"), (-1.3, "HairBack"),
                                            (-1.14, "HairBackTip")])
    for x, low in ((-0.15, 0.94), (0.02, 0.84), (0.17, 0.97)):
        lock(skin, [(x * 0.9, 1.66, -0.24), (x * 1.1, 1.48, -0.28), (x * 1.15, 1.28, -0.3), (x, 1.1, -0.29),
                    (x * 1.2, low, -0.31)], 0.1, 0.055, bones=bones, segments=8)


def hat(skin):
    """Its brim has given in; moss keeps it together."""
    hats.pointed(skin, "deep", "moss", "lining", 0.5, tip=0.02, bend=-1.7, tall=0.86)
    for x, z, size in ((0.3, -0.12, 0.1), (-0.16, -0.34, 0.12), (0.1, -0.38, 0.08), (-0.36, 0.02, 0.085)):
        skin.ball((x, 1.732, z), (size, 0.026, size * 0.9), "moss", ON_HEAD, 0.75, 9, 4)
    frog(skin, (0.27, 1.765, 0.2))


def frog(skin, at):
    skin.ball(at, (0.078, 0.056, 0.075), "frog", ON_HEAD, 0.7, 10, 5)
    for _, sign in SIDES:
        skin.ball(add(at, (sign * 0.07, -0.022, 0.005)), (0.034, 0.026, 0.05), "frog", ON_HEAD, 0.62, 7, 4)
        skin.ball(add(at, (sign * 0.038, 0.052, 0.035)), 0.027, "white", ON_HEAD, 0.85, 8, 5)
        skin.ball(add(at, (sign * 0.04, 0.054, 0.053)), 0.014, "ink", ON_HEAD, 0.5, 6, 4)


def make():
    skin = Skin(PAINTS)
    body.head(skin, ears=False)
    hair(skin)
    hat(skin)
    body.tunic(skin, "cloth", "moss", 0.08, 0.32, 1.06, 0.02, 0.1, 0.05, follows=0.9, behind=0.8, top="deep")
    # A cape of reeds, in two layers.
    body.mantle(skin, 0.93, [(0, "reed")], "reed", 0.1, 16, 0.02)
    body.mantle(skin, 1.12, [(0, "moss")], "moss", 0.12, 11, 0.02, 1.1, collar="moss")
    for x, size, paint in ((-0.06, 0.026, "clay"), (0, 0.034, "white"), (0.06, 0.026, "clay")):
        skin.ball((x, 1.235 - 0.02 * (x == 0), 0.2), (size, size, size * 0.7), paint, body.ABOVE, 0.8, 8, 5)
    body.arms(skin, "cloth", "moss", 0.04, 1.02, top="deep")
    body.leg(skin, "deep", "leather", hidden=True, shaft=0.22)
    return skin, FACE, {"clips": {"idle": "Idle_Calm"}, "posture": "stooped"}
