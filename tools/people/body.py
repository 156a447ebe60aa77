"""What people are made of: a head, a trunk in its clothes, arms and legs."""
import math

from glb import add, times, unit

from .paint import smooth
from .pose import BONES, LIDS_OUT, SIDES, rest
from .skin import Ring

HEAD, RADII = (0, 1.585, 0.01), (0.29, 0.265, 0.27)
ON_HEAD = {"Head": 1}


def on_head(turn, polar, out=1.0):
    """A place on it: `turn` from the nose to the left, `polar` from the crown down, in degrees."""
    turn, polar = math.radians(turn), math.radians(polar)
    wide = math.sin(polar) * (1 + 0.04 * math.sin(2 * polar) * -1)
    return add(HEAD, (RADII[0] * wide * math.sin(turn) * out, RADII[1] * math.cos(polar) * out,
                      RADII[2] * wide * math.cos(turn) * out))


def head(skin, eyes=(0.125, 0.015), ears=True):
    for from_, steps in ((-90, 12), (90, 8)):
        rows = []
        for k in range(13):
            row = []
            for i in range(steps + 1):
                at = on_head(from_ + 180 * i / steps, max(180 - 15 * k, 0.5) if k < 12 else 0.5)
                row.append((at, skin.paints.face_uv(at[0] - HEAD[0], at[1] - HEAD[1]) if from_ < 0
                            else skin.paints.uv("skin", 0.75)))
            rows.append(row)
        skin.join(rows, ON_HEAD, False, False)
    for _, sign in SIDES:
        if ears:
            skin.ball((sign * 0.281, 1.56, -0.005), (0.03, 0.052, 0.042), "skin", ON_HEAD, 0.72, 8, 5)
        lid(skin, sign * eyes[0], HEAD[1] + eyes[1])


def lid(skin, x, y):
    """It lies within the head until it closes the eye."""
    def at(dx, dy, out=0.006):
        px, py = x + dx, y + dy
        deep = math.sqrt(max(1 - (px / RADII[0]) ** 2 - ((py - HEAD[1]) / RADII[1]) ** 2, 0.02))
        return px, py, HEAD[2] + RADII[2] * deep + out - LIDS_OUT
    rows = []
    for k in range(7):
        up = k / 3 - 1
        wide = 0.071 * (1 - abs(up) ** 3 * 0.55)
        rows.append([(at(wide * (i / 3 - 1), 0.083 * up), skin.paints.uv("skin", 0.75)) for i in range(7)])
    first = len(skin.corners)
    skin.join(rows, {"EyeLids": 1}, False, False)
    for k in range(first, len(skin.corners)):  # it takes the light as the head around it
        place, _, *more = skin.corners[k]
        skin.corners[k] = (place, unit([(p - h + (i == 2) * LIDS_OUT) / r ** 2 for i,
                                        (p, h, r) in enumerate(zip(place, HEAD, RADII))]), *more)
    lash = [at(0.011 * (i - 4), -0.022 + 0.0019 * (i - 4) ** 2, 0.009) for i in range(9)]
    skin.sweep([Ring(place, 0.0065 - 0.0009 * abs(i - 4), 0.005, "ink", 0.5) for i, place in enumerate(lash)],
               {"EyeLids": 1}, 5)


# --- Bones that hold cloth ---

def spread(at, stops):
    """Evenly from one bone to the next."""
    for (a, first), (b, second) in zip(stops, stops[1:]):
        if at <= b:
            share = smooth(a, b, at)
            return {first: 1 - share, second: share} if first != second else {first: 1}
    return {stops[-1][1]: 1}


def trunk(follows=0.7, behind=0.8):
    """Below the hips, cloth goes along with the legs, less so behind, where people sit on it."""
    def bones(at):
        if at[1] >= 0.72:
            return spread(at[1], [(0.72, "Hips"), (0.8, "Hips"), (0.92, "Spine"), (1.06, "Chest"),
                                  (1.19, "UpperChest")])
        much = follows * smooth(0.74, 0.56, at[1]) * (behind + (1 - behind) * smooth(-0.14, 0.1, at[2]))
        left = smooth(-0.17, 0.17, at[0])
        shin = 0.6 * smooth(0.46, 0.24, at[1])
        return {"Hips": 1 - much, "LeftUpperLeg": much * left * (1 - shin),
                "RightUpperLeg": much * (1 - left) * (1 - shin),
                "LeftLowerLeg": much * left * shin, "RightLowerLeg": much * (1 - left) * shin}
    return bones


ABOVE = {"UpperChest": 1}


def tunic(skin, cloth, trim, hem=0.55, wide=0.245, build=1.0, belly=0.0, folds=0.05, border=0.035, top=None,
          follows=0.75, behind=0.25):
    """From the collar to the hem, which is lined."""
    b = lambda x: x * build
    rings = [Ring((0, hem + 0.12, 0), wide * 0.5, wide * 0.45, "lining", 0.25),
             Ring((0, hem + 0.015, 0), wide * 0.93, wide * 0.87, "lining", 0.4, folds),
             Ring((0, hem, 0), wide * 1.01, wide * 0.94, trim, 0.62, folds),
             Ring((0, hem + border, 0), wide * 0.995, wide * 0.925, cloth, 0.62, folds)]
    steps = 4 if hem < 0.4 else 2
    for k in range(1, steps + 1):
        share = k / (steps + 1)
        at = hem + border + (0.86 - hem - border) * share
        out = wide + (b(0.172) - wide) * share ** 0.85
        rings.append(Ring((0, at, 0), out, out * (0.93 - 0.06 * share), cloth, 0.66 + 0.06 * share,
                          folds * (1 - share) ** 1.2))
    rings += [Ring((0, 0.87, 0.3 * belly), b(0.167) + belly, b(0.142) + belly, cloth, 0.7),
              Ring((0, 0.95, 0.4 * belly), b(0.16) + belly, b(0.136) + belly, cloth, 0.62),
              Ring((0, 1.04, 0.3 * belly), b(0.163) + 0.7 * belly, b(0.137) + 0.8 * belly, cloth, 0.72),
              Ring((0, 1.13, 0), b(0.172), b(0.138) + 0.3 * belly, top or cloth, 0.78),
              Ring((0, 1.21, 0), b(0.178), b(0.134), top or cloth, 0.8),
              Ring((0, 1.27, 0), b(0.16), b(0.122), top or cloth, 0.78),
              Ring((0, 1.315, 0), b(0.11), 0.095, top or cloth, 0.7),
              Ring((0, 1.36, 0), 0.085, 0.08, top or cloth, 0.5)]
    skin.sweep(rings, trunk(follows, behind), 20, (0, 1, 0))


# How wide cloth must lie over the arms, which are held out at rest, and how deep over the chest.
OVER_ARMS = [(1.37, 0.1, 0.1), (1.33, 0.16, 0.13), (1.28, 0.24, 0.157), (1.21, 0.31, 0.184), (1.13, 0.368, 0.202),
             (1.04, 0.39, 0.22), (0.88, 0.4, 0.265)]


def mantle(skin, hem, stripes, trim, folds=0.03, waves=9, rim=0.022, fit=1.0, lining="lining", collar=None):
    """Over the shoulders, down to the hem. `stripes` tell the cloth from each height on, from below."""
    def at(high):
        for (a, *from_), (b, *to) in zip(OVER_ARMS, OVER_ARMS[1:]):
            if high >= b:
                share = (a - high) / (a - b)
                return [x + (y - x) * share for x, y in zip(from_, to)]
        return OVER_ARMS[-1][1:]

    def ring(high, paint, shade, out=0.0):
        wide, deep = at(high)
        low = smooth(1.3, hem, high)
        return Ring((0, high, -0.014 * smooth(1.1, 1.35, high)), wide + out, deep * fit + out, paint, shade,
                    folds * low, waves, 0.1 * smooth(1.15, 1.35, high))
    highs = sorted({high for high, *_ in OVER_ARMS + stripes if high > hem + rim + 0.01})
    cloth = lambda high: [paint for from_, paint in stripes if high >= from_ - 1e-6][-1]
    rings = [ring(hem + 0.09, lining, 0.25, -0.07), ring(hem + 0.01, lining, 0.45, -0.012), ring(hem, trim, 0.68),
             ring(hem + rim, cloth(hem + rim), 0.64)]
    shade = lambda high: 0.66 + 0.18 * smooth(hem, 1.29, high) - 0.3 * smooth(1.32, 1.38, high)
    rings += [ring(high, cloth(high), shade(high)) for high in highs]
    if collar:
        rings += [Ring((0, 1.34, -0.015), 0.15, 0.135, collar, 0.6, tip=0.05),
                  Ring((0, 1.4, -0.03), 0.19, 0.17, collar, 0.9, tip=-0.12)]

    def bones(at):
        out = smooth(0.04, 0.33, abs(at[0])) * 0.9
        core = spread(at[1], [(0.9, "Spine"), (1.0, "Chest"), (1.15, "UpperChest")])
        arm = "LeftUpperArm" if at[0] > 0 else "RightUpperArm"
        return {**{bone: weight * (1 - out) for bone, weight in core.items()}, arm: out}
    skin.sweep(rings, bones, 26, (0, 1, 0))


def belt(skin, paint, build=1.0, belly=0.0, at=0.945, high=0.05, buckle="gold"):
    wide, deep = 0.172 * build + belly, 0.148 * build + belly
    z = 0.4 * belly
    skin.sweep([Ring((0, at - high / 2, z), wide - 0.01, deep - 0.01, paint, 0.5),
                Ring((0, at - high / 2, z), wide, deep, paint, 0.6),
                Ring((0, at + high / 2, z), wide, deep, paint, 0.8),
                Ring((0, at + high / 2, z), wide - 0.014, deep - 0.014, paint, 0.8)],
               trunk(), 20, (0, 1, 0))
    if buckle:
        skin.ball((0, at, z + deep + 0.002), (0.036, 0.034, 0.014), buckle, trunk(), 0.8, 8, 4)


def leg_bones(side):
    def bones(at):
        if at[1] > 0.3:
            return spread(at[1], [(0.34, side + "LowerLeg"), (0.46, side + "UpperLeg"), (0.66, side + "UpperLeg"),
                                  (0.76, "Hips")])
        if at[2] > 0.05 and at[1] < 0.11:
            toes = smooth(0.07, 0.13, at[2])
            return {side + "Foot": 1 - toes, side + "Toes": toes}
        return spread(at[1], [(0.07, side + "Foot"), (0.15, side + "LowerLeg")])
    return bones


def leg(skin, cloth, boot, cuff=None, build=1.0, shaft=0.3, sole="sole", long=1.0, hidden=False, sides=SIDES):
    """Trousers, unless a robe hides them, and boots with soft soles."""
    for side, sign in sides:
        bones, x = leg_bones(side), sign * 0.1
        trousers = [Ring((x, shaft - 0.06, 0), 0.05, 0.05, cloth, 0.4),
                    Ring((x, shaft + 0.02, 0), 0.068 * build, 0.07 * build, cloth, 0.55),
                    Ring((x, 0.37, 0), 0.07 * build, 0.073 * build, cloth, 0.7),
                    Ring((x, 0.43, 0.004), 0.073 * build, 0.077 * build, cloth, 0.75),
                    Ring((x, 0.5, 0), 0.077 * build, 0.08 * build, cloth, 0.72),
                    Ring((x, 0.62, 0), 0.084 * build, 0.088 * build, cloth, 0.6),
                    Ring((x * 0.95, 0.74, 0), 0.08 * build, 0.09 * build, cloth, 0.5)]
        if not hidden:
            skin.sweep([ring for ring in trousers if ring.at[1] <= max(shaft, 0.3) + 0.02 or ring.at[1] > shaft + 0.04],
                       bones, 10, (0, 1, 0))
        toe = x + sign * 0.006
        shape = [Ring((toe, 0, 0.05 * long), 0.082, 0.137 * long, sole, 0.4),
                 Ring((toe, 0.024, 0.052 * long), 0.086, 0.142 * long, boot, 0.5),
                 Ring((toe, 0.055, 0.048 * long), 0.084, 0.134 * long, boot, 0.65),
                 Ring((toe, 0.095, 0.028 * long), 0.076, 0.106 * long, boot, 0.8),
                 Ring((x, 0.135, 0.004), 0.067, 0.075, boot, 0.72),
                 Ring((x, 0.19, -0.002), 0.078 * build, 0.08 * build, boot, 0.7)]
        if shaft > 0.22:
            shape.append(Ring((x, shaft - 0.03, 0), 0.076 * build, 0.079 * build, boot, 0.72))
        if cuff:
            shape += [Ring((x, shaft - 0.035, 0), 0.092 * build, 0.095 * build, cuff, 0.6),
                      Ring((x, shaft + 0.02, 0), 0.096 * build, 0.099 * build, cuff, 0.85)]
        shape += [Ring((x, shaft + 0.022, 0), 0.08 * build, 0.083 * build, cuff or boot, 0.6),
                  Ring((x, shaft + 0.024, 0), 0.066 * build, 0.068 * build, cuff or boot, 0.35)]
        skin.sweep(shape, bones, 12, (0, 1, 0))


def arm_bones(side):
    shoulder, elbow, wrist = (BONES[side + bone][1] for bone in ("UpperArm", "LowerArm", "Hand"))
    way = unit(rest(side + "LowerArm"))
    far = math.dist(shoulder, elbow)
    whole = far + math.dist(elbow, wrist)

    def bones(at):
        along = sum((a - s) * w for a, s, w in zip(at, shoulder, way))
        return spread(along, [(-0.05, side + "Shoulder"), (0.03, side + "UpperArm"), (far - 0.05, side + "UpperArm"),
                              (far + 0.05, side + "LowerArm"), (whole - 0.02, side + "LowerArm"),
                              (whole + 0.03, side + "Hand")])
    return shoulder, way, whole, bones


def arms(skin, cloth, trim, bell=0.02, build=1.0, hand="skin", top=None):
    """Sleeves that widen towards the hands; `top` is the paint of what lies over the shoulders."""
    for side, sign in SIDES:
        shoulder, way, whole, bones = arm_bones(side)
        at = lambda along, shoulder=shoulder, way=way: add(shoulder, times(way, along))
        cuff = 0.056 * build + bell
        end = whole - 0.02
        skin.sweep([Ring(at(-0.07), 0.05, 0.05, top or cloth, 0.7),
                    Ring(at(-0.02), 0.066 * build, 0.066 * build, top or cloth, 0.8),
                    Ring(at(0.07), 0.066 * build, 0.068 * build, cloth, 0.76),
                    Ring(at(0.155), 0.061 * build, 0.064 * build, cloth, 0.7),
                    Ring(at(0.2), 0.06 * build, 0.063 * build, cloth, 0.68),
                    Ring(at(0.245), 0.059 * build + bell * 0.3, 0.062 * build + bell * 0.3, cloth, 0.7),
                    Ring(at(end - 0.036), cuff, cuff + 0.003, trim, 0.72),
                    Ring(at(end), cuff + 0.004, cuff + 0.007, "lining", 0.5),
                    Ring(at(end - 0.01), cuff - 0.014, cuff - 0.011, "lining", 0.3),
                    Ring(at(end - 0.06), 0.03, 0.03, "lining", 0.1)], bones, 10)
        skin.ball(at(whole + 0.035), (0.047, 0.062, 0.05), hand, {side + "Hand": 1}, 0.72, 9, 6, way)
        skin.ball(add(at(whole + 0.015), (-sign * 0.02, 0, 0.045)), (0.02, 0.034, 0.022), hand, {side + "Hand": 1},
                  0.76, 6, 4, way)


# --- Hair ---

def hairline(front, side, nape, ear=62, behind=105):
    """How far from the crown it lies, for each turn from the nose."""
    def reach(turn):
        turn = abs(turn)
        if turn < ear:
            return front + (side - front) * smooth(0, ear, turn)
        return side + (nape - side) * smooth(ear, behind, turn)
    return reach


def cap(skin, reach, paint="hair", out=1.075, parts=0, grooves=14, segments=28, rows=8, bones=ON_HEAD):
    """Over the skull, down to `reach` of each turn; with a light around the crown, and a parting where `parts`."""
    made = []
    for k in range(rows + 3):
        share = min(k / rows, 1)
        row = []
        for i in range(segments):
            turn = 360 * i / segments
            polar = max(reach((turn + 180) % 360 - 180) * share, 0.5)
            groove = math.cos(math.radians(grooves * turn)) * smooth(0, 0.4, share)
            around = math.radians(turn)
            line = parts * max(0, 1 - 5 * abs(math.sin(around))) * smooth(0.02, 0.2, share) * (math.cos(around) > 0)
            away = out + 0.012 * groove - 0.05 * line + 0.03 * math.sin(math.pi * share)
            if k > rows:  # the edge is turned in
                away = (0.99, 0.9)[k - rows - 1]
            light = 0.6 + 0.36 * math.exp(-((polar - 42) / 11) ** 2) + 0.1 * groove - 0.18 * smooth(0.6, 1,
                                                                                                    share) - 0.3 * line
            row.append((on_head(turn, polar, away), skin.paints.uv(paint, light if k <= rows else 0.2)))
        made.append(row)
    skin.join(made[::-1], bones, ends=(False, True))


def lock(skin, places, wide, deep, paint="hair", bones=ON_HEAD, shade=0.68, segments=7):
    """A strand that swells and ends in a point, flat on what it lies on."""
    count = len(places)
    rings = []
    for k, at in enumerate(places):
        share = k / (count - 1)
        full = max(math.sin(math.pi * min(0.22 + 0.78 * share, 1)) ** 0.8, 0.03)
        rings.append(Ring(at, wide * full, deep * full, paint, shade + 0.2 * math.sin(math.pi * share)))
    middle = places[count // 2]
    front = unit(add(middle, times(HEAD, -1)))
    skin.sweep(rings, bones, segments, front=front)


def over_head(stops, out=1.08, steps=6):
    """A line on the head through (turn, polar)."""
    places = []
    for k in range(steps + 1):
        share = k / steps * (len(stops) - 1)
        i = min(int(share), len(stops) - 2)
        a, b, t = stops[i], stops[i + 1], share - i
        places.append(on_head(a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t, out))
    return places


def braid(skin, places, thick, paint, bones, lumps=7, segments=8):
    """Plump twists, each leaning to the other side."""
    for k in range(lumps):
        share = k / (lumps - 1) * (len(places) - 1)
        i = min(int(share), len(places) - 2)
        at = tuple(a + (b - a) * (share - i) for a, b in zip(places[i], places[i + 1]))
        long = math.dist(places[0], places[-1]) / lumps
        size, side = thick * (1 - 0.28 * k / lumps), 1 if k % 2 else -1
        skin.ball(add(at, (side * size * 0.2, 0, 0)), (size, long * 1.05, size * 0.92), paint, bones, 0.68, segments, 5,
                  unit((side * 0.55, -1, 0.1)))
