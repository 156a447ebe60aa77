"""Programs killed in the middle of what people do: afterwards everybody and everything is there, and there once.

accidents.py FOLDER_OF_PROGRAMS [ACCIDENT…]      ROUNDS=100 tries each of them longer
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

import websockets

from players import PROGRAMS, Realm, new_player, tell_all, until
from realm import free_port  # which lies in another folder, that the stories know

GLADE, MARSH, HOLLOW = "glade", "marsh", "hollow"
SAND, LAVA = 57, 30
WIDTH = 12
LEAF = 37  # the hollow's reward
BENS = (2, 5)  # where he stands
DOOR, PIT, PILES = (6, 1), (3, 7), [(4, 6), (5, 6), (6, 6)]
BAG = {2: 5, 3: 7, 20: 4}  # when it spills into the pit, two of the first burn
PRICES = {"found-chest": [26, 39, 26], "lightning-tower": [23, 3, 30, 3], "fire-hound": [27, 30, 30, 64],
          "lava": [57, 30, 23, 30]}
THINGS = {"lightning-tower": "lightning-tower", "fire-hound": "fire-hound", "found-chest": "chest",
          "lava": "lava"}
ROUNDS = int(os.environ.get("ROUNDS", 6))


def make_world(folder):
    (folder / "areas").mkdir(parents=True)
    areas = [{"slug": slug, "name": slug, "areaType": "shared", "entry": [5, 5], "parentAreaSlug": None,
              "rules": ["cast:tower", "cast:create-life", "cast:builder", "cast:terraforming"]}
             for slug in (GLADE, MARSH)]
    areas.append({**areas[0], "slug": HOLLOW, "name": HOLLOW, "areaType": "mini_game"})
    areas.append({**areas[0], "slug": "home", "name": "home", "areaType": "home", "parentAreaSlug": GLADE})
    doors = [{"fromAreaSlug": GLADE, "fromCell": DOOR, "toCell": [6, 2], "toAreaSlug": MARSH},
             {"fromAreaSlug": MARSH, "fromCell": DOOR, "toCell": [6, 2], "toAreaSlug": GLADE}]
    (folder / "quillhaven.world.json").write_text(json.dumps({"start": GLADE, "areas": areas, "portals": doors}))
    (folder / "quillhaven.talks.json").write_text("{}")
    for area in areas:
        rows = [[LAVA if area["slug"] != "home" and (x, y) == PIT else SAND for x in range(WIDTH)] for y in range(WIDTH)]
        ground = {"width": WIDTH, "height": WIDTH, "layers": 1, "rows": [" ".join(map(str, row)) for row in rows]}
        (folder / "areas" / f"{area['slug']}.ground.json").write_text(json.dumps(ground))
        placed = [{"kind": "object", "objectKind": "grove-tree", "x": 5, "y": 5}] if area["slug"] == HOLLOW else []
        (folder / "areas" / f"{area['slug']}.placed.json").write_text(json.dumps({"placements": placed}))


class Land:
    """The realm's folder while nobody lives in it: all that there is can be laid out, and counted."""

    def __init__(self, folder):
        self.records = folder / "realm" / "realm.json"
        self.areas = folder / "realm" / "areas"

    def states(self):
        return {path.stem: json.loads(path.read_text()) for path in self.areas.glob("*.json") if ".start" not in path.name}

    def lay_out(self, cell, bag, where):
        """Ada stands there, a full bag on her back. In the glade are Ben, her frog and three piles; the hollow is won.
        Others of the frog's kind have the ids that it could get next."""
        records = json.loads(self.records.read_text())
        ada, ben = records["accounts"]
        records["carryables"] = []
        for player, area, (x, y), held in (ada, where, cell, bag), (ben, GLADE, BENS, {}):
            player.update(areaId=area, bag=[{"kw": kw, "quantity": count} for kw, count in held.items()])
            player["body"].update(x=x, y=y, hp=4)  # one step into the pit is enough
        ada["spells"] = list(PRICES)
        records["unsaved"] = []
        self.records.write_text(json.dumps(records))
        frog = {"entityId": "frog-1", "kind": "frog", "x": 9, "y": 9, "layer": 0, "pet": True, "ownerAccountId": ada["id"]}
        bens = {area: {**frog, "entityId": id, "ownerAccountId": ben["id"]} for area, id in ((GLADE, "frog-2"), (MARSH, "frog-1"))}
        items = [{"id": f"g{i + 1}", "kw": 3, "x": x, "y": y, "layer": 0} for i, (x, y) in enumerate(PILES)]
        for path in self.areas.glob("*.json"):
            path.unlink()
        for area in (GLADE, MARSH):
            here = area == GLADE
            state = {"entities": [frog, bens[area]] if here else [bens[area]], "groundItems": items if here else [], "placedApplied": True}
            (self.areas / f"{area}.json").write_text(json.dumps(state))
        won = {"entities": [], "groundItems": [], "placedApplied": True, "miniGameWon": True, "spillLeft": [LEAF]}
        if where == HOLLOW:
            (self.areas / f"{HOLLOW}.json").write_text(json.dumps(won))

    def count(self):
        records, states = json.loads(self.records.read_text()), self.states()
        ada, ben = records["accounts"]
        assert not records["unsaved"], records["unsaved"]
        items = collections.Counter()
        for row in ada["bag"] + ben["bag"]:
            items[row["kw"]] += row["quantity"]
        for state in states.values():
            items.update(item["kw"] for item in state["groundItems"])
            items.update(state.get("spillLeft", []))
            for row in [row for receipt in state.get("receipts", []) for row in receipt["items"]]:
                items[row["kw"]] += row["delta"]
        pets = [area for area, state in states.items() for each in state["entities"]
                if each.get("pet") and each["ownerAccountId"] == ada["id"]]
        bodies = [each for state in states.values() for each in state["entities"] if each["kind"] == "player"]
        return items, pets, len(bodies), ada["areaId"]

    def works(self):
        """What there is of all that spells can make, and the spells that she has learnt."""
        records = json.loads(self.records.read_text())
        states = self.states()
        things = [each for state in states.values() for each in state["entities"]]
        kinds = collections.Counter(each["kind"] for each in things + records["carryables"])
        kinds["lava"] = len(states[GLADE]["groundEdits"]) // 5
        learnt = collections.Counter(spell for spell in records["accounts"][0]["spells"] if spell not in PRICES)
        return {**{spell: kinds[kind] for spell, kind in THINGS.items()}, **learnt}


class Wire:
    """Between the areas and the realm. Before it is cut, nothing gets through any more, and nobody knows."""

    def __init__(self, realm_port):
        self.port, self._realm_port = free_port(), realm_port
        self._ends, self.lost = [], ()

    async def open(self):
        self._server = await asyncio.start_server(self._serve, "127.0.0.1", self.port)
        return self

    async def _serve(self, reader, writer):
        with contextlib.suppress(OSError):
            from_realm, to_realm = await asyncio.open_connection("127.0.0.1", self._realm_port)
            self._ends += [writer, to_realm]
            await asyncio.gather(self._pass_on("questions", reader, to_realm), self._pass_on("answers", from_realm, writer))

    async def _pass_on(self, what, reader, writer):
        ports = str(self._realm_port).encode(), str(self.port).encode()  # areas that are started later call here, too
        with contextlib.suppress(OSError):
            while heard := await reader.read(1 << 20):
                if what not in self.lost:
                    writer.write(heard.replace(*ports))
            writer.close()

    def is_up(self):
        return bool(self._ends)

    async def cut(self):
        self.lost = "questions", "answers"
        await asyncio.sleep(random.random())
        for end in self._ends:
            end.close()
        self._ends, self.lost = [], ()


def programs_on(wire, realm_port, folder):
    shutil.copy(PROGRAMS / "local_realm", folder)
    pool = folder / "pool_host"
    pool.write_text(f"""#!/bin/bash
exec "{PROGRAMS}/pool_host" "${{@/:{realm_port}/:{wire.port}}}"
""")
    pool.chmod(0o700)
    return folder


async def kill_areas(realm):
    [pool] = realm.pools()
    os.kill(pool, signal.SIGKILL)
    await until(lambda: realm.pools() not in ([], [pool]), 20)


async def kill_realm(realm):
    await realm.end(signal.SIGKILL)


async def end_in_good_order(realm):
    await realm.end(signal.SIGTERM)


async def accident(cell, deed, seconds, check, bag=BAG, where=GLADE, ends=(kill_areas, kill_realm), rounds=ROUNDS,
                   **settings):
    """Each round ends at another moment after the deed, and in another way."""
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        make_world(folder / "content")
        settings["content"] = folder / "content"
        realm = await Realm(folder, **settings).opened()
        players = [await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")]
        for player in players:
            await player.join()
        await realm.end(signal.SIGTERM)
        land = Land(folder)

        async def come_back():
            for player in players:
                player.realm = realm
                await (await player.link()).join()
            return players

        for turn in range(rounds):
            land.lay_out(cell, bag, where)
            with await Realm(folder, **settings).opened() as realm:
                await deed(*await come_back())
                after = seconds * (turn // len(ends) + random.random()) / (rounds / len(ends))
                await asyncio.sleep(after)
                await ends[turn % len(ends)](realm)
                if realm.process.poll() is not None:
                    await realm.begin_again()
                _, ben = await come_back()
                for area in GLADE, MARSH, HOLLOW:  # what nobody enters hears of its changes when somebody does
                    await ben.join("join_area", areaId=area)
                await asyncio.sleep(0.2)
                await realm.end(signal.SIGTERM)
                check(*land.count(), land.works(), f"round {turn}, ended after {after:.3f} s")


ALL = collections.Counter(BAG) + collections.Counter({3: len(PILES)})


def all_are_there(items, pets, bodies, _, works, when):
    assert (items, len(pets), bodies) == (ALL, 1, 0), (when, items, pets, bodies)


async def step(ada, *directions):
    for i, direction in enumerate(directions):
        await asyncio.sleep(0.26 if i else 0)
        ada._count += 1
        await ada.game.say("move_intent", {"entityId": ada.ack["entityId"], "direction": direction, "seq": ada._count})


async def in_the_middle_of_a_door():
    def both_are_there(items, pets, bodies, area, works, when):
        all_are_there(items, pets, bodies, area, works, when)
        assert pets == [area], (when, "the frog is in", pets, "and she in", area)

    await accident((6, 3), lambda ada, _: step(ada, "north", "north"), 1.5, both_are_there)


async def after_a_pet_went_there_and_back():
    """Twice, before either area has saved what it was told last."""
    async def there_and_back(ada, _):
        for _ in range(4):
            await step(ada, "north")
            await ada.enter(await ada.game.next("portal_result"))

    await accident((6, 2), there_and_back, 0.3, all_are_there)


async def in_the_middle_of_gathering():
    await accident((3, 5), lambda ada, _: step(ada, "southeast", "east", "east"), 0.3, all_are_there)


async def in_the_middle_of_a_claim():
    """She steps onto the reward: it is hers, or it lies there still."""
    def it_is_there_once(items, pets, bodies, _, works, when):
        assert items == ALL + collections.Counter({LEAF: 1}), (when, items)

    await accident((3, 5), lambda ada, _: step(ada, "southeast"), 0.2, it_is_there_once, where=HOLLOW)


async def after_gathering_what_had_hopped_aside():
    """From under a new tower, so soon after something else that no area has saved yet where it lies now."""
    async def gather_make_and_gather(ada, _):
        await step(ada, "southeast")
        await ada.game.next("inventory_update")
        await ada.game.say("cast_spell", {"spellId": "lightning-tower", "x": 5, "y": 6})
        await ada.game.next("ground_item_spawned", x=5, y=5)
        await step(ada, "north", "east")

    await accident((3, 5), gather_make_and_gather, 0.3, each_is_there_or_paid_back, FULL)


async def die(ada, *way):
    await step(ada, *way)
    await ada.game.next("player_died")


def all_but_the_burned_are_there(items, pets, bodies, _, works, when):
    burned = ALL - items
    assert not items - ALL and burned in ({}, {2: 2}), (when, items)
    assert (len(pets), bodies) == (1, 0), (when, pets, bodies)


async def in_the_middle_of_a_death():
    await accident((3, 6), lambda ada, _: die(ada, "south"), 0.4, all_but_the_burned_are_there)


FULL = sum(map(collections.Counter, PRICES.values()), collections.Counter())


def each_is_there_or_paid_back(items, pets, bodies, _, works, when):
    paid = sum((collections.Counter(PRICES[spell] * count) for spell, count in works.items()), collections.Counter())
    assert max(works.values()) <= 1 and items + paid == FULL + collections.Counter({3: len(PILES)}), (when, works, items)
    assert (len(pets), bodies) == (1, 0), (when, pets, bodies)


async def in_the_middle_of_making():
    async def cast_all(ada):
        with contextlib.suppress(websockets.ConnectionClosed):
            for i, spell in enumerate(PRICES):
                await ada.game.say("cast_spell", {"spellId": spell, "x": 7 + i, "y": 5})
                await asyncio.sleep(0.15)

    async def begin(ada, _):
        ada.casts = asyncio.create_task(cast_all(ada))

    await accident((8, 4), begin, 1.5, each_is_there_or_paid_back, FULL)


async def in_the_middle_of_a_brew():
    order, spell = [2, 2, 20], "bushes"

    async def brew_and_keep(ada):
        with contextlib.suppress(AssertionError, websockets.ConnectionClosed):
            await ada.game.say("cauldron_open")
            for kw in order:
                await ada.game.say("cauldron_drop", {"kw": kw})
                await ada.game.next("cauldron_dropped")
            await ada.game.next("brew_result")
            await ada.game.say("cauldron_keep", {"spellId": spell})

    async def begin(ada, _):
        ada.brewing = asyncio.create_task(brew_and_keep(ada))

    def what_she_keeps_is_paid_for(items, pets, bodies, _, works, when):
        gone, price = ALL - items, collections.Counter(order)
        assert not items - ALL and not gone - price, (when, items)
        assert works.get(spell, 0) == 0 or (works[spell] == 1 and gone == price), (when, works, gone)

    await accident((3, 3), begin, 2, what_she_keeps_is_paid_for)


async def after_somebody_has_gathered_what_she_lost():
    """So soon after something else that no area has saved it yet."""
    async def lose_and_gather(ada, ben):
        await die(ada, "southeast", "southwest")
        await ben.game.next("ground_item_spawned")
        await step(ben, "south", "south")

    await accident((3, 5), lose_and_gather, 0.3, all_but_the_burned_are_there)


async def with_something_in_the_pot():
    async def toss(ada, _):
        await ada.game.say("cauldron_open")
        for kw in 2, 20:
            await ada.game.say("cauldron_drop", {"kw": kw})
            await ada.game.next("cauldron_dropped")

    await accident((3, 3), toss, 1.5, all_are_there, ends=(kill_areas, kill_realm, end_in_good_order))


async def after_a_late_answer():
    """The realm stands still until nobody waits for it any more."""
    async def cast_in_vain(ada, _):
        ada.realm.process.send_signal(signal.SIGSTOP)
        await ada.game.say("cast_spell", {"spellId": "lightning-tower", "x": 7, "y": 5})
        refusal = await ada.game.next("cast_result", 15)
        ada.realm.process.send_signal(signal.SIGCONT)
        assert refusal["reason"] == "NO_ANSWER", refusal

    await accident((8, 4), cast_in_vain, 1, each_is_there_or_paid_back, FULL, rounds=ROUNDS // 2)


async def after_a_new_link():
    """The old one broke before the realm's answers came through."""
    with tempfile.TemporaryDirectory() as programs:
        port = free_port()
        wire = await Wire(port).open()

        async def lose_the_answers(ada, ben):
            wire.lost = ("answers",)
            await step(ben, "southeast", "east")
            await die(ada, "south")
            records = ada.realm.folder / "realm" / "realm.json"
            await until(lambda: len(json.loads(records.read_text())["unsaved"]) == 2)
            await wire.cut()
            await until(wire.is_up)

        await accident((3, 6), lose_the_answers, 0.6, all_but_the_burned_are_there, ends=(kill_areas,), port=port,
                       programs=programs_on(wire, port, pathlib.Path(programs)))


if __name__ == "__main__":
    sys.exit(0 if asyncio.run(tell_all(200 + 10 * ROUNDS)) else 1)
