"""Soft shapes, joined to one skin over the bones."""
import math
from collections import namedtuple

from glb import add, cross, times, unit

from .pose import to

# A ring of a shape. Its paint goes on to the next ring; `folds` waves go round it; `tip` raises its front.
Ring = namedtuple("Ring", "at wide deep paint shade folds waves tip", defaults=(0.75, 0, 9, 0))


class Skin:
    def __init__(self, paints):
        self.paints = paints
        self.corners = []  # place, normal, where in the pictures, bones
        self.triangles = []

    def join(self, rows, bones, closes=True, round_=True, ends=(True, True)):
        """Rows of (place, where in the pictures), each joined to the next; rows may lie on each other."""
        places = [corner for row in rows for corner in row]
        wide = len(rows[0])
        triangles = []
        for k in range(len(rows) - 1):
            for i in range(wide if round_ else wide - 1):
                a, b = k * wide + i, k * wide + (i + 1) % wide
                triangles += [(a, b, b + wide), (a, b + wide, a + wide)]
        if closes:
            for k, on in ((0, ends[0]), (len(rows) - 1, ends[1])):
                if not on:
                    continue
                middle = len(places)
                places.append((times(add_all(place for place, _ in rows[k]), 1 / wide), rows[k][0][1]))
                for i in range(wide):
                    a, b = k * wide + i, k * wide + (i + 1) % wide
                    triangles.append((middle, a, b) if k else (middle, b, a))
        key = lambda i: tuple(round(x, 4) for x in places[i][0])
        sums = {}
        kept = []
        for triangle in triangles:
            if len({key(i) for i in triangle}) < 3:
                continue
            a, b, c = (places[i][0] for i in triangle)
            normal = cross(to(a, b), to(a, c))
            kept.append(triangle)
            for i in triangle:
                sums[key(i)] = add(sums.get(key(i), (0, 0, 0)), normal)
        numbers = {}
        for triangle in kept:
            for i in triangle:
                if i not in numbers:
                    numbers[i] = len(self.corners)
                    place, uv = places[i]
                    self.corners.append((place, unit(sums[key(i)]), uv, bones(place) if callable(bones) else bones))
            self.triangles.append(tuple(numbers[i] for i in triangle))

    def sweep(self, rings, bones, segments=12, way=None, front=(0, 0, 1), ends=(True, True), low=None):
        """Rings along a path, across it or across `way`. Nothing lies below `low`."""
        rows = []
        for k, ring in enumerate(rings):
            along = way or unit(to(rings[max(k - 1, 0)].at, rings[min(k + 1, len(rings) - 1)].at))
            side = unit(cross(along, front))
            ahead = cross(side, along)
            row = []
            for i in range(segments):
                turn = 2 * math.pi * i / segments
                fold = math.cos(ring.waves * turn)
                out = 1 + ring.folds * fold
                x, z = math.sin(turn) * ring.wide * out, math.cos(turn) * ring.deep * out
                at = add(ring.at, add(times(side, x), add(times(ahead, z), times(along, ring.tip * z))))
                if low is not None:
                    at = (at[0], max(at[1], low), at[2])
                row.append((at, ring.shade + min(ring.folds * 3, 0.22) * fold))
            rows.append((ring.paint, row))
        painted = [(k, paint) for k, (paint, _) in enumerate(rows)]
        joined = []
        for k, paint in painted:
            before = rows[k - 1][0] if k else paint
            for own in dict.fromkeys((before, paint)):
                joined.append([(at, self.paints.uv(own, shade)) for at, shade in rows[k][1]])
        self.join(joined, bones, segments > 2, ends=ends)

    def ball(self, at, radii, paint, bones, shade=0.75, segments=10, rings=6, way=(0, 1, 0), front=(0, 0, 1), low=None):
        wide, high, deep = (radii,) * 3 if isinstance(radii, (int, float)) else radii
        made = []
        for k in range(rings + 1):
            turn = math.pi * k / rings
            out = max(math.sin(turn), 0.02)
            made.append(Ring(add(at, times(way, -math.cos(turn) * high)), wide * out, deep * out, paint,
                             shade + 0.08 * -math.cos(turn)))
        self.sweep(made, bones, segments, way, front, low=low)


def add_all(places):
    total = (0, 0, 0)
    for place in places:
        total = add(total, place)
    return total
