#!/usr/bin/env python3
"""Makes the figure of an apprentice with bones and two clips: assets/models/apprentice.glb."""
import math
import pathlib

from glb import File, add, cross, linear, quaternion, times, unit

# Each bone, its parent and its place at rest. The figure faces +z, so that its left is +x; no bone is turned at rest.
BONES = {
    "Hips": (None, (0, 0.95, 0)),
    "Spine": ("Hips", (0, 1.08, 0)),
    "Chest": ("Spine", (0, 1.26, 0)),
    "Neck": ("Chest", (0, 1.47, 0)),
    "Head": ("Neck", (0, 1.55, 0.01)),
    "LeftUpperArm": ("Chest", (0.19, 1.41, 0)),
    "LeftLowerArm": ("LeftUpperArm", (0.29, 1.16, 0)),
    "LeftHand": ("LeftLowerArm", (0.36, 0.93, 0.02)),
    "LeftUpperLeg": ("Hips", (0.1, 0.92, 0)),
    "LeftLowerLeg": ("LeftUpperLeg", (0.11, 0.5, 0)),
    "LeftFoot": ("LeftLowerLeg", (0.11, 0.09, -0.01)),
}
for name, (parent, (x, y, z)) in list(BONES.items()):
    if name.startswith("Left"):
        BONES[name.replace("Left", "Right")] = (parent.replace("Left", "Right"), (-x, y, z))
NAMES = list(BONES)

SKIN, HAIR, ROBE, TRIM, TROUSERS, BOOTS, EYES = (
    "e8b896", "6b3f24", "5b4a8a", "f0b429", "3b3350", "5a3d28", "2a2135")


class Mesh:
    def __init__(self):
        self.corners = []  # place, normal, colour, bones
        self.triangles = []

    def tube(self, rings, segments=12, closed=True):
        """Rings of (centre, across, along z, colour, {bone: weight} or what gives them for a place), joined in a row."""
        first = len(self.corners)
        axis = unit(add(rings[-1][0], times(rings[0][0], -1)))
        side = unit(cross(axis, (0, 0, 1)))
        front = cross(side, axis)
        places = []
        for centre, wide, deep, colour, bones in rings:
            for i in range(segments):
                turn = 2 * math.pi * i / segments
                at = add(centre, add(times(side, math.sin(turn) * wide), times(front, math.cos(turn) * deep)))
                places.append((at, colour, bones(at) if callable(bones) else bones))
        triangles = []
        for ring in range(len(rings) - 1):
            for i in range(segments):
                a, b = ring * segments + i, ring * segments + (i + 1) % segments
                triangles += [(a, b, b + segments), (a, b + segments, a + segments)]
        if closed:
            for ring, turned in ((0, False), (len(rings) - 1, True)):
                middle = len(places)
                bones = rings[ring][4]
                places.append((rings[ring][0], rings[ring][3], bones(rings[ring][0]) if callable(bones) else bones))
                for i in range(segments):
                    a, b = ring * segments + i, ring * segments + (i + 1) % segments
                    triangles.append((middle, a, b) if turned else (middle, b, a))
        # Smooth normals over places that are equal, so that a change of colour leaves no crease.
        sums = {}
        for triangle in triangles:
            a, b, c = (places[i][0] for i in triangle)
            normal = cross(add(b, times(a, -1)), add(c, times(a, -1)))
            for i in triangle:
                key = tuple(round(x, 5) for x in places[i][0])
                sums[key] = add(sums.get(key, (0, 0, 0)), normal)
        for at, colour, bones in places:
            self.corners.append((at, unit(sums[tuple(round(x, 5) for x in at)]), colour, bones))
        self.triangles += [tuple(first + i for i in triangle) for triangle in triangles]

    def ball(self, centre, wide, high, deep, colour, bones, segments=12, rings=7, from_share=0, to_share=1):
        steps = [from_share + (to_share - from_share) * i / rings for i in range(rings + 1)]
        self.tube([(add(centre, (0, -math.cos(math.pi * s) * high, 0)), max(math.sin(math.pi * s), 1e-3) * wide,
                    max(math.sin(math.pi * s), 1e-3) * deep, colour, bones) for s in steps], segments)


def build():
    mesh = Mesh()
    between = lambda a, b, share: {a: 1 - share, b: share}

    # The robe hangs from the chest to above the knees, with a belt.
    def hem(follows):
        """The robe goes along with the leg on its side."""
        def bones(at):
            left = min(max(0.5 + at[0] / 0.2, 0), 1)
            return {"Hips": 1 - follows, "LeftUpperLeg": follows * left, "RightUpperLeg": follows * (1 - left)}
        return bones

    body = [(0.6, 0.245, 0.2, ROBE, hem(0.75)), (0.63, 0.24, 0.195, TRIM, hem(0.72)),
            (0.655, 0.235, 0.19, ROBE, hem(0.7)), (0.78, 0.215, 0.17, ROBE, hem(0.5)), (0.88, 0.185, 0.145, ROBE, hem(0.2)),
            (0.98, 0.155, 0.115, ROBE, between("Hips", "Spine", 0.3)), (0.985, 0.16, 0.12, TRIM, between("Hips", "Spine", 0.3)),
            (1.03, 0.16, 0.12, TRIM, between("Hips", "Spine", 0.5)), (1.035, 0.155, 0.115, ROBE, between("Hips", "Spine", 0.5)),
            (1.18, 0.165, 0.115, ROBE, between("Spine", "Chest", 0.4)), (1.32, 0.18, 0.115, ROBE, {"Chest": 1}),
            (1.41, 0.17, 0.1, ROBE, {"Chest": 1}), (1.46, 0.1, 0.08, ROBE, {"Chest": 1}),
            (1.465, 0.075, 0.07, TRIM, {"Chest": 1}), (1.49, 0.07, 0.065, TRIM, {"Chest": 1})]
    # A colour changes at once where two rings share a place.
    rings = []
    for i, (y, wide, deep, colour, bones) in enumerate(body):
        if i and body[i - 1][3] != colour:
            rings.append(((0, y, 0), wide, deep, body[i - 1][3], bones))
        rings.append(((0, y, 0), wide, deep, colour, bones))
    mesh.tube(rings, 16)

    mesh.tube([((0, 1.44, 0), 0.05, 0.05, SKIN, {"Neck": 1}), ((0, 1.58, 0.01), 0.05, 0.05, SKIN, {"Head": 1})])
    mesh.ball((0, 1.67, 0.015), 0.115, 0.135, 0.12, SKIN, {"Head": 1}, 16, 9)
    mesh.ball((0, 1.7, -0.012), 0.126, 0.13, 0.125, HAIR, {"Head": 1}, 16, 6, 0.36)
    for x in (-0.042, 0.042):
        mesh.ball((x, 1.665, 0.128), 0.013, 0.02, 0.008, EYES, {"Head": 1}, 8, 4)
    mesh.ball((0, 1.635, 0.138), 0.014, 0.014, 0.016, SKIN, {"Head": 1}, 8, 4)
    # A pointed hat, bent a little.
    mesh.tube([((0, 1.735, 0), 0.22, 0.22, ROBE, {"Head": 1}), ((0, 1.75, 0), 0.22, 0.22, ROBE, {"Head": 1}),
               ((0, 1.765, 0), 0.135, 0.135, TRIM, {"Head": 1}), ((0, 1.8, 0), 0.128, 0.128, TRIM, {"Head": 1})], 16)
    mesh.tube([((0, 1.8, 0), 0.128, 0.128, ROBE, {"Head": 1}), ((0.005, 1.92, -0.02), 0.075, 0.075, ROBE, {"Head": 1}),
               ((0.02, 2.02, -0.07), 0.038, 0.038, ROBE, {"Head": 1}), ((0.045, 2.08, -0.13), 0.004, 0.004, ROBE, {"Head": 1})], 12)

    for side, sign in (("Left", 1), ("Right", -1)):
        place = lambda x, y, z=0: (x * sign, y, z)
        upper, lower, hand = side + "UpperArm", side + "LowerArm", side + "Hand"
        mesh.tube([(place(0.13, 1.42), 0.055, 0.06, ROBE, between("Chest", upper, 0.3)),
                   (place(0.2, 1.385), 0.062, 0.062, ROBE, {upper: 1}), (place(0.25, 1.25), 0.055, 0.055, ROBE, {upper: 1}),
                   (place(0.29, 1.16), 0.055, 0.055, ROBE, between(upper, lower, 0.5)),
                   (place(0.32, 1.07), 0.062, 0.062, ROBE, {lower: 1}), (place(0.352, 0.96, 0.015), 0.078, 0.078, ROBE, {lower: 1})])
        mesh.tube([(place(0.349, 0.97, 0.015), 0.08, 0.08, TRIM, {lower: 1}),
                   (place(0.356, 0.945, 0.017), 0.082, 0.082, TRIM, {lower: 1})])
        mesh.ball(place(0.368, 0.9, 0.02), 0.038, 0.06, 0.045, SKIN, {hand: 1}, 10, 6)
        thigh, shin, foot = side + "UpperLeg", side + "LowerLeg", side + "Foot"
        mesh.tube([(place(0.1, 0.9), 0.07, 0.08, TROUSERS, between("Hips", thigh, 0.5)),
                   (place(0.105, 0.75), 0.072, 0.078, TROUSERS, {thigh: 1}), (place(0.11, 0.56), 0.065, 0.068, TROUSERS, {thigh: 1}),
                   (place(0.11, 0.5), 0.062, 0.066, TROUSERS, between(thigh, shin, 0.5)),
                   (place(0.11, 0.44), 0.06, 0.064, TROUSERS, {shin: 1}), (place(0.11, 0.3), 0.058, 0.06, TROUSERS, {shin: 1})])
        mesh.tube([(place(0.11, 0.32), 0.07, 0.072, BOOTS, {shin: 1}), (place(0.11, 0.28), 0.066, 0.068, BOOTS, {shin: 1}),
                   (place(0.11, 0.12), 0.052, 0.055, BOOTS, between(shin, foot, 0.4)),
                   (place(0.11, 0.05), 0.055, 0.06, BOOTS, {foot: 1}), (place(0.11, 0), 0.055, 0.065, BOOTS, {foot: 1})])
        mesh.ball(place(0.112, 0.045, 0.06), 0.055, 0.045, 0.11, BOOTS, {foot: 1}, 12, 6)
    return mesh


# --- Clips: degrees about x, y and z for each bone, at even shares of the time ---

def idle():
    breath = [math.sin(2 * math.pi * i / 8) for i in range(9)]
    turns = {"Spine": [(b, 0, 0) for b in breath], "Chest": [(-1.5 * b, 0, 0) for b in breath],
             "Head": [(2 * b, 6 * math.sin(math.pi * i / 4), 0) for i, b in enumerate(breath)]}
    for side, sign in (("Left", 1), ("Right", -1)):
        turns[side + "UpperArm"] = [(0, 0, sign * (4 + 1.5 * b)) for b in breath]
        turns[side + "LowerArm"] = [(-14, 0, 0) for _ in breath]
    return "Idle", 3.2, turns, [(0, 0.004 * b, 0) for b in breath]


def walk():
    steps = 16
    phase = [2 * math.pi * i / steps for i in range(steps + 1)]
    turns = {"Hips": [(0, 5 * math.sin(p), 0) for p in phase], "Spine": [(3, -5 * math.sin(p), 0) for p in phase],
             "Chest": [(0, -5 * math.sin(p), 0) for p in phase], "Head": [(-2, 5 * math.sin(p), 0) for p in phase]}
    for side, shift, sign in (("Left", 0, 1), ("Right", math.pi, -1)):
        # Below 0 a limb swings forward; the knee bends while the leg comes from behind.
        turns[side + "UpperLeg"] = [(-26 * math.sin(p + shift) - 4, 0, 0) for p in phase]
        turns[side + "LowerLeg"] = [(8 + 42 * max(math.cos(p + shift), 0) ** 1.5, 0, 0) for p in phase]
        turns[side + "Foot"] = [(6 * math.sin(p + shift), 0, 0) for p in phase]
        turns[side + "UpperArm"] = [(24 * math.sin(p + shift), 0, sign * 3) for p in phase]
        turns[side + "LowerArm"] = [(-22 + 10 * math.sin(p + shift), 0, 0) for p in phase]
    return "Walk", 0.9, turns, [(0, 0.018 * math.cos(2 * p) - 0.02, 0) for p in phase]


def main():
    mesh, file = build(), File()
    places = [corner[0] for corner in mesh.corners]
    joints, weights = [], []
    for *_, bones in mesh.corners:
        held = sorted(bones.items(), key=lambda item: -item[1])
        joints.append([NAMES.index(name) for name, _ in held] + [0] * (4 - len(held)))
        weights.append([weight for _, weight in held] + [0] * (4 - len(held)))
    colours = [[round(shade * 65535) for shade in linear(corner[2])] for corner in mesh.corners]
    low, high = ([pick(place[i] for place in places) for i in range(3)] for pick in (min, max))

    first_bone = 2
    nodes = [{"name": "Apprentice", "children": [1, first_bone]}, {"name": "Body", "mesh": 0, "skin": 0}]
    for name, (parent, place) in BONES.items():
        above = BONES[parent][1] if parent else (0, 0, 0)
        node = {"name": name, "translation": [round(x, 5) for x in add(place, times(above, -1))]}
        children = [first_bone + NAMES.index(child) for child, (of, _) in BONES.items() if of == name]
        nodes.append({**node, "children": children} if children else node)
    file.about.update({
        "scene": 0, "scenes": [{"nodes": [0]}], "nodes": nodes,
        "materials": [{"name": "Cloth", "pbrMetallicRoughness": {"metallicFactor": 0, "roughnessFactor": 0.85}}],
        "meshes": [{"name": "Body", "primitives": [{"material": 0, "attributes": {
            "POSITION": file.numbers(places, min=low, max=high),
            "NORMAL": file.numbers([corner[1] for corner in mesh.corners]),
            "COLOR_0": file.numbers(colours, "H", normalized=True),
            "JOINTS_0": file.numbers(joints, "B"),
            "WEIGHTS_0": file.numbers(weights)},
            "indices": file.numbers([(i,) for triangle in mesh.triangles for i in triangle], "H")}]}],
        "skins": [{"joints": [first_bone + i for i in range(len(BONES))], "inverseBindMatrices": file.numbers(
            [(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, *times(place, -1), 1) for _, place in BONES.values()])}],
        "animations": []})
    for name, seconds, turns, sways in (idle(), walk()):
        clip = {"name": name, "channels": [], "samplers": []}
        beats = [(seconds * i / (len(sways) - 1),) for i in range(len(sways))]
        clock = file.numbers(beats, min=[0], max=[seconds])
        tracks = [(bone, "rotation", [quaternion(turn) for turn in list_]) for bone, list_ in turns.items()]
        tracks.append(("Hips", "translation", [add(BONES["Hips"][1], sway) for sway in sways]))
        for bone, path, values in tracks:
            clip["channels"].append({"sampler": len(clip["samplers"]),
                                     "target": {"node": first_bone + NAMES.index(bone), "path": path}})
            clip["samplers"].append({"input": clock, "output": file.numbers(values)})
        file.about["animations"].append(clip)
    file.write(pathlib.Path(__file__).resolve().parent.parent / "assets/models/apprentice.glb")


if __name__ == "__main__":
    main()
