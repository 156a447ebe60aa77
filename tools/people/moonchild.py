"""Up all night, and none the worse for it: silver hair to the waist, and a crescent on the brow."""
import math

from . import body, hats
from .body import cap, hairline, lock, on_head, ON_HEAD, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="c99a7c", ink="2a2140", hair="c9d3ee", gold="f6dd8a", leather="5a5078", sole="3a3450")
FACE = [("mouths-smile.png", 0, -0.305, 0.555), ("noses-plain.png", 0, -0.144, 0.266),
        ("eyes-starry.png", 0, 0.033, 0.999)]


def hair(skin):
    cap(skin, hairline(46, 74, 132, 62, 100), parts=1)
    for _, sign in SIDES:
        for stops, wide in (([(4, 16), (16, 40), (42, 60), (72, 84)], 0.066),
                            ([(12, 16), (40, 38), (68, 62), (90, 92)], 0.066)):
            lock(skin, over_head([(sign * turn, polar) for turn, polar in stops], 1.09), wide, 0.03)
        side = ("Left" if sign > 0 else "Right") + "Hair"
        bones = lambda at, side=side: body.spread(-at[1], [(-1.56, "Head"), (-1.48, side), (-1.34, side),
                                                           (-1.2, side + "Tip")])
        for x, z, low, wide in ((0.27, 0.08, 1.02, 0.055), (0.29, -0.03, 0.98, 0.07)):
            lock(skin, [(sign * x * 0.96, 1.68, z), (sign * (x + 0.025), 1.52, z + 0.01),
                        (sign * (x + 0.035), 1.36, z + 0.02),
                        (sign * (x + 0.02), 1.18, z + 0.035), (sign * (x + 0.05), low, z + 0.03)], wide, 0.045,
                 bones=bones)
    bones = lambda at: body.spread(-at[1], [(-1.52, "Head"), (-1.44, "HairBack"), (-1.28, "HairBack"),
                                            (-1.1, "HairBackTip")])
    for x, low, wide in ((-0.2, 0.86, 0.085), (0.2, 0.86, 0.085), (-0.07, 0.76, 0.1), (0.08, 0.78, 0.1)):
        lock(skin, [(x * 0.9, 1.72, -0.23), (x * 1.05, 1.5, -0.285), (x * 1.15, 1.28, -0.305), (x * 1.05, 1.06, -0.295),
                    (x * 1.1, low, -0.33)],
             wide, 0.06, bones=bones, segments=8)


def crescent(skin):
    rings = []
    for k in range(9):
        turn = math.radians(-125 + 250 * k / 8 - 90)
        wide = 0.004 + 0.018 * math.sin(math.pi * k / 8)
        rings.append(Ring((0.052 * math.cos(turn), 1.79 + 0.052 * math.sin(turn), 0.262 - 0.02 * math.sin(turn)), wide,
                          0.01, "gold", 0.85))
    skin.sweep(rings, ON_HEAD, 6)
    band = [on_head(turn, 50 + 10 * abs(math.sin(math.radians(turn))), 1.12) for turn in range(-90, 91, 15)]
    skin.sweep([Ring(at, 0.009, 0.009, "gold", 0.75) for at in band], ON_HEAD, 5)


def make():
    skin = Skin(PAINTS)
    body.head(skin, ears=False)
    hair(skin)
    crescent(skin)
    body.tunic(skin, "cloth", "gold", 0.12, 0.285, 0.92, 0, 0.07, 0.02, follows=0.9, behind=0.8, top="pants")
    body.mantle(skin, 1.1, [(0, "pants")], "gold", 0.05, 5, 0.016, collar="pants")
    hats.star(skin, (0, 1.24, 0.192), 0.034, "gold", body.ABOVE)
    body.belt(skin, "gold", 0.92, high=0.03, buckle=None)
    body.arms(skin, "cloth", "gold", 0.052, 0.92, top="pants")
    body.leg(skin, "pants", "leather", hidden=True, shaft=0.22)
    return skin, FACE, {"clips": {"idle": "Idle_Calm"}}
