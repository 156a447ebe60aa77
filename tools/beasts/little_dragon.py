"""A small dragon with a big head, which hangs in the air on short wings."""
from .body import ASSETS, Pose, along, mirrored, wave, write
from .clay import Clay, Skin, ball
from .wings import beat, leather

SCALE = 1 / 0.18  # the game shows it so much smaller

SCALES, DARKER, BELLY = ("ffffff", 1), ("b49a92", 1), ("ffdf96", (0.25, 1))
SAIL, SPIKE, HORN = ("ffd0a0", (0.7, 1)), ("ffc860", (0.1, 1)), ("f3e3c2", 0)
EYE, INK, GLINT = ("f7c23c", 0), ("2a1418", 0), ("ffffff", 0)

BONES = mirrored({
    "Body": (None, (0, 0.24, 0)),
    "Neck": ("Body", (0, 0.33, 0.01)),
    "Head": ("Neck", (0, 0.39, 0.03)),
    "Tail1": ("Body", (0, 0.15, -0.07)),
    "Tail2": ("Tail1", (0, 0.09, -0.18)),
    "Tail3": ("Tail2", (0, 0.11, -0.29)),
    "LeftWing": ("Body", (0.05, 0.31, -0.06)),
    "LeftWrist": ("LeftWing", (0.2, 0.37, -0.02)),
    "LeftArm": ("Body", (0.075, 0.28, 0.05)),
    "LeftLeg": ("Body", (0.065, 0.15, 0.03)),
})


def little_dragon():
    skin, clay = Skin(), Clay()
    clay.ball((0, 0.2, 0), (0.107, 0.12, 0.105), SCALES, "Body", 0.05)
    clay.ball((0, 0.29, 0.005), (0.082, 0.085, 0.08), SCALES, "Body", 0.05)
    clay.ball((0, 0.43, 0.04), (0.128, 0.106, 0.115), SCALES, "Head", 0.04)
    clay.ball((0, 0.405, 0.14), (0.074, 0.05, 0.062), SCALES, "Head", 0.035)
    clay.limb([((0, 0.14, -0.06), 0.07), ((0, 0.09, -0.18), 0.046), ((0, 0.11, -0.29), 0.03), ((0, 0.2, -0.35), 0.018)], SCALES,
              ["Tail1", "Tail2", "Tail3"], 0.03)
    for side, name in ((1, "Left"), (-1, "Right")):
        clay.ball((side * 0.085, 0.405, 0.07), (0.045, 0.045, 0.05), SCALES, "Head", 0.03)
        clay.limb([((side * 0.07, 0.29, 0.05), 0.03), ((side * 0.095, 0.235, 0.095), 0.024), ((side * 0.075, 0.225, 0.13), 0.025)],
                  SCALES, name + "Arm", 0.012)
        clay.limb([((side * 0.065, 0.16, 0.03), 0.055), ((side * 0.078, 0.09, 0.065), 0.036)], SCALES, name + "Leg", 0.02)
        clay.ball((side * 0.08, 0.06, 0.085), (0.036, 0.026, 0.052), SCALES, name + "Leg", 0.015)
        clay.paint(ball((side * 0.026, 0.43, 0.2), 0.011), DARKER, 0.006)
    clay.paint(ball((0, 0.2, 0.1), (0.07, 0.125, 0.06)), BELLY, 0.014)
    clay.paint(ball((0, 0.365, 0.13), (0.07, 0.022, 0.08)), BELLY, 0.014)
    clay.bake(skin, 0.0225, 0.022, 0.005, 0.4)

    head = {"Head": 1}
    clay.line(skin, [(-0.078, 0.41, 0.16), (-0.055, 0.388, 0.19), (0, 0.381, 0.21), (0.055, 0.388, 0.19), (0.078, 0.41, 0.16)], 0.0042,
              ("7a3a34", 1), head)
    for side, name in ((1, "Left"), (-1, "Right")):
        at = lambda x, y, z: (side * x, y, z)
        skin.bead(at(0.066, 0.462, 0.123), (0.034, 0.041, 0.022), EYE, head, 6, 10, (-8, side * 27, 0))
        skin.bead(at(0.067, 0.461, 0.13), (0.024, 0.034, 0.0205), INK, head, 6, 9, (-8, side * 27, 0))
        skin.bead((side * 0.066 + 0.009, 0.477, 0.147), 0.0095, GLINT, head, 4, 6)
        skin.sweep([(at(0.055, 0.515, 0.01), 0.022), (at(0.072, 0.56, -0.025), 0.015), (at(0.078, 0.6, -0.065), 0.003)], HORN, head, 7)
        skin.sweep([(at(0.105, 0.43, 0.0), 0.03, 0.012), (at(0.155, 0.45, -0.035), 0.024, 0.008), (at(0.2, 0.475, -0.075), 0.003)],
                   SAIL, head, 6)
        leather(skin, side, at(0.04, 0.31, -0.06), 0.34, 0.26, DARKER, SAIL, 0.009)
        for toe in (-0.022, 0, 0.022):
            skin.sweep([(at(0.08 + toe, 0.05, 0.128), 0.009), (at(0.08 + toe, 0.042, 0.15), 0.002)], HORN, {name + "Leg": 1}, 5)
    spikes = [((0, 0.53, 0.06), "Head"), ((0, 0.535, -0.01), "Head"), ((0, 0.47, -0.07), "Head"), ((0, 0.33, -0.075), "Body"),
              ((0, 0.255, -0.1), "Body"), ((0, 0.16, -0.12), "Tail1"), ((0, 0.125, -0.21), "Tail2")]
    for (x, y, z), bone in spikes:
        skin.sweep([((x, y - 0.01, z + 0.004), 0.009, 0.024), ((x, y + 0.022, z - 0.02), 0.006, 0.013), ((x, y + 0.04, z - 0.042), 0.002)],
                   SPIKE, {bone: 1}, 6, (0, 0, 1))
    skin.sweep([((0, 0.19, -0.345), 0.014, 0.012), ((0, 0.215, -0.355), 0.046, 0.013), ((0, 0.25, -0.362), 0.034, 0.011),
                ((0, 0.305, -0.37), 0.003)], SPIKE, {"Tail3": 1}, 8, (0, 0, 1))
    return skin


def hang(share, beats):
    """It bobs below its wings, with its tail swinging behind."""
    up, bend = wave(share, beats), wave(share, beats, 0.2)
    pose = beat(Pose().move("Body", 0, 0.02 * wave(share, beats, 0.5)), up, bend)
    for i, bone in enumerate(("Tail1", "Tail2", "Tail3")):
        pose.turn(bone, 5 * wave(share, beats, 0.15 * i), 14 * wave(share, 1, 0.12 * i))
    for name, side in (("Left", 1), ("Right", -1)):
        pose.turn(name + "Leg", 12 + 6 * bend, 0, side * 3 * up).turn(name + "Arm", -8 * bend)
    return pose


def flying(share):
    return hang(share, 3).turn("Body", 4).turn("Head", -3 + 2 * wave(share, 3, 0.4), 9 * wave(share), 3 * wave(share, 1, 0.2))


def attack(share):
    """It draws its head back, and bites."""
    back = along(share, (0, 0), (0.25, 1), (0.42, 0), (1, 0))
    bite = along(share, (0, 0), (0.25, 0), (0.42, 1), (0.6, 1), (1, 0))
    pose = hang(share, 2).move("Body", 0, 0.02 * back - 0.03 * bite, 0.14 * bite - 0.06 * back)
    pose.turn("Body", 30 * bite - 16 * back).turn("Neck", 14 * bite - 12 * back).turn("Head", -24 * bite - 10 * back)
    for name in ("Left", "Right"):
        pose.turn(name + "Arm", -70 * bite).turn(name + "Leg", 25 * bite)
    return pose


def death(share):
    """Its wings fail, and it turns over as it drops."""
    down = along(share, (0, 0), (0.9, 1), (1, 1))
    pose = hang(share * (1 - share), 2).move("Body", 0, -0.62 * down * down).turn("Body", -70 * down, 60 * down, 24 * down)
    for name, side in (("Left", 1), ("Right", -1)):
        pose.turn(name + "Wing", 0, 0, side * 50 * down).turn(name + "Leg", -30 * down).turn(name + "Arm", -50 * down)
    return pose.turn("Head", -20 * down)


CLIPS = [("DragonArmature|Dragon_Flying", 1.5, 36, flying), ("DragonArmature|Dragon_Attack", 0.6, 20, attack),
         ("DragonArmature|Dragon_Death", 0.7, 16, death)]


def make():
    write(ASSETS / "models/little_dragon.glb", "LittleDragon", little_dragon(), BONES, CLIPS, SCALE)
