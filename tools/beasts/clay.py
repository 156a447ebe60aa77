"""Shapes bodies of soft clay: pieces that flow into each other become one skin that knows its colours and its bones."""
import math

from glb import add, cross, dot, times, unit


def sub(a, b):
    return a[0] - b[0], a[1] - b[1], a[2] - b[2]


def mix(a, b, share):
    return tuple(x + (y - x) * share for x, y in zip(a, b))


def smooth(low, high, x):
    share = min(max((x - low) / (high - low), 0), 1)
    return share * share * (3 - 2 * share)


def turning(degrees):
    """The rows of a turn by so much about x, then z, then y."""
    (sx, cx), (sy, cy), (sz, cz) = ((math.sin(math.radians(d)), math.cos(math.radians(d))) for d in degrees)
    about_x = (1, 0, 0), (0, cx, -sx), (0, sx, cx)
    about_y = (cy, 0, sy), (0, 1, 0), (-sy, 0, cy)
    about_z = (cz, -sz, 0), (sz, cz, 0), (0, 0, 1)

    def product(a, b):
        return tuple(tuple(dot(row, column) for column in zip(*b)) for row in a)
    return product(about_y, product(about_z, about_x))


def ball(centre, radii, turn=(0, 0, 0)):
    """How far a place is from an ellipsoid."""
    cx, cy, cz = centre
    rx, ry, rz = (radii,) * 3 if isinstance(radii, (int, float)) else radii
    least = min(rx, ry, rz)
    back = None if turn == (0, 0, 0) else tuple(zip(*turning(turn)))

    def distance(x, y, z):
        x, y, z = x - cx, y - cy, z - cz
        if back:
            x, y, z = (row[0] * x + row[1] * y + row[2] * z for row in back)
        x, y, z = x / rx, y / ry, z / rz
        near = math.sqrt(x * x + y * y + z * z)
        x, y, z = x / rx, y / ry, z / rz
        slope = math.sqrt(x * x + y * y + z * z)
        return near * (near - 1) / slope if slope > 1e-9 else -least
    return distance


def rod(a, b, from_radius, to_radius):
    """How far a place is from a rod with round ends."""
    ax, ay, az = a
    bx, by, bz = sub(b, a)
    length = bx * bx + by * by + bz * bz

    def distance(x, y, z):
        x, y, z = x - ax, y - ay, z - az
        at = (x * bx + y * by + z * bz) / length
        at = 0 if at < 0 else 1 if at > 1 else at
        x, y, z = x - bx * at, y - by * at, z - bz * at
        return math.sqrt(x * x + y * y + z * z) - from_radius - (to_radius - from_radius) * at
    return distance


class Skin:
    """Corners of (place, normal, colour, dyes, {bone: weight}), and triangles that run counter-clockwise.

    A paint is (colour, dyes): how far the creature's own colour shines through, and how far that is one of its markings,
    which may have a colour of their own. One number tells only the first. A colour's fourth number tells how far up a
    flame its place is.
    """

    def __init__(self):
        self.corners, self.triangles = [], []

    def take(self, corners, triangles):
        first = len(self.corners)
        self.corners += corners
        self.triangles += [tuple(first + i for i in triangle) for triangle in triangles]

    def swell(self, bone, centre, by):
        """Makes all that follows a bone so much larger."""
        self.corners = [(add(centre, times(sub(at, centre), 1 + (by - 1) * held.get(bone, 0))), normal, colour, dyed, held)
                        for at, normal, colour, dyed, held in self.corners]

    # --- Hard pieces, each with its own surface ---

    def sweep(self, rings, paint, bones, segments=8, up=(0, 1, 0)):
        """Rings of (centre, across, high) in a row; the first and the last are closed. `paint` may be
        asked for a share of the way and an angle; `bones` for the share alone."""
        rings = [(centre, wide, wide if high is None else high) for centre, wide, high in
                 ((*ring, None)[:3] for ring in rings)]
        places, shares = [], []
        for i, (centre, wide, high) in enumerate(rings):
            way = unit(sub(rings[min(i + 1, len(rings) - 1)][0], rings[max(i - 1, 0)][0]))
            side = unit(cross(up, way)) if abs(dot(unit(up), way)) < 0.98 else unit(cross((0, 0, 1), way))
            above = cross(way, side)
            share = i / (len(rings) - 1)
            for k in range(segments):
                turn = 2 * math.pi * k / segments
                places.append(add(centre, add(times(side, math.cos(turn) * wide), times(above, math.sin(turn) * high))))
                shares.append((share, turn))
        triangles = []
        for ring in range(len(rings) - 1):
            for k in range(segments):
                a, b = ring * segments + k, ring * segments + (k + 1) % segments
                triangles += [(a, b, b + segments), (a, b + segments, a + segments)]
        for ring, turned in ((0, True), (len(rings) - 1, False)):
            middle = len(places)
            places.append(rings[ring][0])
            shares.append((ring / (len(rings) - 1), math.pi / 2))
            for k in range(segments):
                a, b = ring * segments + k, ring * segments + (k + 1) % segments
                triangles.append((middle, b, a) if turned else (middle, a, b))
        self.surface(places, triangles, [paint(*at) if callable(paint) else paint for at in shares],
                     [bones(at[0]) if callable(bones) else bones for at in shares])

    def surface(self, places, triangles, paints, bones):
        """With smooth normals; what is no triangle is left out."""
        sums = [(0, 0, 0)] * len(places)
        kept = []
        for triangle in triangles:
            a, b, c = (places[i] for i in triangle)
            normal = cross(sub(b, a), sub(c, a))
            if dot(normal, normal) < 1e-18:
                continue
            kept.append(triangle)
            for i in triangle:
                sums[i] = add(sums[i], normal)
        self.take([(place, unit(normal), colour, dyes(dyed), held) for place, normal, (colour, dyed), held in
                   zip(places, sums, paints, bones)], kept)

    def bead(self, centre, radii, paint, bones, rings=6, segments=9, turn=(0, 0, 0)):
        """A small ball. `paint` may ask where on it a place is, from −1 to 1 along each of its axes."""
        rx, ry, rz = (radii,) * 3 if isinstance(radii, (int, float)) else radii
        rows = turning(turn)
        places, paints, triangles = [], [], []
        for ring in range(rings + 1):
            down = math.pi * ring / rings
            for k in range(segments):
                around = 2 * math.pi * k / segments
                on = math.sin(down) * math.sin(around), math.cos(down), math.sin(down) * math.cos(around)
                at = on[0] * rx, on[1] * ry, on[2] * rz
                places.append(add(centre, tuple(dot(row, at) for row in rows)))
                paints.append(paint(*on) if callable(paint) else paint)
                if ring < rings:
                    a, b = ring * segments + k, ring * segments + (k + 1) % segments
                    triangles += [(a, a + segments, b + segments), (a, b + segments, b)]
        self.surface(places, triangles, paints, [bones] * len(places))

    def sheet(self, top, thick, paint, bones):
        """Rows of places, seen from both sides, `thick` apart. `paint` and `bones` are asked for the shares of the way
        along and across."""
        rows, columns = len(top), len(top[0])
        flat, triangles = [], []
        for row in range(rows):
            for k in range(columns):
                ahead = sub(top[min(row + 1, rows - 1)][k], top[max(row - 1, 0)][k])
                aside = sub(top[row][min(k + 1, columns - 1)], top[row][max(k - 1, 0)])
                flat.append((top[row][k], times(unit(cross(ahead, aside)), thick / 2)))
                if row + 1 < rows and k + 1 < columns:
                    a = row * columns + k
                    triangles += [(a, a + columns, a + columns + 1), (a, a + columns + 1, a + 1)]
        shares = [(row / (rows - 1), k / (columns - 1)) for row in range(rows) for k in range(columns)]
        held = [bones(*at) if callable(bones) else bones for at in shares]
        for side in (1, -1):
            self.surface([add(at, times(out, side)) for at, out in flat],
                         triangles if side > 0 else [(a, c, b) for a, b, c in triangles],
                         [paint(*at, side > 0) if callable(paint) else paint for at in shares], held)


class Clay:
    """Soft pieces. Each is (how far from it, how softly it joins, colour, dyes, {bone: weight})."""

    def __init__(self):
        self.pieces, self.paints = [], []
        self.low, self.high = [9e9] * 3, [-9e9] * 3

    def _reach(self, centre, radius):
        for i in range(3):
            self.low[i], self.high[i] = min(self.low[i], centre[i] - radius), max(self.high[i], centre[i] + radius)

    def ball(self, centre, radii, paint, bone, soft=0.03, turn=(0, 0, 0)):
        self._reach(centre, radii if isinstance(radii, (int, float)) else max(radii))
        self.pieces.append((ball(centre, radii, turn), soft, paint[0], dyes(paint[1]),
                            bone if isinstance(bone, dict) else {bone: 1}))

    def limb(self, knots, paint, bones, soft=0.03):
        """Knots of (place, radius); one bone for all, or one for each stretch."""
        for i, ((a, ra), (b, rb)) in enumerate(zip(knots, knots[1:])):
            bone = bones if isinstance(bones, (str, dict)) else bones[i]
            self._reach(a, ra), self._reach(b, rb)
            self.pieces.append((rod(a, b, ra, rb), soft, paint[0], dyes(paint[1]),
                                bone if isinstance(bone, dict) else {bone: 1}))

    def paint(self, distance, paint, soft=0.01):
        """Colours what lies within a shape."""
        self.paints.append((distance, rgb(paint[0]), dyes(paint[1]), soft))

    def distance(self, x, y, z):
        near = 9e9
        for distance, soft, *_ in self.pieces:
            own = distance(x, y, z)
            gap = soft - abs(near - own)
            near = (own if own < near else near) - (gap * gap / (4 * soft) if gap > 0 else 0)
        return near

    def slope(self, x, y, z, step):
        f = self.distance
        return unit((f(x + step, y, z) - f(x - step, y, z), f(x, y + step, z) - f(x, y - step, z),
                     f(x, y, z + step) - f(x, y, z - step)))

    def line(self, onto, stops, radius, paint, bones, steps=13):
        """Draws a line over its surface, a mouth or a seam, through places near it."""
        places = []
        for i in range(steps):
            share = i / (steps - 1) * (len(stops) - 1)
            k = min(int(share), len(stops) - 2)
            at = mix(stops[k], stops[k + 1], smooth(0, 1, share - k) * 0.4 + (share - k) * 0.6)
            for _ in range(6):
                at = sub(at, times(self.slope(*at, radius), self.distance(*at) * 0.9))
            places.append((at, radius * (0.5 if i in (0, steps - 1) else 1)))
        onto.sweep(places, paint, bones, 5, (0, 1, 0.1))

    def bake(self, onto, cell, bone_soft=0.04, colour_soft=0.008, shade=0.5):
        """One skin over all of it, of squares about `cell` wide. Creases and what faces the ground lie in shade."""
        low = [math.floor(a / cell) - 2 for a in self.low]
        size = [math.ceil(b / cell) + 2 - a for a, b in zip(low, self.high)]
        known = {}

        def value(i, j, k):
            key = (i, j, k)
            found = known.get(key)
            if found is None:
                found = known[key] = self.distance((low[0] + i) * cell, (low[1] + j) * cell, (low[2] + k) * cell)
            return found

        # Only blocks near the surface are looked at closely.
        block, crossed = 4, []
        for bi in range(0, size[0], block):
            for bj in range(0, size[1], block):
                for bk in range(0, size[2], block):
                    middle = ((low[n] + b + block / 2) * cell for n, b in enumerate((bi, bj, bk)))
                    if abs(self.distance(*middle)) > block * cell * 1.3:
                        continue
                    crossed += [(i, j, k) for i in range(bi, bi + block) for j in range(bj, bj + block)
                                for k in range(bk, bk + block)]
        corners = [(i, j, k) for i in (0, 1) for j in (0, 1) for k in (0, 1)]
        edges = [(a, b) for a in range(8) for b in range(a + 1, 8)
                 if sum(abs(x - y) for x, y in zip(corners[a], corners[b])) == 1]
        index, places = {}, []
        for i, j, k in crossed:
            values = [value(i + a, j + b, k + c) for a, b, c in corners]
            if min(values) >= 0 or max(values) < 0:
                continue
            sums, count = (0, 0, 0), 0
            for a, b in edges:
                if (values[a] < 0) != (values[b] < 0):
                    sums = add(sums, mix(corners[a], corners[b], values[a] / (values[a] - values[b])))
                    count += 1
            at = tuple((low[n] + (i, j, k)[n] + sums[n] / count) * cell for n in range(3))
            for _ in range(2):
                at = sub(at, times(self.slope(*at, cell * 0.2), self.distance(*at)))
            index[i, j, k] = len(places)
            places.append(at)
        triangles = []
        for i, j, k in index:
            here = value(i, j, k) < 0
            for axis in range(3):
                ahead = tuple(x + (n == axis) for n, x in enumerate((i, j, k)))
                if here == (value(*ahead) < 0):
                    continue
                u, v = (axis + 1) % 3, (axis + 2) % 3
                around = [tuple(x - (n == u and a) - (n == v and b) for n, x in enumerate((i, j, k)))
                          for a, b in ((0, 0), (1, 0), (1, 1), (0, 1))]
                if any(cell_ not in index for cell_ in around):
                    continue
                a, b, c, d = (index[cell_] for cell_ in (around if here else around[::-1]))
                across = [sum((x - y) ** 2 for x, y in zip(places[p], places[q])) for p, q in ((a, c), (b, d))]
                triangles += [(a, b, c), (a, c, d)] if across[0] <= across[1] else [(a, b, d), (b, c, d)]
        onto.take([self._corner(at, cell, bone_soft, colour_soft, shade) for at in places], triangles)

    def _corner(self, at, cell, bone_soft, colour_soft, shade):
        normal = self.slope(*at, cell * 0.35)
        far = [piece[0](*at) for piece in self.pieces]
        nearest = min(far)

        def shares(soft):
            weights = [math.exp(-(d - nearest) / soft) for d in far]
            return [w / sum(weights) for w in weights]
        colour, dyed = (0, 0, 0), (0, 0)
        for share, piece in zip(shares(colour_soft), self.pieces):
            colour = add(colour, times(rgb(piece[2]), share))
            dyed = tuple(a + b * share for a, b in zip(dyed, piece[3]))
        for distance, over, over_dyed, soft in self.paints:
            share = smooth(soft, -soft, distance(*at))
            colour, dyed = mix(colour, over, share), mix(dyed, over_dyed, share)
        bones = {}
        for share, piece in zip(shares(bone_soft), self.pieces):
            for bone, weight in piece[4].items():
                bones[bone] = bones.get(bone, 0) + weight * share
        # How much of the sky is left open by the body itself.
        open_ = 1
        for reach in (1.5, 3.5, 7):
            step = reach * cell
            left = self.distance(*add(at, times(normal, step))) / step
            open_ -= (1 - min(max(left, 0), 1)) * 0.4
        light = 1 - shade * (1 - max(open_, 0)) - shade * 0.22 * max(-normal[1], 0)
        cool = tuple(c * light ** k for c, k in zip(colour, (1.1, 1.0, 0.85)))
        return at, normal, cool, dyed, bones


def rgb(colour):
    return tuple(int(colour[i:i + 2], 16) / 255 for i in (0, 2, 4)) if isinstance(colour, str) else colour


def dyes(dyed):
    return (dyed, 0) if isinstance(dyed, (int, float)) else dyed
