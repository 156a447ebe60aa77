"""Legs that walk and run: a foot that stands stays where it is on the ground."""
import math

from glb import add

from .pose import SIDES, Pose
from .turns import moved, turn

BALL, ANKLE = (0.03, 0.1), (0.1, 0)  # up and ahead, of a foot that stands flat


def mixed(stops, at):
    """Evenly through (at, value) one after the other."""
    for (a, from_), (b, to) in zip(stops, stops[1:]):
        if at <= b:
            return from_ + (to - from_) * max(at - a, 0) / (b - a)
    return stops[-1][1]


def eased(stops, at):
    """The same, resting at each."""
    for (a, from_), (b, to) in zip(stops, stops[1:]):
        if at <= b:
            share = max(at - a, 0) / (b - a)
            return from_ + (to - from_) * share * share * (3 - 2 * share)
    return stops[-1][1]


def wave(share, times=1, late=0):
    return math.sin(2 * math.pi * (share * times - late))


class Gait:
    """`speed` is in cells a second; the ball of a standing foot goes from `ahead` to `behind` under the body."""

    def __init__(self, speed, seconds, ahead, behind, swing, low, bounce, heel):
        self.stride = speed * seconds
        self.ahead, self.behind, self.swing = ahead, behind, swing
        self.stands = (ahead + behind) / self.stride
        self.low, self.bounce, self.heel = low, bounce, heel

    def hips(self, share):
        """Lowest where a foot stands under them."""
        return -self.low - self.bounce * math.cos(4 * math.pi * (share - self.stands / 2))

    def _standing(self, share):
        heel = eased([(0, 0), (0.4, 0), (1, self.heel)], share)
        _, up, on = moved(turn(heel), (0, ANKLE[0] - BALL[0], ANKLE[1] - BALL[1]))
        return self.ahead - (self.ahead + self.behind) * share + on, BALL[0] + up, heel

    def foot(self, share):
        """Ahead and up, of the ankle, and how far the heel is up."""
        share %= 1
        if share <= self.stands:
            return self._standing(share / self.stands)
        air = (share - self.stands) / (1 - self.stands)
        # It leaves and comes as fast as the ground goes.
        tiny = 0.02
        per_air = (1 - self.stands) / (tiny * self.stands)
        before, off, on, after = (self._standing(s) for s in (1 - tiny, 1, 0, tiny))
        stops = [(0, off[0], off[1]), *self.swing, (1, on[0], on[1])]
        slopes = [[(off[i] - before[i]) * per_air for i in (0, 1)]]
        for a, b in zip(stops, stops[2:]):
            slopes.append([(b[i] - a[i]) / (b[0] - a[0]) for i in (1, 2)])
        slopes.append([(after[i] - on[i]) * per_air for i in (0, 1)])
        k = next(k for k in range(len(stops) - 1) if air <= stops[k + 1][0])
        wide = stops[k + 1][0] - stops[k][0]
        t = (air - stops[k][0]) / wide
        places = [(2 * t ** 3 - 3 * t * t + 1) * stops[k][i + 1] + (t ** 3 - 2 * t * t + t) * wide * slopes[k][i] +
                  (3 * t * t - 2 * t ** 3) * stops[k + 1][i + 1] + (t ** 3 - t * t) * wide * slopes[k +
                                                                                                    1][i] for i in (0,
                                                                                                                    1)]
        return places[0], places[1], mixed([(0, self.heel), (0.25, self.heel + 14), (0.6, 24), (0.86, -12), (1, 0)],
                                           air)

    def pose(self, share, lean, yaw, roll):
        """The hips and legs; the left foot comes down at the start."""
        turned = math.cos(2 * math.pi * (share - 0.02))
        over = math.cos(2 * math.pi * (share - self.stands / 2))
        pose = Pose()
        pose.hips = (0.014 * over, self.hips(share), 0)
        pose.turn("Hips", lean, -yaw * turned, roll * over)
        for side, sign in SIDES:
            ahead, up, heel = self.foot(share + (0 if sign > 0 else 0.5))
            pose.leg(side, (sign * 0.085, up, ahead), heel)
            pose.turn(side + "Toes", -max(min(heel, 50), 0) if up < 0.2 else -12)
        return pose


def standing(pose, apart=0.1, ahead=(0, 0), aside=8):
    """Both feet stay where they are, whatever the hips do."""
    for (side, sign), z in zip(SIDES, ahead):
        pose.leg(side, add((sign * apart, 0.1, z), (0, 0, 0)), 0, sign * aside)
    return pose
