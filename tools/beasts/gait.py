"""How four legs go: the bones that all walkers share, and where their feet are at each moment."""
import math

from .body import Pose, wave
from .clay import smooth

# The bones of each leg from the body down, and how far behind the left hind one it steps, in a trot and in a gallop.
LEGS = {
    ("LeftThigh", "LeftShin", "LeftFoot"): (0, 0),
    ("RightThigh", "RightShin", "RightFoot"): (0.5, 0.12),
    ("LeftArm", "LeftForearm", "LeftHand"): (0.5, 0.45),
    ("RightArm", "RightForearm", "RightHand"): (0, 0.6),
}


class Walker:
    """Knows the bones' places, and so how far each leg must bend."""

    def __init__(self, bones):
        self.bones = bones

    def reach(self, pose, leg, up, ahead, tip=0, tipped=0):
        """Moves a foot by so much from where it stands. `tipped` is by how much the body is turned already."""
        upper, lower, foot = leg
        (_, (_, hy, hz)), (_, (_, ky, kz)), (_, (_, fy, fz)) = (self.bones[bone] for bone in leg)
        thigh, shin = math.hypot(ky - hy, kz - hz), math.hypot(fy - ky, fz - kz)
        down, out = fy + up - hy, fz + ahead - hz
        far = min(max(math.hypot(down, out), abs(thigh - shin) * 1.02), (thigh + shin) * 0.998)
        # Angles forward from straight down; the knee keeps to its side.
        angle = lambda y, z: math.atan2(z, -y)
        way = angle(down, out)
        bend = math.acos(max(-1, min(1, (thigh ** 2 + far ** 2 - shin ** 2) / (2 * thigh * far))))
        rest_thigh, rest_way = angle(ky - hy, kz - hz), angle(fy - hy, fz - hz)
        new_thigh = way + (bend if rest_thigh > rest_way else -bend)
        knee = -math.cos(new_thigh) * thigh, math.sin(new_thigh) * thigh
        new_shin = angle(math.cos(way) * -far - knee[0], math.sin(way) * far - knee[1])
        first = math.degrees(rest_thigh - new_thigh)
        second = math.degrees(angle(fy - ky, fz - kz) - new_shin)
        pose.turn(upper, first - tipped).turn(lower, second - first).turn(foot, -second + tip)

    def step(self, pose, leg, share, stride, stands, lift, low=0, tipped=0):
        """Of one step, the foot stands on the ground for the first `stands`; it goes `stride` back meanwhile."""
        share %= 1
        if share < stands:
            return self.reach(pose, leg, -low, stride * (0.5 - share / stands), 0, tipped)
        air = (share - stands) / (1 - stands)
        up = math.sin(math.pi * air) ** 0.8 * lift
        self.reach(pose, leg, up - low, stride * (smooth(0, 1, air) - 0.5), 45 * math.sin(math.pi * air) * (1 - air), tipped)

    def trot(self, share, stride, stands, lift, bob, low=0):
        """The feet that are across from each other go together. Long steps want bent knees: the body is so much lower."""
        pose = Pose()
        rise = bob * wave(share, 2, 0.1) - low
        pose.move("Hips", 0, rise).turn("Hips", 0, 0, 2 * wave(share)).turn("Chest", 0, 3 * wave(share))
        pose.turn("Neck", 3 * wave(share, 2, 0.3)).turn("Head", -3 * wave(share, 2, 0.35), -3 * wave(share))
        for leg, (late, _) in LEGS.items():
            self.step(pose, leg, share - late, stride, stands, lift, rise)
        return pose

    def gallop(self, share, stride, stands, lift, bob, pitch, low=0):
        """In bounds: the hind legs push, the forelegs catch."""
        pose = Pose()
        rise, tip = bob * wave(share, late=0.2) - low, pitch * wave(share, late=0.45)
        pose.move("Hips", 0, rise).turn("Hips", tip).turn("Chest", -tip * 1.1)
        pose.turn("Neck", 0.7 * tip).turn("Head", -0.5 * tip)
        dips = math.radians(tip) * (self.bones["Chest"][1][2] - self.bones["Hips"][1][2])  # its shoulders
        for leg, (_, late) in LEGS.items():
            if "Thigh" in leg[0]:
                self.step(pose, leg, share - late, stride, stands, lift, rise, tip)
            else:
                self.step(pose, leg, share - late, stride, stands, lift, rise - dips, -0.1 * tip)
        return pose

    def stand(self, pose, low=0, tipped=0, ahead=0):
        """All feet stay on the ground while the body goes down by `low`, and forward."""
        for leg in LEGS:
            self.reach(pose, leg, low, -ahead, 0, tipped)
        return pose
