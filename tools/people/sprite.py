"""Small, round and up to something, under a knitted hat with a bobble."""
from glb import add

from . import body
from .body import cap, hairline, lock, on_head, ON_HEAD, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="d39a6c", hair="f2c14e", wool=("fbe9c8", 0.12), leather="8a5a3a")
FACE = [("mouths-grin.png", 0, -0.305, 0.555), ("noses-freckled.png", 0, -0.144, 1.021),
        ("eyes-gentle.png", 0, 0.033, 0.999)]


def hat(skin):
    """Pulled over the ears, with a rolled edge."""
    up = (0, 1, 0)
    rings = [Ring((0, 1.66, -0.015), 0.295, 0.285, "deep", 0.5, 0, 9, 0.22),
             Ring((0, 1.75, -0.02), 0.298, 0.288, "cloth", 0.7, 0.012, 22, 0.2),
             Ring((0, 1.835, -0.025), 0.262, 0.255, "wool", 0.72, 0.012, 22, 0.14),
             Ring((0, 1.875, -0.028), 0.232, 0.226, "cloth", 0.72, 0.012, 22, 0.1),
             Ring((0, 1.93, -0.035), 0.175, 0.172, "cloth", 0.8, 0.014, 22, 0.05),
             Ring((0, 1.975, -0.045), 0.105, 0.105, "cloth", 0.7, 0.02, 22),
             Ring((0, 2.0, -0.05), 0.04, 0.04, "cloth", 0.5)]
    bones = lambda at: body.spread(at[1], [(1.85, "Head"), (2.0, "HeadHat")])
    skin.sweep(rings, bones, 22, up, ends=(False, True))
    edge = [(0, 0.285), (0.018, 0.318), (0.05, 0.325), (0.082, 0.312), (0.095, 0.285)]
    skin.sweep([Ring((0, 1.632 + high, -0.014), wide, wide * 0.965, "wool", 0.5 + 0.35 * k / 4, 0.012, 22, 0.24) for k,
                (high, wide) in enumerate(edge)],
               ON_HEAD, 22, up, ends=(False, False))
    # The bobble is made of tufts.
    middle = (0, 2.055, -0.055)
    skin.ball(middle, 0.085, "wool", {"HeadHat": 0.4, "HeadHatTip": 0.6}, 0.6, 10, 6)
    for k in range(9):
        way = on_head(40 * k, 52 + 46 * (k % 2))
        way = tuple((a - b) * 0.27 for a, b in zip(way, body.HEAD))
        skin.ball(add(middle, way), 0.042, "wool", {"HeadHat": 0.3, "HeadHatTip": 0.7}, 0.78, 6, 4)


def hair(skin):
    cap(skin, hairline(66, 66, 116, 60, 110), out=1.05, segments=22,
        rows=5)
    for stops, wide in (([(-34, 40), (-24, 62), (4, 74)], 0.05), ([(-12, 40), (2, 62), (30, 76)], 0.052),
                        ([(20, 44), (34, 64), (56, 80)], 0.05),
                        ([(-50, 50), (-52, 70), (-38, 86)], 0.042)):
        lock(skin, over_head(stops, 1.09, 5), wide, 0.03)
    for _, sign in SIDES:
        for turn, low in ((72, 116), (96, 124), (122, 126)):
            places = over_head([(sign * turn, 84), (sign * (turn + 4), low - 14), (sign * (turn + 10), low)], 1.09, 4)
            places[-1] = tuple(b + (a - b) * 1.12 for a, b in zip(places[-1], body.HEAD))
            lock(skin, places, 0.05, 0.03)


def poncho(skin):
    """Round as a bell, with a woollen collar."""
    body.mantle(skin, 0.89, [(0, "cloth"), (1.0, "wool"), (1.035, "cloth"), (1.15, "wool"), (1.175, "cloth")], "wool",
                0.035, 8, 0.035, 1.05)
    for high, wide in ((1.315, 0.185), (1.36, 0.17)):
        skin.sweep([Ring((0, high - 0.03, 0), wide - 0.02, wide - 0.03, "wool", 0.45),
                    Ring((0, high, 0), wide + 0.02, wide + 0.005, "wool", 0.75),
                    Ring((0, high + 0.03, 0), wide - 0.02, wide - 0.03, "wool", 0.85)], body.ABOVE, 16, (0, 1, 0),
                   ends=(False, False))


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    hair(skin)
    hat(skin)
    body.tunic(skin, "deep", "deep", 0.62, 0.245, 1.15, 0.03, 0.02, top="cloth")
    poncho(skin)
    body.arms(skin, "deep", "wool", 0.012, 1.1, top="cloth")
    body.leg(skin, "pants", "leather", "cream", 1.28, 0.2, long=1.08)
    return skin, FACE, {"clips": {"idle": "Idle_Restless"}}
