"""A keen apprentice with two thick braids, in a short cape and striped stockings."""
from glb import add

from . import body
from .body import cap, hairline, lock, over_head
from .paint import Paints
from .pose import BONES, SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="efc3a0", ink="3a2430", hair="a8532c", pale="c99c70")
FACE = [("mouths-smile.png", 0, -0.305, 0.555), ("noses-rosy.png", 0, -0.144, 0.266),
        ("eyes-round.png", 0, 0.033, 0.999)]


def hair(skin):
    cap(skin, hairline(44, 74, 130), parts=1)
    for _, sign in SIDES:
        for stops, wide in (([(4, 18), (14, 40), (40, 58), (70, 80)], 0.06),
                            ([(10, 16), (36, 36), (64, 58), (88, 88)], 0.062),
                            ([(60, 20), (84, 50), (100, 84), (98, 108)], 0.06)):
            lock(skin, over_head([(sign * turn, polar) for turn, polar in stops], 1.085), wide, 0.026)
        lock(skin, over_head([(sign * 66, 70), (sign * 70, 92), (sign * 64, 112)], 1.07), 0.022, 0.014)
    for side, sign in SIDES:
        root, tip = BONES[side + "Hair"][1], BONES[side + "HairTip"][1]
        end = (sign * 0.3, 1.06, 0.1)

        def bones(at, side=side):
            return body.spread(-at[1], [(-1.52, "Head"), (-1.47, side + "Hair"), (-1.33, side + "Hair"),
                                        (-1.22, side + "HairTip")])
        body.braid(skin, [add(root, (-sign * 0.02, 0.03, 0)), add(root, (sign * 0.02, -0.06, 0.01)), tip,
                          add(end, (0, 0.04, 0))],
                   0.062, "hair", bones)
        last = {side + "HairTip": 1}
        bow = add(end, (0, 0.045, 0))
        skin.ball(bow, 0.03, "cloth", last, 0.8, 7, 4)
        for way in (-1, 1):
            skin.ball(add(bow, (way * 0.045, 0.012, 0.008)), (0.036, 0.028, 0.018), "cloth", last, 0.8, 7, 4)
        lock(skin, [add(end, (0, 0.03, 0)), add(end, (0, -0.01, 0.004)), add(end, (0, -0.055, 0.015))], 0.044, 0.038,
             bones=last)


def cape(skin):
    """With the hood down its back, and a golden clasp."""
    body.mantle(skin, 1.115, [(0, "cloth")], "gold")
    skin.sweep([Ring((0, 1.38, -0.13), 0.07, 0.02, "cloth", 0.6), Ring((0, 1.36, -0.19), 0.15, 0.05, "cloth", 0.85),
                Ring((0, 1.28, -0.225), 0.165, 0.065, "cloth", 0.75), Ring((0, 1.18, -0.23), 0.11, 0.058, "cloth", 0.7),
                Ring((0, 1.09, -0.225), 0.045, 0.035, "cloth", 0.62),
                Ring((0, 1.05, -0.22), 0.008, 0.008, "cloth", 0.6)],
               {"UpperChest": 1}, 12)
    skin.ball((0, 1.262, 0.172), (0.03, 0.03, 0.016), "gold", {"UpperChest": 1}, 0.85, 8, 4)


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    hair(skin)
    body.tunic(skin, "cloth", "gold", 0.53, 0.25)
    cape(skin)
    body.belt(skin, "leather")
    skin.ball((0.16, 0.87, 0.09), (0.05, 0.058, 0.04), "leather", body.trunk(), 0.75, 8, 5)
    skin.ball((0.165, 0.9, 0.1), (0.05, 0.026, 0.042), "pale", body.trunk(), 0.75, 8, 4)
    body.arms(skin, "cloth", "gold", 0.016)
    body.leg(skin, "pants", "leather", "pale")
    return skin, FACE, {}
