"""Four dragons: of fire, earth, water and wind."""
import math

from glb import add

from .beast import Build, crest, horns, scutes, write_set
from .clay import ball

IVORY = ("f0dfc0", 0)


def fire():
    return Build(coat=("cf3a2c", 0), belly=("f0a858", 0), dark=("7c1f22", 0), eye=("ffd23a", 0), wings=(1.75, 1.25, ("ec7440", 0)),
                 more=[scutes(("f8bf68", 0)), crest(("ffb038", 0), 0.25),
                       horns(IVORY, (0.45, 0.6, -0.1, 0.19), (0.7, 1.0, -0.5, 0.16), (0.78, 1.4, -1.05, 0.1), (0.62, 1.75, -1.45, 0.02)),
                       horns(IVORY, (0.85, 0.0, -0.3, 0.12), (1.12, 0.05, -0.65, 0.08), (1.25, 0.2, -0.95, 0.01))])


def earth():
    """Slow and broad, with a back like a hillside."""
    moss, stone = ("7fa04c", 0), ("a79d8a", 0)

    def rocks(build, skin, clay, at, head, nose):
        wide, high = build.girth
        for i in range(26):
            along_, around = (i * 0.7549) % 1, (i * 0.5698) % 1
            turn = math.radians(-72 + 144 * around)
            z = build.hip[2] - 0.25 + (build.shoulder[2] - build.hip[2] + 0.35) * along_
            place = (math.sin(turn) * wide * 0.93, build.hip[1] + 0.08 + math.cos(turn) * high * 0.98, z)
            skin.bead(place, (0.13 + 0.03 * (i % 3), 0.07 + 0.02 * (i % 2), 0.12), stone if i % 3 else moss,
                      {"Chest" if z > -0.15 else "Hips": 1}, 4, 6, (i * 20 % 30 - 15, i * 47, -math.degrees(turn)))
        clay.paint(ball((0, build.hip[1] + high * 1.1, -0.2), (wide * 0.8, high * 0.5, 1.1)), moss, 0.08)
        clay.paint(ball(add(head, (0, build.skull[1] * 1.0, -0.1)), (0.3, 0.12, 0.34)), moss, 0.05)
    return Build(coat=("9c7b52", 0), belly=("dcc394", 0), dark=("5d4a36", 0), eye=("9be04e", 0), girth=(0.5, 0.45), leg=0.15,
                 skull=(0.38, 0.28, 0.35), snout=(0.32, 0.225), wings=(1.15, 0.95, ("b99a66", 0)),
                 more=[rocks, scutes(("e6d2a6", 0)),
                       horns(stone, (0.6, 0.45, 0.0, 0.22), (1.15, 0.6, -0.05, 0.19), (1.45, 0.95, 0.15, 0.12), (1.4, 1.3, 0.4, 0.02)),
                       horns(stone, (0.14, 0.2, 1.5, 0.13), (0.16, 0.5, 1.62, 0.08), (0.16, 0.75, 1.6, 0.01))])


def fins(paint, edge, size):
    """Sails on both sides of the head, and along its back and tail."""
    def lay(build, skin, clay, at, head, nose):
        kx, ky, kz = build.skull
        for side in (1, -1):
            rows = []
            for i in range(7):
                share = i / 6
                turn = math.radians(-50 + 130 * share)
                root = add(head, (side * kx * 0.86, ky * 0.5 * math.sin(turn), -kz * 0.25))
                far = size * (1 - 0.35 * abs(share - 0.45)) * (1 if i % 2 == 0 else 0.78)
                rows.append([add(root, (side * far * f * 0.62 * math.cos(turn * 0.6), far * f * math.sin(turn) * 0.8, -far * f * 0.75)) for f in (0, 0.5, 1)])
            skin.sheet(rows if side > 0 else rows[::-1], 0.025, lambda _, out, __: edge if out > 0.8 else paint, {"Head": 1})
        high = build.girth[1]
        line = [((0, 2.02, 0.55), "Nape"), ((0, 1.72, 0.45), "Neck"), ((0, 1.52, 0.2), "Chest"), ((0, build.hip[1] + high, -0.3), "Chest"),
                ((0, build.hip[1] + high * 0.95, build.hip[2]), "Hips")]
        line += [(add(place, (0, radius * 0.85, 0)), f"Tail{i + 1}") for i, (place, radius) in enumerate(build.tail[:-1])]
        rows, bones, count = [], [], 29
        for i in range(count):
            at_, k = i / (count - 1) * (len(line) - 1), min(int(i / (count - 1) * (len(line) - 1)), len(line) - 2)
            root = tuple(a + (b - a) * (at_ - k) for a, b in zip(line[k][0], line[k + 1][0]))
            way = [b - a for a, b in zip(line[k][0], line[k + 1][0])]
            long = math.hypot(*way)
            tall = 0.8 * size * math.sin(math.pi * (0.06 + 0.9 * i / (count - 1))) ** 0.6 * (1 if i % 4 == 0 else 0.8)
            rows.append([add(root, (0, (-way[2] / long * f + 0.1 * way[1] / long) * tall, (way[1] / long * f + 0.45 * f * way[2] / long) * tall))
                         for f in (-0.25, 0.4, 1)])
            bones.append({line[k][1]: 1} if line[k][1] == line[k + 1][1] else {line[k][1]: 1 - (at_ - k), line[k + 1][1]: at_ - k})
        skin.sheet(rows, 0.025, lambda _, out, __: edge if out > 0.8 else paint, lambda share, _: bones[round(share * (count - 1))])
    return lay


def water():
    sail, edge = ("63d0d8", 0), ("e4fbf4", 0)
    return Build(coat=("2f7fc4", 0), belly=("c9f0ea", 0), dark=("1c4f8a", 0), eye=("ffe07a", 0), girth=(0.4, 0.4), leg=0.12,
                 neck=(((0, 1.34, 0.48), 0.3), ((0, 1.76, 0.64), 0.22), ((0, 2.12, 0.78), 0.2)),
                 tail=(((0, 1.0, -0.95), 0.28), ((0, 0.74, -1.45), 0.19), ((0, 0.5, -1.95), 0.13), ((0, 0.5, -2.5), 0.07)),
                 wings=(1.35, 1.0, sail), more=[fins(sail, edge, 0.42), scutes(("dff7f0", 0)),
                                              horns(edge, (0.3, 0.75, 0.1, 0.1), (0.42, 1.15, -0.2, 0.08), (0.5, 1.45, -0.65, 0.01))])


def wind():
    """Light and slender, with a mane that never lies still."""
    pale, gold = ("f6fffb", 0), ("f2d27a", 0)

    def mane(build, skin, clay, at, head, nose):
        places = [((0, 2.42, 0.62), "Head"), ((0, 2.2, 0.52), "Head"), ((0, 1.98, 0.46), "Nape"), ((0, 1.78, 0.36), "Neck"), ((0, 1.6, 0.2), "Neck")]
        for i, (place, bone) in enumerate(places):
            for side in (-0.55, 0, 0.55):
                long = 0.52 - 0.05 * i - 0.08 * abs(side)
                root = add(place, (side * 0.24, -0.03 * abs(side), 0.05))
                skin.sweep([(root, 0.07), (add(root, (side * 0.3 * long, 0.1 * long, -0.5 * long)), 0.085, 0.055),
                            (add(root, (side * 0.5 * long, 0.34 * long, -long)), 0.008)], pale, {bone: 1}, 6)
        tip = build.tail[-1][0]
        for turn in (-50, -20, 10, 40, 70):
            up, out = math.sin(math.radians(turn)), math.cos(math.radians(turn))
            skin.sweep([(add(tip, (0, 0, 0.12)), 0.05), (add(tip, (0.06 * up, 0.22 * up, -0.22 * out)), 0.07, 0.05),
                        (add(tip, (0.1 * up, 0.5 * up + 0.05, -0.5 * out)), 0.008)], pale, {f"Tail{len(build.tail) - 1}": 1}, 6)
    return Build(coat=("9fd8c8", 0), belly=("f4fbef", 0), dark=("5fa79c", 0), eye=("6fb4ff", 0), girth=(0.35, 0.36), leg=0.105,
                 neck=(((0, 1.3, 0.46), 0.26), ((0, 1.74, 0.66), 0.185), ((0, 2.1, 0.78), 0.18)),
                 tail=(((0, 1.0, -0.92), 0.24), ((0, 0.84, -1.4), 0.15), ((0, 0.72, -1.9), 0.1), ((0, 0.82, -2.4), 0.05)),
                 wings=(2.15, 1.2, ("e9fbf4", 0)),
                 more=[mane, scutes(("fdfdf2", 0)),
                       horns(gold, (0.4, 0.65, 0.05, 0.12), (0.55, 1.1, -0.25, 0.1), (0.85, 1.5, -0.5, 0.07), (1.1, 1.75, -0.4, 0.01))])


BUILDS = {"fire-dragon": fire, "earth-dragon": earth, "water-dragon": water, "wind-dragon": wind}


def make():
    for slug, build in BUILDS.items():
        write_set(slug, build(), 2, 3, 1.2, slug == "wind-dragon", attackSeconds=0.7, lieSec=2)
