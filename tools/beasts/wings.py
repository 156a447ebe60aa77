"""Wings of leather: skin between long fingers, as bats and dragons have them."""
import math

from glb import add, times, unit

from .clay import mix, smooth


def leather(skin, side, root, span, deep, bone_paint, skin_paint, thick, rise=0.16, fingers=3, columns=17, rows=5, girth=0.035):
    """Spread to the side. It hangs on the bones `Wing` and, from its wrist on, `Wrist`, each with its side's name."""
    name = "Left" if side > 0 else "Right"
    wrist_at = 0.4

    def place(out, back, up=None):
        """Out and back as shares of the span and the depth; it is highest at the wrist."""
        high = rise * math.sin(math.pi * min(out / (2 * wrist_at), 1)) if out < wrist_at else rise * (1 - 0.7 * (out - wrist_at))
        return add(root, (side * out * span, (high * (1 - 0.5 * back) if up is None else up) * span, -back * deep))

    # The edge behind runs from the body to each finger's tip, and is drawn in between them.
    tips = [(0.0, 0.78)] + [(0.4 + 0.6 * (i / fingers) ** 0.8, 1.0 - 0.8 * (i / fingers) ** 1.7) for i in range(fingers)] + [
        (1.0, 0.16)]
    front = [(0.0, 0.0), (wrist_at, -0.2), (1.0, 0.12)]

    def on(line, share):
        at = share * (len(line) - 1)
        i = min(int(at), len(line) - 2)
        return mix(line[i], line[i + 1], at - i), at - i

    top = []
    for k in range(columns):
        share = k / (columns - 1)
        (lead_out, lead_back), _ = on(front, share)
        (out, back), within = on(tips, share)
        back -= 0.17 * math.sin(math.pi * within) * (1 - 0.4 * share)
        top.append([place(*mix((lead_out, lead_back), (out, back), row / (rows - 1))) for row in range(rows)])

    def bones(along, _):
        tip = smooth(0.32, 0.55, along if side > 0 else 1 - along)
        return {name + "Wing": 1 - tip, name + "Wrist": tip}
    skin.sheet(top if side > 0 else top[::-1], thick, skin_paint, bones)

    wrist = place(*front[1])
    skin.sweep([(place(0, 0), girth * span * 1.3), (mix(place(0, 0), wrist, 0.5), girth * span), (wrist, girth * span * 0.9)],
               bone_paint, {name + "Wing": 1}, 6)
    for i, tip in enumerate(tips[1:]):
        end, size = place(*tip), girth * span * (0.62 if i + 1 < len(tips) - 1 else 0.85)
        middle = add(mix(wrist, end, 0.5), (0, 0.015 * span, 0))
        skin.sweep([(wrist, size), (middle, size * 0.75), (add(end, times(unit(tuple(b - a for a, b in zip(wrist, end))), 0.02 * span)), size * 0.2)],
                   bone_paint, {name + "Wrist": 1}, 5)
    skin.sweep([(wrist, size), (add(wrist, (side * 0.01 * span, 0.05 * span, 0.05 * span)), size * 0.2)],
               bone_paint, {name + "Wrist": 1}, 5)


def beat(pose, up, bend, wide=1.0):
    """Both wings, from −1, down, to 1, up; the outer half comes late."""
    for name, side in (("Left", 1), ("Right", -1)):
        pose.turn(name + "Wing", -6 * bend * wide, 0, side * (8 + 38 * up * wide))
        pose.turn(name + "Wrist", 0, side * 10 * bend * wide, side * (-6 + 34 * bend * wide))
    return pose
