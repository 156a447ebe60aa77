"""Bodies and clips as small model files."""
import math

from glb import File, times

from .hanging import hang
from .paint import smooth
from .pose import BONES, LIDS_OUT, NAMES, OWN, rest
from .turns import NONE, quaternion

FIRST_BONE = 1


def bone_nodes(name, names, more=()):
    nodes = [{"name": name, "children": [FIRST_BONE, *more]}]
    for bone in names:
        node = {"name": bone, "translation": [round(x, 5) for x in rest(bone)]}
        children = [FIRST_BONE + names.index(child) for child in names if BONES[child][0] == bone]
        nodes.append({**node, "children": children} if children else node)
    return nodes


def topped(place, bones):
    """What rises over the head goes with its top."""
    much = smooth(1.76, 1.84, place[1]) * bones.get("Head", 0)
    return {**bones, "Head": bones["Head"] - much, "HeadTop": bones.get("HeadTop", 0) + much} if much > 0 else bones


def write_body(path, name, skin):
    file = File()
    hangs_on = [topped(place, bones) for place, *_, bones in skin.corners]
    places = [[round(x, 4) for x in corner[0]] for corner in skin.corners]
    used = {bone for bones in hangs_on for bone, weight in bones.items() if weight > 0}
    names = [bone for bone in NAMES if bone not in OWN or bone in used or bone + "Tip" in used]
    joints, weights = [], []
    for bones in hangs_on:
        most = sorted(((bone, weight) for bone, weight in bones.items() if weight > 0), key=lambda item: -item[1])[:4]
        whole = sum(weight for _, weight in most)
        own = [round(255 * weight / whole) for _, weight in most]
        own[0] += 255 - sum(own)
        joints.append([names.index(bone) for bone, _ in most] + [0] * (4 - len(most)))
        weights.append(own + [0] * (4 - len(own)))
    normals = [[round(127 * x) for x in corner[1]] + [0] for corner in skin.corners]
    paints = [[round(65535 * min(max(x, 0), 1)) for x in corner[2]] for corner in skin.corners]
    low, high = ([pick(place[i] for place in places) for i in range(3)] for pick in (min, max))
    body = FIRST_BONE + len(names)
    file.about.update({
        "extensionsUsed": ["KHR_mesh_quantization"], "extensionsRequired": ["KHR_mesh_quantization"],
        "scene": 0, "scenes": [{"nodes": [0]}],
        "nodes": bone_nodes(name, names, [body]) + [{"name": "Body", "mesh": 0, "skin": 0}],
        "materials": [{"name": "Body", "pbrMetallicRoughness": {"metallicFactor": 0, "roughnessFactor": 0.9}}],
        "meshes": [{"name": "Body", "primitives": [{"material": 0, "attributes": {
            "POSITION": file.numbers(places, min=low, max=high),
            "NORMAL": file.numbers(normals, "b", shown=3, normalized=True),
            "TEXCOORD_0": file.numbers(paints, "H", normalized=True),
            "JOINTS_0": file.numbers(joints, "B"),
            "WEIGHTS_0": file.numbers(weights, "B", normalized=True)},
            "indices": file.numbers([(i,) for triangle in skin.triangles for i in triangle], "H")}]}],
        "skins": [{"joints": [FIRST_BONE + i for i in range(len(names))], "inverseBindMatrices": file.numbers(
            [(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, *times(BONES[bone][1], -1), 1) for bone in names])}]})
    file.write(path)
    print(f"{path.name}: {len(places)} corners, {len(skin.triangles)} triangles, {path.stat().st_size // 1000} kB")


def poses_of(clip):
    poses = [clip.pose(i / clip.keys) for i in range(clip.keys + 1)]
    hang(clip, poses)
    return poses


def write_clips(path, clips):
    file = File()
    file.about.update({"scene": 0, "scenes": [{"nodes": [0]}], "nodes": bone_nodes("People", NAMES), "animations": []})
    for clip in clips:
        poses = poses_of(clip)
        clock = file.numbers([(clip.seconds * i / clip.keys,) for i in range(clip.keys + 1)], min=[0],
                             max=[clip.seconds])
        moment = file.numbers([(0,)], min=[0], max=[0])
        made = {"name": clip.name, "channels": [], "samplers": []}

        def track(bone, path, times_, values):
            made["channels"].append({"sampler": len(made["samplers"]),
                                     "target": {"node": FIRST_BONE + NAMES.index(bone), "path": path}})
            made["samplers"].append({"input": times_, "output": values})

        track("Hips", "translation", clock, file.numbers([[a + b for a,
                                                           b in zip(rest("Hips"), pose.hips)] for pose in poses]))
        for bone in NAMES:
            if not any(bone in pose.turns for pose in poses):
                continue
            turned = [quaternion(pose.turns.get(bone, NONE)) for pose in poses]
            still = all(math.dist(turn, turned[0]) < 0.003 for turn in turned)
            if still and len(poses) > 2 and math.dist(turned[0], (0, 0, 0, 1)) < 0.003:
                continue
            track(bone, "rotation", moment if still else clock, file.numbers(
                [[round(32767 * x) for x in turn] for turn in (turned[:1] if still else turned)], "h", normalized=True))
        if clip.shut:
            at, out = rest("EyeLids"), (0, 0, LIDS_OUT)
            stops = [(0, 0)]
            for from_, to in clip.shut:
                stops += [(from_ - 0.03 if from_ > 0.03 else 0.001, 0), (from_ + 0.01, 1), (to, 1)]
                if to < clip.seconds:
                    stops.append((to + 0.05, 0))
            track("EyeLids", "translation", file.numbers([(time,) for time, _ in stops], min=[0], max=[stops[-1][0]]),
                  file.numbers([[a + b * shut for a, b in zip(at, out)] for _, shut in stops]))
        file.about["animations"].append(made)
    file.write(path)
    print(f"{path.name}: {len(clips)} clips, {path.stat().st_size // 1000} kB")
