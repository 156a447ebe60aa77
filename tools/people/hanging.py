"""Braids and the tips of hats swing after the head that bears them."""
import math

from glb import add, cross, dot, times, unit

from .pose import BONES, CHAINS, to
from .turns import NONE, about, after, back, moved

PULL, DRAG, STEPS = 260, 11, 12


def bend(from_, way):
    """The shortest turn."""
    axis = cross(from_, way)
    size = math.dist(axis, (0, 0, 0))
    return about(unit(axis), math.degrees(math.atan2(size, dot(from_, way)))) if size > 1e-6 else NONE


def held_back(way, straight, most):
    """That way, but bent no further than so many degrees away from the straight one."""
    turned = math.degrees(math.atan2(math.dist(cross(straight, way), (0, 0, 0)), dot(straight, way)))
    return way if turned <= most else moved(about(unit(cross(straight, way)), most), straight)


def hang(clip, poses):
    """Turns the bones of what hangs, through all poses of a clip."""
    dt = clip.seconds / clip.keys / STEPS
    for bones, end, most in CHAINS:
        above = BONES[bones[0]][0]
        places = [BONES[bone][1] for bone in bones] + [end]
        holds = [(pose.place(above), pose.way(above)) for pose in poses]
        ideal = [[add(at, moved(way, to(BONES[above][1], place))) for place in places] for at, way in holds]
        beads, speeds = [*ideal[0]], [(0, 0, 0)] * len(places)
        rounds = max(round(6 / clip.seconds), 2) if clip.loops else 1
        for turn in range(rounds + 1):
            first = turn == 0 and not clip.loops
            for key in range(len(poses)):
                if turn == rounds or not clip.loops:
                    _bend(poses[key], bones, beads, holds[key][1])
                if key == len(poses) - 1:
                    break
                for step in range(STEPS):
                    share = (step + 1) / STEPS
                    goal = [add(times(a, 1 - share), times(b, share)) for a, b in zip(ideal[key], ideal[key + 1])]
                    beads[0] = goal[0]
                    bent = NONE
                    for i in range(1, len(beads)):
                        force = add(times(to(beads[i], goal[i]), PULL / i), times(speeds[i], -DRAG))
                        force = add(force, (0, 0, -clip.wind * i))
                        speeds[i] = add(speeds[i], times(force, dt))
                        moved_to = add(beads[i], times(speeds[i], dt))
                        long = math.dist(places[i - 1], places[i])
                        straight = moved(bent, unit(to(goal[i - 1], goal[i])))
                        way = held_back(unit(to(beads[i - 1], moved_to)), straight, most)
                        bent = after(bend(straight, way), bent)
                        held = add(beads[i - 1], times(way, long))
                        speeds[i] = add(speeds[i], times(to(moved_to, held), 1 / dt))
                        beads[i] = held
            if first:
                break
        if clip.loops:
            poses[-1].turns.update({bone: poses[0].turns[bone] for bone in bones})


def _bend(pose, bones, beads, way):
    for i, bone in enumerate(bones):
        own = BONES[bones[i + 1]][1] if i + 1 < len(bones) else next(end for chain, end, _ in CHAINS if chain == bones)
        turned = bend(to(BONES[bone][1], own), moved(back(way), to(beads[i], beads[i + 1])))
        pose.turns[bone] = turned
        way = after(way, turned)
