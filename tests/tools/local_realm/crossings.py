"""Goats in a hurry go through doors, while links are cut and programs killed: each stands in one place.

crossings.py FOLDER_OF_PROGRAMS      ROUNDS=100 tries it longer
"""
import asyncio
import collections
import json
import os
import pathlib
import random
import shutil
import signal
import sys
import tempfile

from accidents import GLADE, MARSH, ROUNDS, Wire, make_world, programs_on
from realm import free_port, until
from players import Player, Realm, new_player, tell_all

HERD = [(3, 4), (5, 4), (8, 4)]


def hurried_herd(folder):
    """The world and its tables, and programs whose areas call the realm over the wire."""
    make_world(folder / "content")
    goats = [{"kind": "object", "objectKind": "goat", "x": x, "y": y} for x, y in HERD]
    (folder / "content" / "areas" / f"{GLADE}.placed.json").write_text(json.dumps({"placements": goats}))
    shutil.copytree("assets/ui/data", folder / "ui" / "data")
    kinds = json.loads((folder / "ui" / "data" / "kinds.json").read_text())
    kinds["kinds"]["goat"].update(speed=10, ranges=[GLADE, MARSH], roams={"pauseSec": 0.5, "crossOneIn": 1})
    kinds["standIns"]["goat"]["speed"] = 10
    (folder / "ui" / "data" / "kinds.json").write_text(json.dumps(kinds))


async def each_of_the_herd_stands_in_one_place():
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        hurried_herd(folder)
        port = free_port()
        wire = await Wire(port).open()
        settings = {"content": folder / "content", "port": port, "programs": programs_on(wire, port, folder)}
        os.environ["TEV_ASSETS"] = name
        realm = await Realm(folder, **settings).opened()
        watchers = [await new_player(realm, email=f"{area}@example.com", displayName=area) for area in (GLADE, MARSH)]
        tokens = [player.token for player in watchers]

        async def look():
            """Somebody in each area."""
            players = []
            for area, token in zip((GLADE, MARSH), tokens):
                player = await Player(realm).link()
                player.token = token
                await player.join("join_area", areaId=area)
                players.append(player)
            return players

        def herd_of(player):
            newest = next((row for kind, row in reversed(player.game.heard) if kind == "area_update"), {"entities": []})
            return [row["entityId"] for row in newest["entities"] if row["kind"] == "goat"]

        async def all_are_there_once(when):
            """For a moment one may be seen in both areas, or in none."""
            players, seen, doubled = await look(), set(), collections.Counter()
            for moment in range(200):
                here = collections.Counter(goat for player in players for goat in herd_of(player))
                seen |= set(here)
                doubled = collections.Counter({goat: doubled[goat] + 1 for goat in here if here[goat] > 1})
                assert max(doubled.values(), default=0) < 10, (when, "in two places", here)
                if moment > 20 and len(seen) == len(HERD):
                    return
                await asyncio.sleep(0.1)
            raise AssertionError((when, "lost", seen))

        try:
            for turn in range(ROUNDS):
                watching = await look()  # or the areas sleep
                await asyncio.sleep(random.uniform(0.5, 2))
                what = ("cut", "areas killed", "realm killed")[turn % 3]
                assert any(herd_of(player) for player in watching)
                if what == "cut":
                    await wire.cut()
                elif what == "areas killed":
                    [pool] = realm.pools()
                    os.kill(pool, signal.SIGKILL)
                    await until(lambda: realm.pools() not in ([], [pool]), 20)
                else:
                    await realm.end(signal.SIGKILL)
                    realm = await Realm(folder, **settings).opened()
                await all_are_there_once(f"round {turn}, {what}")
        except BaseException:
            print(realm.lines()[-3000:])
            raise
        finally:
            await realm.end(signal.SIGKILL)


if __name__ == "__main__":
    sys.exit(0 if asyncio.run(tell_all(200 + 10 * ROUNDS)) else 1)
