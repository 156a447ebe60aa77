"""Hats whose tips swing."""
import math

from glb import add

from .body import ON_HEAD, spread
from .skin import Ring

UP = (0, 1, 0)


def tip_bones(at):
    return spread(at[1], [(1.88, "Head"), (1.97, "HeadHat"), (2.08, "HeadHat"), (2.17, "HeadHatTip")])


def brim(skin, cloth, under, wide, at=1.735, tip=0.0, droop=0.03, wave=0.02, inner=0.262):
    """A soft one around the head; its front may be raised."""
    skin.sweep([Ring((0, at, -0.01), inner - 0.02, inner - 0.03, under, 0.4, 0, 9, tip),
                Ring((0, at - droop * 0.3, -0.01), (inner + wide) / 2, (inner + wide) / 2, under, 0.5, wave / 2, 3,
                     tip),
                Ring((0, at - droop, -0.01), wide, wide * 0.97, cloth, 0.85, wave, 3, tip),
                Ring((0, at - droop + 0.016, -0.01), wide, wide * 0.97, cloth, 0.85, wave, 3, tip),
                Ring((0, at + 0.02 - droop * 0.3, -0.01), (inner + wide) / 2, (inner + wide) / 2, cloth, 0.72, wave / 2,
                     3, tip),
                Ring((0, at + 0.035, -0.01), inner - 0.01, inner - 0.02, cloth, 0.6, 0, 9, tip)], ON_HEAD, 26, UP,
               ends=(False, False))


def pointed(skin, cloth, band, under, wide=0.42, at=1.735, tip=0.06, bend=1.0, tall=1.0):
    """It leans back, and its end hangs over."""
    brim(skin, cloth, under, wide, at, tip)
    y = lambda high: at + high * tall
    skin.sweep([Ring((0, y(0), -0.01), 0.268, 0.255, band, 0.55, 0, 9, tip),
                Ring((0, y(0.07), -0.012), 0.25, 0.238, band, 0.8, 0, 9, tip),
                Ring((0, y(0.07), -0.012), 0.246, 0.234, cloth, 0.6, 0, 9, tip),
                Ring((0, y(0.15), -0.02), 0.205, 0.2, cloth, 0.72, 0.02, 3),
                Ring((0, y(0.24), -0.03), 0.155, 0.155, cloth, 0.8, 0.03, 3),
                Ring((0.01 * bend, y(0.33), -0.045), 0.115, 0.12, cloth, 0.66, 0.04, 3),
                Ring((0.03 * bend, y(0.41), -0.075), 0.084, 0.088, cloth, 0.8),
                Ring((0.065 * bend, y(0.465), -0.11), 0.056, 0.06, cloth, 0.7),
                Ring((0.11 * bend, y(0.48), -0.15), 0.035, 0.037, cloth, 0.8),
                Ring((0.15 * bend, y(0.45), -0.175), 0.018, 0.018, cloth, 0.8),
                Ring((0.165 * bend, y(0.42), -0.18), 0.003, 0.003, cloth, 0.85)],
               tip_bones, 18, ends=(False, True))


def flower(skin, at, size, petal):
    """On hair or a hat, looking ahead."""
    for k in range(5):
        turn = 2 * math.pi * k / 5
        skin.ball(add(at, (0.9 * size * math.sin(turn), 0.9 * size * math.cos(turn), 0)),
                  (size * 0.75, size * 0.75, size * 0.4),
                  petal, ON_HEAD, 0.82, 6, 3)
    skin.ball(add(at, (0, 0, 0.4 * size)), size * 0.55, "gold", ON_HEAD, 0.85, 6, 3)


def star(skin, at, size, paint, bones, front=(0, 0, 1)):
    """Five soft rays."""
    skin.sweep([Ring(add(at, tuple(-0.4 * size * x for x in front)), size * 0.5, size * 0.5, paint, 0.6, 0.38, 5),
                Ring(at, size, size, paint, 0.9, 0.38, 5), Ring(add(at, tuple(0.25 * size * x for x in front)),
                                                                size * 0.3, size * 0.3, paint, 1, 0.2, 5)],
               bones, 10, front, (0, 1, 0))
