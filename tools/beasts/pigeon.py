"""A pigeon. On the wing its folded wings shrink into its body, and when it sits the spread ones do."""
import math

from .body import ASSETS, Pose, along, mirrored, wave, write
from .clay import Clay, Skin, ball, mix, smooth

SCALE = 1 / 2.2  # the game shows it so much larger

GREY, PALE, BAR = ("ffffff", 1), ("ffffff", 0.45), ("62626f", (1, 1))
GREEN, PLUM, FOOT, BEAK, WHITE, INK, EYE = "62a58f", "927ab0", "e2746c", "4a4450", "ffffff", "1b1722", "f08a2c"

BONES = mirrored({
    "Body": (None, (0, 0.17, 0)),
    "Neck": ("Body", (0, 0.235, 0.085)),
    "Head": ("Neck", (0, 0.335, 0.125)),
    "Tail": ("Body", (0, 0.155, -0.14)),
    "LeftWing": ("Body", (0.06, 0.235, 0.03)),
    "LeftWrist": ("LeftWing", (0.2, 0.24, 0.04)),
    "LeftFold": ("Body", (0.07, 0.195, 0.03)),
    "LeftLeg": ("Body", (0.045, 0.08, 0.0)),
})


def body():
    clay = Clay()
    clay.ball((0, 0.165, -0.01), (0.114, 0.108, 0.165), GREY, "Body", turn=(-24, 0, 0))
    clay.ball((0, 0.185, 0.065), (0.104, 0.102, 0.098), GREY, "Body", 0.05)
    clay.ball((0, 0.155, -0.14), (0.06, 0.045, 0.08), GREY, "Body", 0.05, turn=(-12, 0, 0))
    clay.limb([((0, 0.24, 0.09), 0.078), ((0, 0.32, 0.122), 0.058)], GREY, "Neck", 0.04)
    clay.ball((0, 0.362, 0.14), (0.068, 0.064, 0.07), GREY, "Head", 0.03)
    clay.paint(ball((0, 0.25, 0.1), (0.13, 0.05, 0.13), (22, 0, 0)), (GREEN, 0), 0.03)
    clay.paint(ball((0, 0.205, 0.13), (0.1, 0.03, 0.1), (30, 0, 0)), (PLUM, 0), 0.03)
    clay.paint(ball((0, 0.09, 0.0), (0.09, 0.05, 0.13)), PALE, 0.03)
    return clay


def wing(skin, side):
    """Spread to the side, a little bent at the wrist, with a scalloped edge behind."""
    columns, rows = 21, 5
    top = []
    for k in range(columns):
        out = k / (columns - 1)
        front = 0.075 + 0.05 * math.sin(math.pi * min(out * 1.25, 1)) - 0.2 * max(out - 0.45, 0) ** 1.5
        feathers = 0.022 * abs(math.sin(math.pi * out * 6.5)) ** 0.7
        deep = 0.185 * (1 - 0.25 * out - 0.68 * out ** 5) + feathers * (1 - 0.5 * out)
        rise = 0.03 * math.sin(math.pi * out * 0.9)
        top.append([(side * (0.045 + 0.37 * out), 0.235 + rise - 0.03 * (row / (rows - 1)) ** 2 * (1 - out),
                     front - deep * row / (rows - 1)) for row in range(rows)])
    if side < 0:
        top = top[::-1]

    def paint(along_, across, above):
        out = along_ if side > 0 else 1 - along_
        if across > 0.9 or out > 0.88:
            return BAR
        if above and 0.4 < across < 0.6 and out < 0.66:
            return BAR
        return GREY if above else PALE

    def bones(along_, _):
        out = along_ if side > 0 else 1 - along_
        tip = smooth(0.3, 0.5, out)
        name = "Left" if side > 0 else "Right"
        return {name + "Wing": 1 - tip, name + "Wrist": tip}
    skin.sheet(top, 0.012, paint, bones)


def folded(skin, side):
    """From the shoulder to where the tips cross over the tail."""
    stops = [(0, (0.075, 0.205, 0.075), 0.012, 0.028), (0.2, (0.097, 0.195, 0.03), 0.026, 0.066),
             (0.5, (0.1, 0.17, -0.07), 0.03, 0.076), (0.8, (0.062, 0.145, -0.2), 0.022, 0.042),
             (1, (0.022, 0.142, -0.31), 0.006, 0.01)]
    rings = []
    for i in range(15):
        share = i / 14
        (a, at_a, *size_a), (b, at_b, *size_b) = next(pair for pair in zip(stops, stops[1:]) if share <= pair[1][0])
        x, y, z = mix(at_a, at_b, (share - a) / (b - a))
        rings.append(((side * x, y, z), *mix(size_a, size_b, smooth(a, b, share))))

    def paint(share, _):
        return BAR if 0.42 < share < 0.52 or 0.63 < share < 0.73 or share > 0.85 else GREY
    skin.sweep(rings, paint, {"LeftFold" if side > 0 else "RightFold": 1}, 12)


def tail(skin):
    rows, columns = 6, 7
    top = [[((x - 0.5) * (0.07 + 0.12 * back), 0.165 - 0.05 * back - 0.012 * (x * 2 - 1) ** 2,
             -0.14 - 0.2 * back + 0.03 * (x * 2 - 1) ** 2) for x in (i / (columns - 1) for i in range(columns))]
           for back in (i / (rows - 1) for i in range(rows))]
    skin.sheet(top, 0.014, lambda back, *_: BAR if 0.55 < back < 0.9 else GREY, {"Tail": 1})


def pigeon():
    skin = Skin()
    body().bake(skin, 0.024, 0.03, 0.006, 0.42)
    head = {"Head": 1}
    skin.sweep([((0, 0.356, 0.2), 0.018, 0.015), ((0, 0.349, 0.227), 0.012, 0.011), ((0, 0.336, 0.246), 0.003)],
               (BEAK, 0), head, 7)
    skin.bead((0, 0.367, 0.209), (0.015, 0.009, 0.013), (WHITE, 0), head, 4, 7)
    tail(skin)
    for side, name in ((1, "Left"), (-1, "Right")):
        skin.bead((side * 0.052, 0.372, 0.171), (0.014, 0.0215, 0.0205), (EYE, 0), head, 5, 9)
        skin.bead((side * 0.057, 0.373, 0.174), (0.013, 0.0175, 0.017), (INK, 0), head, 5, 8)
        skin.bead((side * 0.066, 0.381, 0.181), 0.0055, (WHITE, 0), head, 3, 5)
        wing(skin, side)
        folded(skin, side)
        leg = {name + "Leg": 1}
        x = side * 0.045
        skin.sweep([((x, 0.1, -0.005), 0.026), ((x, 0.05, 0), 0.012), ((x, 0.012, 0), 0.011)], (FOOT, 0), leg, 6)
        for toe in (-0.5, 0.0, 0.5):
            skin.sweep([((x, 0.012, -0.005), 0.01), ((x + toe * 0.05, 0.007, 0.05 - 0.01 * abs(toe)), 0.006)],
                       (FOOT, 0), leg, 5)
        skin.sweep([((x, 0.012, 0), 0.01), ((x, 0.006, -0.03), 0.005)], (FOOT, 0), leg, 5)
    return skin


def fly(share):
    """Two beats: the wings come down stretched and go up bent."""
    beat = share * 2
    up, bend = wave(beat), wave(beat, late=0.2)
    pose = Pose().turn("Body", 22 + 2 * up).move("Body", 0, 0.03 - 0.022 * up)
    pose.turn("Neck", 22).turn("Head", -40 - 2 * up).turn("Tail", -12 + 5 * bend)
    for name, side in (("Left", 1), ("Right", -1)):
        pose.turn(name + "Wing", -14 - 6 * bend, 0, side * (14 + 46 * up))
        pose.turn(name + "Wrist", 0, side * (6 + 8 * bend), side * (-4 + 30 * bend))
        pose.size(name + "Fold", 0.4)
        pose.turn(name + "Leg", 70)
    return pose


def sit(share):
    """It looks about in jerks, as pigeons do."""
    yaw = along(share, (0, 0), (0.1, 0), (0.13, 32), (0.32, 32), (0.35, -8), (0.5, -8), (0.53, -38), (0.74, -38),
                (0.78, 10), (0.93, 10), (0.97, 0), (1, 0))
    tip = along(share, (0, 0), (0.32, 0), (0.35, 12), (0.5, 12), (0.53, 0), (0.78, 0), (0.82, 14), (0.87, -4), (0.93, 0))
    breath = wave(share, 3)
    pose = Pose().turn("Body", -3 + 0.8 * breath).turn("Neck", 0, yaw * 0.4).turn("Head", tip, yaw * 0.6, tip * 0.5)
    pose.turn("Tail", 6 + 2 * breath)
    for name, side in (("Left", 1), ("Right", -1)):
        pose.size(name + "Wing", 0.03).turn(name + "Leg", 3 - 0.8 * breath).turn(name + "Fold", 0, 0, side * breath)
    return pose


CLIPS = [("Fly", 1, 24, fly), ("Sit", 4.8, 60, sit)]


def make():
    write(ASSETS / "models/pigeon.glb", "Pigeon", pigeon(), BONES, CLIPS, SCALE)
