"""Three wizards in a hurry, while areas and realm are killed, and the link between them is cut: in the end everything is
there, and there once, and everybody holds what the realm says.

random_minutes.py FOLDER_OF_PROGRAMS      MINUTES=60 goes on longer, SEED=7 plays that one again
"""
import asyncio
import collections
import contextlib
import itertools
import json
import os
import pathlib
import random
import signal
import sys
import tempfile
import time
import traceback

import websockets

from accidents import GLADE, HOLLOW, MARSH, SAND, Wire, kill_areas, programs_on
from realm import Talk, free_port, until
from players import Player, Realm, Refused

MINUTES = float(os.environ.get("MINUTES", 2))
SEED = int(os.environ.get("SEED", random.randrange(1_000_000)))
NAMES = "Ada", "Ben", "Cat"
LONER = "Cat"  # alone goes into the hollow: its rounds take pets away, and she has none
HOME = "home"
TOYS = [3, 4, 6, 7, 9]  # nothing costs them, and nothing brings more
WOOD = {26: 2, 39: 1}  # for a chest
FIRE = {21: 1, 30: 3, 44: 1}  # for a fireball
HERBS = {2: 2, 20: 1}  # for bushes, but they can be lost with the pot
TROUBLE = AssertionError, Refused, OSError, websockets.WebSocketException, asyncio.TimeoutError
WIDTH = 18
WAYS = {GLADE: {(9, 1): MARSH}, MARSH: {(9, 1): GLADE}, HOLLOW: {(9, 1): GLADE}, HOME: {(9, 1): GLADE}}
HOUSES = [(2, 14), (7, 14), (12, 14)]


def make_world(folder):
    (folder / "areas").mkdir(parents=True)

    def area(slug, kind="shared", *rules, parent=None):
        return {"slug": slug, "name": slug, "areaType": kind, "entry": [9, 9], "parentAreaSlug": parent,
                "rules": ["harm", "pvp", "cast:attack", "cast:nature", *rules]}

    finds = "cast:builder"  # of chests, which fall apart in a hollow
    areas = [area(GLADE, "shared", finds), area(MARSH, "shared", finds), area(HOLLOW, "mini_game"),
             area(HOME, HOME, finds, parent=GLADE)]
    doors = [{"fromAreaSlug": here, "fromCell": at, "toCell": [9, 3], "toAreaSlug": there}
             for here, ways in WAYS.items() for at, there in ways.items()]
    (folder / "quillhaven.world.json").write_text(json.dumps({"start": GLADE, "areas": areas, "portals": doors}))
    (folder / "quillhaven.talks.json").write_text("{}")
    placed = {GLADE: [("player-home", x, y, {}) for x, y in HOUSES],
              HOLLOW: [("grove-tree", 12, 9, {}),
                       ("spawn-point", 5, 9, {"stopToWin": 3, "firstSec": 1, "everySec": 1, "waves": []})]}
    row = " ".join([str(SAND)] * WIDTH)
    for slug in WAYS:
        ground = {"width": WIDTH, "height": WIDTH, "layers": 1, "rows": [row] * WIDTH}
        (folder / "areas" / f"{slug}.ground.json").write_text(json.dumps(ground))
        things = [{"kind": "object", "objectKind": kind, "x": x, "y": y, **more} for kind, x, y, more in placed.get(slug, [])]
        (folder / "areas" / f"{slug}.placed.json").write_text(json.dumps({"placements": things}))


def distance(one, other):
    return max(abs(one[0] - other[0]), abs(one[1] - other[1]))


class Game(Talk):
    """Keeps what a client knows of the bag, the ground and the chests."""

    def __init__(self, line):
        super().__init__(line)
        self.bag, self.ground, self.chests = {}, {}, {}

    def hear(self, kind, payload, size):
        if kind == "area_update":
            return
        if kind == "hello_ack":
            self.lie(payload["area"]["groundItems"])
            self.stand(payload["placed"])
        elif kind == "mini_game_reset":
            self.lie(payload["groundItems"])
        elif kind == "ground_item_spawned":
            self.ground[payload["id"]] = payload["x"], payload["y"], payload["kw"]
        elif kind == "ground_item_removed":
            self.ground.pop(payload["id"], None)
        elif kind == "placed_spawned":
            self.stand(payload["entities"])
        elif kind == "placed_removed":
            for gone in payload["entityIds"]:
                self.chests.pop(gone, None)
        elif kind == "inventory_update":
            self.bag[payload["kw"]] = payload["quantity"]
        elif kind == "chest_moved" and payload["ok"]:
            self.bag[payload["kw"]] = payload["bag"]
        elif kind == "knock_request":
            asyncio.create_task(self.let_in(payload["knockId"]))
        super().hear(kind, payload, size)
        del self.heard[:-100]

    async def let_in(self, knock):
        with contextlib.suppress(*TROUBLE):
            await self.say("knock_answer", {"knockId": knock, "letIn": True})

    def stand(self, rows):
        self.chests.update({row["entityId"]: (row["x"], row["y"]) for row in rows if row["kind"] == "chest"})

    def lie(self, rows):
        self.ground = {row["id"]: (row["x"], row["y"], row["kw"]) for row in rows}


class Wizard(Player):
    talks = Game

    def __init__(self, realm, name, chance):
        super().__init__(realm)
        self.name, self.chance, self.done = name, chance, collections.Counter()

    async def enter(self, way):
        ack = await super().enter(way)
        _, told = await self.ask("get_inventory")
        self.game.bag = {row["kw"]: row["quantity"] for row in told["items"]}
        return ack

    async def be_there(self):
        """In some area, whatever has happened."""
        while True:
            with contextlib.suppress(*TROUBLE):
                if self.game and (ways := self.game.of("portal_result")):
                    self.game.heard = []
                    await self.enter(ways[-1])
                if self.game and not self.game.closed:
                    return
                await (await self.link()).join()
                return
            self.game = None
            await asyncio.sleep(0.3)

    async def go_to(self, area):
        """By the map. Whoever is called home just then tries it again."""
        while True:
            with contextlib.suppress(Refused):
                return await self.join("join_area", areaId=area)
            await asyncio.sleep(0.5)

    async def live(self, end):
        while time.monotonic() < end:
            await self.be_there()
            deed = self.chance.choice([self.gather, self.travel, self.brew, self.fight, self.store, self.visit, self.come_again])
            with contextlib.suppress(*TROUBLE):
                await deed()
                self.done[deed.__name__] += 1

    async def do(self, deed, *answers, **payload):
        """Whichever of those comes first."""
        self.game.heard = [each for each in self.game.heard if each[0] not in answers]
        await self.game.say(deed, payload)
        await until(lambda: self.game.closed or any(map(self.game.of, answers)))
        return next((kind, payload) for kind, payload in [*self.game.heard, ("closed", {})] if kind in (*answers, "closed"))

    async def go_aside(self):
        await self.go(*(self.chance.randrange(3, WIDTH - 3) for _ in "xy"), steps=3)

    async def gather(self):
        for _ in range(self.chance.randrange(1, 5)):
            near = min(self.game.ground.values(), default=(9, 9, 0), key=lambda item: distance(item, self.cell))
            await self.go(*near[:2], steps=6)

    async def travel(self):
        if self.area == HOLLOW or self.name != LONER or self.chance.random() < 0.7:
            return await self.go(*self.chance.choice(list(WAYS[self.area.split("-")[0]])), steps=12)
        # Chests stay behind: they fall apart there.
        _, told = await self.do("put_down_intent", "carry_result")
        if told.get("reason") == "NOTHING":
            await self.join("join_area", areaId=HOLLOW)

    async def brew(self):
        await self.go_aside()
        await self.do("cauldron_open", "cauldron_opened")
        for kw in [2, 2, 20][:self.chance.randrange(1, 6)]:
            await self.do("cauldron_drop", "cauldron_dropped", "cauldron_drop_result", kw=kw)
        if self.chance.random() < 0.7:
            await asyncio.sleep(0.8)
            await self.do("cauldron_keep", "spell_update", "cauldron_keep_result", spellId="bushes")

    async def fight(self):
        for _ in range(self.chance.randrange(1, 12)):
            await self.do("cast_spell", "cast_result", spellId="fireball-homing")
            await asyncio.sleep(0.3)

    async def store(self):
        """Toys into a chest, and out of it. Whoever has none in his arms finds one."""
        await self.go_aside()
        await self.do("put_down_intent", "carry_result")
        beside = [chest for chest, cell in self.game.chests.items() if distance(cell, self.cell) <= 1]
        if not beside:
            return await self.do("cast_spell", "cast_result", spellId="found-chest")
        chest = {"entityId": self.chance.choice(beside)}
        await self.do("chest_open", "chest_contents", "carry_result", **chest)
        for kw in TOYS:
            way = self.chance.choice(["chest", "bag"])
            await self.do("chest_move", "chest_moved", **chest, kw=kw, n=self.chance.randrange(1, 9), to=way)
        await self.game.say("chest_close", chest)
        if self.chance.random() < 0.8:
            await self.do("pick_up_intent", "carry_result", **chest)

    async def visit(self):
        for house in self.ack.get("houses", []):
            if house.get("owner", {}).get("name") == self.chance.choice(NAMES):
                await self.go(house["x"] + 1, house["y"] - 1, steps=12)
                at = {"x": house["x"], "y": house["y"]}
                await self.do("knock", "knock_result", **at)
                return await self.do("house_enter", "portal_result", "house_refused", **at)

    async def come_again(self):
        """On a second device, or after the link has broken."""
        old = self.line, self.game.line
        if self.chance.random() < 0.5:
            await old[1].close()
        await (await self.link()).join()
        for line in old:
            await line.close()


def lay_out(folder):
    """Everybody has a full bag, and all but one a frog, and toys lie about in the glade."""
    records = folder / "realm" / "realm.json"
    kept = json.loads(records.read_text())
    bag = {**{kw: 30 for kw in TOYS}, **{kw: 60 * count for kw, count in {**WOOD, **FIRE, **HERBS}.items()}}
    frogs = []
    for account in kept["accounts"]:
        account.update(bag=[{"kw": kw, "quantity": count} for kw, count in bag.items()], spells=["fireball-homing", "found-chest"])
        if account["displayName"] != LONER:
            frogs.append({"entityId": f"frog-{len(frogs)}", "kind": "frog", "x": 8, "y": 9, "layer": 0, "pet": True,
                          "ownerAccountId": account["id"]})
    kept["unsaved"] = []
    records.write_text(json.dumps(kept))
    cells = itertools.product(enumerate(TOYS, 7), (5, 12))
    lying = [{"id": f"g{i}", "kw": kw, "x": x, "y": y, "layer": 0} for i, ((x, kw), y) in enumerate(cells, 1)]
    state = {"entities": frogs, "groundItems": lying, "placedApplied": True}
    for path in (folder / "realm" / "areas").glob("*.json"):
        path.unlink()
    (folder / "realm" / "areas" / f"{GLADE}.json").write_text(json.dumps(state))


def count(folder):
    records = json.loads((folder / "realm" / "realm.json").read_text())
    states = {path.stem: json.loads(path.read_text()) for path in (folder / "realm" / "areas").glob("*.json")
              if ".start" not in path.name}
    assert not records["unsaved"], records["unsaved"]
    items = collections.Counter()
    for row in [row for holder in records["accounts"] for row in holder["bag"]]:
        items[row["kw"]] += row["quantity"]
    chests = [thing for thing in records["carryables"] if thing["kind"] == "chest"]
    for row in [row for chest in chests for row in chest["inside"]]:
        items[row["kw"]] += row["quantity"]
    things = [each for state in states.values() for each in state["entities"]]
    for state in states.values():
        items.update(item["kw"] for item in state["groundItems"])
        for row in [row for receipt in state.get("receipts", []) for row in receipt["items"]]:
            items[row["kw"]] += row["delta"]
    items.update({kw: count * len(chests) for kw, count in WOOD.items()})
    bushes = sum(each["kind"].endswith(("-bush", "-clump")) for each in things)
    items.update({kw: count * bushes for kw, count in HERBS.items()})
    pets = sorted(each["ownerAccountId"] for each in things if each.get("pet"))
    ground = {slug: sorted((item["x"], item["y"], item["kw"]) for item in state["groundItems"]) for slug, state in states.items()}
    return items, pets, ground


async def agree(wizards):
    """What their games show is what the realm says."""
    for wizard in wizards:
        _, told = await wizard.ask("get_inventory")
        shown = {kw: count for kw, count in wizard.game.bag.items() if count}
        assert shown == {row["kw"]: row["quantity"] for row in told["items"]}, (wizard.name, shown, told)


async def have_accidents(realm, wire, chance, end):
    """Gives their number."""
    for accidents in itertools.count():
        if time.monotonic() > end:
            return accidents
        await asyncio.sleep(chance.uniform(1, 12))
        what = chance.choice(["link", "areas", "realm"])
        if what == "link":
            await wire.cut()
        elif what == "areas":
            await kill_areas(realm)
        else:
            await realm.end(signal.SIGKILL if chance.random() < 0.7 else signal.SIGTERM)
            await realm.begin_again()


async def come_to_rest(wizards):
    for wizard in wizards:
        await wizard.be_there()
    await asyncio.sleep(8)  # till the dead are home, and whoever went through a door is there
    for wizard in wizards:
        await wizard.be_there()
    await asyncio.sleep(1)


async def play():
    chance = random.Random(SEED)
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        make_world(folder / "content")
        port = free_port()
        wire = await Wire(port).open()
        os.environ["TEV_ASSETS"] = str(pathlib.Path("assets").resolve())
        settings = {"content": folder / "content", "port": port, "programs": programs_on(wire, port, folder)}
        with await Realm(folder, **settings).opened() as realm:
            wizards = [Wizard(realm, name, random.Random(chance.random())) for name in NAMES]
            for wizard in wizards:
                await (await wizard.link()).sign_up(email=f"{wizard.name}@example.com", displayName=wizard.name)
                await wizard.join()
            await realm.end(signal.SIGTERM)
            lay_out(folder)
            before, pets, _ = count(folder)

            await realm.begin_again()
            end = time.monotonic() + 60 * MINUTES
            accidents, *_ = await asyncio.gather(have_accidents(realm, wire, chance, end), *(wizard.live(end) for wizard in wizards))

            await come_to_rest(wizards)
            await agree(wizards)
            for wizard in wizards:  # areas that nobody enters don't hear of their changes
                for area in "home-" + wizard.account, HOLLOW, MARSH, GLADE:
                    if area != HOLLOW or wizard.name == LONER:
                        await wizard.go_to(area)
            await come_to_rest(wizards)
            await agree(wizards)
            await realm.end(signal.SIGTERM)
            await until(lambda: all(wizard.game.closed for wizard in wizards))  # with all that was said before

            after, pets_now, lying = count(folder)
            assert {kw: after[kw] for kw in TOYS} == {kw: before[kw] for kw in TOYS}
            for kw in HERBS:
                assert after[kw] <= before[kw], (kw, before[kw], after[kw])
            for price in WOOD, FIRE:
                spent = {(before[kw] - after[kw]) / count for kw, count in price.items()}
                assert len(spent) == 1 and min(spent) >= 0, ("not in whole prices", price, before, after)
            assert pets_now == pets, (pets, pets_now)
            for wizard in wizards:
                assert sorted(wizard.game.ground.values()) == lying[wizard.area], (wizard.name, wizard.area, lying)
            done = sum((wizard.done for wizard in wizards), collections.Counter())
            print(f"ok {MINUTES:g} minutes with {accidents} accidents, SEED={SEED}:", *(f"{n} {deed}" for deed, n in done.items()))


if __name__ == "__main__":
    try:
        asyncio.run(play())
    except Exception:
        print(f"SEED={SEED}", traceback.format_exc())
        sys.exit(1)
