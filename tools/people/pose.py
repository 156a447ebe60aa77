"""The bones that all people share, and how they stand at one moment."""
import math

from glb import add, cross, dot, times, unit

from .turns import NONE, about, after, back, moved, turn

# Each bone, its parent and its place at rest. People face +z, so that their left is +x; no bone is turned at rest.
BONES = {
    "Hips": (None, (0, 0.74, 0)),
    "Spine": ("Hips", (0, 0.87, 0)),
    "Chest": ("Spine", (0, 1, 0)),
    "UpperChest": ("Chest", (0, 1.13, 0)),
    "Neck": ("UpperChest", (0, 1.29, 0)),
    "Head": ("Neck", (0, 1.37, 0)),
    "EyeLids": ("Head", (0, 1.59, 0.2)),  # they lie within the head, and come out to close the eyes
    "HeadTop": ("Head", (0, 1.7, 0)),  # signs over people keep clear of it, and beds press it flat
    "HairBack": ("Head", (0, 1.5, -0.25)),
    "HairBackTip": ("HairBack", (0, 1.27, -0.29)),
    "HairFront": ("Head", (0, 1.43, 0.24)),  # a beard
    "HairFrontTip": ("HairFront", (0, 1.22, 0.28)),
    "HeadHat": ("HeadTop", (0, 1.95, -0.02)),
    "HeadHatTip": ("HeadHat", (0, 2.12, -0.07)),
    "LeftHair": ("Head", (0.275, 1.5, 0.03)),
    "LeftHairTip": ("LeftHair", (0.3, 1.28, 0.07)),
    "Tail": ("Hips", (0, 0.74, -0.12)),
    "LeftShoulder": ("UpperChest", (0.06, 1.25, 0)),
    "LeftUpperArm": ("LeftShoulder", (0.165, 1.24, 0)),
    "LeftLowerArm": ("LeftUpperArm", (0.293, 1.087, 0)),
    "LeftHand": ("LeftLowerArm", (0.412, 0.945, 0)),
    "LeftUpperLeg": ("Hips", (0.1, 0.7, 0)),
    "LeftLowerLeg": ("LeftUpperLeg", (0.1, 0.4, 0)),
    "LeftFoot": ("LeftLowerLeg", (0.1, 0.1, 0)),
    "LeftToes": ("LeftFoot", (0.1, 0.03, 0.1)),
}
for _name, (_parent, (_x, _y, _z)) in list(BONES.items()):
    if _name.startswith("Left"):
        BONES[_name.replace("Left", "Right")] = (_parent.replace("Left", "Right"), (-_x, _y, _z))
NAMES = list(BONES)
OWN = [bone for bone in NAMES if "Hair" in bone or "Hat" in bone or bone == "Tail"]  # only some people have these
LIDS_OUT = 0.06

# What hangs and swings by itself: bone after bone, where the last one ends, and how far each bends, in degrees. Hats
# would turn inside out, and hair would break.
CHAINS = [(("HairBack", "HairBackTip"), (0, 1.05, -0.3), 50), (("HairFront", "HairFrontTip"), (0, 1, 0.27), 50),
          (("HeadHat", "HeadHatTip"), (0.03, 2.24, -0.16), 35),
          (("LeftHair", "LeftHairTip"), (0.3, 1.06, 0.1), 50), (("RightHair", "RightHairTip"), (-0.3, 1.06, 0.1), 50)]


def to(a, b):
    return add(b, times(a, -1))


def rest(bone):
    """Where it lies in its parent."""
    parent, at = BONES[bone]
    return to(BONES[parent][1], at) if parent else at


def frame(way, side):
    return tuple(zip(way, side, cross(way, side)))


class Pose:
    def __init__(self):
        self.turns = {}
        self.hips = (0, 0, 0)  # away from their rest
        self.eyes = 0  # 1: closed

    def turn(self, bone, x=0, y=0, z=0):
        """By so many degrees more, about x first, then z, then y."""
        self.turns[bone] = after(turn(x, y, z), self.turns.get(bone, NONE))
        return self

    def way(self, bone):
        """How it is turned in the whole."""
        made = NONE
        while bone:
            made = after(self.turns.get(bone, NONE), made)
            bone = BONES[bone][0]
        return made

    def place(self, bone):
        parent = BONES[bone][0]
        if not parent:
            return add(rest(bone), self.hips)
        return add(self.place(parent), moved(self.way(parent), rest(bone)))

    def face(self, bone, way):
        """Turns it so in the whole, whatever its parents do."""
        self.turns[bone] = after(back(self.way(BONES[bone][0])), way)

    def _reach(self, upper, lower, end, at, bent_to, side):
        root = self.place(upper)
        first, second = rest(lower), rest(end)
        long_first, long_second = math.dist(first, (0, 0, 0)), math.dist(second, (0, 0, 0))
        along = to(root, at)
        far = min(max(math.dist(along, (0, 0, 0)), 0.05), (long_first + long_second) * 0.9995)
        along = unit(along)
        bent = unit(add(bent_to, times(along, -dot(bent_to, along))))
        share = (long_first ** 2 + far ** 2 - long_second ** 2) / (2 * long_first * far)
        out = math.sqrt(max(1 - share * share, 0)) * long_first
        knee = add(times(along, share * long_first), times(bent, out))
        turned = unit(cross(bent, along))
        for bone, own, way in ((upper, first, knee), (lower, second, to(knee, times(along, far)))):
            self.face(bone, after(frame(unit(way), turned), back(frame(unit(own), side))))

    def leg(self, side, ankle, heel_up=0, aside=0, knee=(0, 0, 1)):
        """Puts the foot there; `heel_up` is told in degrees. Standing toes stay on the ground."""
        self._reach(side + "UpperLeg", side + "LowerLeg", side + "Foot", ankle, knee, (1, 0, 0))
        self.face(side + "Foot", turn(heel_up, aside))
        return self

    def arm(self, side, wrist, elbow=(0, -0.6, -1)):
        """Puts the hand there, with the elbow on that side."""
        lower = unit(rest(side + "LowerArm"))
        self._reach(side + "UpperArm", side + "LowerArm", side + "Hand", wrist, elbow,
                    unit((lower[1], -lower[0], 0)))
        return self

    def swing(self, side, forward=0, out=14, elbow=12, inward=20):
        """Lets the arm hang: so many degrees ahead and away from the body, and the elbow bent forward and inward."""
        sign = 1 if side == "Left" else -1
        along = unit(rest(side + "LowerArm"))
        rests = math.degrees(math.atan2(abs(along[0]), -along[1]))
        self.turns[side + "UpperArm"] = after(turn(-forward), turn(z=sign * (out - rests)))
        bend = moved(about(along, sign * inward), unit((along[1], -along[0], 0)))
        self.turns[side + "LowerArm"] = about(bend, elbow)
        return self


SIDES = (("Left", 1), ("Right", -1))
