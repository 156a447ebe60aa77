"""What players and the director see of real area servers: one line for each story, "ok" when it went well.

stories.py FOLDER_OF_PROGRAMS [STORY…]   without names: all but the slow ones, side by side
"""
import asyncio
import json
import resource
import signal
import subprocess
import sys
import traceback
from collections import Counter

import realm
from realm import Director, Process, connect, join, until, walk

MEADOW = {"area": {"width": 24, "height": 24, "name": "Meadow"}, "entities": [{"entityId": "rock", "kind": "boulder", "x": 5, "y": 5}]}


GRASS, LAVA, LAKE = 2, 30, 19


def country(ground):
    """24 by 24 cells, with other ground in some columns."""
    return {"area": {"width": 24, "height": 24, "rules": ["jump"]}, "ground": [ground.get(i % 24, GRASS) for i in range(24 * 24)]}


def ids(update):
    return {row["entityId"] for row in update["entities"]}


async def players_meet():
    director = await Director().open()
    with Process(director, "meadow", MEADOW) as area:
        ada = await join(director, area, "ada")
        assert ada.ack["area"]["name"] == "Meadow" and len(ada.ack["area"]["ground"]) == 24 * 24
        ben = await join(director, area, "ben", placed=True)
        await until(lambda: ada.of("area_update") and ids(ada.of("area_update")[-1]) == {"p-ada", "p-ben", "rock"})
        assert ids(await ben.next("area_update")) == {"p-ada", "p-ben"}
        presence = await director.areas["meadow"].next("area_presence")
        assert presence["spawnToken"] == "token-meadow"
        assert "token-meadow" not in area.lines()
        late = await connect(area.port)
        await late.say("hello", {"joinGrant": "stolen"})
        assert (await late.next("error"))["code"] == "BAD_GRANT"
        await until(lambda: late.closed)


async def a_full_area_refuses():
    director = await Director().open()
    with Process(director, "meadow", max_peers=1) as area:
        await join(director, area, "ada")
        second = await connect(area.port)
        assert (await second.next("error"))["code"] == "AREA_FULL"
        await until(lambda: second.closed)


async def rude_players_hurt_nobody_else():
    director = await Director().open()
    with Process(director, "meadow") as area:
        ada = await join(director, area, "ada")
        babbler, giant, flooder = [await connect(area.port) for _ in range(3)]
        await babbler.line.send("{not json")
        assert (await babbler.next("error"))["code"] == "INVALID_JSON"
        await babbler.line.send(json.dumps({"v": 5, "id": "x", "type": "hello", "payload": {}}))
        assert (await babbler.next("error"))["code"] == "UNSUPPORTED_VERSION"
        await giant.line.send("x" * 65537)
        await until(lambda: giant.closed)
        for _ in range(60):
            if flooder.closed:
                break
            for _ in range(10):
                await flooder.say("ping")
            await asyncio.sleep(0.1)
        assert flooder.closed and not babbler.closed
        await ada.say("ping")
        await ada.next("pong")


async def whoever_starts_an_area_reads_why_it_finds_no_director():
    director = await Director().open()
    with Process(director, "meadow") as area:
        await until(lambda: "listening" in area.lines())
        for address, told in ((f"ws://127.0.0.1:{realm.free_port()}", "Connection refused"),
                              (f"wss://127.0.0.1:{area.port}", "ws:// or wss:// right?"),
                              (f"127.0.0.1:{area.port}", "That is no address")):
            with Process(None, "lost", control_url=address) as lost:
                await until(lambda: told in lost.lines(), 5)


async def no_area_starts_for_a_wrong_setting_or_for_help():
    for words, code in (["--game-port=8o81"], 1), (["--game-port=0", "--help"], 0):
        ended = await asyncio.to_thread(subprocess.run, [f"{realm.PROGRAMS}/area_server", *words], capture_output=True, timeout=5)
        assert ended.returncode == code, words


async def the_director_comes_back():
    director = await Director().open()
    with Process(director, "meadow", MEADOW) as area:
        ada = await join(director, area, "ada")
        await director.close()
        await asyncio.sleep(1.5)
        await director.open()
        await until(lambda: "meadow" in director.areas)
        ben = await join(director, area, "ben")
        await until(lambda: ada.of("area_update") and "p-ben" in ids(ada.of("area_update")[-1]))
        assert not ada.closed and not ben.closed


async def slow_loss_of_the_director_ends_it():
    director = await Director().open()
    with Process(director, "meadow") as area:
        ada = await join(director, area, "ada")
        await director.close()
        assert (await ada.next("area_closing", 30))["reason"] == "director_lost"
        assert await area.ended() == 1


async def a_killed_area_comes_back():
    director = await Director().open()
    with Process(director, "meadow", MEADOW, snapshot_interval_ms=100) as area:
        await join(director, area, "ada")
        await until(lambda: "p-ada" in json.dumps(director.saved))
        director.acknowledges = False
        await join(director, area, "ben")
        await asyncio.sleep(0.3)
        area.kill()
        await until(lambda: not director.areas)
    director.acknowledges = True
    with Process(director, "meadow", {**MEADOW, **director.saved["meadow"]}) as area:
        player = await join(director, area, "eve")
        known = ids(await player.next("area_update"))
        assert known == {"rock", "p-ada", "p-eve"}, known


async def a_shutdown_loses_nothing():
    director = await Director().open()
    with Process(director, "meadow", MEADOW) as area:
        ada = await join(director, area, "ada")
        director.acknowledges = False
        link = director.areas["meadow"]
        await link.say("area_shutdown", {"why": "reshaped"})
        final = await link.next("area_snapshot")
        assert final["final"] and {row["entityId"] for row in final["state"]["entities"]} == {"rock", "p-ada"}
        assert "reshaped" in (await ada.next("area_closing"))["message"]
        await asyncio.sleep(0.8)
        assert area.process.poll() is None
        await link.say("area_snapshot_ack", {"seq": final["seq"]})
        assert await area.ended() == 0


async def an_ordinary_stop_loses_nothing():
    director = await Director().open()
    with Process(director, "meadow", MEADOW, program="pool_host") as pool, Process(director, "lost", MEADOW) as lost, \
            Process(None, "alone") as alone:
        ada = await join(director, pool, "ada")
        meadow = director.areas["meadow"]
        await until(lambda: "lost" in director.areas)
        assert "listening" in alone.lines()
        director.acknowledges = False
        for each in pool, lost, alone:
            each.process.terminate()
        assert (await ada.next("area_closing"))["reason"] == "shutdown"
        await meadow.say("area_spawn", {"areaId": "late", "spawnToken": "token-late", "args": ["--area-id=late"]})
        assert (await meadow.next("pool_gone", areaId="late"))["reason"] == "shutdown"
        final = await meadow.next("area_snapshot")
        assert final["final"] and {row["entityId"] for row in final["state"]["entities"]} == {"rock", "p-ada"}
        await meadow.say("area_snapshot_ack", {"seq": final["seq"]})
        assert await pool.ended() == 0 and await alone.ended() == 0
        assert await lost.ended(15) == 1, "nobody has its last state"


async def a_full_host_finds_its_director_again():
    director = await Director().open()
    with Process(director, "meadow", max_peers=200) as area:
        await until(lambda: "meadow" in director.areas)
        resource.prlimit(area.process.pid, resource.RLIMIT_NOFILE, (64, 64))
        crowd = [await asyncio.open_connection("127.0.0.1", area.port) for _ in range(70)]
        await until(lambda: "no file handles" in area.lines())
        await director.close()
        await director.open()
        await until(lambda: "meadow" in director.areas, 8)
        for _, visitor in crowd:
            visitor.close()
        await join(director, area, "ada")


async def a_pool_hands_players_over():
    """A body that comes back to a cell where a rock stands by now is sent home, which is another area of the pool."""
    director = await Director().open()
    stuck = {**MEADOW, "entities": MEADOW["entities"] + [{"entityId": "p-ada", "accountId": "ada", "x": 5, "y": 5}]}
    with Process(director, "meadow", stuck, program="pool_host") as pool:
        await until(lambda: "meadow" in director.areas)
        meadow = director.areas["meadow"]
        home_port = realm.free_port()
        home = {"areaId": "home", "spawnToken": "token-home",
                "args": realm.area_arguments(director, "home", home_port, pool.folder.name, {"area": {"homeOf": "ada"}})}
        for args in ["--area-id=elsewhere"], ["--area-id=home", "--game-port=8o81"]:
            await meadow.say("area_spawn", {**home, "args": args})
            assert (await meadow.next("pool_gone"))["reason"] == "bad_spawn"
        await meadow.say("area_spawn", home)
        await meadow.say("area_spawn", home)
        await until(lambda: "home" in director.areas)

        ada = await join(director, pool, "ada")
        request = await meadow.next("portal_transfer_request")
        assert request["destSpecial"] == "home_area"
        await director.areas["home"].say("hydrate_entity", {"entity": {**request["entityState"], "x": 2, "y": 3}})
        await director.areas["home"].next("hydrate_entity_ack")
        onward = await director.areas["home"].grant("ada")
        await meadow.say("portal_transfer_confirmed",
                         {"entityId": "p-ada", "destAreaId": "home", "destGamePort": home_port, "joinGrant": onward})
        result = await ada.next("portal_result")
        at_home = await connect(result["destGamePort"])
        await at_home.say("hello", {"joinGrant": result["joinGrant"]})
        ack = await at_home.next("hello_ack")
        assert (ack["entityId"], ack["x"], ack["y"]) == ("p-ada", 2, 3)
        await until(lambda: ada.closed)

        # One area can go without the other, and the process with the last.
        await meadow.say("pool_drop", {"areaId": "home"})
        assert (await at_home.next("area_closing"))["reason"] == "shutdown"
        assert (await director.areas["home"].next("pool_gone"))["reason"] == "dropped"
        await meadow.say("pool_drop", {"areaId": "home"})
        assert (await meadow.next("pool_gone"))["reason"] == "not_here"
        await meadow.say("pool_drop", {"areaId": "meadow"})
        assert await pool.ended() == 0


async def whoever_walks_into_lava_wakes_at_home():
    """The director answers late, and then twice."""
    director = await Director().open()
    with Process(director, "brink", country({3: LAVA})) as area:
        ada, ben = await join(director, area, "ada"), await join(director, area, "ben")
        link = director.areas["brink"]
        await link.say("carry_update", {"accountId": "ada", "entityId": "p-ada", "carrying": {"id": "7", "kind": "lamp"}})
        await walk(ada, "east", "east")
        died = await ben.next("player_died", 10)
        assert (died["entityId"], died["x"], died["cause"]) == ("p-ada", 3, "lava")
        spill, drop = await link.next("inventory_spill"), await link.next("carry_put_down")
        assert drop["carryableId"] == "7" and drop["x"] == 4
        await asyncio.sleep(3)
        assert not link.of("portal_transfer_request")
        for _ in range(2):
            await link.say("inventory_spill_result", {**spill, "items": [{"kw": 5, "quantity": 12}]})
            await link.say("carry_put_down_result", {**drop, "ok": True})
        assert (await link.next("portal_transfer_request"))["destSpecial"] == "home_area"
        await until(lambda: len(ben.of("ground_item_spawned")) + len(ben.of("loot_burned")) == 12)


async def slow_a_table_is_carried_over_a_bridge_that_goes():
    """The director never answers."""
    director = await Director().open()
    with Process(director, "shore", country({2: LAKE, 3: LAKE})) as area:
        ada = await join(director, area, "ada")
        link = director.areas["shore"]

        async def give(thing, kind):
            await link.say("carry_update", {"accountId": "ada", "entityId": "p-ada", "carrying": {"id": thing, "kind": kind}})
            await ada.next("carry_result")

        await give("7", "chest")
        await walk(ada, "east")
        assert (await ada.next("carry_result"))["action"] == "float"
        await give("8", "kitchen-table")
        await walk(ada, "east")
        await until(lambda: link.of("carry_destroy"), 60)
        await until(lambda: {each.get("id") or each["from"] for each in ada.of("sank")} == {"float-1", "p-ada"})
        assert link.of("carry_burn")[0]["carryableId"] == "8"


async def two_fight_to_the_death():
    """The director answers late, twice or never, and once the link breaks before he can."""
    director = await Director().open()
    price = {"fireball-homing": [21, 30, 30, 30, 44], "freeze-area": [21, 3, 3, 3, 35], "healing": [15, 20, 20, 8, 26],
             "shield": [15, 23, 23, 23, 26]}
    with open("assets/ui/data/spells.json") as table:
        hurts = next(row["effect"]["damage"] for row in json.load(table)["spells"] if row["id"] == "fireball-homing")
    full = {kw: 50 for kws in price.values() for kw in kws}
    bags = director.bags = realm.Bags(director, ada=full, ben=full)
    with Process(director, "ring", {"area": {"rules": ["harm", "pvp", "cast:attack", "cast:defence"]}}) as area:
        ada, ben = [await join(director, area, name, spells=price) for name in ("ada", "ben")]

        async def cast(player, spell, *answers_after):
            bags.answers_after = answers_after
            await player.say("cast_spell", {"spellId": spell})
            return (await player.next("cast_result", 10)).get("reason")

        assert await cast(ada, "fireball-homing", 0) is None
        assert (await ben.next("spell_landed"))["hits"] == [{"entityId": "p-ben", "damage": hurts}]
        assert await cast(ben, "healing", 0.3, 0.4) is None
        assert (await ben.next("spell_landed"))["hits"] == [{"entityId": "p-ben", "healed": hurts}]
        await asyncio.sleep(0.6)
        unheard = asyncio.create_task(cast(ben, "shield"))
        await asyncio.sleep(0.2)
        assert await cast(ada, "freeze-area", 0.1) is None
        await ben.next("spell_landed")
        await walk(ben, "east")
        assert (await ben.next("intent_rejected"))["reason"] == "FROZEN"
        await asyncio.sleep(3)
        await walk(ben, "east")
        assert not ben.of("intent_rejected")
        assert await unheard == "NO_ANSWER"

        before = Counter(bags.held["ada"])
        cut_off = asyncio.create_task(cast(ada, "fireball-homing", 0.5))
        await asyncio.sleep(0.2)
        await director.close()
        assert await cut_off == "NO_ANSWER"
        await director.open()
        await until(lambda: bags.held["ada"] == before)  # the late yes is taken back
        while not ben.of("player_died"):
            assert await cast(ada, "fireball-homing", 0) in (None, "TOO_SOON")
            await asyncio.sleep(0.3)
        assert ben.of("player_died")[0]["cause"] == "spell"

        flown = [(each["casterId"], each["spellId"]) for each in ada.of("spell_cast")]
        for name in ("ada", "ben"):
            paid = sum((Counter(price[spell]) for caster, spell in flown if caster == "p-" + name), Counter())
            await until(lambda: Counter(full) - bags.held[name] == paid)


async def a_duel_is_told_once():
    """The first ends with its area, which nobody wins; in the second somebody stays away; in the third he comes back,
    and both fall in one tick."""
    ring = {"id": "the-ring", "type": "arena", "rect": {"x": 6, "y": 2, "w": 6, "h": 6}, "arena": {"mode": "duel"}}
    world = {**country({7: LAVA, 10: LAVA}), "regions": [ring],
             "entities": [{"entityId": f"p-{name}", "accountId": name, "x": x, "y": 4} for name, x in (("ada", 5), ("ben", 12))]}
    director = await Director().open()

    def start(forfeit_sec=1, **saved):
        return Process(director, "arena", {**world, **saved}, snapshot_interval_ms=100,
                       arena_intro_sec=0.2, arena_over_sec=0.5, arena_forfeit_sec=forfeit_sec)

    def ring_of(player):
        return player.of("arena_state")[-1]

    async def fight(area):
        fighters = [await join(director, area, name, spells=["fireball"]) for name in ("ada", "ben")]
        for player, x in zip(fighters, (6, 11)):
            await player.say("arena_enter", {"regionId": "the-ring", "x": x, "y": 4})
        await until(lambda: "fighting" in [each["state"] for each in fighters[0].of("arena_state")])
        return fighters

    with start() as area:
        await fight(area)
        await asyncio.sleep(0.4)
        assert not director.areas["arena"].of("duel_result")
    await until(lambda: not director.areas)
    assert {row["x"] for row in director.saved["arena"]["entities"]} == {6, 11}

    with start(**director.saved["arena"]) as area:
        ada, ben = await fight(area)  # they have been put outside, or could not ask
        await ben.line.close()
        await until(lambda: ring_of(ada)["state"] == "waiting")
        await until(lambda: director.areas["arena"].of("duel_result"))
        [result] = director.areas["arena"].of("duel_result")
        assert result["winner"] == "ada" and set(result["fighters"]) == {"ada", "ben"}, result
    await until(lambda: not director.areas)

    with start(forfeit_sec=4, entities=[{**body, "hp": 2} for body in world["entities"]]) as area:
        ada, ben = await fight(area)
        for _ in range(2):
            await ben.line.close()
            await asyncio.sleep(2.1)  # too long only if both times counted
            ben = await join(director, area, "ben")
        assert (await ben.next("arena_state"))["state"] == "fighting"
        area.process.send_signal(signal.SIGSTOP)  # what they do meanwhile happens in one tick
        for player, way in (ada, "east"), (ben, "west"):
            await player.say("move_intent", {"entityId": player.ack["entityId"], "direction": way, "seq": 1})
        area.process.send_signal(signal.SIGCONT)
        await until(lambda: ring_of(ada)["state"] == "empty")
        assert [each["winnerId"] for each in ada.of("arena_state") if each["state"] == "over"][-1] == ""
        await until(lambda: director.areas["arena"].of("duel_result"))
        [result] = director.areas["arena"].of("duel_result")
        assert result["winner"] is None and set(result["fighters"]) == {"ada", "ben"}, result


async def a_witchs_works_outlast_the_area():
    """It is killed after each of them, and the director says everything late, and twice."""
    pond = {(x, y) for x in (8, 9, 10) for y in (1, 2, 3)}
    shore = {"area": {"width": 24, "height": 24, "rules": ["harm", "cast:attack", "cast:tower", "cast:create-life"]},
             "ground": [LAKE if (i % 24, i // 24) in pond else GRASS for i in range(24 * 24)]}
    price = {"lightning-tower": [23, 3, 30, 3], "fire-hound": [27, 30, 30, 64], "narwhal-blast": [21, 8, 8, 8, 48]}
    full = {kw: 9 for kws in price.values() for kw in kws}
    director = await Director().open()
    left = full

    async def cast(ada, spell, **cell):
        await ada.say("cast_spell", {"spellId": spell, **cell})
        assert (await ada.next("cast_result"))["ok"]

    async def build(ada):
        await cast(ada, "lightning-tower", x=0, y=1)

    async def make_a_friend(ada):
        await cast(ada, "fire-hound")

    async def throw_fish(ada):
        await walk(ada, "east")
        await cast(ada, "narwhal-blast")
        await until(lambda: sum("made" in each for each in ada.of("spell_landed")) == 3)

    async def pick_up(ada):
        [stranded] = [row["entityId"] for row in (await ada.next("area_update"))["entities"] if row.get("carry")]
        await ada.say("pick_up_intent", {"entityId": stranded})
        assert (await ada.next("carry_result"))["ok"]

    async def save_one(ada):
        await walk(ada, *["east"] * 5)
        await pick_up(ada)

    async def bring_it_home(ada):
        await pick_up(ada)
        await walk(ada, "east")
        assert (await ada.next("carry_result"))["action"] == "put_down"

    for deed in build, make_a_friend, throw_fish, save_one, bring_it_home:
        director.bags = realm.Bags(director, ada=left)  # each process numbers its questions anew
        director.bags.answers_after = [0.1, 0.2]
        with Process(director, "shore", {**shore, **director.saved.get("shore", {})}, snapshot_interval_ms=100) as area:
            await deed(await join(director, area, "ada", spells=price))
            await asyncio.sleep(0.4)
        await until(lambda: not director.areas)
        left = director.bags.held["ada"]

    works = director.saved["shore"]["entities"]
    assert Counter(row["kind"] for row in works) == {"player": 1, "lightning-tower": 1, "fire-hound": 1, "narwhal": 3}, works
    assert all((row["x"], row["y"]) in pond for row in works if row["kind"] == "narwhal"), works
    assert Counter(full) - left == sum(map(Counter, price.values()), Counter())


async def a_brew_outlasts_its_director():
    """He answers late, twice or never, and once the link breaks before he can."""
    director = await Director().open()
    full = {54: 9, 46: 9}
    bags = director.bags = realm.Bags(director, ada=full)
    with Process(director, "hearth", {"area": {"rules": ["cast:defence"]}}) as area:
        ada = await join(director, area, "ada")
        await ada.say("cauldron_open")
        assert (await ada.next("cauldron_opened"))["ok"]

        async def toss(kw, *answers_after):
            bags.answers_after = answers_after
            await ada.say("cauldron_drop", {"kw": kw})
            await until(lambda: ada.of("cauldron_dropped") + ada.of("cauldron_drop_result"), 10)
            return ada.of("cauldron_dropped") and (await ada.next("cauldron_dropped"))["n"]

        assert await toss(54, 0.3, 0.4) == 1
        await asyncio.sleep(0.3)
        assert not await toss(46)
        assert (await ada.next("cauldron_drop_result"))["reason"] == "NO_ANSWER"
        assert await toss(46, 0) == 2
        cut_off = asyncio.create_task(toss(46, 0.5))
        await asyncio.sleep(0.2)
        await director.close()
        assert not await cut_off
        assert (await ada.next("cauldron_drop_result"))["reason"] == "NO_ANSWER"
        await director.open()
        await until(lambda: bags.held["ada"] == Counter(full) - Counter([54, 46]))  # the late yes is taken back
        assert await toss(46, 0) == 3
        result = await ada.next("brew_result")
        assert (result["kind"], result["spellId"]) == ("spell", "health")
        assert bags.held["ada"] == Counter(full) - Counter([54, 46, 46])


async def rounds_outlast_their_areas():
    """After each step of a round its area is killed, and goes on from what the director holds."""
    LEAF = 37
    den = {"objectKind": "spawn-point", "x": 3, "y": 3, "stopToWin": 2, "firstSec": 0.3, "everySec": 0.3, "maxAlive": 5, "waves": []}
    things = {"hollow": [den, {"objectKind": "grove-tree", "x": 6, "y": 6}], "lair": [{"objectKind": "fire-dragon", "x": 5, "y": 5}]}
    director = await Director().open()
    bags = director.bags = realm.Bags(director, ada={}, ben={})
    told = {"hollow": [], "lair": []}

    async def live(area_id, deed, ada=(4, 4), ben=(5, 4)):
        """They stand before the tree, or the dragon."""
        saved = director.saved.get(area_id, {"entities": []})
        bodies = [{"entityId": f"p-{name}", "accountId": name, "x": x, "y": y} for name, (x, y) in (("ada", ada), ("ben", ben))]
        world = {**saved, "area": {"areaType": "mini_game", "rules": ["harm"], "width": 20, "height": 20},
                 "placements": [{"kind": "object", **thing} for thing in things[area_id]],
                 "entities": [each for each in saved["entities"] if not each.get("accountId")] + bodies}
        with Process(director, area_id, world, snapshot_interval_ms=100) as area:
            await deed(*[await join(director, area, name) for name in ("ada", "ben")])
            await asyncio.sleep(0.3)
            told[area_id] += [each["result"] for each in director.areas[area_id].of("mini_game_result")]
        await until(lambda: not director.areas)

    async def stop_one(ada, ben):
        while (await ada.next("area_update"))["miniGame"]["golemsStopped"] == 0:
            pass

    async def win(ada, ben):
        assert (await ben.next("mini_game_won", 30))["rewardKw"] == LEAF

    async def claim(ada, ben):
        assert ada.ack["area"]["miniGame"]["won"]
        await walk(ada, "south", "south", "southeast")
        assert (await ben.next("mini_game_claimed"))["by"] == "p-ada"
        await until(lambda: bags.held["ada"][LEAF] == 1)

    async def lose(ada, ben):
        while not (await ben.next("area_update"))["miniGame"]["resetting"]:
            pass

    async def find_it_begun_anew(ada, ben):
        begun = ada.ack["area"]["miniGame"]
        assert not begun["won"] and not begun["resetting"] and begun["treeHp"] == 100, begun

    async def slay(ada, ben):
        assert (await ada.next("mini_game_won"))["name"] == "Fire Dragon"
        await until(lambda: len(ada.of("ground_item_spawned")) > 8)

    async def find_it_home(ada, ben):
        area = ada.ack["area"]
        assert not area["groundItems"] and area["miniGame"]["boss"]["hp"] > 400, area["miniGame"]

    for deed in stop_one, win, claim, find_it_begun_anew:
        await live("hollow", deed)
    [tree] = [each for each in director.saved["hollow"]["entities"] if each["kind"] == "grove-tree"]
    tree["hp"] = 1
    await live("hollow", lose, ada=(12, 5), ben=(12, 6))
    await live("hollow", find_it_begun_anew)
    assert told["hollow"] == ["won", "lost"], told
    assert bags.held["ada"][LEAF] + bags.held["ben"][LEAF] == 1

    director.saved["lair"] = {"entities": [{"entityId": "obj-1", "kind": "fire-dragon", "x": 5, "y": 5, "hp": 1}]}
    for deed in slay, find_it_home:
        await live("lair", deed)
    assert told["lair"] == ["won"], told


async def a_taken_port_ends_it():
    director = await Director().open()
    with Process(director, "meadow") as area:
        await until(lambda: "meadow" in director.areas)
        for program in ("area_server", "pool_host"):
            with Process(director, "late", program=program, game_port=area.port) as late:
                assert await late.ended() == 1


async def a_broken_world_never_starts():
    director = await Director().open()
    with Process(director, "meadow", {**MEADOW, "entities": "gone"}) as area:
        assert await area.ended() == 1
        assert not director.areas


async def slow_silence_is_hung_up_on():
    director = await Director().open()
    with Process(director, "meadow") as area:
        ada, ben = await join(director, area, "ada"), await join(director, area, "ben")
        stranger = await connect(area.port)
        await until(lambda: stranger.closed, 17)
        for _ in range(10):
            await ben.say("ping")
            await asyncio.sleep(8)
        await until(lambda: ada.closed, 12)
        assert not ben.closed


STORIES = {name: story for name, story in list(globals().items())
           if asyncio.iscoroutinefunction(story) and story.__module__ == __name__}


async def tell(name):
    try:
        await asyncio.wait_for(STORIES[name](), 120)
        print("ok", name, flush=True)
        return True
    except Exception:
        print("failed", name, traceback.format_exc(), flush=True)
        return False


async def main():
    realm.PROGRAMS = sys.argv[1]
    names = sys.argv[2:] or [name for name in STORIES if not name.startswith("slow_")]
    return all(await asyncio.gather(*map(tell, names)))


sys.exit(0 if asyncio.run(main()) else 1)
