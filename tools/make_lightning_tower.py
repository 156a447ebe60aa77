#!/usr/bin/env python3
"""Makes the lightning tower that stands in areas, from simple coloured shapes: assets/models/lightning_tower.glb."""
import math
import pathlib

from glb import File, linear

STONE, FOOT, JOINT, COPPER, DARK_COPPER, IRON, GLASS, GLOW = (
    "8c8780", "66635e", "57544f", "b87333", "8f5624", "3b3c44", "b8d6ff", "f2faff")


def turned(rings, sides):
    """Each ring is (radius, height), from the ground up. Faces are flat, so that the tower looks hewn."""
    corners = []
    for (r0, y0), (r1, y1) in zip(rings, rings[1:]):
        for i in range(sides):
            a, b = (2 * math.pi * (i + k) / sides for k in (0, 1))
            at = lambda r, y, t: (r * math.cos(t), y, r * math.sin(t))
            quad = at(r0, y0, a), at(r0, y0, b), at(r1, y1, b), at(r1, y1, a)
            middle, slope = (a + b) / 2, math.atan2(r0 - r1, y1 - y0)
            normal = (math.cos(middle) * math.cos(slope), math.sin(slope), math.sin(middle) * math.cos(slope))
            for corner in (quad[0], quad[2], quad[1], quad[0], quad[3], quad[2]):
                corners.append((corner, normal))
    return corners


def ring(radius, thick, around=16, sides=8):
    corners = []
    for i in range(around):
        for k in range(sides):
            def at(i, k):
                a, b = 2 * math.pi * i / around, 2 * math.pi * k / sides
                normal = (math.cos(a) * math.cos(b), math.sin(b), math.sin(a) * math.cos(b))
                return ((math.cos(a) * radius + normal[0] * thick, normal[1] * thick,
                         math.sin(a) * radius + normal[2] * thick), normal)
            p, q, r, s = at(i, k), at(i + 1, k), at(i + 1, k + 1), at(i, k + 1)
            corners += [p, r, q, p, s, r]
    return corners


def ball(radius, rings=8, sides=12):
    corners = []
    for j in range(rings):
        for i in range(sides):
            def at(j, i):
                p, t = math.pi * j / rings, 2 * math.pi * i / sides
                normal = (math.sin(p) * math.cos(t), math.cos(p), math.sin(p) * math.sin(t))
                return tuple(radius * x for x in normal), normal
            p, q, r, s = at(j, i), at(j, i + 1), at(j + 1, i + 1), at(j + 1, i)
            corners += [p, q, r] if j else []
            corners += [p, r, s] if j < rings - 1 else []
    return corners


SHAPES = [
    ("Foot", turned([(0.4, 0), (0.38, 0.12), (0.34, 0.14), (0.32, 0.3), (0.24, 0.34)], 8), FOOT, (0, 0, 0)),
    ("Shaft", turned([(0.25, 0.3), (0.22, 0.62), (0.2, 0.94), (0.18, 1.2), (0, 1.2)], 8), STONE, (0, 0, 0)),
    ("JointLow", turned([(0.236, 0.6), (0.236, 0.63)], 8), JOINT, (0, 0, 0)),
    ("JointHigh", turned([(0.212, 0.92), (0.212, 0.95)], 8), JOINT, (0, 0, 0)),
    ("CoilLow", ring(0.235, 0.035), DARK_COPPER, (0, 0.74, 0)),
    ("CoilMiddle", ring(0.225, 0.035), COPPER, (0, 0.82, 0)),
    ("CoilHigh", ring(0.2, 0.035), COPPER, (0, 1.05, 0)),
    ("Crown", turned([(0.17, 1.18), (0.25, 1.26), (0.25, 1.31), (0.12, 1.33), (0, 1.33)], 8), COPPER, (0, 0, 0)),
    ("Orb", ball(0.17), GLASS, (0, 1.5, 0)),
    ("Heart", ball(0.08), GLOW, (-0.05, 1.58, 0.09)),
] + [(f"Prong{i}", turned([(0.03, 0), (0.012, 0.24), (0, 0.27)], 5), IRON,
      (0.2 * math.cos(math.pi * (i + 0.5) / 2), 1.28, 0.2 * math.sin(math.pi * (i + 0.5) / 2))) for i in range(4)]

file = File()
meshes, materials, nodes = [], [], []


def places(rows):
    low, high = ([pick(row[i] for row in rows) for i in range(3)] for pick in (min, max))
    return file.numbers(rows, min=low, max=high)


for name, corners, colour, at in SHAPES:
    materials.append({"name": name, "pbrMetallicRoughness": {"baseColorFactor": linear(colour)}})
    meshes.append({"name": name, "primitives": [{"attributes": {
        "POSITION": places([c[0] for c in corners]), "NORMAL": file.numbers([c[1] for c in corners])},
        "material": len(materials) - 1}]})
    nodes.append({"name": name, "mesh": len(meshes) - 1, "translation": list(at)})
nodes.append({"name": "socket_orb", "translation": [0, 1.5, 0]})

file.about.update({"scene": 0, "scenes": [{"nodes": list(range(len(nodes)))}], "nodes": nodes, "meshes": meshes,
                   "materials": materials})
file.write(pathlib.Path(__file__).parents[1] / "assets/models/lightning_tower.glb")
