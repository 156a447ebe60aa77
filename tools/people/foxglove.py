"""In a hood with ears, and with a tail that nobody may ask about."""
from glb import add, times, unit

from . import body
from .body import ON_HEAD, cap, lock, on_head, over_head
from .paint import Paints, smooth
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="eab892", hair="4a2c2a", cream="fff3e2", leather="6a4432")
FACE = [("mouths-cheeky.png", 0, -0.305, 0.555), ("noses-freckled.png", 0, -0.144, 1.021),
        ("eyes-keen.png", 0, 0.033, 0.999)]


def hood(skin):
    def reach(turn):
        return 50 + 44 * smooth(0, 78, abs(turn)) + 46 * smooth(78, 120, abs(turn))
    cap(skin, reach, "cloth", 1.16, grooves=0, segments=26, rows=7)
    skin.sweep([Ring(on_head(turn, reach(turn), 1.15), 0.024, 0.024, "cream", 0.75) for turn in range(-100, 101, 20)],
               ON_HEAD, 7)
    for _, sign in SIDES:
        root = on_head(sign * 62, 38, 1.08)
        way = unit((sign * 0.42, 1, -0.05))
        rings = [(-0.03, 0.1, "cloth"), (0.04, 0.092, "cloth"), (0.11, 0.062, "cloth"), (0.165, 0.034, "hair"),
                 (0.205, 0.006, "hair")]
        bones = {"Head": 0.75, "HeadHat": 0.25}
        skin.sweep([Ring(add(root, times(way, high)), wide, wide * 0.5, paint, 0.78) for high, wide, paint in rings],
                   bones, 10)
        skin.sweep([Ring(add(add(root, times(way, high)), (0, 0, 0.03)), wide * 0.62, wide * 0.36, "cream", 0.75)
                    for high, wide, _ in rings[:-1]], bones, 8)


def tail(skin):
    rings = []
    for k, (y, z, wide) in enumerate(((0.76, -0.12, 0.03), (0.7, -0.24, 0.055), (0.66, -0.36, 0.085),
                                      (0.67, -0.47, 0.1),
                                      (0.74, -0.56, 0.095), (0.83, -0.6, 0.07), (0.9, -0.6, 0.035),
                                      (0.94, -0.585, 0.005))):
        rings.append(Ring((0, y, z), wide, wide, "cream" if k > 3 else "cloth", 0.72, 0.05, 5))
    skin.sweep(rings, {"Tail": 1}, 10)


def make():
    skin = Skin(PAINTS)
    body.head(skin, ears=False)
    for stops in ([(-30, 34), (-20, 58), (2, 72)], [(2, 34), (14, 56), (36, 72)], [(-52, 46), (-46, 64), (-30, 80)],
                  [(34, 44), (48, 62), (60, 84)]):
        lock(skin, over_head(stops, 1.04, 5), 0.055, 0.024)
    hood(skin)
    tail(skin)
    body.tunic(skin, "deep", "cloth", 0.58, 0.22, 0.94, folds=0.03, top="cloth")
    body.mantle(skin, 0.98, [(0, "cloth")], "cream", 0.05, 7, 0.03)
    skin.ball((0, 1.262, 0.178), (0.026, 0.026, 0.016), "gold", body.ABOVE, 0.85, 8, 4)
    body.belt(skin, "leather", 0.94)
    body.arms(skin, "deep", "cloth", 0.004, 0.95, "leather", top="cloth")
    body.leg(skin, "pants", "leather", "cream", 0.94, 0.27)
    return skin, FACE, {"clips": {"idle": "Idle_Restless"}}
