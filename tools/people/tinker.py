"""Mends what isn't broken: goggles, big gloves, and a pack with the wrong tool for everything."""
from glb import add, times

from . import body
from .body import cap, hairline, lock, on_head, ON_HEAD, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="f0c8a8", hair="3f8f86", pale="c9a070", glass="bfeaf4", iron="7d8794")
FACE = [("mouths-crooked.png", 0, -0.305, 0.555), ("noses-plain.png", 0, -0.144, 0.266),
        ("eyes-gentle.png", 0, 0.033, 0.999)]


def hair(skin):
    cap(skin, hairline(50, 64, 124, 60), out=1.06)
    for stops, wide in (([(-20, 30), (-26, 52), (-54, 76)], 0.06), ([(-6, 30), (8, 52), (40, 74)], 0.06),
                        ([(30, 34), (48, 58), (66, 92)], 0.055),
                        ([(-44, 36), (-58, 62), (-68, 96)], 0.05)):
        lock(skin, over_head(stops, 1.08, 5), wide, 0.028)
    # A knot on top, with a spanner through it.
    for at, size in (((0, 1.9, -0.08), 0.1), ((0.02, 1.99, -0.1), 0.085)):
        skin.ball(at, (size, size * 0.85, size), "hair", {"Head": 0.7, "HeadHat": 0.3}, 0.72, 10, 6)
    skin.sweep([Ring((-0.17, 1.96, -0.06), 0.014, 0.014, "iron", 0.7),
                Ring((0.19, 1.99, -0.12), 0.014, 0.014, "iron", 0.7)], {"Head": 0.7, "HeadHat": 0.3}, 6)
    for way in (-1, 1):
        skin.ball((0.215, 1.992 + 0.026 * way, -0.124), (0.03, 0.014, 0.012), "iron", {"Head": 0.7, "HeadHat": 0.3},
                  0.8, 6, 3, (0, 0, 1))


def goggles(skin):
    up = (0, 1, 0)
    strap = [(0, 0.262), (0.006, 0.28), (0.04, 0.27), (0.046, 0.25)]
    skin.sweep([Ring((0, 1.735 + high, 0), wide, wide * 0.95, "leather", 0.5 + 4 * high, tip=0.06) for high,
                wide in strap],
               ON_HEAD, 22, up, ends=(False, False))
    for _, sign in SIDES:
        middle = on_head(sign * 20, 52, 1.1)
        way = (sign * 0.3, 0.45, 0.84)
        along = lambda far, middle=middle, way=way: add(middle, times(way, far))
        skin.sweep([Ring(along(-0.03), 0.075, 0.075, "gold", 0.5), Ring(along(0.02), 0.078, 0.078, "gold", 0.8),
                    Ring(along(0.026), 0.06, 0.06, "gold", 0.9),
                    Ring(along(0.012), 0.058, 0.058, "glass", 0.8), Ring(along(0.02), 0.03, 0.03, "glass", 0.95)],
                   ON_HEAD, 12, way, up)


def pack(skin):
    bones = body.trunk()
    skin.sweep([Ring((0, 0.93, -0.24), 0.13, 0.075, "leather", 0.5),
                Ring((0, 0.95, -0.25), 0.155, 0.095, "leather", 0.65),
                Ring((0, 1.1, -0.25), 0.16, 0.1, "leather", 0.75),
                Ring((0, 1.2, -0.24), 0.15, 0.09, "pale", 0.7), Ring((0, 1.25, -0.23), 0.12, 0.065, "pale", 0.85)],
               bones, 14, (0, 1, 0))
    # A rolled plan across the top.
    skin.sweep([Ring((-0.21, 1.285, -0.235), 0.042, 0.042, "cream", 0.6),
                Ring((0.21, 1.285, -0.235), 0.042, 0.042, "cream", 0.8)], body.ABOVE, 10)
    for x in (-0.1, 0.1):
        skin.sweep([Ring((x - 0.014, 1.285, -0.235), 0.047, 0.047, "cloth", 0.7),
                    Ring((x + 0.014, 1.285, -0.235), 0.047, 0.047, "cloth", 0.7)], body.ABOVE, 10)
    for _, sign in SIDES:
        strap = [(0.1, 1.2, -0.17), (0.115, 1.31, -0.07), (0.115, 1.3, 0.06), (0.105, 1.2, 0.135), (0.12, 1.06, 0.13),
                 (0.15, 0.98, 0.02)]
        skin.sweep([Ring((sign * x, y, z), 0.022, 0.012, "leather", 0.7) for x, y, z in strap], bones, 6,
                   front=(sign, 0.2, 0.1))


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    hair(skin)
    goggles(skin)
    body.tunic(skin, "cloth", "deep", 0.62, 0.215, 1.0, folds=0.02)
    # The apron is full of pockets.
    skin.sweep([Ring((0, 0.6, 0.2), 0.13, 0.02, "pale", 0.6), Ring((0, 0.76, 0.176), 0.135, 0.02, "pale", 0.7),
                Ring((0, 0.93, 0.143), 0.12, 0.02, "pale", 0.72),
                Ring((0, 1.17, 0.138), 0.09, 0.018, "pale", 0.8)], body.trunk(0.75, 0.25), 12, (0, 1, 0))
    body.belt(skin, "leather", 1.0, 0.012)
    for x in (-0.14, 0.14):
        skin.ball((x, 0.885, 0.1), (0.045, 0.055, 0.036), "leather", body.trunk(), 0.75, 8, 5)
    pack(skin)
    body.arms(skin, "cloth", "leather", 0.014, 1.0, "leather")
    body.leg(skin, "pants", "leather", "pale", 1.04, 0.28, long=1.04)
    return skin, FACE, {"clips": {"idle": "Idle_Proud"}}
