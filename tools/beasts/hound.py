"""A hound of embers: charred, glowing in its cracks, and burning all over."""
import math

from glb import add, times, unit

from .beast import Build, write_set
from .clay import ball, mix

# The player whose shape it is brings his own colours for the coat and what glows in it.
COAT, GLOW, INK, HOT = ("9a9098", 1), ("ffffff", (1, 1)), ("1a1013", 0), ("ffd768", 0)


def cracks(build, skin, clay, at, head, nose):
    """Fire shines out of its coat."""
    wide, high = build.girth
    for side in (1, -1):
        for i in range(7):
            z = build.hip[2] - 0.04 + 0.085 * i
            clay.paint(ball((side * wide * 0.95, build.hip[1] + 0.05 * math.sin(i * 2.2), z), (0.08, 0.085, 0.014), (0, 0, 24 * math.sin(i * 1.3))),
                       GLOW, 0.016)
        for foot in ("Foot", "Hand"):
            clay.paint(ball((side * at["Left" + foot][0], 0, at["Left" + foot][2] + 0.04), (0.09, 0.05, 0.12)), GLOW, 0.03)
    clay.paint(ball(add(build.tail[-1][0], (0, 0.02, 0)), 0.15), GLOW, 0.12)
    clay.paint(ball((0, build.hip[1] + high, (build.hip[2] + build.shoulder[2]) / 2), (0.035, 0.05, 0.4)), GLOW, 0.03)


def ears(build, skin, clay, at, head, nose):
    kx, ky, kz = build.skull
    for side in (1, -1):
        place = lambda x, y, z: add(head, (side * x * kx, y * ky, z * kz))
        skin.sweep([(place(0.55, 0.6, -0.1), 0.052, 0.03), (place(0.85, 1.25, -0.25), 0.042, 0.02), (place(1.05, 1.95, -0.75), 0.004)], COAT,
                   {"Head": 1}, 8, (0, 0, 1))
        skin.sweep([(place(0.56, 0.75, 0.02), 0.034, 0.02), (place(0.83, 1.25, -0.14), 0.025, 0.012), (place(1.0, 1.75, -0.58), 0.003)], GLOW,
                   {"Head": 1}, 6, (0, 0, 1))
    skin.bead(add(nose, (0, build.snout[1] * 0.55, build.snout[1] * 0.75)), (0.032, 0.022, 0.02), INK, {"Head": 1}, 5, 8)


def flame(skin, root, way, size, bone):
    """The stub of a tongue of fire, which the game draws out to `size` times its longest."""
    way = unit(way)
    rings = [(add(root, times(way, 0.07 * size * share - 0.015)), 0.05 * size * (1 - 0.95 * share)) for share in (0, 0.2, 0.4, 0.7, 1)]
    skin.sweep(rings, lambda share, _: ((size, size, size, max(share, 0.02)), 1), {bone: 1}, 7, (1, 0, 0))


def flames(build, skin, clay, at, head, nose):
    """A mane from its brow to its tail, which ends in a torch."""
    line = [(add(head, (0, build.skull[1] * 0.8, 0.02)), "Head", 0.62), (add(head, (0, build.skull[1] * 0.75, -0.1)), "Head", 0.8),
            ((0, 0.69, 0.17), "Nape", 0.85), ((0, 0.6, 0.09), "Neck", 0.8), ((0, 0.565, -0.02), "Chest", 0.7),
            ((0, 0.56, -0.14), "Hips", 0.62), ((0, 0.55, -0.26), "Hips", 0.52)]
    for i, (place, bone, size) in enumerate(line):
        flame(skin, place, (0, 1, -0.5), size, bone)
        if i + 1 < len(line):
            between = mix(place, line[i + 1][0], 0.5)
            for side in (1, -1):
                flame(skin, add(between, (side * 0.06, -0.015, 0)), (side * 0.5, 1, -0.5), 0.72 * size, bone)
    tip = build.tail[-1][0]
    for x, z, size in ((0, 0, 1), (0.04, 0.03, 0.6), (-0.04, 0.03, 0.6), (0.03, -0.05, 0.7), (-0.03, -0.05, 0.7)):
        flame(skin, add(tip, (x, -0.02 - 0.5 * abs(x), z)), (4 * x, 1, 4 * z), size, "Tail3")
    for side, name in ((1, "Left"), (-1, "Right")):
        for foot in ("Foot", "Hand"):
            x, y, z = at["Left" + foot]
            flame(skin, (side * x, y + 0.05, z - 0.035), (0, 0.7, -1), 0.34, name + foot)


def fire_hound():
    return Build(coat=COAT, belly=("8a7c80", 1), dark=COAT, eye=HOT, claw=INK,
                 hip=(0.1, 0.42, -0.22), shoulder=(0.1, 0.42, 0.16), girth=(0.145, 0.165), leg=0.043,
                 neck=(((0, 0.53, 0.2), 0.125), ((0, 0.64, 0.27), 0.105), ((0, 0.71, 0.31), 0.1)),
                 skull=(0.165, 0.14, 0.155), snout=(0.11, 0.07), eyes=0.36, cell=0.034, walk=(0.95, 0.44),
                 tail=(((0, 0.48, -0.34), 0.055), ((0, 0.56, -0.47), 0.06), ((0, 0.69, -0.56), 0.065), ((0, 0.84, -0.57), 0.03)),
                 more=[cracks, ears, flames])


def make():
    write_set("fire-hound", fire_hound(), 0.7, 3, 1, attackSeconds=0.5, lieSec=1,
              dyes={"coat": "7a4a48", "markings": "ff8226"}, effect="fire",
              fire={"reach": 0.34, "pace": 0.9, "colour_core": "ffe27a", "colour_mid": "ff8a1e", "colour_tip": "e0340e"})
