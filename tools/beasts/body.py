"""A skin with bones and clips, written as a small model file."""
import math
import pathlib

from glb import File, add, quaternion, times

from .clay import rgb, smooth, sub

ASSETS = pathlib.Path(__file__).resolve().parent.parent.parent / "assets"


class Pose:
    """How the bones stand at one moment, as changes to their rest."""

    def __init__(self):
        self.turns, self.moves, self.sizes = {}, {}, {}

    def turn(self, bone, x=0, y=0, z=0):
        """By so many degrees more, about x first, then z, then y."""
        self.turns[bone] = add(self.turns.get(bone, (0, 0, 0)), (x, y, z))
        return self

    def move(self, bone, x=0, y=0, z=0):
        self.moves[bone] = add(self.moves.get(bone, (0, 0, 0)), (x, y, z))
        return self

    def size(self, bone, x, y=None, z=None):
        self.sizes[bone] = (x, x if y is None else y, x if z is None else z)
        return self


def wave(share, times=1, late=0):
    """From −1 to 1 and back, so many times in a clip."""
    return math.sin(2 * math.pi * (share * times - late))


def mirrored(bones):
    """With a right one for each left one; +x is the left."""
    other = lambda name: name.replace("Left", "Right") if name else name
    made = {}
    for name, (parent, (x, y, z)) in bones.items():
        made[name] = parent, (x, y, z)
    for name, (parent, (x, y, z)) in bones.items():
        if "Left" in name:
            made[other(name)] = other(parent), (-x, y, z)
    return made


def linear(shade):
    return shade / 12.92 if shade <= 0.04045 else ((shade + 0.055) / 1.055) ** 2.4


def write(path, name, skin, bones, clips, scale=1):
    """Bones are {name: (parent, place)}; clips (name, seconds, keys, what gives the pose for a share of the time).
    All of it is written `scale` times as large."""
    bones = {bone: (parent, times(place, scale)) for bone, (parent, place) in bones.items()}
    file = File()
    names = list(bones)
    first_bone = 2
    nodes = [{"name": name, "children": [1] + [first_bone + i for i, bone in enumerate(names) if not bones[bone][0]]},
             {"name": "Body", "mesh": 0, "skin": 0}]
    for bone, (parent, place) in bones.items():
        at = sub(place, bones[parent][1]) if parent else place
        node = {"name": bone, "translation": [round(x, 5) for x in at]}
        children = [first_bone + names.index(child) for child, (of, _) in bones.items() if of == bone]
        nodes.append({**node, "children": children} if children else node)

    places = [tuple(round(x * scale, 5) for x in corner[0]) for corner in skin.corners]
    joints, weights = [], []
    for *_, held in skin.corners:
        most = sorted(held.items(), key=lambda item: -item[1])[:4]
        whole = sum(weight for _, weight in most)
        own = [round(255 * weight / whole) for _, weight in most]
        own[0] += 255 - sum(own)
        joints.append([names.index(bone) for bone, _ in most] + [0] * (4 - len(most)))
        weights.append(own + [0] * (4 - len(own)))
    colours = [[round(65535 * linear(min(max(shade, 0), 1))) for shade in rgb(corner[2])[:3]] +
               [round(65535 * (1 - flame)) for flame in (*rgb(corner[2]), 0)[3:4]] for corner in skin.corners]
    dyes = [[round(255 * share) for share in corner[3]] + [0, 0] for corner in skin.corners]
    normals = [[round(127 * x) for x in corner[1]] + [0] for corner in skin.corners]
    low, high = ([pick(place[i] for place in places) for i in range(3)] for pick in (min, max))
    inverse = [(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, *(-x for x in place), 1) for _, place in bones.values()]
    file.about.update({
        "extensionsUsed": ["KHR_mesh_quantization"], "extensionsRequired": ["KHR_mesh_quantization"],
        "scene": 0, "scenes": [{"nodes": [0]}], "nodes": nodes,
        "materials": [{"name": "Skin", "pbrMetallicRoughness": {"metallicFactor": 0, "roughnessFactor": 0.9}}],
        "meshes": [{"name": "Body", "primitives": [{"material": 0, "attributes": {
            "POSITION": file.numbers(places, min=low, max=high),
            "NORMAL": file.numbers(normals, "b", shown=3, normalized=True),
            "COLOR_0": file.numbers(colours, "H", normalized=True),
            **({"TEXCOORD_0": file.numbers(dyes, "B", shown=2, normalized=True)} if any(map(any, dyes)) else {}),
            "JOINTS_0": file.numbers(joints, "B"),
            "WEIGHTS_0": file.numbers(weights, "B", normalized=True)},
            "indices": file.numbers([(i,) for triangle in skin.triangles for i in triangle], "H")}]}],
        "skins": [{"joints": [first_bone + i for i in range(len(names))],
                   "inverseBindMatrices": file.numbers(inverse)}],
        "animations": [animation(file, first_bone, names, bones, clip, scale) for clip in clips]})
    file.write(path)
    print(f"{path.relative_to(ASSETS)}: {len(places)} corners, {len(skin.triangles)} triangles, "
          f"{path.stat().st_size // 1000} kB")


def animation(file, first_bone, names, bones, clip, scale):
    name, seconds, keys, pose_at = clip
    poses = [pose_at(i / keys) for i in range(keys + 1)]
    clocks = {}

    def clock(count):
        if count not in clocks:
            clocks[count] = file.numbers([(seconds * i / keys,) for i in range(count)], min=[0],
                                         max=[seconds if count > 1 else 0])
        return clocks[count]

    clock(keys + 1)  # even one that holds still lasts so long
    made = {"name": name, "channels": [], "samplers": []}
    for i, bone in enumerate(names):
        at = sub(bones[bone][1], bones[bones[bone][0]][1]) if bones[bone][0] else bones[bone][1]
        for path, values, rest in (
                ("rotation", [quaternion(pose.turns.get(bone, (0, 0, 0))) for pose in poses], (0, 0, 0, 1)),
                ("translation", [add(at, times(pose.moves.get(bone, (0, 0, 0)), scale)) for pose in poses], at),
                ("scale", [pose.sizes.get(bone, (1, 1, 1)) for pose in poses], (1, 1, 1))):
            if all(math.dist(value, rest) < 1e-4 for value in values):
                continue
            if all(math.dist(value, values[0]) < 1e-4 for value in values) and made["channels"]:
                values = values[:1]
            if path == "rotation":
                output = file.numbers([[round(32767 * x) for x in value] for value in values], "h", normalized=True)
            else:
                output = file.numbers(values)
            made["channels"].append({"sampler": len(made["samplers"]),
                                     "target": {"node": first_bone + i, "path": path}})
            made["samplers"].append({"input": clock(len(values)), "output": output})
    return made


def along(share, *stops):
    """Through (share, value) one after the other, resting between them."""
    for (a, from_), (b, to) in zip(stops, stops[1:]):
        if share <= b:
            return from_ + (to - from_) * smooth(a, b, share)
    return stops[-1][1]
