"""A ram in thick wool, with horns that curl around its ears."""
import math

from .body import ASSETS, along, mirrored, wave, write
from .clay import Clay, Skin
from .gait import LEGS, Walker

WOOL, FACE, HOOF = ("ffffff", 1), ("84746c", (1, 1)), ("4a4040", 0)
HORN, RIDGE, INK, EYE, GLINT, ROSE = ("c8a878", 0), ("8f7350", 0), ("1d171c", 0), ("e9b64a", 0), ("ffffff", 0), ("c98f86", 0)

BONES = mirrored({
    "Hips": (None, (0, 0.43, -0.17)),
    "Chest": ("Hips", (0, 0.43, 0.05)),
    "Neck": ("Chest", (0, 0.53, 0.2)),
    "Head": ("Neck", (0, 0.65, 0.3)),
    "Tail1": ("Hips", (0, 0.49, -0.36)),
    "LeftThigh": ("Hips", (0.1, 0.33, -0.2)),
    "LeftShin": ("LeftThigh", (0.105, 0.18, -0.17)),
    "LeftFoot": ("LeftShin", (0.105, 0.06, -0.22)),
    "LeftArm": ("Chest", (0.1, 0.31, 0.14)),
    "LeftForearm": ("LeftArm", (0.1, 0.18, 0.12)),
    "LeftHand": ("LeftForearm", (0.1, 0.06, 0.14)),
})


def wool(clay, centre, radii, puff, count, bones, low=-1.0):
    """Curls, evenly over a ball."""
    for i in range(count):
        y = 1 - (1 - low) * (i + 0.5) / count
        out, around = math.sqrt(max(1 - y * y, 0)), i * 2.39996
        at = tuple(c + r * o for c, r, o in zip(centre, radii, (out * math.sin(around), y, out * math.cos(around))))
        clay.ball(at, puff * (1 + 0.12 * math.sin(i * 1.7)), WOOL, bones(at) if callable(bones) else bones, 0.016)


def ram():
    skin, clay = Skin(), Clay()
    trunk = lambda at: {"Hips": 0.5 - 0.5 * math.tanh(at[2] * 8), "Chest": 0.5 + 0.5 * math.tanh(at[2] * 8)}
    clay.ball((0, 0.43, -0.05), (0.19, 0.175, 0.28), WOOL, trunk((0, 0, -0.05)), 0.02)
    wool(clay, (0, 0.435, -0.05), (0.185, 0.17, 0.275), 0.072, 62, trunk)
    clay.ball((0, 0.55, 0.2), (0.12, 0.14, 0.12), WOOL, "Neck", 0.03)
    wool(clay, (0, 0.56, 0.2), (0.12, 0.13, 0.11), 0.055, 16, "Neck")
    clay.limb([((0, 0.665, 0.3), 0.1), ((0, 0.61, 0.42), 0.064)], FACE, "Head", 0.035)
    clay.ball((0, 0.585, 0.45), (0.062, 0.05, 0.045), FACE, "Head", 0.03)
    wool(clay, (0, 0.745, 0.28), (0.07, 0.03, 0.06), 0.045, 8, "Head", -0.2)
    wool(clay, (0, 0.5, -0.36), (0.03, 0.04, 0.03), 0.04, 5, "Tail1")
    for side, name in ((1, "Left"), (-1, "Right")):
        clay.limb([((side * 0.1, 0.33, -0.2), 0.075), ((side * 0.105, 0.18, -0.17), 0.042),
                   ((side * 0.105, 0.07, -0.22), 0.03)], FACE, [name + "Thigh", name + "Shin"], 0.02)
        clay.limb([((side * 0.1, 0.31, 0.14), 0.065), ((side * 0.1, 0.18, 0.12), 0.04),
                   ((side * 0.1, 0.07, 0.14), 0.03)], FACE, [name + "Arm", name + "Forearm"], 0.02)
        clay.limb([((side * 0.1, 0.67, 0.27), 0.03), ((side * 0.2, 0.64, 0.25), 0.03)], FACE, "Head", 0.03)
    clay.bake(skin, 0.031, 0.03, 0.006, 0.4)

    head = {"Head": 1}
    for side, name in ((1, "Left"), (-1, "Right")):
        at = lambda x, y, z: (side * x, y, z)
        for z, foot in ((-0.215, "Foot"), (0.145, "Hand")):
            skin.sweep([(at(0.103, 0.085, z), 0.034, 0.036), (at(0.103, 0.045, z + 0.006), 0.04, 0.043),
                        (at(0.103, 0, z + 0.014), 0.044, 0.052)], HOOF, {name + foot: 1}, 8, (0, 0, 1))
        skin.bead(at(0.079, 0.675, 0.362), (0.022, 0.029, 0.024), EYE, head, 6, 9, (0, side * 30, 0))
        skin.bead(at(0.085, 0.675, 0.368), (0.018, 0.023, 0.021), INK, head, 6, 8, (0, side * 30, 0))
        skin.bead(at(0.099, 0.687, 0.381), 0.007, GLINT, head, 3, 6)
        skin.bead(at(0.022, 0.592, 0.49), (0.011, 0.008, 0.007), INK, head, 3, 6)
        horn = []
        for i in range(23):
            share = i / 22
            turn = 0.5 + 6.3 * share
            out = 0.125 * (1 - 0.5 * share)
            size = 0.05 * (1 - 0.8 * share ** 1.4) * (1.1 if i % 2 else 0.93)
            horn.append((at(0.075 + 0.115 * share ** 0.9, 0.7 + out * math.cos(turn) - 0.02, 0.27 - out * math.sin(turn)),
                         size))
        skin.sweep(horn, lambda share, _: HORN if round(share * 22) % 2 else RIDGE, head, 8, (1, 0, 0))
    skin.bead((0, 0.567, 0.489), (0.026, 0.007, 0.008), ROSE, head, 3, 7)
    skin.swell("Head", (0, 0.62, 0.25), 1.18)
    return skin


WALKER = Walker(BONES)


def walk(share):
    return WALKER.trot(share, 0.42, 0.5, 0.08, 0.014).turn("Tail1", 0, 14 * wave(share, 2))


def run(share):
    return WALKER.gallop(share, 0.56, 0.34, 0.13, 0.05, 7).turn("Tail1", -25 + 10 * wave(share))


def standing():
    return WALKER.trot(0, 0, 1, 0, 0)


def idle(share):
    breath = wave(share, 2)
    look = along(share, (0, 0), (0.3, 0), (0.4, 20), (0.6, 20), (0.7, -12), (0.88, -12), (1, 0))
    flick = wave(share, 12) if 0.42 < share < 0.55 else 0
    pose = WALKER.stand(standing().move("Hips", 0, 0.004 * breath), -0.004 * breath)
    return pose.turn("Neck", breath, 0.35 * look).turn("Head", -1.5 * breath, 0.65 * look, 0.2 * look).turn(
        "Tail1", 0, 30 * flick)


def idle_eating(share):
    """It crops the grass, and chews."""
    tug = wave(share, 4)
    pose = WALKER.stand(standing()).turn("Chest", 10).turn("Neck", 78 + 3 * tug).turn("Head", -18 - 5 * tug, 8 * wave(share))
    for side in ("Left", "Right"):
        pose.turn(side + "Arm", -10)
    return pose.turn("Tail1", 0, 18 * wave(share, 3))


def headbutt(share):
    """It draws back with its head low, throws itself forward, and shakes it off."""
    back = along(share, (0, 0), (0.22, 1), (0.4, 0), (1, 0))
    thrust = along(share, (0, 0), (0.22, 0), (0.4, 1), (0.55, 1), (1, 0))
    ahead = 0.2 * thrust - 0.09 * back
    low = 0.05 * back + 0.02 * thrust
    pose = standing().move("Hips", 0, -low, ahead).turn("Hips", 4 * back + 3 * thrust)
    WALKER.stand(pose, low, 4 * back + 3 * thrust, ahead)
    return pose.turn("Neck", 34 * back + 30 * thrust).turn("Head", 26 * back + 34 * thrust, 8 * wave(share, 4) * (share > 0.55))


def death(share):
    """It sinks to its knees and tips over."""
    down, over = along(share, (0, 0), (0.45, 1)), along(share, (0.2, 0), (0.75, 1), (0.85, 0.95), (0.95, 1))
    pose = standing().turn("Hips", 0, 0, 84 * over).move("Hips", -0.25 * over, -0.08 * down - 0.1 * over)
    for leg, (late, _) in LEGS.items():
        curl = 24 * down * (1 if late else 0.6)
        pose.turn(leg[0], -curl).turn(leg[1], curl * 1.6)
    return pose.turn("Neck", 10 * down, 0, 12 * over).turn("Head", 14 * down, 0, 8 * over)


CLIPS = [("Walk", 0.55, 16, walk), ("Run", 0.5, 16, run), ("Idle", 5, 40, idle), ("Idle_Eating", 3, 30, idle_eating),
         ("Headbutt", 0.7, 20, headbutt), ("Death", 0.6, 16, death)]


def make():
    write(ASSETS / "models/ram.glb", "Ram", ram(), BONES, CLIPS)
