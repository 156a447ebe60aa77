#!/usr/bin/env python3
"""Makes the people that have bones, all or those that are named, and the clips that they share: assets/bodies.

All of them stand on one skeleton (people/pose.py). Look at them in body_viewer."""
import json
import sys

from people import (beanstalk, bodkin, braids, brand, clips, foxglove, gill, hobb, marrow, moonchild, oba, sorrel, sprite, storyteller, tansy, thundercloud, tinker, toadstool, witch, wizard, wren)
from people.file import write_body, write_clips
from people.paint import ASSETS

ALL = {"braids": braids.make, "sprite": sprite.make, "beanstalk": beanstalk.make, "toadstool": toadstool.make,
       "foxglove": foxglove.make, "thundercloud": thundercloud.make, "tinker": tinker.make, "moonchild": moonchild.make,
       "oba": oba.make, "witch": witch.make, "wizard": wizard.make,
       "bodkin": bodkin.make, "tansy": tansy.make, "marrow": marrow.make, "hobb": hobb.make, "gill": gill.make,
       "wren": wren.make, "sorrel": sorrel.make, "brand": brand.make, "storyteller": storyteller.make}
LIBRARY = "people"
CLIPS = {"idle": "Idle", "walk": "Walk", "run": "Run", "jump": "Jump", "attack": "Punch", "fall": "Fall",
         "talk": "Talk",
         "sit": "Sitting_Idle", "sit_talk": "Sitting_Talk", "swim": "Swim_Fwd", "tread": "Swim_Idle", "crawl": "Crawl"}
RIG = {"height": 1.8, "hipsYMesh": 0.74, "headY": 1.36}


def write_set(slug, make):
    folder = ASSETS / "bodies" / slug
    skin, face, about = make()
    skin.paints.write(folder, face)
    write_body(folder / f"{slug}.glb", slug, skin)
    own = {key: {"name": name} for key, name in {**CLIPS, **about.pop("clips", {})}.items()}
    top = max(place[1] for place, *_ in skin.corners) / RIG["height"]
    rig = {**RIG, "talk": {"top": round(top + 0.015, 3), "bottom": 0.54, "face": 0.87}}
    about = {"rig": {**rig, **about.pop("rig", {})}, "clipsFrom": LIBRARY, "clips": own, **about}
    lines = ",\n".join(f"  {json.dumps(key)}: {json.dumps(value)}" for key, value in about.items())
    (folder / "meta.json").write_text("{\n" + lines + "\n}\n")


wanted = sys.argv[1:] or [*ALL, "clips"]
for slug in ALL:
    if slug in wanted:
        write_set(slug, ALL[slug])
if "clips" in wanted:
    write_clips(ASSETS / "bodies" / "clips" / f"{LIBRARY}.glb", clips.ALL)
