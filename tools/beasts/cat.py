"""A tabby that carries its tail high."""
from .body import ASSETS, along, mirrored, wave, write
from .clay import Clay, Skin, ball
from .gait import Walker

FUR, STRIPE, WHITE = ("ffffff", 1), ("96806e", (1, 1)), ("fff6ea", 0.12)
ROSE, INK, EYE, GLINT = ("f0a296", 0), ("231a1c", 0), ("9cc653", 0), ("ffffff", 0)

BONES = mirrored({
    "Hips": (None, (0, 0.27, -0.13)),
    "Chest": ("Hips", (0, 0.27, 0.03)),
    "Neck": ("Chest", (0, 0.32, 0.13)),
    "Head": ("Neck", (0, 0.39, 0.18)),
    "Tail1": ("Hips", (0, 0.3, -0.22)),
    "Tail2": ("Tail1", (0, 0.4, -0.3)),
    "Tail3": ("Tail2", (0, 0.51, -0.32)),
    "LeftThigh": ("Hips", (0.055, 0.23, -0.15)),
    "LeftShin": ("LeftThigh", (0.06, 0.13, -0.12)),
    "LeftFoot": ("LeftShin", (0.058, 0.035, -0.165)),
    "LeftArm": ("Chest", (0.05, 0.22, 0.11)),
    "LeftForearm": ("LeftArm", (0.052, 0.125, 0.09)),
    "LeftHand": ("LeftForearm", (0.052, 0.035, 0.11)),
})


def cat():
    skin, clay = Skin(), Clay()
    clay.ball((0, 0.255, -0.14), (0.083, 0.088, 0.1), FUR, "Hips", 0.05)
    clay.ball((0, 0.255, -0.03), (0.082, 0.083, 0.15), FUR, {"Hips": 0.5, "Chest": 0.5}, 0.05)
    clay.ball((0, 0.262, 0.09), (0.083, 0.095, 0.09), FUR, "Chest", 0.05)
    clay.limb([((0, 0.3, 0.12), 0.066), ((0, 0.38, 0.175), 0.062)], FUR, "Neck", 0.05)
    clay.ball((0, 0.435, 0.2), (0.128, 0.108, 0.108), FUR, "Head", 0.04)
    clay.ball((0, 0.402, 0.285), (0.054, 0.034, 0.036), WHITE, "Head", 0.03)
    clay.limb([((0, 0.3, -0.21), 0.03), ((0, 0.38, -0.29), 0.026), ((0, 0.5, -0.32), 0.025), ((0, 0.6, -0.27), 0.024)],
              FUR, ["Tail1", "Tail2", "Tail3"], 0.03)
    for side, name in ((1, "Left"), (-1, "Right")):
        clay.ball((side * 0.078, 0.405, 0.225), (0.052, 0.044, 0.055), FUR, "Head", 0.03)
        clay.limb([((side * 0.055, 0.225, -0.15), 0.056), ((side * 0.06, 0.13, -0.125), 0.038),
                   ((side * 0.058, 0.04, -0.165), 0.025)], FUR, [name + "Thigh", name + "Shin"], 0.025)
        clay.ball((side * 0.058, 0.027, -0.145), (0.034, 0.027, 0.046), WHITE, name + "Foot", 0.015)
        clay.limb([((side * 0.05, 0.22, 0.11), 0.044), ((side * 0.052, 0.125, 0.092), 0.03),
                   ((side * 0.052, 0.04, 0.11), 0.026)], FUR, [name + "Arm", name + "Forearm"], 0.025)
        clay.ball((side * 0.052, 0.027, 0.13), (0.034, 0.027, 0.044), WHITE, name + "Hand", 0.015)
        for z, high in ((0.06, 0.33), (-0.02, 0.325), (-0.1, 0.325), (-0.17, 0.31)):
            clay.paint(ball((side * 0.05, high, z), (0.06, 0.05, 0.013), (0, side * 12, 0)), STRIPE, 0.012)
        clay.paint(ball((side * 0.13, 0.43, 0.2), (0.05, 0.013, 0.05), (0, 0, side * -18)), STRIPE, 0.01)
        clay.paint(ball((side * 0.038, 0.545, 0.235), (0.013, 0.05, 0.06), (20, side * 10, 0)), STRIPE, 0.01)
    clay.paint(ball((0, 0.24, 0.18), (0.05, 0.07, 0.05)), WHITE, 0.025)
    clay.paint(ball((0, 0.16, -0.02), (0.06, 0.03, 0.16)), WHITE, 0.025)
    clay.paint(ball((0, 0.55, 0.245), (0.012, 0.05, 0.06), (20, 0, 0)), STRIPE, 0.01)
    for y, z in ((0.37, -0.29), (0.45, -0.315), (0.53, -0.315), (0.62, -0.26)):
        clay.paint(ball((0, y, z), (0.05, 0.016, 0.05), (0 if y > 0.4 else 40, 0, 0)), STRIPE, 0.012)
    clay.bake(skin, 0.0235, 0.025, 0.005, 0.42)

    head = {"Head": 1}
    clay.line(skin, [(-0.034, 0.397, 0.31), (-0.018, 0.387, 0.32), (0, 0.401, 0.33), (0.018, 0.387, 0.32), (0.034, 0.397, 0.31)], 0.0036,
              ("6a4038", 0), head)
    skin.bead((0, 0.416, 0.319), (0.015, 0.0105, 0.01), ROSE, head, 4, 7)
    for side in (1, -1):
        skin.sweep([((side * 0.072, 0.505, 0.19), 0.05, 0.03), ((side * 0.088, 0.555, 0.185), 0.034, 0.02),
                    ((side * 0.103, 0.61, 0.18), 0.006, 0.006)], FUR, head, 8, (0, 0, 1))
        skin.sweep([((side * 0.073, 0.515, 0.205), 0.034, 0.024), ((side * 0.087, 0.552, 0.197), 0.021, 0.014),
                    ((side * 0.098, 0.588, 0.186), 0.005, 0.005)], ROSE, head, 6, (0, 0, 1))
        at = lambda x, y, z: (side * x, y, z)
        skin.bead(at(0.056, 0.446, 0.286), (0.031, 0.035, 0.02), EYE, head, 6, 10, (0, side * 24, 0))
        skin.bead(at(0.057, 0.446, 0.293), (0.022, 0.03, 0.018), INK, head, 6, 9, (0, side * 24, 0))
        skin.bead((side * 0.056 + 0.008, 0.459, 0.309), 0.0085, GLINT, head, 4, 6)
    return skin


WALKER = Walker(BONES)


def tail(pose, share, times=1, wide=10):
    for i, bone in enumerate(("Tail1", "Tail2", "Tail3")):
        pose.turn(bone, 4 * wave(share, times, 0.1 * i), 0, wide * wave(share, times, 0.14 * i))
    return pose


def walk(share):
    pose = WALKER.trot(share, 0.3, 0.36, 0.06, 0.014)
    return tail(pose, share, 1, 7)


def idle(share):
    """It breathes, and looks who is there."""
    breath = wave(share, 2)
    look = along(share, (0, 0), (0.25, 0), (0.33, 24), (0.55, 24), (0.63, -14), (0.85, -14), (0.95, 0), (1, 0))
    pose = WALKER.stand(tail(WALKER.trot(0, 0, 1, 0, 0), share, 1, 14).move("Hips", 0, 0.003 * breath), -0.003 * breath)
    tip = 0.25 * abs(look)
    return pose.turn("Head", -2 - 1.5 * breath, 0.75 * look, tip if look > 0 else -tip).turn("Neck", breath, 0.25 * look)


def idle_eating(share):
    """It sniffs at the ground, and then licks its nose."""
    down = along(share, (0, 0.9), (0.6, 0.9), (0.7, 0.75), (0.8, 0.9), (1, 0.9))
    sniff = wave(share, 8) * (1 if share < 0.6 else 0.3)
    pose = WALKER.stand(tail(WALKER.trot(0, 0, 1, 0, 0), share, 1, 16), 0)
    pose.turn("Chest", 20 * down).turn("Neck", 74 * down).turn("Head", -34 * down + 4 * sniff, 8 * wave(share))
    for side in ("Left", "Right"):
        pose.turn(side + "Arm", -44 * down).turn(side + "Forearm", 38 * down).turn(side + "Hand", -14 * down)
    return pose


CLIPS = [("Walk", 0.27, 16, walk), ("Idle", 5, 40, idle), ("Idle_Eating", 3.6, 36, idle_eating)]


def make():
    write(ASSETS / "models/cat.glb", "Cat", cat(), BONES, CLIPS)
