"""One beast on four legs, from which others are varied: dragons of every kind, and hounds."""
import json
import math
from dataclasses import dataclass, field

from glb import add

from .body import ASSETS, along, mirrored, wave, write
from .clay import Clay, Skin, mix
from .gait import Walker
from .wings import leather

INK, GLINT, BONE = ("20161c", 0), ("ffffff", 0), ("efe3c8", 0)


@dataclass
class Build:
    """Lengths in the world, for a dragon; paints for the rest."""
    coat: tuple
    belly: tuple
    dark: tuple
    eye: tuple
    claw: tuple = BONE
    hip: tuple = (0.3, 1.0, -0.62)  # the left one
    shoulder: tuple = (0.31, 1.0, 0.32)
    girth: tuple = (0.42, 0.41)  # across, and high
    leg: float = 0.125
    neck: tuple = (((0, 1.34, 0.48), 0.31), ((0, 1.72, 0.7), 0.235), ((0, 2.04, 0.8), 0.215))
    skull: tuple = (0.35, 0.28, 0.34)
    snout: tuple = (0.36, 0.19)  # its length, and how thick it is
    tail: tuple = (((0, 1.0, -0.95), 0.29), ((0, 0.76, -1.4), 0.19), ((0, 0.52, -1.85), 0.12), ((0, 0.47, -2.3), 0.06))
    cell: float = 0.09
    eyes: float = 0.36  # of the skull
    lips: tuple = ("3a1c20", 0)
    wings: tuple = ()  # span, depth and paint
    walk: tuple = (0.8, 0.58)  # how far each step goes, in legs, and which share of its time the foot stands
    more: list = field(default_factory=list)  # what else it has: each is called with this, the skin and the clay

    def bones(self):
        (hx, hy, hz), (sx, sy, sz) = self.hip, self.shoulder
        necks, tails = [place for place, _ in self.neck], [place for place, _ in self.tail]
        bones = {"Hips": (None, (0, hy + self.girth[1] * 0.1, hz)), "Chest": ("Hips", (0, sy + self.girth[1] * 0.15, mix((hz,), (sz,), 0.55)[0])),
                 "Neck": ("Chest", necks[0]), "Nape": ("Neck", necks[1]), "Head": ("Nape", necks[2]),
                 "Jaw": ("Head", add(necks[2], (0, -self.skull[1] * 0.35, self.skull[2] * 0.35)))}
        for i, place in enumerate(tails[:-1]):
            bones[f"Tail{i + 1}"] = f"Tail{i}" if i else "Hips", place
        foot = self.leg * 0.75
        bones["LeftThigh"] = "Hips", (hx, hy, hz)
        bones["LeftShin"] = "LeftThigh", (hx * 1.18, hy * 0.55, hz + hy * 0.2)
        bones["LeftFoot"] = "LeftShin", (hx * 1.15, foot, hz - hy * 0.04)
        bones["LeftArm"] = "Chest", (sx, sy, sz)
        bones["LeftForearm"] = "LeftArm", (sx * 1.1, sy * 0.56, sz - sy * 0.1)
        bones["LeftHand"] = "LeftForearm", (sx * 1.08, foot, sz + sy * 0.02)
        if self.wings:
            root = self.wing_root()
            bones["LeftWing"] = "Chest", root
            bones["LeftWrist"] = "LeftWing", add(root, (0.4 * self.wings[0], 0.16 * self.wings[0], 0.2 * self.wings[1]))
        return mirrored(bones)

    def wing_root(self):
        return 0.13, self.shoulder[1] + self.girth[1] * 1.0, self.shoulder[2] - 0.12

    def make(self):
        skin, clay, bones = Skin(), Clay(), self.bones()
        at = {name: place for name, (_, place) in bones.items()}
        (hx, hy, hz), (sx, sy, sz), (wide, high) = self.hip, self.shoulder, self.girth
        soft = high * 0.35
        coat = self.coat
        clay.ball((0, hy + 0.02 * high, hz + 0.1 * high), (wide * 0.86, high * 0.92, high), coat, "Hips", soft)
        clay.ball((0, hy + 0.05 * high, (hz + sz) / 2), (wide * 0.97, high * 0.97, (sz - hz) * 0.62), coat, {"Hips": 0.5, "Chest": 0.5}, soft)
        clay.ball((0, sy + 0.14 * high, sz - 0.02 * high), (wide, high * 1.1, high * 0.98), coat, "Chest", soft)
        clay.limb(self.neck, coat, ["Neck", "Nape"], soft * 0.9)
        clay.limb(self.tail, coat, [f"Tail{i + 1}" for i in range(len(self.tail) - 1)], soft * 0.7)

        # The head: a round skull, a snout with a smile, cheeks, and brows over the eyes.
        head, (kx, ky, kz), (long, thick) = add(at["Head"], (0, self.skull[1] * 0.35, self.skull[2] * 0.3)), self.skull, self.snout
        clay.ball(head, self.skull, coat, "Head", soft * 0.5)
        nose = add(head, (0, -ky * 0.34, kz * 0.55 + long))
        clay.limb([(add(head, (0, -ky * 0.22, kz * 0.5)), thick * 1.25), (nose, thick)], coat, "Head", soft * 0.55)
        clay.limb([(add(head, (0, -ky * 0.72, kz * 0.25)), thick * 0.85), (add(nose, (0, -thick * 0.78, -thick * 0.4)), thick * 0.62)],
                  self.belly, "Jaw", soft * 0.08)
        for side, name in ((1, "Left"), (-1, "Right")):
            own = lambda bone: (side * at["Left" + bone][0], *at["Left" + bone][1:])
            clay.ball(add(head, (side * kx * 0.62, -ky * 0.3, kz * 0.1)), (kx * 0.42, ky * 0.45, kz * 0.5), coat, "Head", soft * 0.4)
            clay.ball(add(head, (side * kx * 0.56, ky * 0.6, kz * 0.62)), (kx * 0.34, ky * 0.2, kz * 0.38), coat, "Head", soft * 0.2, (14, 0, side * -14))
            clay.ball(add(nose, (side * thick * 0.5, thick * 0.55, thick * 0.2)), thick * 0.42, coat, "Head", soft * 0.2)
            clay.limb([(own("Thigh"), self.leg * 2.1), (own("Shin"), self.leg * 1.25), (own("Foot"), self.leg * 0.92)], coat,
                      [name + "Thigh", name + "Shin"], soft * 0.5)
            clay.limb([(own("Arm"), self.leg * 1.7), (own("Forearm"), self.leg * 1.1), (own("Hand"), self.leg * 0.95)], coat,
                      [name + "Arm", name + "Forearm"], soft * 0.5)
            for foot in ("Foot", "Hand"):
                x, y, z = own(foot)
                clay.ball((x, self.leg * 0.72, z + self.leg * 0.6), (self.leg * 1.2, self.leg * 0.74, self.leg * 1.5), coat, name + foot, soft * 0.3)
        for piece in self.more:
            piece(self, skin, clay, at, head, nose)
        clay.bake(skin, self.cell, self.leg * 0.55, self.leg * 0.06, 0.42)

        held = {"Head": 1}
        lip = -thick * 0.5
        clay.line(skin, [add(head, (side * x, y, z)) for side, x, y, z in (
            (-1, kx * 0.8, -ky * 0.28, kz * 0.3), (-1, kx * 0.7, -ky * 0.62, kz * 0.62), (-1, thick * 0.9, -ky * 0.34 + lip, kz * 0.5 + long * 0.8),
            (1, 0, -ky * 0.34 + lip, kz * 0.55 + long + thick), (1, thick * 0.9, -ky * 0.34 + lip, kz * 0.5 + long * 0.8),
            (1, kx * 0.7, -ky * 0.62, kz * 0.62), (1, kx * 0.8, -ky * 0.28, kz * 0.3))], kx * 0.032, self.lips, held, 19)
        for side, name in ((1, "Left"), (-1, "Right")):
            eye = add(head, (side * kx * 0.68, ky * 0.2, kz * 0.66))
            size, turned = min(kx, ky) * self.eyes, (-6, side * 34, 0)
            skin.bead(eye, (size, size * 1.12, size * 0.7), self.eye, held, 7, 11, turned)
            skin.bead(add(eye, (side * size * 0.14, -size * 0.02, size * 0.18)), (size * 0.52, size * 0.9, size * 0.66), INK, held, 6, 9, turned)
            skin.bead(add(eye, (side * size * 0.3 + size * 0.22, size * 0.45, size * 0.66)), size * 0.2, GLINT, held, 4, 6)
            skin.bead(add(nose, (side * thick * 0.52, thick * 0.62, thick * 0.56)), thick * 0.16, INK, held, 4, 6)
            for foot in ("Foot", "Hand"):
                _, y, z = at["Left" + foot]
                for toe in (-0.66, 0, 0.66):
                    x = side * at["Left" + foot][0] + toe * self.leg
                    tip = z + self.leg * (2.0 - 0.25 * abs(toe))
                    skin.sweep([((x, self.leg * 0.5, tip - self.leg * 0.25), self.leg * 0.25), ((x, self.leg * 0.36, tip + self.leg * 0.2), self.leg * 0.17),
                                ((x, self.leg * 0.06, tip + self.leg * 0.5), self.leg * 0.03)], self.claw, {name + foot: 1}, 6)
            if self.wings:
                span, deep, sail = self.wings
                root = self.wing_root()
                leather(skin, side, (side * root[0], *root[1:]), span, deep, self.dark, sail, 0.02 * span, 0.16, 4, 21, 6, 0.034)
        return skin, bones


# --- What dragons have besides ---

def scutes(paint, count=11):
    """Plates from the throat to the belly."""
    def lay(build, skin, clay, at, head, nose):
        wide, high = build.girth
        front = [(add(place, (0, 0, 0)), radius) for place, radius in reversed(build.neck)]
        line = [(front[1][0], front[1][1], (0, -0.35, 0.94), "Nape"), (front[2][0], front[2][1], (0, -0.45, 0.9), "Neck"),
                ((0, build.shoulder[1] + 0.14 * high, build.shoulder[2]), high * 1.03, (0, -0.45, 0.9), "Chest"),
                ((0, build.shoulder[1] + 0.1 * high, build.shoulder[2] - 0.1), high * 1.06, (0, -1, 0.12), "Chest"),
                ((0, build.hip[1] + 0.05 * high, build.hip[2] + 0.35), high * 0.96, (0, -1, 0), "Hips")]
        for i in range(count):
            share = i / (count - 1) * (len(line) - 1)
            k = min(int(share), len(line) - 2)
            centre, (radius,), way = (mix(a if isinstance(a, tuple) else (a,), b if isinstance(b, tuple) else (b,), share - k)
                                      for a, b in zip(line[k][:3], line[k + 1][:3]))
            length = math.hypot(*way)
            place = add(centre, tuple(w / length * radius * 0.985 for w in way))
            tip = math.degrees(math.atan2(-way[1], way[2]))
            nearer = line[k][3] if share - k < 0.5 else line[k + 1][3]
            size = wide * (0.4 + 0.16 * math.sin(math.pi * min(i / (count - 1) * 1.2, 1)))
            skin.bead(place, (size, wide * 0.24, wide * 0.09), paint, {nearer: 1}, 5, 10, (tip, 0, 0))
    return lay


def crest(paint, size, lean=0.6, every=0.2):
    """Spikes from the brow to the tail."""
    def lay(build, skin, clay, at, head, nose):
        high = build.girth[1]
        line = [(add(head, (0, build.skull[1] * 0.95, -0.05)), "Head")]
        for (place, radius), bone in zip(reversed(build.neck), ("Head", "Nape", "Neck")):
            line.append((add(place, (0, radius * 0.55, -radius * 0.86)), bone))
        line += [((0, build.shoulder[1] + high * 1.12, build.shoulder[2] - 0.25), "Chest"), ((0, build.hip[1] + high * 0.95, build.hip[2]), "Hips")]
        for i, (place, radius) in enumerate(build.tail[:-1]):
            line.append((add(place, (0, radius * 0.92, 0)), f"Tail{i + 1}"))
        line.append((add(build.tail[-1][0], (0, build.tail[-1][1] * 0.8, 0)), f"Tail{len(build.tail) - 1}"))
        lengths = [math.dist(a[0], b[0]) for a, b in zip(line, line[1:])]
        count = int(sum(lengths) / every)
        for i in range(count + 1):
            far, k = sum(lengths) * i / count, 0
            while k < len(lengths) - 1 and far > lengths[k]:
                far, k = far - lengths[k], k + 1
            share = min(far / lengths[k], 1)
            root, way = mix(line[k][0], line[k + 1][0], share), [b - a for a, b in zip(line[k][0], line[k + 1][0])]
            out = 0, -way[2] / lengths[k], way[1] / lengths[k]  # away from the back
            tall = size * (0.55 + 0.45 * math.sin(math.pi * min(1.25 * i / count, 1))) * (1 if i % 2 else 0.82)
            tip = add(root, tuple(o * tall + lean * tall * w / lengths[k] for o, w in zip(out, way)))
            base = add(root, tuple(-0.25 * tall * o for o in out))
            skin.sweep([(base, tall * 0.16, tall * 0.42), (mix(base, tip, 0.5), tall * 0.12, tall * 0.27), (tip, tall * 0.02)], paint,
                       {line[k if share < 0.5 else k + 1][1]: 1}, 6, (0, -way[1], -way[2]) if abs(way[1]) < 0.9 * lengths[k] else (0, 0, 1))
    return lay


def horns(paint, *stops, ring=0):
    """A pair: each stop is how far aside, up and ahead of the middle of the skull it is, in skulls, and how thick."""
    def lay(build, skin, clay, at, head, nose):
        size = build.skull[0]
        for side in (1, -1):
            skin.sweep([(add(head, (side * x * size, y * size, z * size)), thick * size) for x, y, z, thick in stops], paint, {"Head": 1}, 8)
    return lay


# --- How it moves ---

def motions(build, pace, flies=False):
    """Its clips. It goes `pace` in a second, on feet that don't slide; who flies stands in the air, and the game beats its
    wings."""
    walker = Walker(build.bones())
    leg, (stride, stands) = build.hip[1], build.walk
    tails = [f"Tail{i + 1}" for i in range(len(build.tail) - 1)]

    def live(pose, share, times=1, sway=9, beats=1, fold=1.0):
        for i, bone in enumerate(tails):
            pose.turn(bone, 2 * wave(share, times, 0.1 * i), sway * wave(share, times, 0.13 * i))
        if build.wings:
            for name, side in (("Left", 1), ("Right", -1)):  # half folded, along its back
                pose.turn(name + "Wing", 0, side * 50 * fold, side * (26 + 3 * wave(share, beats)) * fold)
                pose.turn(name + "Wrist", 0, side * 30 * fold, side * (-30 + 4 * wave(share, beats, 0.15)) * fold)
        return pose

    def still():
        return walker.trot(0, 0, 1, 0, 0)

    def idle(share):
        breath = wave(share, 2)
        look = along(share, (0, 0), (0.22, 0), (0.36, 22), (0.56, 22), (0.7, -18), (0.88, -18), (1, 0))
        low = -0.012 * leg * breath
        pose = live(still().move("Hips", 0, -low), share, fold=0.1 if flies else 1)
        if flies:
            pose.turn("Hips", -7).turn("Neck", 6)
            for name in ("Left", "Right"):
                pose.turn(name + "Thigh", 30 + 3 * breath).turn(name + "Foot", 24).turn(name + "Arm", 16 - 3 * breath).turn(
                    name + "Forearm", 30).turn(name + "Hand", 26)
        else:
            walker.stand(pose, low)
        return pose.turn("Neck", 2 * breath, 0.25 * look).turn("Nape", -2 * breath, 0.3 * look).turn(
            "Head", -breath, 0.5 * look, 0.15 * look).turn("Jaw", 3 + 2 * breath)

    def walk(share):
        pose = walker.trot(share, stride * leg, stands, 0.16 * leg, 0.02 * leg, 0.04 * stride * leg)
        return live(pose, share, 1, 8, 2).turn("Nape", 3 * wave(share, 2, 0.2)).turn("Head", -3 * wave(share, 2, 0.25)).turn("Jaw", 3)

    def run(share):
        pose = walker.gallop(share, 1.1 * leg, 0.28, 0.26 * leg, 0.1 * leg, 8, 0.08 * leg)
        return live(pose, share, 1, 5, 1).turn("Neck", 14).turn("Nape", 8).turn("Head", -18).turn("Jaw", 10)

    def attack(share):
        """It rears, and snaps forward with open jaws."""
        back = along(share, (0, 0), (0.3, 1), (0.46, 0), (1, 0))
        bite = along(share, (0, 0), (0.3, 0), (0.46, 1), (0.62, 1), (1, 0))
        tip, ahead, low = -9 * back + 5 * bite, leg * (0.2 * bite - 0.1 * back), leg * (0.08 * bite + 0.03 * back)
        pose = live(still(), share, 1, 12, 1, 1 - 0.75 * max(back, bite)).move("Hips", 0, -low, ahead).turn("Hips", tip)
        walker.stand(pose, low, tip, ahead)
        return pose.turn("Neck", -18 * back + 26 * bite).turn("Nape", -16 * back + 20 * bite).turn("Head", 22 * back - 32 * bite).turn(
            "Jaw", 14 * back + 34 * along(share, (0, 0), (0.3, 0.6), (0.46, 1), (0.56, 0), (1, 0)))

    def fall(share):
        """Its legs give way, and it rolls onto its side."""
        down, over = along(share, (0, 0), (0.5, 1)), along(share, (0.3, 0), (0.85, 1), (0.93, 0.96), (1, 1))
        wide, high = build.girth
        lies = leg - wide * 0.95  # how far the hips sink
        pose = live(still(), share * (1 - share), 1, 8).turn("Hips", 0, 0, 80 * over).move(
            "Hips", -0.5 * leg * over, -0.35 * leg * down * (1 - over) - lies * over)
        for bones, sign in ((("Thigh", "Shin"), 1), (("Arm", "Forearm"), 1)):
            for name in ("Left", "Right"):
                pose.turn(name + bones[0], -34 * down * sign).turn(name + bones[1], 62 * down * sign)
        for bone, turn in (("Neck", 16), ("Nape", 18), ("Head", 10)):
            pose.turn(bone, turn * down, 0, 10 * over)
        return pose.turn("Jaw", 12 * over)

    def jump(share):
        """Drawn together, stretched out, and down on all fours."""
        air = math.sin(math.pi * share)
        pose = live(still(), share, 1, 6, 1, 1 - 0.8 * air)
        tip = -16 * math.sin(2 * math.pi * min(share * 1.1, 1))
        pose.turn("Hips", tip)
        for name in ("Left", "Right"):
            pose.turn(name + "Thigh", 34 * air).turn(name + "Shin", -12 * air).turn(name + "Arm", -40 * air).turn(name + "Forearm", 34 * air)
        return pose.turn("Neck", -0.5 * tip)

    return [("Idle", 4.8, 36, idle), ("Walk", stride * leg / stands / pace, 16, walk), ("Run", 1.1 * leg / 0.28 / (pace * 1.6), 18, run),
            ("Attack", 0.9, 18, attack), ("Fall", 1.1, 16, fall), ("Jump", 0.8, 12, jump)]


def write_set(slug, build, tall, pace, size=1.0, flies=False, **more):
    """A body set for a kind that is `tall` times as high as a person and goes `pace` cells a second. It is drawn `size`
    times as large as it was built."""
    skin, bones = build.make()
    folder = ASSETS / "bodies" / slug
    write(folder / f"{slug}.glb", slug, skin, bones, motions(build, pace / size, flies))
    person, person_pace = 1.8, 5
    in_step = round(person_pace * tall / pace, 3)
    wide, long = build.girth[0] * 1.3, build.shoulder[2] - build.hip[2]
    rig = {"height": round(person * tall / size, 3), "shadow": [round(x * size / tall, 3) for x in (wide, long, (build.shoulder[2] + build.hip[2]) / 2)],
           "mouthBone": "Jaw"}
    if build.wings:
        rig["wings"] = ["LeftWing", "RightWing"]
    clips = {"idle": "Idle", "walk": "Walk", "run": "Run", "jump": "Jump", "attack": "Attack", "fall": "Fall"}
    meta = {"profile": "quadruped", "rig": rig, "clipSpeed": {"walk": in_step, "run": round(in_step / 1.6, 3)},
            "clips": {key: {"name": name} for key, name in clips.items()}, **more}
    (folder / "meta.json").write_text(json.dumps(meta, indent=2) + "\n")
