"""Shot up overnight: thin, in spectacles, with a scarf that is far too long and two leaves in the hair."""
import math

from glb import add, times, unit

from . import body
from .body import cap, hairline, lock, on_head, over_head
from .paint import Paints
from .skin import Ring, Skin

PAINTS = Paints(skin="f2cfb2", ink="3a2a30", hair="d9853b", cream="fff4e0", leaf="74b84a", wool="8fbf6a",
                leather="6b4634", sole="43302e")
FACE = [("mouths-crooked.png", 0, -0.305, 0.555), ("noses-long.png", 0, -0.144, 0.266),
        ("eyes-round.png", 0, 0.033, 0.95)]


def hair(skin):
    cap(skin, hairline(56, 56, 116, 60, 115), out=1.08, segments=24,
        rows=6)
    # It stands up, and falls to one side.
    for k, (turn, polar, high) in enumerate((
            (-82, 60, 0.13), (-50, 50, 0.15), (-20, 44, 0.18), (10, 42, 0.19), (42, 46, 0.17), (76, 58, 0.14),
            (112, 62, 0.15), (146, 62, 0.16), (180, 62, 0.16), (-146, 62, 0.16), (-112, 62, 0.15), (-50, 22, 0.18),
            (40, 20, 0.2), (130, 30, 0.18), (-140, 30, 0.18))):
        way = unit(add(tuple((a - h) * 3.4 for a, h in zip(on_head(turn, polar), body.HEAD)), (0, 0.75, 0)))
        root = on_head(turn, polar, 0.93)
        places = [add(add(root, times(way, high * share)), (0.5 * high * share * share, 0.65 * high * share, 0))
                  for share in (0, 0.3, 0.6, 0.85, 1.1)]
        lock(skin, places, 0.088 - 0.012 * (k % 2), 0.062, segments=8)
    for stops, wide in (([(-40, 38), (-30, 58), (-4, 68)], 0.05), ([(-14, 36), (4, 56), (34, 68)], 0.055),
                        ([(22, 40), (44, 58), (64, 80)], 0.05)):
        lock(skin, over_head(stops, 1.1, 5), wide, 0.032)


def sprout(skin):
    bones = {"HeadHat": 1}
    top = (0.05, 2.07, -0.03)
    skin.sweep([Ring((0.02, 1.9, -0.02), 0.014, 0.014, "leaf", 0.5), Ring(top, 0.012, 0.012, "leaf", 0.7),
                Ring(add(top, (0.01, 0.05, 0)), 0.01, 0.01, "leaf", 0.7)],
               bones, 6)
    for sign, long in ((1, 0.17), (-1, 0.13)):
        rings = []
        for share in (0, 0.25, 0.5, 0.75, 1):
            at = add(top, (sign * long * share, 0.05 + 0.59 * long * math.sin(2.4 * share), 0.02 * share))
            rings.append(Ring(at, 0.002 + 0.05 * math.sin(math.pi * (0.08 + 0.9 * share)), 0.012, "leaf",
                              0.6 + 0.3 * share))
        skin.sweep(rings, bones, 8, front=(0, 1, 0))


def spectacles(skin):
    """Round, and a little too big."""
    middle = lambda sign: (sign * 0.118, body.HEAD[1] + 0.012)
    for sign in (1, -1):
        x, y = middle(sign)
        rings = []
        for k in range(15):
            turn = 2 * math.pi * k / 14
            px, py = x + 0.082 * math.cos(turn), y + 0.082 * math.sin(turn)
            rings.append(Ring((px, py, 0.268 - 0.42 * max(abs(px) - 0.03, 0) ** 1.3), 0.0075, 0.0075, "gold", 0.8))
        skin.sweep(rings, body.ON_HEAD, 5, ends=(False, False))
        skin.sweep([Ring((sign * 0.198, y + 0.01, 0.215), 0.007, 0.007, "gold", 0.7),
                    Ring((sign * 0.268, y + 0.01, 0.12), 0.007, 0.007, "gold", 0.7),
                    Ring((sign * 0.292, y, 0.0), 0.007, 0.007, "gold", 0.7)], body.ON_HEAD, 5)
    skin.sweep([Ring((x, body.HEAD[1] + 0.02 + 0.008 * (x == 0), 0.272), 0.007, 0.007, "gold", 0.8) for x in (-0.038, 0,
                                                                                                              0.038)],
               body.ON_HEAD, 5)


def scarf(skin):
    for high, wide, paint in ((1.275, 0.2, "wool"), (1.335, 0.18, "wool")):
        skin.sweep([Ring((0, high - 0.04, 0), wide - 0.04, wide - 0.055, paint, 0.4, 0, 9, 0.06),
                    Ring((0, high - 0.015, 0), wide + 0.005, wide - 0.015, paint, 0.65, 0, 9, 0.06),
                    Ring((0, high + 0.015, 0), wide + 0.003, wide - 0.018, paint, 0.8, 0, 9, 0.06),
                    Ring((0, high + 0.04, 0), wide - 0.04, wide - 0.055, paint, 0.85, 0, 9, 0.06)],
                   body.ABOVE, 18, (0, 1, 0), ends=(False, False))
    # One end hangs down in front, the other far down the back, in stripes.
    for x, z, low, bulge in ((0.085, 0.15, 0.86, 0.012), (-0.07, -0.155, 0.6, -0.02)):
        steps = 9 if low < 0.8 else 6
        rings = []
        for k in range(steps + 1):
            share = k / steps
            at = (x * (1 + 0.25 * share), 1.27 + (low - 1.27) * share, z + bulge * min(share * 2.5, 1) +
                  (0.01 * share if low > 0.8 else -0.035 * share * share))
            rings.append(Ring(at, 0.052 + 0.012 * share, 0.022, "cream" if k == steps - 1 else "wool",
                              0.75 - 0.08 * (k % 2)))
        skin.sweep(rings, body.trunk(0.5), 8)


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    hair(skin)
    body.tunic(skin, "cloth", "deep", 0.6, 0.205, 0.88, folds=0.03)
    body.belt(skin, "leather", 0.88)
    scarf(skin)
    sprout(skin)
    spectacles(skin)
    body.arms(skin, "cloth", "cream", 0.0, 0.86)
    body.leg(skin, "pants", "leather", None, 0.84, 0.17, long=1.06)
    return skin, FACE, {"clips": {"idle": "Idle_Shy"}, "posture": "lanky"}
