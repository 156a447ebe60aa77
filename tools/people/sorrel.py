"""Has sat on the mountain so long that both have snow on top."""
import math

from glb import unit

from . import body
from .body import cap, hairline, lock, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="9c6748", ink="2a1c22", hair="eef2fb", cloth="8c5a8a", deep="5e3a66", pants="5e3a66",
                lining="3f2748", fur="f6f3ee", gem="7fe0e6", leather="5a4038")
FACE = [("mouths-calm.png", 0, -0.305, 0.555), ("noses-plain.png", 0, -0.144, 0.266),
        ("eyes-gentle.png", 0, 0.033, 0.999)]
UP = (0, 1, 0)


def hair(skin):
    """Wound up to a peak, as on the mountain."""
    cap(skin, hairline(48, 60, 122, 60, 110), out=1.06)
    for _, sign in SIDES:
        lock(skin, over_head([(sign * 4, 14), (sign * 22, 36), (sign * 54, 62), (sign * 74, 92)], 1.08), 0.06, 0.03)
    bones = lambda at: body.spread(at[1], [(1.84, "Head"), (1.97, "HeadHat"), (2.1, "HeadHat"), (2.24, "HeadHatTip")])
    for k in range(11):  # turn by turn
        turn, share = math.radians(150 * k), k / 10
        wide = 0.165 * (1 - share) + 0.03
        skin.ball((0.03 * math.sin(turn) * (1 - share), 1.84 + 0.4 * share,
                   -0.04 + 0.03 * math.cos(turn) * (1 - share)),
                  (wide, 0.045, wide), "hair", bones, 0.66 + 0.16 * (k % 2), 12, 4,
                  unit((0.16 * math.sin(turn), 1, 0.16 * math.cos(turn))))
    for high, wide in ((1.885, 0.175), (2.08, 0.105)):
        skin.sweep([Ring((0, high - 0.014, -0.035), wide, wide, "gold", 0.6),
                    Ring((0, high + 0.014, -0.035), wide, wide,
                                                                                   "gold", 0.9)], bones, 16, UP)
    skin.sweep([Ring((0, 2.2, -0.04), 0.016, 0.016, "gem", 0.6), Ring((0, 2.27, -0.04), 0.046, 0.04, "gem", 0.75),
                Ring((0, 2.39, -0.04), 0.004, 0.004, "gem", 1)], {"HeadHatTip": 1}, 5, UP)


def cloak(skin):
    """With more fur on it than any animal could spare."""
    body.mantle(skin, 0.9, [(0, "deep")], "fur", 0.05, 8, 0.06, 1.1)
    for k in range(17):
        turn = 2 * math.pi * k / 17
        skin.ball((0.245 * math.sin(turn), 1.285 + 0.02 * math.cos(2 * turn) - 0.035 * math.cos(turn),
                   0.185 * math.cos(turn) - 0.01), (0.078, 0.062, 0.07), "fur", body.ABOVE, 0.68 + 0.1 * (k % 2), 8, 4)


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    hair(skin)
    body.tunic(skin, "cloth", "fur", 0.08, 0.31, 1.0, 0.01, 0.07, 0.07, follows=0.9, behind=0.8, top="deep")
    cloak(skin)
    skin.sweep([Ring((0, 1.16, 0.215), 0.012, 0.01, "gem", 0.7), Ring((0, 1.2, 0.218), 0.035, 0.02, "gem", 0.85),
                Ring((0, 1.245, 0.21), 0.012, 0.01, "gem", 1)], body.ABOVE, 5, UP)
    body.arms(skin, "cloth", "fur", 0.05, 1.0, top="deep")
    body.leg(skin, "deep", "leather", hidden=True, shaft=0.22)
    return skin, FACE, {"clips": {"idle": "Idle_Calm"}}
