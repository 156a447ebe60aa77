"""A hound of embers: charred, glowing in its cracks, and burning all over."""
import math

from .beast import Build, crest, write_set
from .clay import add, ball

CHAR, GLOW, HOT = ("4a2a2c", 0), ("ff7a24", 0), ("ffd768", 0)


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
    clay.paint(ball(add(build.tail[-1][0], (0, 0.02, 0)), 0.15), HOT, 0.12)
    clay.paint(ball((0, build.hip[1] + high, (build.hip[2] + build.shoulder[2]) / 2), (0.035, 0.05, 0.4)), GLOW, 0.03)


def ears(build, skin, clay, at, head, nose):
    kx, ky, kz = build.skull
    for side in (1, -1):
        place = lambda x, y, z: add(head, (side * x * kx, y * ky, z * kz))
        skin.sweep([(place(0.55, 0.6, -0.1), 0.052, 0.03), (place(0.85, 1.25, -0.25), 0.042, 0.02), (place(1.05, 1.95, -0.75), 0.004)], CHAR,
                   {"Head": 1}, 8, (0, 0, 1))
        skin.sweep([(place(0.56, 0.75, 0.02), 0.034, 0.02), (place(0.83, 1.25, -0.14), 0.025, 0.012), (place(1.0, 1.75, -0.58), 0.003)], GLOW,
                   {"Head": 1}, 6, (0, 0, 1))
    skin.bead(add(nose, (0, build.snout[1] * 0.55, build.snout[1] * 0.75)), (0.032, 0.022, 0.02), ("1a1013", 0), {"Head": 1}, 5, 8)


def fire_hound():
    return Build(coat=CHAR, belly=("7a3a2a", 0), dark=CHAR, eye=HOT, claw=("1a1013", 0),
                 hip=(0.1, 0.42, -0.22), shoulder=(0.1, 0.42, 0.16), girth=(0.145, 0.165), leg=0.043,
                 neck=(((0, 0.53, 0.2), 0.125), ((0, 0.64, 0.27), 0.105), ((0, 0.71, 0.31), 0.1)),
                 skull=(0.165, 0.14, 0.155), snout=(0.11, 0.07), eyes=0.36, cell=0.034,
                 tail=(((0, 0.48, -0.34), 0.055), ((0, 0.56, -0.47), 0.06), ((0, 0.69, -0.56), 0.065), ((0, 0.84, -0.57), 0.03)),
                 more=[cracks, ears, crest(("ff8a26", 0), 0.15, 0.9, 0.075), crest(HOT, 0.105, 0.8, 0.1)])


def make():
    write_set("fire-hound", fire_hound(), 0.7, 3, 1, attackSeconds=0.5, lieSec=1, effect="fire", fire={"reach": 0.16, "pace": 0.6})
