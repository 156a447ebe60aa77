"""Under a cap that keeps off the rain, and anybody who stands too near."""
import math

from glb import unit

from . import body
from .body import ON_HEAD, cap, hairline, lock, over_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="f4d3bb", hair="8a5a3c", cream="fff3dd", gill="ecd8bc", leather="9a6a48")
FACE = [("mouths-smile.png", 0, -0.305, 0.555), ("noses-button.png", 0, -0.144, 0.266),
        ("eyes-starry.png", 0, 0.033, 0.999)]


def hair(skin):
    cap(skin, hairline(64, 64, 130, 56, 90), out=1.07)
    for turn in (-44, -22, 0, 22, 44):
        lock(skin, over_head([(turn * 0.9, 48), (turn, 62), (turn * 1.05, 73)], 1.09, 4), 0.058, 0.03)
    for _, sign in SIDES:
        for turn, low in ((66, 122), (92, 132), (120, 134)):
            lock(skin, over_head([(sign * turn, 62), (sign * turn, 98), (sign * (turn - 6), low)], 1.12, 5), 0.068,
                 0.04)


def toadstool(skin):
    up = (0, 1, 0)
    shape = [(1.76, 0.24, "gill", 0.35), (1.735, 0.36, "gill", 0.6), (1.725, 0.455, "gill", 0.7),
             (1.74, 0.485, "cloth", 0.6),
             (1.79, 0.488, "cloth", 0.7), (1.87, 0.45, "cloth", 0.76), (1.95, 0.375, "cloth", 0.8),
             (2.02, 0.27, "cloth", 0.84),
             (2.06, 0.15, "cloth", 0.86), (2.075, 0.03, "cloth", 0.86)]
    skin.sweep([Ring((0, high, -0.02), wide, wide * 0.97, paint, shade, 0.012 if paint == "gill" else 0, 13, 0.07)
                for high, wide, paint, shade in shape], ON_HEAD, 26, up, ends=(False, True))
    dome = shape[3:]
    for turn, along, size in ((8, 2.2, 0.07), (62, 1.5, 0.055), (118, 2.6, 0.062), (170, 1.6, 0.07), (-130, 2.4, 0.055),
                              (-75, 1.9, 0.07),
                              (-32, 1.2, 0.045), (95, 0.9, 0.04), (-105, 0.9, 0.042), (40, 3.6, 0.05),
                              (-150, 3.9, 0.045)):
        k, share = int(along), along % 1
        (low, wide, *_), (high, narrow, *_) = dome[k], dome[k + 1]
        x, z = math.sin(math.radians(turn)), math.cos(math.radians(turn))
        out = wide + (narrow - wide) * share - 0.004
        at = (x * out, low + (high - low) * share + 0.07 * z * out, z * out * 0.97 - 0.02)
        skin.ball(at, (size, 0.012, size), "cream", ON_HEAD, 0.82, 9, 4,
                  unit((x * (high - low), wide - narrow, z * (high - low) - 0.07 * (wide - narrow))))


def make():
    skin = Skin(PAINTS)
    body.head(skin, ears=False)
    hair(skin)
    toadstool(skin)
    body.tunic(skin, "cream", "cloth", 0.5, 0.275, 1.04, 0.02, 0.06, 0.05, top="cloth")
    body.mantle(skin, 1.1, [(0, "cloth")], "cream", 0.07, 11)
    body.belt(skin, "leather", 1.04, 0.02, buckle=None)
    body.arms(skin, "cream", "cloth", 0.03, top="cloth")
    body.leg(skin, "pants", "leather", None, 1.05, 0.2)
    return skin, FACE, {"clips": {"idle": "Idle_Calm"}}
