"""Warm and broad, in a sun hat and a robe the colour of apricots."""
from glb import add

from . import body, hats
from .body import cap, hairline, lock, over_head
from .paint import Paints
from .pose import BONES, SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="b97b52", ink="2e1c1a", hair="5a3428", cloth="e08a3c", deep="b85a2c", cream="ffedcf",
                straw="f0cf7c", band=("c4503f", 0.3), petal="fffaf0", lining="7c4630")
FACE = [("mouths-smile.png", 0, -0.305, 0.555), ("noses-button.png", 0, -0.144, 0.266),
        ("eyes-gentle.png", 0, 0.033, 0.999)]


def hair(skin):
    cap(skin, hairline(60, 74, 126, 66, 110), out=1.06, parts=1)
    for _, sign in SIDES:
        lock(skin, over_head([(sign * 6, 34), (sign * 26, 60), (sign * 60, 82)], 1.085), 0.05, 0.026)
        lock(skin, over_head([(sign * 58, 60), (sign * 74, 92), (sign * 70, 124)], 1.08), 0.034, 0.02)
    # One long plait down the back.
    root, tip = BONES["HairBack"][1], BONES["HairBackTip"][1]
    bones = lambda at: body.spread(-at[1], [(-1.5, "Head"), (-1.44, "HairBack"), (-1.32, "HairBack"),
                                            (-1.2, "HairBackTip")])
    body.braid(skin, [add(root, (0, 0.02, 0.02)), tip, (0, 1.0, -0.3)], 0.075, "hair", bones, 8)
    last = {"HairBackTip": 1}
    skin.ball((0, 0.985, -0.3), (0.045, 0.025, 0.045), "band", last, 0.8, 8, 4)
    lock(skin, [(0, 0.99, -0.3), (0, 0.95, -0.3), (0, 0.89, -0.29)], 0.05, 0.045, bones=last)


def hat(skin):
    hats.brim(skin, "straw", "straw", 0.43, 1.74, 0.1, 0.035, 0.025)
    up = (0, 1, 0)
    skin.sweep([Ring((0, 1.74, -0.012), 0.27, 0.258, "band", 0.55, 0, 9, 0.1),
                Ring((0, 1.8, -0.015), 0.258, 0.246, "band", 0.75, 0, 9, 0.1),
                Ring((0, 1.8, -0.015), 0.252, 0.24, "straw", 0.6, 0, 9, 0.1),
                Ring((0, 1.865, -0.02), 0.225, 0.215, "straw", 0.75, 0, 9, 0.08),
                Ring((0, 1.905, -0.022), 0.165, 0.16, "straw", 0.85, 0, 9, 0.06),
                Ring((0, 1.922, -0.022), 0.08, 0.08, "straw", 0.8)],
               body.ON_HEAD, 20, up, ends=(False, True))
    hats.flower(skin, (0.2, 1.8, 0.185), 0.033, "petal")
    hats.flower(skin, (0.25, 1.782, 0.1), 0.025, "petal")


def make():
    skin = Skin(PAINTS)
    body.head(skin)
    hair(skin)
    hat(skin)
    body.tunic(skin, "cloth", "deep", 0.09, 0.3, 1.08, 0.012, 0.045, 0.06, follows=0.9, behind=0.8, top="cream")
    body.mantle(skin, 1.09, [(0, "cream")], "cream", 0.05, 10)
    body.belt(skin, "band", 1.08, 0.014, high=0.075, buckle=None)
    skin.sweep([Ring((0.07, 0.95, 0.172), 0.026, 0.014, "band", 0.6),
                Ring((0.085, 0.85, 0.2), 0.03, 0.012, "band", 0.75),
                Ring((0.09, 0.72, 0.225), 0.034, 0.012, "band", 0.7)],
               body.trunk(0.9), 8)
    body.arms(skin, "cloth", "cream", 0.036, 1.06, top="cream")
    body.leg(skin, "deep", "leather", hidden=True, shaft=0.22)
    return skin, FACE, {"clips": {"idle": "Idle_Calm"}}
