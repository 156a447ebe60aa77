"""Old enough to have forgotten more than others learn, behind a beard down to his belt."""
from glb import add, unit

from . import body, hats
from .body import cap, hairline, lock, on_head, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Skin

PAINTS = Paints(skin="f0c4a4", ink="3a3050", hair="f4f4fa", cloth="3f5fb0", deep="2a3f80", gold="f2c050",
                leather="6b4a34", sole="3c2c2a", lining="22315f")
FACE = [("noses-rosy.png", 0, -0.144, 0.32), ("eyes-round.png", 0, 0.013, 0.92)]


def hair(skin):
    cap(skin, hairline(62, 62, 128, 62, 100), out=1.07)
    bones = lambda at: body.spread(-at[1], [(-1.48, "Head"), (-1.36, "HairBack"), (-1.22, "HairBackTip")])
    for x, low in ((-0.16, 1.14), (0, 1.08), (0.16, 1.14)):
        lock(skin, [(x, 1.62, -0.24), (x * 1.1, 1.44, -0.28), (x * 1.1, 1.28, -0.29), (x, low, -0.3)], 0.09, 0.05,
             bones=bones)
    for _, sign in SIDES:
        lock(skin, over_head([(sign * 70, 62), (sign * 78, 96), (sign * 74, 128)], 1.09), 0.05, 0.035)


def beard(skin):
    bones = lambda at: body.spread(-at[1], [(-1.45, "Head"), (-1.36, "HairFront"), (-1.22, "HairFront"),
                                            (-1.1, "HairFrontTip")])
    for x, low, wide, z in ((0, 0.93, 0.12, 0.3), (-0.1, 1.06, 0.085, 0.27), (0.1, 1.06, 0.085, 0.27),
                            (-0.17, 1.2, 0.07, 0.2), (0.17, 1.2, 0.07, 0.2)):
        lock(skin, [(x * 1.15, 1.485, z - 0.045), (x * 1.25, 1.395, z - 0.035), (x * 1.05, 1.28, z - 0.02),
                    (x * 0.75, 1.14, z - 0.015), (x * 0.4, low, z - 0.01)],
             wide, 0.055, bones=bones, segments=8)
    for _, sign in SIDES:
        # Moustache and brows.
        lock(skin, [add(body.HEAD, at) for at in ((0, -0.098, 0.262), (sign * 0.06, -0.106, 0.264),
                                                  (sign * 0.125, -0.135, 0.245), (sign * 0.185, -0.115, 0.213))],
             0.03, 0.026, shade=0.8)
        lock(skin, over_head([(sign * 9, 66), (sign * 27, 58), (sign * 45, 66)], 1.03, 5), 0.024, 0.018, shade=0.8)


def make():
    skin = Skin(PAINTS)
    body.head(skin, (0.115, 0.006), False)
    hair(skin)
    beard(skin)
    hats.pointed(skin, "cloth", "gold", "deep", 0.4, tip=0.05, bend=0.7, tall=1.15)
    for turn, high, size in ((12, 0.2, 0.034), (-34, 0.16, 0.026), (60, 0.17, 0.03), (150, 0.18, 0.034),
                             (-120, 0.2, 0.028)):
        at = on_head(turn, 90)
        out = 0.213 - 0.55 * (high - 0.15)
        way = tuple((a - h) / 0.28 for a, h in zip(at, body.HEAD))
        hats.star(skin, (way[0] * out, 1.735 + high * 1.15, way[2] * out - 0.025), size, "gold", hats.tip_bones,
                  unit(add(way, (0, 0.45, 0))))
    body.tunic(skin, "cloth", "gold", 0.07, 0.3, 1.02, 0.01, 0.05, 0.035, follows=0.9, behind=0.8, top="deep")
    body.mantle(skin, 1.05, [(0, "deep")], "gold", collar="deep")
    body.belt(skin, "gold", 1.02, 0.012, buckle=None)
    body.arms(skin, "cloth", "gold", 0.055, 1.02, top="deep")
    body.leg(skin, "deep", "leather", hidden=True, shaft=0.22)
    return skin, FACE, {"clips": {"idle": "Idle_Thoughtful"}, "posture": "stooped"}
