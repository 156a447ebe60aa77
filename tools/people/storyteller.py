"""Knows how it ends, and isn't in a hurry to get there."""
from . import body, hats
from .body import cap, hairline, lock, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="e6b592", ink="3a2a28", hair="dfe2ea", cloth="8a6f9d", deep="64508a", pants="64508a",
                lining="443860", wool="c9503f", stripe="f3c95a", other="4fa39a", cream="fff3dc", leather="6b4a38",
                needle="d8a860")
FACE = [("mouths-smile.png", 0, -0.305, 0.555), ("noses-rosy.png", 0, -0.144, 0.266),
        ("eyes-spectacled.png", 0, 0.033, 0.999)]


def hair(skin):
    """In a bun, with the knitting needles where she will find them."""
    cap(skin, hairline(50, 62, 126, 62, 105), out=1.07, parts=1)
    for _, sign in SIDES:
        lock(skin, over_head([(sign * 5, 20), (sign * 24, 42), (sign * 56, 64), (sign * 78, 94)], 1.09), 0.062, 0.032)
        lock(skin, over_head([(sign * 62, 84), (sign * 70, 100), (sign * 62, 112)], 1.09, 4), 0.03, 0.02)
    bones = {"Head": 0.75, "HeadHat": 0.25}
    for at, size in (((0, 1.87, -0.15), 0.145), ((0, 1.965, -0.17), 0.1)):
        skin.ball(at, (size, size * 0.8, size), "hair", bones, 0.7, 12, 6)
    for sign in (-1, 1):
        skin.sweep([Ring((sign * -0.2, 1.78, -0.2), 0.01, 0.01, "needle", 0.7),
                    Ring((sign * 0.21, 2.03, -0.12), 0.01, 0.01, "needle", 0.8)], bones, 5)
        skin.ball((sign * 0.215, 2.034, -0.12), 0.024, "wool", bones, 0.8, 7, 4)


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    hair(skin)
    body.tunic(skin, "cloth", "deep", 0.12, 0.3, 1.04, 0.02, 0.07, 0.05, follows=0.9, behind=0.8, top="cream")
    # A shawl of all the wool that was left over.
    body.mantle(skin, 0.95, [(0, "wool"), (1.0, "stripe"), (1.03, "other"), (1.09, "cream"), (1.11, "wool"),
                             (1.18, "stripe"), (1.205, "wool")], "stripe", 0.05, 12, 0.025, 1.04)
    hats.flower(skin, (0.02, 1.24, 0.178), 0.034, "cream")
    body.arms(skin, "cloth", "cream", 0.03, 1.0, top="wool")
    body.leg(skin, "deep", "leather", hidden=True, shaft=0.22)
    return skin, FACE, {"clips": {"idle": "Idle_Calm"}, "posture": "stooped"}
