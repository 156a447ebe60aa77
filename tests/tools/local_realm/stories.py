"""What people meet in a real local realm, with real areas: one line for each story, "ok" when it went well.

stories.py FOLDER_OF_PROGRAMS [STORY…]
"""
import asyncio
import contextlib
import hashlib
import json
import os
import pathlib
import re
import resource
import shutil
import signal
import socket
import subprocess
import sys
import tempfile
import time

import websockets

from players import (ADA, NIGHT_MS, PROGRAMS, SPELLS, VILLAGE, WILDS, Player, Realm, Talk, new_player, new_realm, tell_all,
                     until)


async def people_sign_up_and_in():
    async with new_realm() as realm:
        ada = await new_player(realm)
        assert await ada.refusal_of("signup_email", **ADA) == "EMAIL_TAKEN"
        assert await ada.refusal_of("signup_email", **{**ADA, "email": "x", "password": "short"}) == "INVALID_PAYLOAD"
        ben = {**ADA, "email": "ben@example.com", "displayName": "ada"}
        assert await ada.refusal_of("signup_email", **ben) == "NAME_TAKEN"
        assert await ada.refusal_of("signup_email", **{**ben, "email": "ben@example.invalid"}) == "NAME_TAKEN"
        for name in ("OLD  Marrow", "Old Marrow.", "Oldmarrow", "'Old-Marrow'"):
            assert await ada.refusal_of("set_display_name", displayName=name) == "NAME_TAKEN", "he lives there"
        assert (await ada.ask("whoami"))[1]["displayName"] == "Ada"
        await ada.ask("set_display_name", displayName=" Ada L. ")
        await ada.ask("set_appearance", eyes="round", hair=None)

        other = await Player(realm).link()
        assert await other.refusal_of("whoami") == "UNAUTHENTICATED"
        assert await other.refusal_of("login_email", email=ADA["email"], password="nine legs") == "BAD_CREDENTIALS"
        _, session = await other.ask("login_email", email="ADA@example.com", password=ADA["password"])
        assert (session["displayName"], session["appearance"]["eyes"]) == ("Ada L.", "round")
        await ada.ask("logout")
        assert await ada.refusal_of("whoami") == "UNAUTHENTICATED"

        kept = (realm.folder / "realm" / "realm.json").read_text()
        assert ADA["password"] not in kept and session["sessionToken"] not in kept + realm.lines()


async def a_realm_without_room_says_so():
    async with new_realm(**{"most-players": 1}) as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        await ada.join()
        await until(lambda: json.loads(realm.fetch("/info"))["players"] == 1)
        assert await ben.refusal_of("join_start_area") == "REALM_FULL"
        assert (await ada.ask("join_start_area"))[0] == "area_state"  # who is in comes back in
        await ada.game.line.close()
        await until(lambda: json.loads(realm.fetch("/info"))["players"] == 0, 20)
        await ben.join()
    async with new_realm(closed=1) as realm:
        assert not json.loads(realm.fetch("/info"))["online"]
        assert await (await new_player(realm)).refusal_of("join_start_area") == "REALM_OFFLINE"
    async with new_realm(newer=1) as realm:
        assert await (await Player(realm).link()).refusal_of("signup_email", **ADA) == "UNSUPPORTED_VERSION"


async def a_deleted_account_has_no_way_back():
    async with new_realm() as realm:
        ada = await new_player(realm)
        _, unused = await ada.ask("join_area", areaId=WILDS)
        await ada.join("join_area", areaId=VILLAGE)
        await ada.ask("delete_account")
        assert (await ada.game.next("error"))["code"] == "ACCOUNT_DELETED"
        game = Talk(await websockets.connect(f"ws://127.0.0.1:{unused['gamePort']}", compression=None))
        await game.say("hello", {"joinGrant": unused["joinGrant"]})
        assert (await game.next("error"))["code"] == "BAD_GRANT"


async def nobody_plays_in_two_places_at_once():
    async with new_realm() as realm:
        ada = await new_player(realm)
        ways = [(await ada.ask("join_area", areaId=area))[1] for area in (VILLAGE, WILDS, "the-sand-ring", VILLAGE)]
        heard = []
        for way in ways:
            game = Talk(await websockets.connect(f"ws://127.0.0.1:{way['gamePort']}", compression=None, max_size=None))
            await game.say("hello", {"joinGrant": way["joinGrant"]})
            await until(lambda: game.heard)
            heard.append(game.heard[0][0])
        assert heard == ["error", "error", "error", "hello_ack"], heard


async def who_asks_twice_for_the_way_comes_as_he_was():
    async with new_realm() as realm:
        ada = await new_player(realm)
        await ada.join()
        await realm.change(lambda records: records["accounts"][0]["body"].update(hp=7))
        await (await ada.link()).join()
        again = await Player(realm).link()
        again.token = ada.token
        (_, way), _ = await asyncio.gather(ada.ask("join_home_area"), again.ask("join_home_area"))
        await ada.enter(way)
        seen = await ada.game.next("area_update")
        assert [row["hp"] for row in seen["entities"] if row["entityId"] == ada.ack["entityId"]] == [7]


async def who_leaves_for_good_takes_nothing_of_others():
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        home, land = "home-" + ada.account, "land-" + ada.account
        await ada.join("join_area", areaId=land)
        filled = {"kind": "chest", "madeBy": ben.account, "inside": [{"kw": 2, "quantity": 3}]}

        def put_down(records):
            records["accounts"][1]["areaId"] = land
            given = {**filled, "madeBy": ada.account, "belongsTo": ben.account}
            records["carryables"] += [{"id": "in-her-land", "areaId": land, "x": 20, "y": 30, **given},
                                      {"id": "in-her-arms", "holder": ada.account, **filled},
                                      {"id": "in-his-arms", "holder": ben.account, **filled}]
            saved = realm.folder / "realm" / "areas" / f"{land}.json"
            state = json.loads(saved.read_text())
            state["groundItems"] = [{"id": "lost", "kw": 5, "x": 10, "y": 10, "layer": 0, "of": ben.account}]
            saved.write_text(json.dumps(state))
            frog = {"entityId": "frog-1", "kind": "frog", "x": 3, "y": 3, "layer": 0, "pet": True, "ownerAccountId": ben.account}
            saved.with_name(f"{home}.json").write_text(json.dumps({"entities": [frog]}))

        await realm.change(put_down)
        for player in ada, ben:
            await (await player.link()).join("join_area", areaId=land)
        way_out = next(row for row in ben.ack["placed"] if row["kind"] == "land-portal-inside")
        await ada.ask("delete_account")
        assert "carry-in-her-land" in (await ben.game.next("placed_removed"))["entityIds"]
        await ben.game.say("put_down_intent")
        assert (down := await ben.game.next("carry_result"))["ok"], down
        await ben.go(way_out["x"], way_out["y"])
        await ben.enter(await ben.game.next("portal_result"))
        assert ben.area == "home-" + ben.account
        await until(lambda: any(row.get("kind") == "frog" for told in ben.game.of("area_update")[-1:] for row in told["entities"]))
        chests = {row["entityId"]: (row["x"], row["y"]) for row in ben.ack["placed"] if row["kind"] == "chest"}
        assert {"carry-in-her-land", "carry-in-her-arms"} < set(chests) and len(set(chests.values())) == 3, chests

        kept = {}
        await realm.change(kept.update)
        assert [each["inside"] for each in kept["carryables"] if each["id"].startswith("in-her")] == [filled["inside"]] * 2
        await until(lambda: not any(path.name.startswith((home, land)) for path in realm.folder.rglob("*.json")))
        await realm.change(kept.update)
        [his] = [each for each in kept["carryables"] if each["id"] == "in-his-arms"]
        assert his["areaId"] == "home-" + ben.account, his
        await ben.link()
        assert (await ben.ask("get_inventory"))[1]["items"] == [{"kw": 5, "quantity": 1}], "it fell out of his bag"


async def all_is_as_it_was_after_a_crash():
    async with new_realm() as realm:
        ada = await new_player(realm)
        village = await ada.join()
        assert village["area"]["name"] == "The Village of Tev" and len(village["area"]["ground"]) == 48 * 48
        await until(lambda: json.loads(realm.fetch("/info"))["players"] == 1)
        await ada.join("join_home_area")
        before = ada.area, ada.cell
        assert ada.ack["area"]["enclosure"] == "player-home"

        await realm.end(signal.SIGKILL)
        again = await Realm(realm.folder).opened()
        try:
            back = await Player(again).link()
            back.token = ada.token
            await back.join()
            assert (back.area, back.cell, back.ack["entityId"]) == (*before, ada.ack["entityId"])
        finally:
            await again.end(signal.SIGTERM)
        assert again.process.returncode == 0


async def two_areas_run_side_by_side():
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        await ada.join("join_area", areaId=WILDS)
        await ben.join("join_area", areaId=VILLAGE)
        assert len(realm.pools()) == 1
        assert await ben.refusal_of("join_area", areaId="home-" + ada.account) == "NOT_MEMBER"
        assert await ben.refusal_of("warm_area", areaId="home-elsewhere/1", haveDigests=[]) == "NOT_FOUND"
        floor = (await ben.ask("warm_area", haveDigests=[]))[1]
        named = "48x48x1|" + json.dumps(floor["ground"], separators=(",", ":"))
        assert floor["areaId"] == VILLAGE and floor["digest"] == hashlib.sha1(named.encode()).hexdigest()[:16]
        assert "ground" not in (await ben.ask("warm_area", haveDigests=[floor["digest"]]))[1]
        _, sight = await ben.ask("get_neighbours", areaId=VILLAGE, haveDigests={})
        assert WILDS in {area["areaId"] for area in sight["neighbours"]}

        await ben.join("join_area", areaId=WILDS)
        bodies = {ada.ack["entityId"], ben.ack["entityId"]}
        await until(lambda: any({row["entityId"] for row in update["entities"]} >= bodies
                                for update in ada.game.of("area_update")))


async def islands_show_what_players_made_of_the_ground():
    async with new_realm() as realm:
        ada = await new_player(realm)
        await ada.join("join_area", areaId=WILDS)
        await realm.end(signal.SIGTERM)
        [state] = [each for each in (realm.folder / "realm").rglob("*.json") if each.stem == WILDS]
        kept = json.loads(state.read_text())
        authored = ada.ack["area"]["ground"]
        at = authored.index(2)
        kept["groundEdits"] = [0, at % 56, at // 56, 3, 2, 0, 1, 1, 3, 63]  # and one where it was painted anew since
        state.write_text(json.dumps(kept))

        again = await Realm(realm.folder).opened()
        try:
            back = await Player(again).link()
            back.token = ada.token
            _, sight = await back.ask("get_neighbours", areaId=VILLAGE, haveDigests={})
            [wilds] = [area for area in sight["neighbours"] if area["areaId"] == WILDS]
            assert [i for i, kw in enumerate(wilds["ground"]) if kw != authored[i]] == [at]
            _, sight = await back.ask("get_neighbours", areaId=VILLAGE, haveDigests={WILDS: wilds["digest"]})
            assert not any("ground" in area for area in sight["neighbours"] if area["areaId"] == WILDS)

            assert (await back.join())["area"]["groundEdits"] == [], "nobody may shape it any more: it is as it was drawn"
        finally:
            await again.end(signal.SIGTERM)


async def a_dead_pool_is_started_again():
    async with new_realm() as realm:
        ada = await new_player(realm)
        await ada.join()
        [pool] = realm.pools()
        os.kill(pool, signal.SIGKILL)
        await until(lambda: ada.game.closed)
        await ada.join()
        assert realm.pools() != [pool]


async def whoever_wakes_in_a_rock_goes_home():
    """The way through a door, from the area's question to the arrival behind it."""
    async with new_realm() as realm:
        ada = await new_player(realm)
        await ada.join("join_area", areaId=WILDS)
        await realm.end(signal.SIGTERM)
        records = realm.folder / "realm" / "realm.json"
        kept = json.loads(records.read_text())
        kept["accounts"][0]["body"].update(x=12, y=13)
        records.write_text(json.dumps(kept))

        again = await Realm(realm.folder).opened()
        try:
            back = await Player(again).link()
            back.token = ada.token
            await back.join()
            way = await back.game.next("portal_result", 15)
            assert (way["reason"], way["destAreaId"]) == ("moved", "home-" + ada.account)
            await back.enter(way)
            assert back.ack["entityId"] == ada.ack["entityId"]
            assert await back.refusal_of("resume_portal", areaId=back.area, entityId=back.ack["entityId"]) == "NOT_MOVED"
            assert (await back.ask("resume_portal", areaId=WILDS, entityId=back.ack["entityId"]))[1]["areaId"] == back.area
        finally:
            await again.end(signal.SIGTERM)


async def the_realm_ends_with_the_game():
    with tempfile.TemporaryDirectory() as folder:
        game = pathlib.Path(folder) / "game"
        game.write_text(f"#!/bin/sh\necho \"$@\" $TEV_SESSION_TOKEN > {folder}/started\nread line < {folder}/end\nexit 3\n")
        game.chmod(0o700)
        os.mkfifo(f"{folder}/end")
        async with new_realm(play=game) as realm:
            await until(lambda: pathlib.Path(f"{folder}/started").exists())
            assert not realm.pools(), "what the areas say would hide why a game can't open"
            player = await Player(realm).link()
            arguments, player.token = pathlib.Path(f"{folder}/started").read_text().rsplit(maxsplit=1)
            assert player.token not in arguments, "anybody can read those"
            await player.join()
            assert realm.pools()
            pathlib.Path(f"{folder}/end").write_text("\n")
            await until(lambda: realm.process.poll() is not None)
            assert realm.process.returncode == 3 and not realm.pools()


async def the_game_opens_or_says_why_not():
    with socket.socket() as other, tempfile.TemporaryDirectory() as folder:
        with contextlib.suppress(OSError):  # then somebody has it already
            other.bind(("127.0.0.1", 8081))
            other.listen()
        command = [PROGRAMS / "local_realm", f"--folder={folder}"]
        with subprocess.Popen(command, stdout=subprocess.PIPE, text=True) as realm:
            assert re.match(r"\[realm\] Open on port 8(08[2-9]|09\d|1\d\d),", realm.stdout.readline())
            again = subprocess.run(command, capture_output=True, text=True, timeout=10)
            assert again.returncode == 1 and again.stderr.startswith("The game is open already."), again
            realm.kill()
        full = subprocess.run(command, capture_output=True, text=True, timeout=10, restore_signals=False,
                              preexec_fn=lambda: resource.setrlimit(resource.RLIMIT_FSIZE, (0, 0)))
        assert full.returncode == 1 and full.stderr.endswith("realm.json can't be written: File too large\n"), full


async def a_full_disk_is_told_and_loses_nothing():
    async with new_realm() as realm:
        ada = await new_player(realm)
        room = resource.prlimit(realm.process.pid, resource.RLIMIT_FSIZE)
        resource.prlimit(realm.process.pid, resource.RLIMIT_FSIZE, (0, room[1]))
        renamed = asyncio.create_task(ada.ask("set_display_name", displayName="Eve"))
        await until(lambda: ada.notices)
        assert ada.notices == ["The game can't be saved. Is this computer's disk full? It waits until there is room."]
        await asyncio.sleep(0.2)
        assert not renamed.done() and len(ada.notices) == 1, ada.notices
        resource.prlimit(realm.process.pid, resource.RLIMIT_FSIZE, room)
        await renamed
        assert '"Eve"' in (realm.folder / "realm" / "realm.json").read_text()


async def words_that_cannot_be_meant_start_no_realm():
    for word in "--help", "--prot=0", "--port=abc", "--port=65536", "--closed=true", "--players=5", "--folder=":
        told = subprocess.run([PROGRAMS / "local_realm", word], capture_output=True, text=True, timeout=10)
        assert told.returncode == 1 and word in told.stderr and "--port=" in told.stderr


async def nobody_fills_the_realm():
    async with new_realm() as realm:
        ada, wrong = await new_player(realm), await Player(realm).link()
        for word in "world-map", "long" * 30:
            await ada.line.send(json.dumps({"v": 6, "cv": "dev", "id": "s", "type": "seen",
                                            "payload": {"sessionToken": ada.token, "what": word}}))
        assert (await ada.ask("whoami"))[1]["seen"] == ["world-map"]
        await wrong.line.send(" " * 65536)
        assert json.loads(await wrong.line.recv())["type"] == "error"
        await wrong.line.send(" " * 65537)
        await asyncio.wait_for(wrong.line.wait_closed(), 5)


async def the_port_serves_the_game_and_no_more():
    with tempfile.TemporaryDirectory() as folder:
        served = pathlib.Path(folder) / "served"
        served.mkdir()
        (served / "game.html").write_text("<title>Game</title><script src='game.js'></script>")
        (served / "game.js").write_text("play()")
        (pathlib.Path(folder) / "secret").write_text("hush")
        async with new_realm(web=served / "game.html") as realm:
            assert not realm.pools(), "what the areas say would hide where to play"
            assert realm.fetch("/game.js") == "play()"
            for path in ("/../secret", "/%2e%2e/secret", "/..%2fsecret", "/realm.json"):
                assert realm.fetch(path) == 404, path
            with realm.ask_for("/game.js") as answer:
                held = {"If-None-Match": answer.headers["ETag"]}
            assert realm.fetch("/game.js", **held) == 304
            (served / "game.js").write_text("play(again)")
            assert realm.fetch("/game.js", **held) == "play(again)"
            areas = {area["id"]: area for area in json.loads(realm.fetch("/world-map.json"))["areas"]}
            assert areas.keys() >= {VILLAGE, WILDS, "your-home"}
            dangerous = {name for name, area in areas.items() if {"harm", "pvp"} <= set(area["effectiveRules"])}
            assert dangerous == {"the-scuffle-yard"}, dangerous

            with realm.ask_for("/") as answer:
                assert answer.url.endswith(f"/?director=ws%3A%2F%2F127.0.0.1%3A{realm.port}"), "the page looked elsewhere"

            address = re.search(r"Play at http://[^/]+(/\S+)", realm.lines())[1]
            with realm.ask_for(address) as answer:
                assert answer.headers["Cache-Control"] == "no-store", "it holds a session"
            for guess in "/", "/?play=", "/?play=0", "/?play=guess0", address.replace("0&", "1&"):
                assert "session-token" not in realm.fetch(guess), guess
            player = await Player(realm).link()
            player.token = re.search(r"--session-token=(\w+)", realm.fetch(address))[1]
            assert player.token in realm.fetch(address), "the page was closed before the game began"

            # Who reads the address in the browser's history, or in the list of processes, gets nothing by it.
            await (await new_player(realm)).ask("whoami")  # that browser has kept her
            assert "session-token" not in (page := realm.fetch(address)) and "--player=1" in page
            next_address = re.findall(r"opens the game at http://[^/]+(/\S+)", realm.lines())[-1]
            assert player.token in realm.fetch(next_address), "in another browser, nobody got back to his wizard"
            assert (await player.ask("whoami"))[1]["provider"] == "", "nobody gave an address"
            await player.join()
            await player.ask("logout")
            assert (await player.ask("whoami"))[0] == "account_info", "who has no login can come back"
            await realm.end(signal.SIGKILL)
            again = await Realm(realm.folder, web=served / "game.html").opened()
            try:
                assert "session-token" not in again.fetch(address)
                back = await Player(again).link()
                back.token = player.token
                assert (await back.join())["entityId"] == player.ack["entityId"]
            finally:
                await again.end(signal.SIGTERM)


async def who_has_no_login_comes_back_however_late():
    """Each start has a session for him, and whoever plays as somebody else leaves it unused."""
    async with new_realm(web="web/page.html") as realm:
        def session():
            address = re.findall(r"Play at http://[^/]+(/\S+)", realm.lines())[-1]
            return re.search(r"--session-token=(\w+)", realm.fetch(address))[1]

        quill = await Player(realm).link()
        quill.token = session()
        await quill.ask("logout")
        await realm.change(lambda records: records["accounts"][0]["sessionDigests"].extend(["of another device"] * 19))
        session()
        assert (await (await quill.link()).ask("whoami"))[1]["displayName"] == "Quill"


async def pages_of_other_machines_stay_out():
    async with new_realm() as realm:
        ada = await new_player(realm)
        village = (await ada.ask("join_start_area"))[1]["gamePort"]
        for port in realm.port, village:
            for origin, may in (("https://example.com", False), ("http://127.0.0.1.example.com", False), ("null", False),
                                ("http://127.0.0.1:9", True), ("http://localhost", True), ("http://[::1]:9", True)):
                async with websockets.connect(f"ws://127.0.0.1:{port}", origin=origin, compression=None) as line:
                    try:
                        await line.send('{"v": 6, "id": "1", "type": "ping", "payload": {}}')
                        heard = await asyncio.wait_for(line.recv(), 20)
                    except websockets.ConnectionClosed:
                        heard = None
                    assert bool(heard) == may, (port, origin)


class PlayedArea(Talk):
    """The village's link to the realm in our own hands, while the real one holds its breath."""

    @staticmethod
    async def take(realm, player):
        await player.join()
        [pool] = realm.pools()
        os.kill(pool, signal.SIGSTOP)
        environment = pathlib.Path(f"/proc/{pool}/environ").read_text().split("\0")
        token = next(entry for entry in environment if entry.startswith("TEV_SPAWN_TOKEN=")).partition("=")[2]
        area = PlayedArea(await websockets.connect(f"ws://127.0.0.1:{realm.port}", compression=None))
        area.about = {"areaId": VILLAGE, "accountId": player.account, "entityId": player.ack["entityId"]}
        area.token = "guessed"
        await area.register()
        assert (await area.next("error"))["code"] == "BAD_SPAWN_TOKEN"
        area.token = token
        await area.register()
        await area.next("area_registered")
        return area

    async def register(self):
        await self.say("area_register", {"areaId": VILLAGE, "spawnToken": self.token})

    async def ask(self, question, answer, /, **payload):
        await self.say(question, {**self.about, **payload})
        return await self.next(answer)


async def bags_fill_and_empty():
    async with new_realm() as realm:
        ada = await new_player(realm)
        area = await PlayedArea.take(realm, ada)

        async def grant(kw, delta):
            result = await area.ask("inventory_grant", "inventory_grant_result", kw=kw, delta=delta, **{"from": {"x": 1, "y": 2}})
            assert result["from"] == {"x": 1, "y": 2} and result["delta"] == delta
            return result["taken"], result["quantity"], result["first"]

        assert await grant(2, 5) == (5, 5, True)
        assert await grant(2, 997) == (994, 999, False)
        assert await grant(30, 1) == (1, 1, True)
        assert await grant(99, 1) == (0, 0, False)
        question = json.dumps({"v": 6, "id": "once", "type": "inventory_grant", "payload": {**area.about, "kw": 5, "delta": 2}})
        for _ in range(2):  # heard twice, it is granted once
            await area.line.send(question)
            assert (await area.next("inventory_grant_result"))["quantity"] == 2
        assert (await area.ask("inventory_spend", "inventory_spend_result", items=[{"kw": 5, "delta": 2}]))["ok"]

        async def spend(*kws, needs=()):
            items, needs = [{"kw": kw, "delta": 1} for kw in kws], [{"kw": kw, "quantity": 1} for kw in needs]
            result = await area.ask("inventory_spend", "inventory_spend_result", items=items, needs=needs, reason="spell")
            return result["ok"], {item["kw"]: item["quantity"] for item in result["items"]}, result.get("refused")

        assert await spend(2, 2, 2, 30) == (True, {2: 996, 30: 0}, None)
        assert await spend(2, 30) == (False, {2: 996, 30: 0}, None)
        assert await spend(2, needs=[30]) == (False, {2: 996}, "needs")
        assert await spend(2, needs=[2]) == (True, {2: 995}, None)

        for _ in range(2):  # asked again, the realm says the same
            spilled = await area.ask("inventory_spill", "inventory_spill_result", deathId="d1")
            assert spilled["items"] == [{"kw": 2, "quantity": 995}]
        _, bag = await ada.ask("get_inventory")
        assert bag == {"items": [], "everHeld": True}
        assert (await ada.ask("get_collections"))[1]["elements"] == [2, 30, 5]


async def nobody_is_let_go_into_a_full_place():
    """Here, through a door that leads back to where it stands."""
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        await ben.join()
        area = await PlayedArea.take(realm, ada)
        door = {"destAreaId": VILLAGE, "destX": 20, "destY": 27, "entityState": {"entityId": ada.ack["entityId"]}}
        here = [f"somebody-{i}" for i in range(62)]
        await area.say("area_presence", {"boundAccounts": here})  # Ada and Ben are on their way
        assert (await area.ask("portal_transfer_request", "portal_transfer_rejected", **door))["reason"] == "FULL"
        await area.say("area_presence", {"boundAccounts": [*here[1:], ben.account, ada.account]})  # and there: 63
        await area.say("portal_transfer_request", {**area.about, **door})
        await area.next("register_join_grant")


async def a_price_comes_back_when_the_area_forgets_the_deed():
    async with new_realm() as realm:
        ada = await new_player(realm)
        area = await PlayedArea.take(realm, ada)
        await area.ask("inventory_grant", "inventory_grant_result", kw=2, delta=5, **{"from": {"x": 1, "y": 2, "layer": 0}})
        await area.ask("inventory_spend", "inventory_spend_result", items=[{"kw": 2, "delta": 3}], reason="gale")
        assert (await ada.ask("get_inventory"))[1]["items"] == [{"kw": 2, "quantity": 2}]
        os.kill(realm.pools()[0], signal.SIGKILL)
        await ada.join()
        assert (await ada.ask("get_inventory"))[1]["items"] == [{"kw": 2, "quantity": 5}]


async def a_find_is_paid_for_though_the_one_before_was_not():
    """It came out of a pot, after a cast that had failed and was paid back. Then the area forgets it all."""
    price = 26, 39, 26
    async with new_realm() as realm:
        ada = await new_player(realm)
        await realm.change(lambda records: records["accounts"][0].update(bag=[{"kw": kw, "quantity": 9} for kw in (26, 39)]))
        area = await PlayedArea.take(realm, await ada.link())

        async def pay(reason, *kws):
            await area.ask("inventory_spend", "inventory_spend_result", items=[{"kw": kw, "delta": 1} for kw in kws], reason=reason)

        await pay("found-chest", *price)
        for kw in price:
            await area.ask("inventory_grant", "inventory_grant_result", kw=kw, delta=1)
        for kw in price:
            await pay("cauldron", kw)
        assert (await area.ask("carry_new", "carry_new_result", kind="chest", spellId="found-chest", castId="cast-1"))["ok"]
        os.kill(realm.pools()[0], signal.SIGKILL)
        await ada.join()
        assert (await ada.ask("get_inventory"))[1]["items"] == [{"kw": 26, "quantity": 7}, {"kw": 39, "quantity": 8}]


async def things_change_hands():
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        area = await PlayedArea.take(realm, ada)
        for _ in range(2):
            made = await area.ask("carry_new", "carry_new_result", kind="chest", spellId="found-chest", castId="cast-1")
        chest = {"carryableId": made["carrying"]["id"]}
        assert made["ok"] and made["carrying"]["madeBy"] == ada.account
        assert not (await area.ask("carry_new", "carry_new_result", kind="bed", castId="cast-2"))["ok"]

        by_ben = {**chest, "accountId": ben.account}
        assert (await area.ask("carry_pick_up", "carry_pick_up_result", **by_ben))["refusal"] == "NOT_HERE"
        for _ in range(2):
            assert (await area.ask("carry_put_down", "carry_put_down_result", **chest, x=20, y=27, facing="east"))["ok"]
        await area.register()
        stands = await area.next("carry_stand", id=chest["carryableId"])
        assert (stands["x"], stands["y"], stands["facing"]) == (20, 27, "east"), "it can have missed that"
        await area.ask("inventory_grant", "inventory_grant_result", kw=2, delta=5)
        moved = await area.ask("chest_move", "chest_move_result", **chest, kw=2, n=3, to="chest")
        assert (moved["moved"], moved["bag"], moved["chest"]) == (3, 2, [{"kw": 2, "quantity": 3}])
        moved = await area.ask("chest_move", "chest_move_result", **by_ben, kw=2, n=9, to="bag")
        assert (moved["moved"], moved["bag"], moved["chest"]) == (3, 3, [])
        assert (await ben.ask("get_collections"))[1]["elements"] == [2]

        await area.ask("carry_new", "carry_new_result", accountId=ben.account, kind="bed", castId="cast-3")
        assert (await area.ask("carry_pick_up", "carry_pick_up_result", **by_ben))["refusal"] == "HANDS_FULL"
        joining = asyncio.create_task(ada.ask("join_area", areaId=VILLAGE))  # on another device, as she picks it up here
        grant = await area.next("register_join_grant")
        assert grant["carrying"] is None
        for _ in range(2):
            assert (await area.ask("carry_pick_up", "carry_pick_up_result", **chest))["carrying"]["kind"] == "chest"
        await area.say("join_grant_ack", {"grant": grant["grant"]})
        grant = await area.next("register_join_grant")
        assert grant["carrying"]["kind"] == "chest"
        await area.say("join_grant_ack", {"grant": grant["grant"]})
        assert (await joining)[1]["joinGrant"] == grant["grant"]
        assert (await area.ask("carry_put_down", "carry_put_down_result", **by_ben, x=1, y=1))["refusal"] == "NOT_HELD"
        await area.ask("carry_burn", "carry_burn_result", **chest)
        assert not (await area.ask("chest_open", "chest_contents", **chest))["ok"]


async def what_lies_in_a_lost_chest_comes_back():
    """Under lava, under a hill, on a pond that is filled again, and in the arms of somebody who falls into lava."""
    in_bag, at_home = "Your chest is gone. What was in it is in your bag.", "Your chest is back in your home, with all that was in it."
    async with new_realm() as realm:
        ada = await new_player(realm)
        land, home = "land-" + ada.account, "home-" + ada.account
        losses = {"lava": 13, "raise-ground": 21, "water": 41}

        def chest(kw, **where):
            return {"id": f"of-{kw}", "kind": "chest", "madeBy": ada.account, "inside": [{"kw": kw, "quantity": 180}], **where}

        def lay_out(records):
            records["accounts"][0].update(spells=["grass", *losses], bag=[{"kw": 21, "quantity": 900}])
            records["carryables"] += [chest(kw, areaId=land, x=15 + 2 * i, y=25) for i, kw in enumerate(losses.values())]

        async def bag():
            return {row["kw"]: row["quantity"] for row in (await ada.ask("get_inventory"))[1]["items"]}

        await realm.change(lay_out)
        elsewhere = await Player(realm).link()
        elsewhere.token = (await elsewhere.ask("login_email", **ADA))[1]["sessionToken"]
        await elsewhere.ask("logout")
        await (await ada.link()).join("join_area", areaId=land)
        await ada.go(17, 27)
        for x, *spells in (15, "lava"), (17, "raise-ground", "raise-ground"), (19, "water", "water", "grass"):
            for spell in spells:
                await ada.game.say("cast_spell", {"spellId": spell, "x": x, "y": 25})
                assert (cast := await ada.game.next("cast_result"))["ok"], (spell, cast)
                await asyncio.sleep(1)  # the ground needs a moment
        await ada.reads(in_bag, "Your chest is back in your home, with what your bag has no room for.", in_bag)
        assert await bag() == {13: 180, 21: 999, 41: 180}
        assert await elsewhere.refusal_of("whoami") == "UNAUTHENTICATED" and not elsewhere.notices, "she has signed out there"

        def take_one_along(records):
            records["accounts"][0].update(areaId=WILDS, bag=[])
            records["accounts"][0]["body"].update(x=32, y=23, hp=4)
            records["carryables"].append(chest(50, holder=ada.account))

        await realm.change(take_one_along)
        await (await ada.link()).join()
        await ada.walk("east")
        await ada.game.next("player_died")
        await ada.reads(at_home)
        await ada.enter(await ada.game.next("portal_result"))
        assert ada.area == home and await bag() == {}
        inside = []
        for thing in ada.ack["placed"]:
            if thing["entityId"] in ("carry-of-21", "carry-of-50"):
                await ada.go(thing["x"], thing["y"] + 1)
                await ada.game.say("chest_open", {"entityId": thing["entityId"]})
                inside += (await ada.game.next("chest_contents"))["items"]
        assert sorted((pile["kw"], pile["quantity"]) for pile in inside) == [(21, 81), (50, 180)], inside


async def everybody_has_their_own_out_of_a_lost_chest():
    """Ben has made it. Ada drops it into lava in his land, and then falls in with the next one."""
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        await ben.join()
        area = await PlayedArea.take(realm, ada)

        async def bag(player):
            return {row["kw"]: row["quantity"] for row in (await player.ask("get_inventory"))[1]["items"]}

        async def fill(cast):
            made = await area.ask("carry_new", "carry_new_result", accountId=ben.account, kind="chest", castId=cast)
            chest = {"carryableId": made["carrying"]["id"]}
            await area.ask("carry_put_down", "carry_put_down_result", accountId=ben.account, **chest, x=20, y=27)
            for player, kw, count in (ben, 2, 3), (ada, 2, 4), (ada, 5, 1):
                whose = {"accountId": player.account, "kw": kw}
                await area.ask("inventory_grant", "inventory_grant_result", **whose, delta=count)
                await area.ask("chest_move", "chest_move_result", **whose, **chest, n=count, to="chest")
            assert await bag(ada) == await bag(ben) == {}
            return chest

        await area.ask("carry_destroy", "carry_destroy_result", **await fill("cast-1"))
        await ben.reads("Your chest is gone. What was in it is in your bag.")
        await ada.reads("A chest with things of yours is gone. They are in your bag.")
        assert (await bag(ben), await bag(ada)) == ({2: 3}, {2: 4, 5: 1})
        for death, player in enumerate((ada, ben)):
            await area.ask("inventory_spill", "inventory_spill_result", accountId=player.account, deathId=f"d{death}")

        chest = await fill("cast-2")
        await area.ask("carry_pick_up", "carry_pick_up_result", **chest)
        await area.ask("carry_burn", "carry_burn_result", **chest)
        await ben.reads("Your chest is gone. What was in it is in your bag.")
        await ada.reads("A chest with things of yours is gone. They are in a chest in your home.")
        assert (await bag(ben), await bag(ada)) == ({2: 3}, {}), "hers would fall out of it at once"
        kept = {}
        await realm.change(kept.update)
        [saved] = [thing for thing in kept["carryables"] if thing["inside"]]
        assert (saved["areaId"], saved["madeBy"]) == ("home-" + ada.account, ada.account)
        assert {row["kw"]: row["quantity"] for row in saved["inside"]} == {2: 4, 5: 1}


async def people_learn_and_talk():
    async with new_realm() as realm:
        ada = await new_player(realm)
        area = await PlayedArea.take(realm, ada)
        learnt = await area.ask("spell_grant", "spell_grant_result", spellId="fireball", source="cauldron", fills={"4": 22})
        assert learnt["first"] and learnt["fills"] == {"4": {"known": [22], "use": 22}}
        assert not (await area.ask("spell_grant", "spell_grant_result", spellId="fireball"))["first"]
        taught = await area.ask("spell_recipe", "spell_fills", spellId="fireball", fills={"4": 49})
        assert taught["recipe"]["added"] and taught["fills"]["4"] == {"known": [22, 49], "use": 22}
        chosen = await area.ask("spell_fill_set", "spell_fills", spellId="fireball", at=4, kw=49)
        assert chosen["fills"]["4"]["use"] == 49
        _, book = await ada.ask("get_spells")
        assert book["ids"] == ["fireball"] and book["fills"]["fireball"] == chosen["fills"]
        _, bar = await ada.ask("set_spell_bar", slots=["fireball", "unknown"], touched=True)
        assert bar["slots"] == ["fireball", None]

        assert (await area.ask("sign_quest", "quest_update", questId="polite-fight"))["isNew"]
        assert (await ada.ask("get_quests"))[1]["quests"][0]["id"] == "polite-fight"

        line = await area.ask("dialogue_start", "dialogue_line", characterId="storyteller")
        assert "name" not in line.get("speaker", {}) and len(line["choices"]) == 4  # the kind has the name
        for _ in range(3):  # through a story, and back to the choice of them
            last, line = line, await area.ask("dialogue_choose", "dialogue_line", index=0)
            assert line["text"] != last["text"] and line["choices"]
        assert (await area.ask("dialogue_advance", "dialogue_end"))["exitLine"]
        await area.ask("dialogue_start", "dialogue_line", characterId="storyteller")
        assert (await area.ask("dialogue_leave", "dialogue_end"))["exitLine"], "nobody is held back"
        assert (await area.ask("dialogue_start", "dialogue_end", characterId="nobody"))["exitLine"] == ""


async def new_spells_find_their_slots():
    async with new_realm() as realm:
        ada = await new_player(realm)
        area = await PlayedArea.take(realm, ada)

        async def learn(spell):
            return (await area.ask("spell_grant", "spell_grant_result", spellId=spell))["slot"]

        assert [await learn(spell) for spell in SPELLS[:13]] == [3, 2, 1, 0, 7, 6, 5, 4, 11, 10, 9, 8, -1]
        await ada.ask("set_spell_bar", slots=[None, SPELLS[0]], touched=True)
        assert await learn(SPELLS[13]) == 3
        assert await learn(SPELLS[1]) == -1, "she took it out of her bar"
        assert (await ada.ask("get_spells"))[1]["bar"][:4] == [None, SPELLS[0], None, SPELLS[13]]


async def a_newcomer_learns_to_cast():
    """The first quest, with a realm that is killed after each step: it goes on, and nothing is given twice."""
    async with new_realm() as realm:
        ada = await new_player(realm)

        async def come_back():
            os.kill(realm.process.pid, signal.SIGKILL)
            await until(lambda: realm.process.poll() is not None and not realm.pools())
            await realm.begin_again()
            await ada.link()
            return await PlayedArea.take(realm, ada)

        async def first_quest():
            _, told = await ada.ask("get_quests")
            [quest] = told["quests"]
            return quest["state"], len(quest["steps"]), told["main"]["line"]

        async def bag():
            return {row["kw"]: row["quantity"] for row in (await ada.ask("get_inventory"))[1]["items"]}

        async def cast_with(*kws, reason):
            spent = await area.ask("inventory_spend", "inventory_spend_result", reason=reason,
                                   items=[{"kw": kw, "delta": 1} for kw in kws])
            assert spent["ok"], spent

        area = await PlayedArea.take(realm, ada)
        main = (await ada.ask("get_quests"))[1]["main"]
        assert "Esmeralda" in main["line"] and main["stage"] == 1, main
        await area.ask("dialogue_start", "dialogue_line", characterId="witch")
        await area.ask("dialogue_choose", "quest_update", index=0)
        assert (await first_quest())[:2] == ("active", 0)

        area = await come_back()
        line = await area.ask("dialogue_start", "dialogue_line", characterId="wizard")
        assert "Esmeralda" in line["text"], line
        await area.ask("inventory_grant", "inventory_grant_result", kw=2, delta=3, **{"from": {"x": 1, "y": 2, "layer": 0}})
        assert (await first_quest()) == ("active", 2, "Bring them to Esmeralda")

        area = await come_back()
        for _ in range(2):  # the second time she has nothing more to give
            await area.ask("dialogue_start", "dialogue_line", characterId="witch")
            assert await bag() == {2: 6, 15: 3, 26: 3}
        area = await come_back()
        assert await bag() == {2: 6, 15: 3, 26: 3}

        for kw in (15, 2, 2, 2, 26):
            await cast_with(kw, reason="cauldron")
        await area.say("brew_log", {**area.about, "kind": "fizzle", "spellId": "health"})
        assert (await first_quest()) == ("active", 3, "Brew a spell, and keep it")
        await area.ask("spell_grant", "spell_grant_result", spellId="health", source="cauldron")
        assert (await first_quest()) == ("active", 4, "Cast it")
        await cast_with(15, 2, 2, 2, 26, reason="health")
        reward = {8: 2, 15: 1, 20: 3, 26: 1, 45: 2}
        assert (await first_quest())[:2] == ("done", 5) and await bag() == reward
        assert {gift["kw"] for gift in area.of("inventory_grant_result") if "from" not in gift} >= {8, 20, 45}

        area = await come_back()
        await cast_with(15, reason="health")
        assert {kw: count for kw, count in (await bag()).items() if kw in (8, 20, 45)} == {8: 2, 20: 3, 45: 2}


async def the_quest_line_sends_nobody_with_empty_hands():
    """And whoever finds nothing where many look gets help, but once."""
    async with new_realm() as realm:
        ada = await new_player(realm)
        quests = [{"id": quest, "state": "done", "steps": []} for quest in ("first-steps", "into-the-wilds")]
        quests.append({"id": "sage-crystal", "state": "active", "steps": [True]})
        await realm.change(lambda records: records["accounts"][0].update(quests=quests))
        area = await PlayedArea.take(realm, await ada.link())

        async def line():
            """The card has its ticks up to there."""
            _, told = await ada.ask("get_quests")
            title = told["main"]["line"]
            assert len(told["quests"][-1]["steps"]) == ["Find a Change Crystal", "Take it to Sorrel, the sage"].index(title) + 1
            return title

        async def replies():
            return [choice["text"] for choice in (await area.ask("dialogue_start", "dialogue_line", characterId="sorrel"))["choices"]]

        help_me = (await replies()).index("I have looked everywhere.")
        await area.ask("dialogue_choose", "dialogue_line", index=help_me)
        assert await line() == "Take it to Sorrel, the sage"
        await area.ask("inventory_spend", "inventory_spend_result", items=[{"kw": 13, "delta": 1}], reason="cauldron")
        assert await line() == area.of("quest_update")[-1]["main"]["line"] == "Find a Change Crystal"
        assert "I have looked everywhere." not in await replies()
        await area.ask("inventory_grant", "inventory_grant_result", kw=13, delta=1)
        assert await line() == area.of("quest_update")[-1]["main"]["line"] == "Take it to Sorrel, the sage"
        made = await area.ask("carry_new", "carry_new_result", kind="chest", castId="cast-1")
        await area.ask("chest_move", "chest_move_result", carryableId=made["carrying"]["id"], kw=13, n=1, to="chest")
        assert area.of("quest_update")[-1]["main"]["line"] == "Find a Change Crystal"


async def the_quest_line_follows_what_somebody_does():
    async with new_realm() as realm:
        ada = await new_player(realm)
        area = await PlayedArea.take(realm, ada)

        async def say(who, *replies):
            await area.ask("dialogue_start", "dialogue_line", characterId=who)
            for reply in replies:
                await area.ask("dialogue_choose", "dialogue_line", index=reply)
            return (await ada.ask("get_quests"))[1]["main"]["line"]

        assert await say("witch", 0) == "Talk to Aldous in the square"
        assert await say("wren", 0) == "Go home"
        assert await say("wizard") == "Pick three Mushrooms"


async def the_first_spell_is_cast_by_whoever_has_one():
    """Older saves can count one as brewed that is in no book, or have one there that counts for nothing."""
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")

        def begin(records):
            for account, steps, spells in zip(records["accounts"], (4, 3), ([], ["health"])):
                account.update(quests=[{"id": "first-steps", "state": "active", "steps": [True] * steps}], spells=spells)

        async def lines():
            return [(await player.ask("get_quests"))[1]["main"]["line"] for player in (ada, ben)]

        await realm.change(begin)
        area = await PlayedArea.take(realm, await ada.link())
        await ben.link()
        assert await lines() == ["Brew a spell, and keep it"] * 2
        assert "In that order!" in (await area.ask("dialogue_start", "dialogue_line", characterId="witch"))["text"]
        await area.say("brew_log", {**area.about, "accountId": ben.account, "kind": "fizzle", "spellId": "health"})
        await area.ask("spell_grant", "spell_grant_result", spellId="health", source="cauldron")
        assert await lines() == ["Cast it"] * 2


async def whoever_has_it_already_is_sent_nowhere():
    async with new_realm() as realm:
        ada = await new_player(realm)
        asked_for_mud = {"id": "into-the-wilds", "state": "active", "steps": [True]}
        for quests, brought, who, replies, thanks in (
            ([{"id": quest, "state": "done"} for quest in ("find-oba", "own-land", "polite-fight")], 51, "wizard", 2, "Give it here."),
            ([asked_for_mud], 48, "marrow", 1, "Mm. Smell that."),
        ):
            bag = [{"kw": brought, "quantity": 3}]
            await realm.change(lambda records: records["accounts"][0].update(quests=quests, bag=bag))
            area = await PlayedArea.take(realm, await ada.link())
            await area.ask("dialogue_start", "dialogue_line", characterId=who)
            for _ in range(replies):
                said = await area.ask("dialogue_choose", "dialogue_line", index=0)
            assert said["text"].startswith(thanks), said
            assert {"kw": brought, "quantity": 3} not in (await ada.ask("get_inventory"))[1]["items"]


async def whoever_brings_two_things_is_thanked_for_each():
    async with new_realm() as realm:
        ada = await new_player(realm)
        quests = [{"id": "rug-for-the-cat", "state": "active", "steps": [True]},
                  {"id": "old-tree", "state": "active", "steps": [True, True]}]
        await realm.change(lambda records: records["accounts"][0].update(quests=quests, bag=[{"kw": 37, "quantity": 1}]))
        area = await PlayedArea.take(realm, await ada.link())

        async def thanks():
            said = await area.ask("dialogue_start", "dialogue_line", characterId="tansy")
            done = [quest["id"] for quest in (await ada.ask("get_quests"))[1]["quests"] if quest["state"] == "done"]
            return said["text"][:12], done

        assert await thanks() == ("She has sat ", ["rug-for-the-cat"])
        assert await thanks() == ("Oh, it is he", ["rug-for-the-cat", "old-tree"])


def replies_to(quest, talk, line, been=()):
    """What one has to say from that line on until the quest begins."""
    choices = talk["lines"][line]["choices"]
    for choice in talk["lines"][choices]["choices"] if isinstance(choices, str) else choices:
        if choice.get("begins") == quest:
            return [choice["text"]]
        if (to := choice.get("to")) and to not in been:
            if further := replies_to(quest, talk, to, (*been, line)):
                return [choice["text"], *further]


async def all_quests_are_begun_by_a_reply_and_lead_to_the_next():
    """By somebody who does at once what each step asks for. All of it happens in the village."""
    with tempfile.TemporaryDirectory() as content:
        shutil.copytree("content", content, dirs_exist_ok=True)
        file = pathlib.Path(content) / "quillhaven.quests.json"
        quests = json.loads(file.read_text())
        for step in (step for quest in quests.values() for step in quest["steps"]):
            step.update({key: VILLAGE for key in ("be", "win") if key in step})
        file.write_text(json.dumps(quests))
        talks = json.loads((file.parent / "quillhaven.talks.json").read_text())
        async with new_realm(content=content) as realm:
            ada = await new_player(realm)
            area = await PlayedArea.take(realm, ada)

            async def begin(quest):
                for who, talk in talks.items():
                    said = await area.ask("dialogue_start", "dialogue_line", characterId=who)
                    line = next(name for name, line in talk["lines"].items() if line["text"] == said["text"])
                    if replies := replies_to(quest, talk, line):
                        for reply in replies:
                            offered = [choice["text"] for choice in said["choices"]]
                            said = await area.ask("dialogue_choose", "dialogue_line", index=offered.index(reply))
                        return
                raise AssertionError(f"nobody offers {quest}")

            async def do(step):
                if "hold" in step:
                    await area.ask("inventory_grant", "inventory_grant_result", kw=step["hold"], delta=step.get("count", 1))
                elif "brew" in step:
                    await area.say("brew_log", {**area.about, "kind": "spell", "spellId": step["brew"] or "health"})
                elif "keep" in step:
                    await area.ask("spell_grant", "spell_grant_result", spellId="health", source="cauldron")
                elif "cast" in step:
                    await area.ask("inventory_spend", "inventory_spend_result", items=[], reason=step["cast"] or "health")
                elif "meet" in step:
                    await area.ask("dialogue_start", "dialogue_line", characterId=step["meet"])
                elif "win" in step:
                    await area.say("mini_game_result", {**area.about, "result": "won", "accountIds": [ada.account]})

            while main := (await ada.ask("get_quests"))[1]["main"]:
                await begin(main["id"])
                for step in quests[main["id"]]["steps"]:
                    await do(step)
                await until(lambda: (main["id"], "done") in [(told["questId"], told["state"]) for told in area.of("quest_update")])


async def what_the_tables_have_dropped_stays_in_the_save():
    """A quest, a spell, and a quest's last step, with which it ends."""
    async with new_realm() as realm:
        ada = await new_player(realm)
        old = {"spells": ["old-spell", "health"], "spellBar": [None, "old-spell", "health"], "bag": [{"kw": 34, "quantity": 1}, {"kw": 46, "quantity": 1}],
               "quests": [{"id": "old-quest", "state": "active", "steps": []}, {"id": "what-rams-think", "state": "active"},
                          {"id": "rug-for-the-cat", "state": "active", "steps": [True, True]}]}
        await realm.change(lambda records: records["accounts"][0].update(old))
        await ada.link()
        _, book = await ada.ask("get_spells")
        assert book["ids"] == ["health"] and book["bar"][:3] == [None, None, "health"], book
        assert [(quest["id"], quest["state"]) for quest in (await ada.ask("get_quests"))[1]["quests"]] == [
            ("what-rams-think", "active"), ("rug-for-the-cat", "done")]
        assert (await ada.ask("get_inventory"))[1]["items"] == [{"kw": 34, "quantity": 1}, {"kw": 45, "quantity": 1}, {"kw": 46, "quantity": 4}]
        await realm.change(old.update)
        [kept] = old["accounts"]
        assert kept["spells"] == old["spells"] and kept["spellBar"] == old["spellBar"] and kept["quests"][0]["id"] == "old-quest"


async def a_spell_that_nobody_told_her_is_hers():
    """The areas' process is killed after each step."""
    async with new_realm() as realm:
        ada = await new_player(realm)
        await realm.end(signal.SIGTERM)
        records = realm.folder / "realm" / "realm.json"
        kept = json.loads(records.read_text())
        first = {54: 9, 46: 9, 15: 2, 2: 6, 26: 2}
        kept["accounts"][0]["bag"] = [{"kw": kw, "quantity": count} for kw, count in first.items()]
        records.write_text(json.dumps(kept))
        realm = await Realm(realm.folder).opened()
        try:
            token = ada.token
            ada = await Player(realm).link()
            ada.token = token
            await ada.join()

            async def kill():
                [pool] = realm.pools()
                os.kill(pool, signal.SIGKILL)
                await until(lambda: ada.game.closed)
                await ada.join()

            async def bag():
                return {row["kw"]: row["quantity"] for row in (await ada.ask("get_inventory"))[1]["items"]}

            async def brew(*kws):
                await ada.game.say("cauldron_open")
                assert (await ada.game.next("cauldron_opened"))["ok"]
                for kw in kws:
                    await ada.game.say("cauldron_drop", {"kw": kw})
                    assert (await ada.game.next("cauldron_dropped", by=ada.ack["entityId"]))["kw"] == kw

            async def keep():
                await ada.game.say("cauldron_keep", {"spellId": "health"})

            await brew(54, 46)
            await kill()
            await brew(54, 46, 46)
            assert (await ada.game.next("brew_result", by=ada.ack["entityId"]))["kind"] == "spell"
            await kill()
            await keep()
            assert (await ada.game.next("cauldron_keep_result"))["reason"] == "NOT_BREWED"
            before = await bag()
            assert all(before[kw] <= count for kw, count in first.items()), before

            await brew(54, 46, 46)
            await ada.game.next("brew_result", by=ada.ack["entityId"])
            await keep()
            assert (await ada.game.next("spell_update"))["source"] == "cauldron"
            await kill()
            assert (await ada.ask("get_spells"))[1]["ids"] == ["health"]
            assert await bag() == {**before, 54: before[54] - 1, 46: before[46] - 2}, "a spell that is kept is paid for"
            await ada.game.say("cast_spell", {"spellId": "health"})
            assert (await ada.game.next("cast_result"))["ok"]
            await kill()
            assert (await ada.ask("get_spells"))[1]["ids"] == ["health"]
        finally:
            await realm.end(signal.SIGTERM)


async def things_are_carried_home_and_through_doors():
    async with new_realm() as realm:
        ada = await new_player(realm)
        await ada.join("join_home_area")
        chair = next(row for row in ada.ack["placed"] if row["kind"] == "kitchen-chair")
        await ada.walk("east", "east")
        await ada.game.say("pick_up_intent", {"entityId": chair["entityId"]})
        assert (await ada.game.next("carry_result"))["ok"]
        await ada.walk("south")
        await ada.game.say("put_down_intent")
        down = await ada.game.next("carry_result")
        assert down["ok"], down
        await ada.walk("northwest", "northwest", "north")
        village = await ada.enter(await ada.game.next("portal_result"))
        assert village["area"]["slug"] == VILLAGE and ada.cell == (23, 42)

        await realm.end(signal.SIGKILL)
        again = await Realm(realm.folder).opened()
        try:
            back = await Player(again).link()
            back.token = ada.token
            assert (await back.join())["area"]["slug"] == VILLAGE
            home = await back.join("join_home_area")
            assert (chair["entityId"], down["x"], down["y"]) in {(row["entityId"], row["x"], row["y"]) for row in home["placed"]}
        finally:
            await again.end(signal.SIGTERM)


def house_of(name, player):
    """Its corner, as the village shows it."""
    return next((house["x"], house["y"]) for house in player.ack["houses"] if house.get("owner", {}).get("name") == name)


async def knock_and_be_let_in(guest, owner):
    x, y = house_of("Ada", guest)
    await guest.go(x + 1, y - 1)
    await guest.game.say("knock", {"x": x, "y": y})
    asked = await owner.game.next("knock_request")
    assert asked["fromName"] == "Ben"
    await owner.game.say("knock_answer", {"knockId": asked["knockId"], "letIn": True})
    assert (await guest.game.next("knock_result"))["result"] == "let_in"
    await guest.game.say("house_enter", {"x": x, "y": y})
    return await guest.enter(await guest.game.next("portal_result"))


async def a_guest_begins_the_next_day_with_his_pet():
    """Before the home in which he was as the game ended. Once he is no more, so is the pet, wherever he left one."""
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        await ada.join("join_home_area")
        await ben.join()

        def give_pets(records):
            for i, area in enumerate((VILLAGE, WILDS)):
                saved = realm.folder / "realm" / "areas" / f"{area}.json"
                state = json.loads(saved.read_text()) if saved.exists() else {}
                frog = {"entityId": f"frog-{i}", "kind": "frog", "x": 14, "y": 40, "pet": True, "ownerAccountId": ben.account}
                saved.write_text(json.dumps({**state, "entities": [*state.get("entities", []), frog]}))

        def pets(player):
            seen = player.game.of("area_update") or [{"entities": []}]
            return [row["ownerAccountId"] for row in seen[-1]["entities"] if row.get("pet")]

        await realm.change(give_pets)
        await (await ada.link()).join()
        await (await ben.link()).join()
        await asyncio.sleep(0.5)
        await knock_and_be_let_in(ben, ada)
        await until(lambda: pets(ada) == [ben.account])

        def let_time_pass(records):
            records["accounts"][1]["body"]["awayAt"] -= 81_000

        kept = {}
        await realm.change(kept.update)  # he was still in
        await (await ben.link()).ask("whoami")
        await realm.change(let_time_pass)
        assert await (await ben.link()).refusal_of("join_area", areaId="home-" + ada.account) == "NOT_MEMBER"
        await ben.join()
        x, y = house_of("Ada", ben)
        assert (ben.ack["area"]["slug"], ben.cell) == (VILLAGE, (x + 1, y - 1))
        await until(lambda: pets(ben) == [ben.account])
        assert "[world home-" not in realm.lines(), "he has waited for a home that slept"
        await (await ada.link()).join()
        await until(lambda: ada.game.of("area_update"))
        assert ada.area == "home-" + ada.account and not pets(ada)

        await ada.join("join_area", areaId=VILLAGE)
        await until(lambda: pets(ada))
        await ben.ask("delete_account")
        await until(lambda: not pets(ada))
        await ada.join("join_area", areaId=WILDS)
        await until(lambda: ada.game.of("area_update"))
        assert not pets(ada)


async def somebody_knocks():
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        await ada.join("join_area", areaId=WILDS)
        await asyncio.sleep(0.5)  # by then she has a house, and light in it
        await ben.join()
        home = await knock_and_be_let_in(ben, ada)
        assert (home["area"]["areaId"], home["homeOwner"]["name"]) == ("home-" + ada.account, "Ada")
        assert home["area"]["name"] == "Ada's home"
        chest = next(row for row in home["placed"] if row["kind"] == "chest")
        await ben.game.say("pick_up_intent", {"entityId": chest["entityId"]})
        assert (await ben.game.next("carry_result"))["reason"] == "VISITOR"

        await ben.game.line.close()
        assert (await ben.join("join_area", areaId=ben.area))["area"]["areaId"] == home["area"]["areaId"], "he was let in"
        await ben.go(8, 0)
        back = await ben.enter(await ben.game.next("portal_result"))
        x, y = house_of("Ada", ben)
        assert (back["area"]["slug"], ben.cell) == (VILLAGE, (x + 1, y - 1))
        assert await ben.refusal_of("join_area", areaId="home-" + ada.account) == "NOT_MEMBER"

        await ben.game.say("house_enter", {"x": x, "y": y})
        assert (await ben.game.next("house_refused"))["reason"] == "NO_PASS"
        await ben.game.say("knock", {"x": x, "y": y})
        asked = await ada.game.next("knock_request")
        await ben.game.say("knock_answer", {"knockId": asked["knockId"], "letIn": True})
        await asyncio.sleep(0.5)
        assert not ben.game.of("knock_result"), "only she can answer it"
        await ada.game.say("knock_answer", {"knockId": asked["knockId"], "letIn": False})
        assert (await ben.game.next("knock_result"))["result"] == "kept_out"
        await ben.game.say("knock", {"x": x, "y": y})
        assert (await ben.game.next("knock_result"))["result"] == "wait"

        cid = await new_player(realm, email="cid@example.com", displayName="Cid")
        await cid.join()
        await cid.go(x + 1, y - 1)
        await cid.game.say("knock", {"x": x, "y": y})
        await ada.game.next("knock_request")
        await cid.go(x + 1, y - 4)
        await ada.game.next("knock_gone")
        await cid.go(x + 1, y - 1)
        await cid.game.say("knock", {"x": x, "y": y})
        assert (await cid.game.next("knock_result"))["result"] == "wait", "who walks off and back asks no more often"

        x, y = house_of("Saffi Ember", cid)
        await cid.go(x + 1, y - 1)
        await cid.game.say("knock", {"x": x, "y": y})
        assert (await cid.game.next("knock_result"))["result"] in ("away", "no_answer"), "villagers open to nobody"


async def nobody_is_shut_in_or_out():
    """By two towers where people arrive, and in a land whose owner holds the way out."""
    arrival, landing = (14, 43), (17, 45)
    async with new_realm() as realm:
        ada, ben, cat = [await new_player(realm, email=f"{name}@example.com", displayName=name) for name in ("Ada", "Ben", "Cat")]
        land = "land-" + ada.account

        def lay_out(records):
            records["accounts"][0].update(spells=["lightning-tower"], bag=[{"kw": kw, "quantity": 9} for kw in (3, 23, 30)])
            records["carryables"] += [
                {"id": "in", "kind": "land-portal", "areaId": VILLAGE, "x": 23, "y": 36, "madeBy": ada.account},
                {"id": "out", "kind": "land-portal-inside", "areaId": land, "x": 22, "y": 30, "madeBy": ada.account}]

        await realm.change(lay_out)
        for player in ada, ben, cat:
            await player.link()
        await ada.join("join_area", areaId=WILDS)
        for x, y in arrival, landing:
            await ada.go(x - 1, y)
            await ada.game.say("cast_spell", {"spellId": "lightning-tower", "x": x, "y": y})
            tower = await ada.game.next("cast_result")
            assert (tower["ok"], tower["x"], tower["y"]) == (True, x, y), tower

        def stands_beside(player, cell):
            return player.cell != cell and max(abs(player.cell[0] - cell[0]), abs(player.cell[1] - cell[1])) <= 2

        await ben.join("join_area", areaId=WILDS)
        assert stands_beside(ben, arrival), ben.cell
        await cat.join()
        await cat.go(23, 4)
        await cat.enter(await cat.game.next("portal_result"))
        assert cat.ack["area"]["slug"] == WILDS and stands_beside(cat, landing), (cat.area, cat.cell)
        for player in ben, cat:
            await player.go(12, 40)
            assert player.cell == (12, 40)

        await cat.join("join_area", areaId=VILLAGE)
        await cat.go(23, 36)
        await cat.enter(await cat.game.next("portal_result"))
        await ada.join("join_area", areaId=land)
        await ada.go(22, 31)
        await ada.game.say("pick_up_intent", {"entityId": "carry-out"})
        assert (await ada.game.next("carry_result"))["ok"]
        await cat.game.line.close()
        assert (await cat.join("join_area", areaId=land))["area"]["landOf"] == ada.account, "she has only lost the line"
        await cat.join()
        assert cat.ack["area"]["slug"] == VILLAGE and stands_beside(cat, (23, 36)), (cat.area, cat.cell)


async def two_walk_into_the_grove_and_win():
    """With dens in a hurry: each lets out one golem. The tree lets one leaf fall, and both have been sent for one."""
    with tempfile.TemporaryDirectory() as content:
        shutil.copytree("content", content, dirs_exist_ok=True)
        grove = pathlib.Path(content) / "areas" / "the-grove.placed.json"
        placed = json.loads(grove.read_text())
        for thing in placed["placements"]:
            if thing.get("objectKind") == "spawn-point":
                thing.update(stopToWin=4, firstSec=6, everySec=1, waves=[])
        grove.write_text(json.dumps(placed))
        async with new_realm(content=content) as realm:
            ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
            errand = {"id": "old-tree", "state": "active", "steps": []}
            await realm.change(lambda records: [account.update(quests=[errand]) for account in records["accounts"]])

            async def walk_in(player, *beside_the_tree):
                await player.link()
                await player.join()
                await player.go(23, 37)
                await player.go(3, 37)
                await player.enter(await player.game.next("portal_result"))
                assert player.ack["area"]["miniGame"]["stopToWin"] == 4
                await player.go(*beside_the_tree)

            await asyncio.gather(walk_in(ada, 13, 10), walk_in(ben, 15, 9))
            won = await ada.game.next("mini_game_won", 60)
            assert "Heart Shaped Leaf" in won["message"] and await ben.game.next("mini_game_won") == won
            await ada.go(won["rewardX"], won["rewardY"])
            assert (await ben.game.next("mini_game_claimed"))["by"] == ada.ack["entityId"]
            reset = await ben.game.next("mini_game_reset")
            assert reset["miniGame"]["treeHp"] == 100 and not reset["miniGame"]["won"]
            await until(lambda: (won["rewardKw"], 2) in [(row["kw"], row["quantity"]) for row in ada.game.of("inventory_update")])
            assert (await ben.ask("get_inventory"))[1]["items"] == [{"kw": won["rewardKw"], "quantity": 1}]
            assert (await ben.ask("get_quests"))[1]["main"]["line"] == "Bring the leaf to Tansy"


async def players_of_tag(realm, *names):
    """They come in beside each other."""
    players = [await new_player(realm, email=f"{name}@example.com", displayName=name, playsTag=True) for name in names]
    for player in players:
        await player.join()
    return players


def tag_of(player):
    return (player.game.of("tag_state") or [{}])[-1]


async def one_is_it_and_passes_it_on():
    async with new_realm() as realm:
        players = await players_of_tag(realm, "Ada", "Ben")
        await until(lambda: any(tag_of(player).get("youAreButcher") for player in players), 15)
        it, first = sorted(players, key=lambda player: tag_of(player)["youAreButcher"])
        await until(lambda: tag_of(it)["youAreIt"])
        assert not tag_of(first)["youAreIt"] and first.game.of("tag_swing")

        await it.ask("set_plays_tag", playsTag=False)
        await until(lambda: tag_of(first)["goneReason"] == "opted_out", 5)
        await until(lambda: not tag_of(it)["youAreIt"], 10)


async def who_is_caught_has_time_to_run():
    """Three stand together, and the area tells of each touch once a second."""
    async with new_realm() as realm:
        ada, *_ = await players_of_tag(realm, "Ada", "Ben", "Cat")

        def touches():
            """How many each needed who was it and has passed it on."""
            counts, it = [], None
            for kind, payload in ada.game.heard:
                if kind == "tag_state" and payload["itName"] != it:
                    it = payload["itName"]
                    counts.append(0)
                elif kind == "tag_swing":
                    counts[-1] += 1
            return counts[1:-1]

        await until(lambda: len(touches()) > 5, 60)
        assert min(touches()) > 3, touches()


async def nobody_leaves_the_game_of_tag_unasked():
    home = {"x": 23, "y": 43}
    async with new_realm() as realm:
        players = await players_of_tag(realm, "Ada", "Ben")

        async def try_the_door(player):
            await player.game.say("move_intent", {"entityId": player.ack["entityId"], "direction": "south", "seq": 0})
            return (await player.game.next("portal_blocked"))["reason"]

        await until(lambda: any(tag_of(player).get("youAreButcher") for player in players), 15)
        it, other = sorted(players, key=lambda player: tag_of(player)["youAreButcher"])
        await asyncio.gather(*(player.go(23, 42) for player in players))
        assert await try_the_door(it) == "TAG_IT"
        assert await try_the_door(other) == "TAG_CONFIRM"
        await other.game.say("tag_portal_ok", home)
        await other.walk("south")
        await other.enter(await other.game.next("portal_result"))
        assert not other.ack["area"]["tag"]
        await until(lambda: tag_of(it)["playingNow"] == 1, 15)
        assert await try_the_door(it) == "TAG_CONFIRM", "there is nobody left to tag"


async def two_share_a_night_and_one_catches_its_light():
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        await realm.end(signal.SIGTERM)
        records = realm.folder / "realm" / "realm.json"
        kept = json.loads(records.read_text())
        kept["bornMs"] = int(time.time() * 1000) - NIGHT_MS
        records.write_text(json.dumps(kept))
        again = await Realm(realm.folder).opened()
        try:
            for player in ada, ben:
                back = await Player(again).link()
                player.realm, player.line = again, back.line
                assert (await player.join())["skySeen"]
                await player.game.say("sky_seen", {"night": True})
            assert ada.ack["sky"]["epochMs"] == ben.ack["sky"]["epochMs"] == kept["bornMs"]

            def lights():
                return (ada.game.of("sky_lights") or [{"lights": []}])[-1]["lights"]

            while not any("caught" in told for told in ada.game.of("sky_lights")):
                await until(lights, 45)
                light = min(lights(), key=lambda each: abs(each["x"] - ada.cell[0]) + abs(each["y"] - ada.cell[1]))
                await ada.go(light["x"], light["y"], steps=1)
            firefly = light["kw"]
            await until(lambda: (firefly, 1) in [(row["kw"], row["quantity"]) for row in ada.game.of("inventory_update")])
        finally:
            await again.end(signal.SIGTERM)


def villagers_seen_by(player):
    """By name, as they stand there; nobody twice, and nobody who is away."""
    for update in reversed(player.game.of("area_update")):
        rows = [row for row in update["entities"] if row.get("villager")]
        names = {row["displayName"]: (row["x"], row["y"]) for row in rows}
        assert len(names) == len(rows) and not any(row.get("away") for row in rows), rows
        return names
    return {}


async def villagers_have_their_day():
    async with new_realm() as realm:
        ada = await new_player(realm)
        await ada.join()
        lit = {house["owner"]["name"] for house in ada.ack["houses"] if house.get("owner", {}).get("online")}
        assert "Pim Tallow" in lit and len(lit) >= 6, lit
        await until(lambda: len(villagers_seen_by(ada)) > 2, 30)
        before = set(villagers_seen_by(ada))
        os.kill(realm.pools()[0], signal.SIGKILL)
        await until(lambda: ada.game.closed)
        await ada.join()
        await until(lambda: set(villagers_seen_by(ada)) >= before, 20)

        await realm.change(lambda records: records.update(bornMs=int(time.time() * 1000) - NIGHT_MS))
        await (await ada.link()).join()
        await until(lambda: villagers_seen_by(ada), 20)
        await until(lambda: not villagers_seen_by(ada), 80)


async def somebody_steps_in_for_who_waits_alone():
    async with new_realm() as realm:
        ada = await new_player(realm)
        await ada.join("join_area", areaId="the-sand-ring")
        await realm.change(lambda records: records["accounts"][0].update(FIREBALLS))
        await (await ada.link()).join()
        await ada.go(8, 9)
        await until(lambda: len(villagers_seen_by(ada)) == 4)
        await ada.game.say("arena_enter", {"regionId": "the-ring", "x": 9, "y": 9})
        foe = (await ada.game.next("arena_versus", 40))["b"]
        await until(lambda: ada.game.of("arena_state")[-1]["state"] == "fighting")
        while (foe, "spell") not in [(each["entityId"], each["cause"]) for each in ada.game.of("player_died")]:
            if ada.game.of("arena_state")[-1]["state"] == "over":
                break
            await ada.game.say("cast_spell", {"spellId": "fireball-homing"})
            await asyncio.sleep(0.3)


FIREBALLS = {"spells": ["fireball-homing"], "bag": [{"kw": kw, "quantity": 300} for kw in (21, 30, 44)]}


async def burn(caster, victim):
    """Until it is over."""
    while (victim.ack["entityId"], "spell") not in [(each["entityId"], each["cause"]) for each in victim.game.of("player_died")]:
        await caster.game.say("cast_spell", {"spellId": "fireball-homing"})
        await caster.game.next("cast_result")
        await asyncio.sleep(0.3)


async def who_loses_a_duel_while_away_reads_so():
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        area = await PlayedArea.take(realm, ada)
        await area.say("duel_result", {"fighters": [ada.account, ben.account], "winner": ada.account})
        await area.say("area_presence", {"boundAccounts": [ada.account, ben.account]})
        await ben.reads("You were away too long, and lost your duel. What you carried lies in The Village of Tev.")
        await ada.ask("whoami")
        assert not ada.notices


async def two_fight_in_the_ring():
    """One of them loses the link in the middle of it."""
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        for player, cell in (ada, (8, 9)), (ben, (8, 10)):
            await player.join("join_area", areaId="the-sand-ring")
            assert player.game.of("arena_state")[-1]["state"] == "empty"
            await player.go(*cell)
            await player.game.say("move_intent", {"entityId": player.ack["entityId"], "direction": "east", "seq": 999})
            assert (await player.game.next("intent_rejected"))["reason"] == "ARENA"
            await player.game.say("arena_enter", {"regionId": "the-ring", "x": 9, "y": cell[1]})
        assert (await ben.game.next("arena_refused"))["reason"] == "NO_ATTACK_SPELL"

        await realm.change(lambda records: [account.update(FIREBALLS) for account in records["accounts"]])
        for player in ada, ben:
            await (await player.link()).join()
            await player.game.say("arena_enter", {"regionId": "the-ring", "x": 9, "y": player.cell[1]})

        def ring():
            return ada.game.of("arena_state")[-1]

        await until(lambda: ring()["state"] == "fighting", 10)
        await ben.game.line.close()
        await asyncio.sleep(1)
        await ben.join()
        assert ben.cell[0] == 9 and (await ben.game.next("arena_state"))["fighters"] == ring()["fighters"]
        await burn(ada, ben)
        await until(lambda: ring()["state"] == "over")
        assert ring()["winnerId"] == ada.ack["entityId"]
        woken = await ben.game.next("player_revived", 15)
        assert woken["rise"] and woken["x"] < 9, woken


async def everybody_fights_in_the_yard():
    """Whoever comes late walks in, and so does who has fallen."""
    async with new_realm() as realm:
        players = [await new_player(realm, email=f"{name}@example.com", displayName=name) for name in ("Ada", "Ben", "Cat")]
        ada, ben, cat = players
        for player in players:
            await player.join("join_area", areaId="the-scuffle-yard")
        await realm.change(lambda records: [account.update(FIREBALLS) for account in records["accounts"]])
        for player in ada, ben:
            await (await player.link()).join()
            await player.go(9, 9)
        await burn(ada, ben)
        await (await cat.link()).join()
        await cat.go(9, 8)
        await burn(cat, ada)
        woken = await ben.game.next("player_revived", 15)
        assert woken["rise"] and woken["x"] < 8, woken
        ben.cell = woken["x"], woken["y"]
        await ben.go(9, 9)
        assert ben.cell == (9, 9) and not ben.game.of("arena_state")


async def a_stop_in_the_middle_of_a_fight_takes_nothing():
    """The areas' process is told to end, as when its machine starts anew."""
    async with new_realm() as realm:
        ada, ben, eve = [await new_player(realm, email=f"{name}@example.com", displayName=name) for name in ("Ada", "Ben", "Eve")]
        for player in ada, ben:
            await player.join("join_area", areaId="the-scuffle-yard")
        await realm.change(lambda records: [account.update(FIREBALLS) for account in records["accounts"]])
        for player in ada, ben:
            await (await player.link()).join()
            await player.go(9, 9)
        await eve.link()
        for area in "the-grove", "the-storm-peak", "the-sand-ring", "the-ember-lair", "home-" + eve.account, WILDS, VILLAGE:
            await eve.join("join_area", areaId=area)

        async def state(player):
            seen = (await player.game.next("area_update"))["entities"]
            [body] = [row for row in seen if row["entityId"] == player.ack["entityId"]]
            return body["hp"], player.cell, (await player.ask("get_inventory"))[1]["items"]

        for _ in range(2):
            await ada.game.say("cast_spell", {"spellId": "fireball-homing"})
            assert (await ada.game.next("cast_result"))["ok"]
            await asyncio.sleep(0.5)
        await asyncio.sleep(1)
        before = [await state(player) for player in (ada, ben)]
        assert before[1][0] < 100 and before[0][2] != before[1][2], before
        [pool] = realm.pools()
        os.kill(pool, signal.SIGTERM)
        for player in ada, ben, eve:
            assert (await player.game.next("area_closing"))["message"].startswith("This place is closing for a moment")
        await until(lambda: pool not in realm.pools(), 3)
        for player in ada, ben, eve:
            await player.join()
        assert [await state(player) for player in (ada, ben)] == before
        assert eve.area == VILLAGE


async def nothing_opens_without_its_tables():
    """What is broken is told at the start, not under the first player."""
    with tempfile.TemporaryDirectory() as assets:
        tables = pathlib.Path(assets) / "ui" / "data"
        shutil.copytree("assets/ui/data", tables)
        kinds = tables / "kinds.json"

        def fault_of(program):
            said = subprocess.run([PROGRAMS / program, "--port=0", f"--folder={assets}"], timeout=20, text=True,
                                  env={**os.environ, "TEV_ASSETS": assets}, stdout=subprocess.PIPE, stderr=subprocess.STDOUT)
            assert said.returncode == 1, said
            return said.stdout

        for rows, fault in (("{}", "the kind player has no health"),
                            ('{"kinds": {"player": {"hpMax": -5}}}', "the kind player has a hpMax below 0")):
            kinds.write_text(rows)
            for program in "local_realm", "pool_host", "area_server":
                assert f"kinds.json can't be used: {fault}" in fault_of(program)
        kinds.unlink()
        assert f"kinds.json missing: there is no {kinds}" in fault_of("pool_host")


if __name__ == "__main__":
    sys.exit(0 if asyncio.run(tell_all()) else 1)
