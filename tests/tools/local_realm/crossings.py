"""Goats in a hurry go through doors, while links are cut and programs killed: each stands in one place.

crossings.py FOLDER_OF_PROGRAMS      ROUNDS=100 tries it longer
"""
import asyncio
import collections
import contextlib
import json
import os
import pathlib
import random
import shutil
import signal
import sys
import tempfile

from accidents import GLADE, MARSH, ROUNDS, make_world
from realm import free_port, until
from stories import PROGRAMS, Player, Realm, new_player, tell_all

HERD = [(3, 4), (5, 4), (8, 4)]


class Wire:
    """Between the areas and the realm. Before it is cut, nothing gets through any more, and nobody knows."""

    def __init__(self, realm_port):
        self.port, self._realm_port = free_port(), realm_port
        self._ends, self._is_dead = [], False

    async def open(self):
        self._server = await asyncio.start_server(self._serve, "127.0.0.1", self.port)
        return self

    async def _serve(self, reader, writer):
        with contextlib.suppress(OSError):
            from_realm, to_realm = await asyncio.open_connection("127.0.0.1", self._realm_port)
            self._ends += [writer, to_realm]
            await asyncio.gather(self._pass_on(reader, to_realm), self._pass_on(from_realm, writer))

    async def _pass_on(self, reader, writer):
        ports = str(self._realm_port).encode(), str(self.port).encode()  # areas that are started later call here, too
        with contextlib.suppress(OSError):
            while heard := await reader.read(1 << 20):
                if not self._is_dead:
                    writer.write(heard.replace(*ports))
            writer.close()

    async def cut(self):
        self._is_dead = True
        await asyncio.sleep(random.random())
        for end in self._ends:
            end.close()
        self._ends, self._is_dead = [], False


def hurried_herd(folder):
    """The world and its tables, and programs whose areas call the realm over the wire."""
    make_world(folder / "content")
    goats = [{"kind": "object", "objectKind": "goat", "x": x, "y": y} for x, y in HERD]
    (folder / "content" / "areas" / f"{GLADE}.placed.json").write_text(json.dumps({"placements": goats}))
    shutil.copytree("assets/ui/data", folder / "ui" / "data")
    kinds = json.loads((folder / "ui" / "data" / "kinds.json").read_text())
    kinds["kinds"]["goat"].update(speed=10, ranges=[GLADE, MARSH], roams={"pauseSec": 0.5, "crossOneIn": 1})
    (folder / "ui" / "data" / "kinds.json").write_text(json.dumps(kinds))


def programs_on(wire, realm_port, folder):
    shutil.copy(PROGRAMS / "local_realm", folder)
    pool = folder / "pool_host"
    pool.write_text(f"""#!/bin/bash
exec "{PROGRAMS}/pool_host" "${{@/:{realm_port}/:{wire.port}}}"
""")
    pool.chmod(0o700)
    return folder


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
    sys.exit(0 if asyncio.run(tell_all((each_of_the_herd_stands_in_one_place,), 200 + 10 * ROUNDS)) else 1)
