"""In the water since breakfast, with goggles, a ring to hold on to, and one shoe."""
import math

from glb import add, times

from . import body
from .body import cap, hairline, lock, ON_HEAD, on_head, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="a86f4c", ink="2a1a1a", hair="2f2a3a", cloth="2f86b0", deep="fff4e0", pants="2f86b0",
                lining="1f5a7c", ring="e2483d", white="fffaf0", glass="c8f0fa", rubber="f2b63a", leather="8a5a3a")
FACE = [("mouths-grin.png", 0, -0.305, 0.555), ("noses-plain.png", 0, -0.144, 0.266),
        ("eyes-round.png", 0, 0.033, 0.999)]
UP = (0, 1, 0)


def hair(skin):
    """Still dripping."""
    cap(skin, hairline(52, 60, 122, 60, 100), out=1.07)
    for turn, low in ((-46, 70), (-24, 74), (-4, 70), (18, 75), (40, 70)):
        lock(skin, over_head([(turn * 0.5, 26), (turn * 0.8, 46), (turn, low)], 1.09, 5), 0.05, 0.03)
    for _, sign in SIDES:
        lock(skin, over_head([(sign * 70, 66), (sign * 80, 90), (sign * 76, 112)], 1.07, 5), 0.045, 0.026)
    for turn, low in ((112, 126), (145, 134), (180, 136), (215, 134), (248, 126)):
        lock(skin, over_head([(turn, 70), (turn, 100), (turn + 5, low)], 1.1, 5), 0.062, 0.034)


def goggles(skin):
    skin.sweep([Ring((0, 1.735 + high, 0), wide, wide * 0.96, "rubber", 0.5 + 5 * high, tip=0.08) for high, wide in
                ((0, 0.265), (0.006, 0.295), (0.034, 0.288), (0.04, 0.25))], ON_HEAD, 22, UP, ends=(False, False))
    for _, sign in SIDES:
        middle, way = on_head(sign * 21, 54, 1.12), (sign * 0.3, 0.42, 0.86)
        along = lambda far, middle=middle, way=way: add(middle, times(way, far))
        skin.sweep([Ring(along(-0.03), 0.09, 0.07, "rubber", 0.5), Ring(along(0.03), 0.094, 0.072, "rubber", 0.85),
                    Ring(along(0.034), 0.074, 0.053, "glass", 0.75), Ring(along(0.04), 0.03, 0.02, "glass", 0.98)],
                   ON_HEAD, 12, way, UP)


def lifebelt(skin):
    """On the back, for other people."""
    middle, wide, thick = (0, 1.02, -0.285), 0.235, 0.07
    for k in range(8):
        places = []
        for i in range(4):
            turn = 2 * math.pi * (k + i / 3) / 8 + 0.2
            places.append(add(middle, (wide * math.sin(turn), wide * math.cos(turn), -0.03 * math.cos(turn))))
        skin.sweep([Ring(at, thick, thick, "white" if k % 2 else "ring", 0.78) for at in places], body.ABOVE, 9,
                   front=(0, 0, 1), ends=(False, False))
    strap = [(-0.17, 0.92, -0.17), (-0.2, 1.0, 0.02), (-0.1, 1.1, 0.155), (0.03, 1.2, 0.155), (0.12, 1.3, 0.06),
             (0.12, 1.29, -0.1), (0.1, 1.2, -0.2)]
    skin.sweep([Ring(at, 0.022, 0.012, "rubber", 0.75) for at in strap], body.trunk(), 6, front=(0.2, 0.3, 1))


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    hair(skin)
    goggles(skin)
    # A bathing suit in stripes, down to the knees.
    highs = [0.6, 0.66, 0.74, 0.82, 0.9, 0.98, 1.06, 1.14, 1.22]
    sizes = [(0.14, 0.1), (0.19, 0.14), (0.185, 0.145), (0.172, 0.142), (0.164, 0.138), (0.164, 0.136), (0.172, 0.138),
             (0.18, 0.138), (0.178, 0.13)]
    rings = [Ring((0, high, 0), *size, ("cloth", "deep")[k % 2], 0.72) for k,
             (high, size) in enumerate(zip(highs, sizes))]
    skin.sweep([*rings, Ring((0, 1.275, 0), 0.155, 0.12, "cloth", 0.8), Ring((0, 1.31, 0), 0.11, 0.095, "skin", 0.7),
                Ring((0, 1.37, 0), 0.085, 0.08, "skin", 0.5)], body.trunk(0.8, 0.8), 20, UP)
    lifebelt(skin)
    for k, (side, sign) in enumerate(SIDES):
        body.leg(skin, "cloth", "skin" if k else "rubber", None, 1.08, 0.24, "skin" if k else "sole",
                 sides=((side, sign),))
        for high in (0.4, 0.5):
            skin.sweep([Ring((sign * 0.1, high - 0.026, 0.002), 0.086, 0.09, "deep", 0.62),
                        Ring((sign * 0.1, high + 0.026, 0.002), 0.092, 0.096, "deep", 0.74)], body.leg_bones(side), 10,
                        UP)
    body.arms(skin, "cloth", "deep", -0.004, 0.95)
    return skin, FACE, {}
