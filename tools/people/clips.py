"""How people move: each clip gives the pose for a share of its time."""
from collections import namedtuple

from .gait import Gait, eased, mixed, standing, wave
from .pose import SIDES, Pose

# `keys` are those of the bones. `shut` are the times at which the eyes are closed; `wind` blows back hair and hats.
Clip = namedtuple("Clip", "name seconds keys pose loops shut wind", defaults=(True, (), 0))

WALK = Gait(3.125, 0.72, 0.34, 0.33, [(0.3, -0.3, 0.33), (0.62, 0.1, 0.29), (0.88, 0.31, 0.15)], 0.055, 0.02, 56)
RUN = Gait(6.4, 0.5, 0.36, 0.38, [(0.3, -0.33, 0.46), (0.6, 0.1, 0.4), (0.86, 0.36, 0.2)], 0.07, 0.03, 62)


def walk(share):
    pose = WALK.pose(share, 4, 9, 3)
    left = wave(share, late=0.25)  # the left arm goes ahead with the right leg
    pose.turn("Spine", 2, -left * 4).turn("Chest", 1, -left * 7).turn("UpperChest", 0, -left * 4)
    pose.turn("Neck", -3, left * 4).turn("Head", -3 + 1.5 * wave(share, 2), left * 4, 2 * wave(share, late=0.1))
    for side, sign in SIDES:
        pose.swing(side, 4 + 34 * sign * left, 17, 34 + 20 * max(sign * left, 0), 25)
    return pose


def run(share):
    pose = RUN.pose(share, 10, 13, 4)
    left = wave(share, late=0.25)
    pose.turn("Spine", 4, -left * 6).turn("Chest", 3, -left * 9).turn("UpperChest", 0, -left * 5)
    pose.turn("Neck", -8, left * 6).turn("Head", -7 + 2 * wave(share, 2), left * 6, 2 * wave(share, late=0.1))
    for side, sign in SIDES:
        pose.swing(side, 2 + 52 * sign * left, 20, 88 + 14 * sign * left, 30)
    return pose


def idle(share):
    """Breathes, shifts its weight, and looks who is there."""
    breath, over = wave(share, 2), wave(share)
    look = eased([(0, 0), (0.28, 0), (0.36, 1), (0.55, 1), (0.63, -0.6), (0.82, -0.6), (0.92, 0), (1, 0)], share)
    pose = Pose()
    pose.hips = (0.012 * over, -0.005 + 0.002 * breath, 0)
    pose.turn("Hips", 0, 0, 1.6 * over).turn("Spine", -1 + 0.6 * breath, 0, -1.2 * over).turn("Chest", -1.2 * breath)
    pose.turn("UpperChest", -0.6 * breath, 3 * look).turn("Neck", 1, 5 * look)
    pose.turn("Head", 1 + 1.2 * breath, 14 * look, 3 * abs(look) - 0.8 * over)
    for side, sign in SIDES:
        pose.swing(side, 2 + 1.5 * breath, 18 + 1.5 * breath, 20 + 2 * breath, 40)
    return standing(pose)


def idle_proud(share):
    """A hand on her hip, and a long look down at whoever that is."""
    pose = idle(share)
    sway = wave(share)
    pose.turn("Hips", 0, 5, 2).turn("UpperChest", 0, 0, -2).turn("Head", 2 * sway, -3, -5)
    pose.arm("Left", (0.245, 0.87, 0.03), (1, 0.1, -0.35))
    pose.swing("Right", 6, 22 + 2 * sway, 34, 30)
    return standing(pose, 0.105, (0.03, -0.03), 14)


def idle_thoughtful(share):
    """Strokes his beard, slowly, down to its end."""
    pose = idle(share)
    stroke = eased([(0, 0), (0.12, 0), (0.22, 0.1), (0.4, 1), (0.5, 0.1), (0.68, 1), (0.78, 0), (1, 0)], share)
    there = eased([(0, 0), (0.08, 0), (0.2, 1), (0.7, 1), (0.82, 0), (1, 0)], share)
    pose.turn("Head", 4 * there, 4 * there, 3 * there)
    rests = (-0.27, 0.93, 0.05)
    beard = (-0.05, 1.24 - 0.2 * stroke, 0.31 + 0.01 * stroke)
    pose.arm("Right", tuple(a + (b - a) * there for a, b in zip(rests, beard)), (-0.8, -0.6, -0.4))
    pose.arm("Left", (0.13, 0.92, -0.2), (1, 0, -0.5))
    return standing(pose)


def idle_restless(share):
    """Bounces on its toes: what happens next?"""
    hop, look = abs(wave(share, 3)), eased([(0, 0), (0.1, 1), (0.35, 1), (0.42, -1), (0.7, -1), (0.78, 0), (1, 0)],
                                           share)
    pose = Pose()
    pose.hips = (0.016 * wave(share, 1.5 * 2), -0.03 + 0.035 * hop, 0)
    pose.turn("Spine", 3 - 3 * hop).turn("Chest", 0, 5 * look).turn("Neck", 0, 8 * look)
    pose.turn("Head", -3 + 3 * hop, 16 * look, 6 * look)
    for side, sign in SIDES:
        pose.swing(side, -8 + 14 * hop, 30 + 10 * hop, 44 + 14 * hop, 20)
        heel = 18 * hop
        pose.leg(side, (sign * 0.1, 0.1 + 0.03 * hop, 0.012 * hop), heel, sign * 10)
        pose.turn(side + "Toes", -heel)
    return pose


def idle_shy(share):
    """Pulls the scarf straight, and looks at the tips of the shoes."""
    pose = idle(share)
    there = eased([(0, 0), (0.3, 0), (0.4, 1), (0.62, 1), (0.72, 0), (1, 0)], share)
    tug = wave(share, 9) * there * (0.4 < share < 0.62)
    pose.turn("Head", 10 * there, -4 * there)
    for side, sign, at in (("Right", -1, (-0.05, 1.2 + 0.012 * tug, 0.245)),
                           ("Left", 1, (0.09, 1.16 - 0.012 * tug, 0.245))):
        rests = (sign * 0.26, 0.93, 0.06)
        pose.arm(side, tuple(a + (b - a) * there for a, b in zip(rests, at)), (sign * 0.9, -0.7, -0.4))
    return standing(pose, 0.085, (0, 0), -6)


def idle_calm(share):
    """Hands folded, rocking a little."""
    pose = idle(share)
    over = wave(share)
    pose.turn("Spine", 0, 0, 1.5 * over).turn("Head", 0, 0, 3 * over)
    breath = 0.005 * wave(share, 2)
    for side, sign in SIDES:
        pose.arm(side, (sign * 0.055, 0.99 + breath + 0.02 * (sign > 0), 0.235), (sign * 1, -0.5, -0.2))
    return standing(pose, 0.1, (0, 0), 12)


def talk(share):
    """Tells with both hands, and nods."""
    breath, nod = wave(share, 2), wave(share, 4)
    tell = eased([(0, 0.3), (0.14, 1), (0.3, 0.55), (0.42, 1), (0.6, 0.15), (0.8, 0.25), (1, 0.3)], share)
    other = eased([(0, 0.1), (0.35, 0.15), (0.5, 0.8), (0.62, 1), (0.78, 0.9), (0.92, 0.1), (1, 0.1)], share)
    pose = Pose()
    pose.hips = (0.01 * wave(share), -0.005, 0)
    pose.turn("Spine", 1 + breath).turn("Chest", 0, 4 * (other - tell)).turn("Neck", 2)
    pose.turn("Head", 2 + 4 * nod * (0.3 + 0.7 * tell), 5 * (tell - other), 5 * wave(share, late=0.1))
    for side, much in (("Right", tell), ("Left", other)):
        pose.swing(side, 4 + 24 * much, 18 + 10 * much, 22 + 76 * much + 5 * nod * much, 35 - 45 * much)
        pose.turn(side + "Hand", -14 * much)
    return standing(pose)


def jump(share):
    """Pushes off, flies with one arm ahead and the other behind, and reaches for the ground."""
    up = eased([(0, 0), (0.3, 1), (0.62, 1), (1, 0)], share)
    pose = Pose()
    pose.hips = (0, eased([(0, -0.09), (0.18, 0.02), (0.7, 0), (1, -0.11)], share), 0)
    pose.turn("Hips", eased([(0, 14), (0.3, 8), (0.7, 2), (1, 12)], share), -10 * up)
    pose.turn("Spine", eased([(0, 10), (0.3, -6), (0.7, 2), (1, 10)], share), 6 * up).turn("Chest", 0, 10 * up)
    pose.turn("Head", -6 - 6 * up, -6 * up)
    reach = {"Left": ([(0, 0.1), (0.3, 0.26), (0.7, 0.26), (1, 0.1)], [(0, 0.1), (0.3, 0.36), (0.7, 0.25), (1, 0.1)]),
             "Right": ([(0, -0.05), (0.25, -0.3), (0.6, -0.24), (1, 0)],
                       [(0, 0.1), (0.25, 0.2), (0.6, 0.3), (1, 0.1)])}
    for side, sign in SIDES:
        ahead, high = (eased(stops, share) for stops in reach[side])
        pose.leg(side, (sign * 0.1, high, ahead), eased([(0, 10), (0.25, 46), (0.7, 10), (1, 0)], share))
    pose.swing("Right", eased([(0, -38), (0.3, 122), (0.6, 96), (1, 10)], share), 20 + 16 * up, 34 - 16 * up, 20)
    pose.swing("Left", eased([(0, -38), (0.3, -34), (0.6, -20), (1, 5)], share), 20 + 42 * up, 30 - 6 * up, 20)
    return pose


def punch(share):
    """Raises its right hand high, and throws it and the whole body forward."""
    up = eased([(0, 0.35), (0.2, 1), (0.4, 0), (1, 0)], share)
    out = eased([(0, 0), (0.2, 0), (0.4, 1), (0.64, 0.94), (1, 0)], share)
    pose = Pose()
    pose.hips = (0, -0.03 - 0.05 * out + 0.02 * up, 0.11 * out - 0.05 * up)
    pose.turn("Hips", 2 + 8 * out - 4 * up, 16 * out - 12 * up).turn("Spine", 8 * out - 8 * up, 8 * out - 8 * up)
    pose.turn("Chest", 6 * out - 8 * up, 12 * out - 12 * up).turn("UpperChest", 0, 8 * out - 6 * up)
    pose.turn("Neck", -8 * out + 6 * up, -18 * out + 16 * up).turn("Head", -8 * out + 6 * up, -24 * out + 18 * up)
    pose.swing("Right", 158 * up + 92 * out, 22 + 16 * up - 8 * out, 44 * up + 4 * out + 16 * (1 - max(up, out)), 10)
    pose.turn("RightHand", -34 * out)
    pose.swing("Left", 46 * up - 40 * out, 26 + 22 * out, 50 * up + 36 * out, 40)
    return standing(pose, 0.11, (0.14, -0.14), 10)


def hit_chest(share):
    """Thrown back by a blow, and up again."""
    hit = eased([(0, 0), (0.2, 1), (0.4, 0.8), (1, 0)], share)
    shake = wave(share, 2) * (1 - share)
    pose = Pose()
    pose.hips = (0, -0.045 * hit - 0.01, -0.1 * hit)
    pose.turn("Hips", -5 * hit).turn("Spine", 20 * hit).turn("Chest", 14 * hit).turn("UpperChest", 4 * hit, 6 * shake)
    pose.turn("Neck", -6 * hit).turn("Head", 12 * hit, 6 * shake, 5 * shake)
    for side, _ in SIDES:
        pose.swing(side, 40 * hit, 20 + 22 * hit, 24 + 46 * hit, 30)
    return standing(pose, 0.11, (0.03, -0.07 * hit))


def fall(share):
    """Falls on its back, bounces a little and lies there."""
    tip = mixed([(0, 0), (0.12, -2), (0.3, -24), (0.52, -88), (0.62, -80), (0.72, -89), (0.8, -87), (0.88, -89),
                 (1, -89)],
                share)
    down = mixed([(0, 0), (0.12, -0.04), (0.3, -0.2), (0.52, -0.585), (0.62, -0.55), (0.72, -0.585), (1, -0.585)],
                 share)
    give = eased([(0, 0), (0.15, 0.8), (0.3, 1), (0.55, 0.25), (1, 0)], share)
    curl = eased([(0, 0), (0.12, -0.5), (0.32, 0.75), (0.55, 0.3), (1, 0)], share)
    lies = eased([(0, 0), (0.35, 0), (0.6, 1), (1, 1)], share)
    pose = Pose()
    pose.hips = (0, down, mixed([(0, 0), (0.3, -0.14), (0.52, -0.3), (1, -0.3)], share))
    pose.turn("Hips", tip).turn("Spine", 14 * curl).turn("Chest", 12 * curl)
    pose.turn("UpperChest", 6 * lies).turn("Neck", 14 * curl + 12 * lies)
    pose.turn("Head", 16 * curl + 10 * lies, 8 * lies, 4 * lies)
    for side, sign in SIDES:
        pose.swing(side, 50 * give * (1 - lies), 20 + (38 if sign > 0 else 62) * max(give, lies), 40 * give + 14, 20)
        if share < 0.42:
            pose.leg(side, (sign * 0.11, 0.1 + 0.3 * max(share - 0.28, 0), 0.5 * max(share - 0.2, 0)),
                     -60 * max(share - 0.2, 0))
        else:
            kick = eased([(0.42, 34), (0.55, 26), (0.72, 0), (1, 0)], share)
            pose.turn(side + "UpperLeg", -kick - (10 if sign > 0 else 0) * lies, 0, sign * 9)
            pose.turn(side + "LowerLeg", kick + (16 if sign > 0 else 2) * lies).turn(side + "Foot", 18, sign * 24)
    return pose


def sitting(share):
    """On the edge of the seat, with feet that hang and swing, and the tail on the lap."""
    breath = wave(share, 2)
    look = eased([(0, 0), (0.4, 0), (0.5, -1), (0.75, -1), (0.86, 0), (1, 0)], share)
    pose = Pose()
    pose.hips = (0, -0.125, -0.3)
    pose.turn("Tail", 0, 155)
    pose.turn("Hips", -4).turn("Spine", 3 + 0.6 * breath).turn("Chest", 2 - breath).turn("UpperChest", 0, 3 * look)
    pose.turn("Neck", 0, 5 * look).turn("Head", -1 + breath, 13 * look, 3 * look)
    for side, sign in SIDES:
        foot = wave(share, 2, 0 if sign > 0 else 0.5)
        pose.turn(side + "UpperLeg", -78, 0, sign * 5).turn(side + "LowerLeg", 66 - 11 * foot).turn(side + "Foot", 14 +
                                                                                                    5 * foot)
        pose.arm(side, (sign * 0.17, 0.74, -0.05), (sign * 0.9, 0, -0.5))
    return pose


def sitting_talk(share):
    pose = sitting(share)
    tell = eased([(0, 0.2), (0.2, 1), (0.35, 0.6), (0.5, 1), (0.7, 0), (1, 0.2)], share)
    pose.turn("Head", 4 * wave(share, 4) * (0.4 + tell), 0, 4 * wave(share))
    pose.swing("Right", 14 + 20 * tell, 20 + 10 * tell, 60 + 40 * tell, 30 - 30 * tell)
    return pose


def swim(share):
    """The breast stroke, flat on the belly; the water turns it up."""
    pull = eased([(0, 0), (0.3, 1), (0.5, 0.9), (0.72, 0), (1, 0)], share)
    tuck = eased([(0, 0), (0.28, 0), (0.56, 1), (0.72, 0), (1, 0)], share)
    kick = eased([(0, 0), (0.3, 0), (0.56, 1), (0.78, 0), (1, 0)], share)
    pose = Pose()
    pose.hips = (0, 0.34, -0.11)
    pose.turn("Hips", 84 - 4 * pull).turn("Spine", -5 * pull).turn("Chest", -6 * pull)
    pose.turn("Neck", -14).turn("Head", -24 - 8 * pull)
    for side, sign in SIDES:
        pose.swing(side, 118 - 56 * pull, 10 + 46 * pull * (1 - tuck), 8 + 80 * tuck, 30)
        pose.turn(side + "UpperLeg", -44 * kick + 4, 0, sign * (6 + 26 * kick)).turn(side + "LowerLeg", 84 * kick + 4)
        pose.turn(side + "Foot", 62 - 40 * kick)
    return pose


def tread(share):
    """Upright in the water: hands and feet stir it."""
    pose = Pose()
    pose.hips = (0, 0.21 + 0.012 * wave(share, 2), 0)
    pose.turn("Hips", 8).turn("Head", -8)
    for side, sign in SIDES:
        stir, kick = wave(share), wave(share, 1, 0 if sign > 0 else 0.5)
        pose.swing(side, 52 + 10 * wave(share, 1, 0.25), 44 + 16 * stir, 30 + 10 * stir, 10)
        pose.turn(side + "UpperLeg", -24 - 24 * kick, 0, sign * 8).turn(side + "LowerLeg", 44 +
                                                                        26 * wave(share, 1, 0.2 if sign > 0 else 0.7))
        pose.turn(side + "Foot", 40)
    return pose


def carry(_):
    """Both arms around what is carried, or on a wheel."""
    pose = Pose()
    for side, sign in SIDES:
        pose.arm(side, (sign * 0.2, 1.01, 0.295), (sign * 0.9, -1, -0.3))
        pose.turn(side + "Hand", 0, 0, -sign * 25)
    return standing(pose)


def straight(_):
    """Arms to the sides, straight legs."""
    pose = Pose()
    for side, _ in SIDES:
        pose.swing(side, 0, 90, 0, 0)
        pose.turn(side + "UpperLeg").turn(side + "LowerLeg").turn(side + "Foot", 12).turn(side + "Toes")
    return pose.turn("Hips")


def crawl(share):
    """On hands and knees, up and out."""
    pose = Pose()
    pose.hips = (0, -0.33 + 0.012 * wave(share, 2), -0.26)
    pose.turn("Hips", 70, 0, 4 * wave(share)).turn("Spine", 3).turn("Chest", 2, 6 * wave(share))
    pose.turn("Neck", -22).turn("Head", -38)
    for side, sign in SIDES:
        phase = share + (0 if sign > 0 else 0.5)
        ahead, up = wave(phase, late=0.25), max(wave(phase), 0)
        pose.arm(side, (sign * 0.21, 0.09 + 0.1 * up, 0.26 + 0.11 * ahead), (sign, 0, -0.6))
        pose.turn(side + "UpperLeg", -72 + 22 * ahead, 0, sign * 6).turn(side + "LowerLeg", 84 - 10 * ahead)
        pose.turn(side + "Foot", 40)
    return pose


ALL = [
    Clip("Idle", 5, 30, idle, shut=((1.1, 1.2), (3.7, 3.8), (4, 4.08))),
    Clip("Idle_Proud", 5, 30, idle_proud, shut=((2.2, 2.36),)),
    Clip("Idle_Thoughtful", 6, 42, idle_thoughtful, shut=((0.7, 0.8), (2.2, 3.1), (5.2, 5.3))),
    Clip("Idle_Restless", 3, 30, idle_restless, shut=((1.1, 1.18), (2.5, 2.58))),
    Clip("Idle_Shy", 6, 42, idle_shy, shut=((1.3, 1.4), (3.2, 3.3), (4.9, 5))),
    Clip("Idle_Calm", 5, 24, idle_calm, shut=((1.4, 1.5), (3.6, 3.9))),
    Clip("Walk", 0.72, 24, walk, wind=2),
    Clip("Run", 0.5, 20, run, wind=5),
    Clip("Jump", 0.45, 12, jump, False, wind=3),
    Clip("Punch", 0.45, 12, punch, False),
    Clip("Hit_Chest", 0.6, 12, hit_chest, False, ((0.02, 0.3),)),
    Clip("Fall", 1, 24, fall, False, ((0.3, 1),)),
    Clip("Talk", 4, 36, talk, shut=((0.9, 1), (2.7, 2.8))),
    Clip("Sitting_Idle", 5, 30, sitting, shut=((1.6, 1.7), (4.1, 4.2))),
    Clip("Sitting_Talk", 4, 36, sitting_talk, shut=((1.1, 1.2), (3.3, 3.4))),
    Clip("Swim_Fwd", 1.8, 24, swim),
    Clip("Swim_Idle", 1.8, 20, tread),
    Clip("Crawl", 0.9, 16, crawl),
    Clip("Driving", 0.1, 1, carry),
    Clip("A_TPose", 0.1, 1, straight),
]
