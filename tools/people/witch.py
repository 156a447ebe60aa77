"""With a hat that has a mind of its own, and hair as long as the night."""
from . import body, hats
from .body import cap, hairline, lock, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Skin

PAINTS = Paints(skin="f0cdb4", ink="2b1d3a", hair="3d2a5c", cloth="7a4fa8", deep="4c2f78", stripe="8fce5a",
                leather="3f2f4a", sole="2a2030", lining="3a2458", moss="8fce5a")
FACE = [("mouths-crooked.png", 0, -0.305, 0.555), ("noses-plain.png", 0, -0.144, 0.266),
        ("eyes-sleepy.png", 0, 0.033, 0.999)]


def hair(skin):
    cap(skin, hairline(60, 72, 130, 64, 100), out=1.06, parts=1)
    for _, sign in SIDES:
        lock(skin, over_head([(sign * 6, 56), (sign * 30, 68), (sign * 58, 90)], 1.085), 0.055, 0.028)
        side = ("Left" if sign > 0 else "Right") + "Hair"
        bones = lambda at, side=side: body.spread(-at[1], [(-1.56, "Head"), (-1.48, side), (-1.34, side),
                                                           (-1.22, side + "Tip")])
        for x, z, low, wide in ((0.262, 0.1, 1.1, 0.05), (0.285, 0.0, 1.03, 0.062)):
            lock(skin, [(sign * x * 0.96, 1.66, z), (sign * (x + 0.015), 1.5, z + 0.01),
                        (sign * (x + 0.03), 1.34, z + 0.02),
                        (sign * (x + 0.01), 1.2, z + 0.03), (sign * (x + 0.035), low, z + 0.035)], wide, 0.04,
                 bones=bones)
    bones = lambda at: body.spread(-at[1], [(-1.52, "Head"), (-1.44, "HairBack"), (-1.3, "HairBack"),
                                            (-1.16, "HairBackTip")])
    for x, low, wide in ((-0.17, 0.95, 0.085), (0.17, 0.95, 0.085), (0, 0.86, 0.105)):
        lock(skin, [(x * 0.9, 1.66, -0.24), (x * 1.05, 1.48, -0.275), (x * 1.15, 1.3, -0.295), (x * 1.05, 1.12, -0.285),
                    (x * 0.9, low, -0.31)],
             wide, 0.055, bones=bones, segments=8)


def collar(skin):
    """Cut in points, like the leaves of a flower."""
    body.mantle(skin, 1.12, [(0, "deep")], "stripe", 0.085, 7, 0.02, collar="deep")
    hats.star(skin, (0, 1.245, 0.19), 0.035, "gold", body.ABOVE)


def make():
    skin = Skin(PAINTS)
    body.head(skin, ears=False)
    hair(skin)
    hats.pointed(skin, "cloth", "gold", "deep", 0.46, tip=0.08, bend=1.5)
    body.tunic(skin, "cloth", "stripe", 0.1, 0.3, 0.94, 0, 0.075, 0.03, follows=0.9, behind=0.8, top="deep")
    collar(skin)
    body.belt(skin, "gold", 0.94, high=0.04, buckle=None)
    skin.ball((-0.15, 0.86, 0.1), (0.036, 0.05, 0.036), "moss", body.trunk(), 0.75, 8, 5)  # what she has brewed last
    skin.ball((-0.15, 0.912, 0.1), (0.016, 0.016, 0.016), "leather", body.trunk(), 0.75, 6, 3)
    body.arms(skin, "cloth", "stripe", 0.05, 0.94, top="deep")
    body.leg(skin, "deep", "leather", hidden=True, shaft=0.22)
    return skin, FACE, {"clips": {"idle": "Idle_Proud"}, "posture": "proud"}
