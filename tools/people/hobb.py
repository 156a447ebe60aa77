"""Sells hats to people who have one already. He has three."""
from glb import add

from . import body, hats
from .body import cap, hairline, lock, ON_HEAD, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="f0bd98", ink="33221e", hair="5b3a2a", cloth="c4683f", deep="8f4630", pants="4c5a7a",
                lining="6e3826", cream="fff0d4", leather="7a4a30", first="3f8f8a", second="e8b73c", third="c23f52",
                canvas="e6d3ab")
FACE = [("mouths-grin.png", 0, -0.33, 0.5), ("noses-rosy.png", 0, -0.144, 0.32), ("eyes-round.png", 0, 0.033, 0.999)]
UP = (0, 1, 0)


def stacked(skin):
    """Each on top of the last, and none of them straight."""
    hats.brim(skin, "first", "first", 0.44, 1.735, 0.05, 0.03, 0.02)
    for at, x, wide, high, paint, band, tip, brim in (
            (1.74, 0, 0.268, 0.16, "first", "cream", 0.05, 0), (1.93, 0.02, 0.215, 0.14, "second", "deep", -0.06, 0.33),
            (2.1, -0.012, 0.16, 0.15, "third", "gold", 0.1, 0.25)):
        bones = ON_HEAD if at < 1.9 else {"Head": 0.6, "HeadHat": 0.4} if at < 2 else {"HeadHat": 0.7,
                                                                                       "HeadHatTip": 0.3}
        if brim:
            skin.sweep([Ring((x, at - 0.02, -0.02), wide - 0.03, wide - 0.03, paint, 0.4, 0, 9, tip),
                        Ring((x, at - 0.012, -0.02), brim, brim, paint, 0.6, 0.02, 3, tip),
                        Ring((x, at + 0.008, -0.02), brim, brim, paint, 0.85, 0.02, 3, tip),
                        Ring((x, at + 0.025, -0.02), wide - 0.02, wide - 0.02, paint, 0.7, 0, 9, tip)], bones, 22, UP,
                       ends=(False, False))
        skin.sweep([Ring((x, at, -0.02), wide, wide * 0.97, band, 0.6, 0, 9, tip),
                    Ring((x, at + 0.05, -0.02), wide * 0.98, wide * 0.95, band, 0.8, 0, 9, tip),
                    Ring((x, at + 0.05, -0.02), wide * 0.96, wide * 0.93, paint, 0.65, 0, 9, tip),
                    Ring((x, at + high, -0.02), wide * 0.93, wide * 0.9, paint, 0.8, 0, 9, tip),
                    Ring((x, at + high + 0.03, -0.02), wide * 0.75, wide * 0.72, paint, 0.88, 0, 9, tip),
                    Ring((x, at + high + 0.036, -0.02), wide * 0.3, wide * 0.3, paint, 0.85, 0, 9, tip)], bones, 20, UP,
                   ends=(False, True))


def whiskers(skin):
    for _, sign in SIDES:
        lock(skin, [add(body.HEAD, at) for at in ((sign * 0.004, -0.098, 0.266), (sign * 0.07, -0.106, 0.27),
                                                  (sign * 0.14, -0.11, 0.25), (sign * 0.2, -0.07, 0.222),
                                                  (sign * 0.225, -0.02, 0.21))], 0.036, 0.03, shade=0.75)
        lock(skin, over_head([(sign * 66, 70), (sign * 72, 92), (sign * 64, 114)], 1.06, 4), 0.05, 0.028)


def wares(skin):
    """Rolled up, tied up and piled up on his back."""
    bones = body.trunk(0.3)
    skin.sweep([Ring((0, 0.8, -0.3), 0.16, 0.1, "leather", 0.5), Ring((0, 0.84, -0.33), 0.215, 0.14, "leather", 0.7),
                Ring((0, 1.08, -0.33), 0.22, 0.15, "leather", 0.8), Ring((0, 1.15, -0.32), 0.17, 0.11, "leather",
                                                                         0.85)],
               bones, 14, UP)
    for y, z, size, paint in ((1.23, -0.33, 0.085, "canvas"), (1.375, -0.35, 0.065, "first")):
        for x in (-0.3, 0.3):
            skin.ball((x, y, z), (0.012, size * 0.6, size * 0.6), "deep", body.ABOVE, 0.6, 8, 3)
        skin.sweep([Ring((-0.3, y, z), size, size, paint, 0.62), Ring((0, y, z), size * 1.04, size * 1.04, paint, 0.75),
                    Ring((0.3, y, z), size, size, paint, 0.8)], body.ABOVE, 10)
        for x in (-0.15, 0.15):
            skin.sweep([Ring((x - 0.016, y, z), size * 1.09, size * 1.09, "second", 0.7),
                        Ring((x + 0.016, y, z), size * 1.09, size * 1.09, "second", 0.7)], body.ABOVE, 10)
    # A pan, and whatever hangs on the other side.
    skin.ball((0.25, 0.95, -0.32), (0.025, 0.085, 0.085), "ink", bones, 0.85, 10, 5)
    skin.ball((-0.25, 0.93, -0.32), (0.05, 0.07, 0.06), "gold", bones, 0.8, 9, 5)


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    cap(skin, hairline(62, 66, 124, 62, 100), out=1.05)
    whiskers(skin)
    stacked(skin)
    body.tunic(skin, "cream", "cream", 0.64, 0.235, 1.12, 0.05, 0.02, top="cloth")
    # A coat that doesn't close over the soup.
    for _, sign in SIDES:
        skin.sweep([Ring((sign * 0.16, 0.5, -0.01), 0.12, 0.22, "deep", 0.6, 0.03, 5),
                    Ring((sign * 0.155, 0.54, -0.01), 0.12, 0.215, "cloth", 0.65, 0.03, 5),
                    Ring((sign * 0.15, 0.75, 0), 0.115, 0.205, "cloth", 0.72),
                    Ring((sign * 0.15, 0.95, 0.01), 0.11, 0.195, "cloth", 0.75),
                    Ring((sign * 0.13, 1.12, 0), 0.105, 0.165, "cloth", 0.8),
                    Ring((sign * 0.1, 1.27, 0), 0.1, 0.125, "cloth", 0.82)], body.trunk(0.75, 0.25), 12, UP)
    body.belt(skin, "leather", 1.12, 0.05, at=0.9)
    skin.sweep([Ring((0, 1.25, 0), 0.2, 0.16, "second", 0.5), Ring((0, 1.29, 0), 0.205, 0.165, "second", 0.8),
                Ring((0, 1.35, 0), 0.15, 0.13, "second", 0.8)], body.ABOVE, 16, UP, ends=(False, False))
    wares(skin)
    body.arms(skin, "cloth", "deep", 0.01, 1.14)
    body.leg(skin, "pants", "leather", "cream", 1.16, 0.22, long=1.1)
    return skin, FACE, {"clips": {"idle": "Idle_Restless"}}
