"""Two players, a home and a land, while areas and realm are killed after each step: everything is there, and there once,
and there always is a way out.

lands.py FOLDER_OF_PROGRAMS
"""
import asyncio
import collections
import os
import signal
import sys

from stories import house_of, knock_and_be_let_in
from players import VILLAGE, WILDS, new_player, new_realm, tell_all, until

BAG = [{"kw": 2, "quantity": 5}]
SPELLS = ["grass", "lava", "raise-ground", "found-chest", "cat-basket", "become-wind-dragon"]


async def a_land_outlives_every_accident():
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        await realm.change(lambda records: [account.update(spells=SPELLS, bag=BAG) for account in records["accounts"]])
        await ada.link()
        await ben.link()
        land = "land-" + ada.account
        accidents = 0

        async def accident():
            """The areas and the realm in turn, once what was done is a second old. Both come back where they were."""
            nonlocal accidents
            accidents += 1
            await asyncio.sleep(1.5)
            where = ada.area, ben.area
            if accidents % 2:
                [pool] = realm.pools()
                os.kill(pool, signal.SIGKILL)
                await until(lambda: realm.pools() not in ([], [pool]), 20)
            else:
                await realm.end(signal.SIGKILL)
                await realm.begin_again()
            for player in ada, ben:
                await player.link()
                await player.join("join_area", areaId=player.area)
            assert (ada.area, ben.area) == where
            if ada.area == land:
                kinds = things()
                assert kinds["land-portal-inside"] == 1, kinds

        def things():
            return collections.Counter(row["kind"] for row in ada.ack["placed"])

        def thing(player, kind):
            return next(row for row in player.ack["placed"] if row["kind"] == kind)

        async def cast(spell, **at):
            await ada.game.say("cast_spell", {"spellId": spell, **at})
            result = await ada.game.next("cast_result")
            assert result["ok"], (spell, result)
            return result

        async def put_down():
            """As soon as nobody walks by."""
            while True:
                await ada.game.say("put_down_intent")
                result = await ada.game.next("carry_result")
                if result.get("reason") != "NO_ROOM":
                    return result
                await asyncio.sleep(0.5)

        # He knocks, she hears it in the wilds, and he may look but not take.
        await ada.join("join_area", areaId=WILDS)
        await asyncio.sleep(0.5)
        await ben.join()
        await knock_and_be_let_in(ben, ada)
        await accident()
        await ben.game.say("pick_up_intent", {"entityId": thing(ben, "chest")["entityId"]})
        assert (await ben.game.next("carry_result"))["reason"] == "VISITOR"

        # She carries the way into her land to the village.
        await ada.join("join_home_area")
        portal = thing(ada, "land-portal")
        assert portal["label"] == "Ada's Land"
        await ada.go(portal["x"] - 1, portal["y"])
        await ada.game.say("pick_up_intent", {"entityId": portal["entityId"]})
        assert (await ada.game.next("carry_result"))["ok"]
        await accident()
        await ada.go(8, 0)
        await ada.enter(await ada.game.next("portal_result"))
        await ada.go(23, 38)
        await ada.walk("north")
        assert (down := await put_down())["ok"], down
        await accident()

        # He steps through it, and so does she.
        await ben.go(8, 0)
        await ben.enter(await ben.game.next("portal_result"))
        assert ben.ack["area"]["slug"] == VILLAGE
        for player in ben, ada:
            await player.go(down["x"], down["y"])
            await player.enter(await player.game.next("portal_result"))
            assert (player.area, player.ack["area"]["landOf"]) == (land, ada.account)
        for way in "land-portal-inside", "land-portal":
            door = thing(ben, way)
            await ben.go(door["x"], door["y"])
            await ben.enter(await ben.game.next("portal_result"))
        assert ben.area == land  # as often as he likes

        # The way out is in her arms as all ends, and stands again.
        await ada.game.say("pick_up_intent", {"entityId": thing(ada, "land-portal-inside")["entityId"]})
        assert (lifted := await ada.game.next("carry_result"))["ok"], lifted
        await accident()

        # She fills a piece of the pond and puts a chest there.
        await ada.go(22, 27)
        await cast("grass", x=26, y=27)
        await cast("found-chest")
        assert (await ada.game.next("carry_result"))["action"] == "given"
        await ada.go(25, 27)
        await ada.walk("west", "east")
        chest = await put_down()
        assert chest["ok"] and (chest["x"], chest["y"]) == (26, 27), chest
        await accident()
        assert (thing(ada, "chest")["x"], thing(ada, "chest")["y"]) == (26, 27)
        filled = ada.ack["area"]["groundEdits"]
        assert filled

        # She raises a hill, and makes four places where cats come from. One is too many.
        await ada.go(18, 26)
        await cast("raise-ground", x=14, y=24)
        baskets = [(await cast("cat-basket", x=x, y=y))["entityId"] for x, y in ((17, 25), (19, 25), (17, 27), (19, 27))]
        await ada.game.say("cast_spell", {"spellId": "cat-basket", "x": 18, "y": 25})
        assert (await ada.game.next("cast_result"))["reason"] == "SPAWN_POINTS_FULL"
        await accident()
        assert things()["cat-basket"] == 4 and len(ada.ack["area"]["groundEdits"]) > len(filled)
        await ada.game.say("land_remove", {"entityId": baskets[0]})
        assert (await ada.game.next("land_remove_result"))["ok"]
        await accident()
        assert things()["cat-basket"] == 3

        # A dragon flies over the others.
        await cast("become-wind-dragon")
        await accident()
        assert ada.ack["form"] == "wind-dragon"
        await ada.game.say("fly_intent", {"entityId": ada.ack["entityId"], "seq": 1})
        assert (await ada.game.next("intent_ack"))["flying"]
        await ada.walk("northeast", "northeast")
        await ada.game.say("land_intent", {"entityId": ada.ack["entityId"], "seq": 2})
        assert not (await ada.game.next("intent_ack"))["flying"] and ada.cell == (20, 24)

        # What lives there goes for him, never for her.
        await ben.go(20, 26)
        await until(lambda: any(hit["to"] == ben.ack["entityId"] for hit in ada.game.of("hit")), 30)
        assert not any(hit["to"] == ada.ack["entityId"] for hit in ada.game.of("hit"))

        # Lava costs her nothing there, and him nothing either.
        await cast("lava", x=ben.cell[0], y=ben.cell[1])
        await ben.game.next("player_died")
        await ben.enter(await ben.game.next("portal_result"))
        assert (await ben.ask("get_inventory"))[1]["items"] == BAG

        # There is a way out, to where the way in stands.
        await accident()
        out = thing(ada, "land-portal-inside")
        await ada.go(out["x"], out["y"])
        await ada.enter(await ada.game.next("portal_result"))
        assert ada.ack["area"]["slug"] == VILLAGE and things()["land-portal"] == 1
        assert max(abs(ada.cell[0] - down["x"]), abs(ada.cell[1] - down["y"])) == 1


async def step_into(player, label):
    """The portal that is called so."""
    portal = next(row for row in player.ack["placed"] if row.get("label") == label)
    await player.go(portal["x"], portal["y"])
    return await player.enter(await player.game.next("portal_result"))


async def carry(player, intent, **what):
    await player.game.say(intent, what)
    return (await player.game.next("carry_result")).get("reason")


async def nobody_is_shut_out_of_his_own_land():
    """He has taken the way into it to a friend's land, and she is away."""
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")

        def ways_in(player):
            return [row["label"] for row in player.ack["placed"] if row["kind"] == "land-portal"]

        await ada.join("join_home_area")
        await ben.join("join_home_area")
        await ben.go(11, 8)
        [way_in] = [row["entityId"] for row in ben.ack["placed"] if row["kind"] == "land-portal"]
        assert not await carry(ben, "pick_up_intent", entityId=way_in)
        await ben.go(8, 0)
        await ben.enter(await ben.game.next("portal_result"))
        await knock_and_be_let_in(ben, ada)
        await step_into(ben, "Ada's Land")
        await ben.go(22, 31)
        assert not await carry(ben, "put_down_intent")
        await step_into(ben, "The Way Out")
        assert ben.area == "home-" + ada.account, "she has let him in"

        def take_hers_to(area, x, y):
            def change(records):
                [hers] = [each for each in records["carryables"] if (each["kind"], each["madeBy"]) == ("land-portal", ada.account)]
                hers.update(areaId=area, x=x, y=y)
            return change

        await realm.change(take_hers_to(VILLAGE, 23, 36))
        await (await ben.link()).join("join_home_area")
        assert ways_in(ben) == [], "it stands where he gets to by hers"
        where_it_stood = {"id": "chest", "kind": "chest", "areaId": ben.area, "x": 12, "y": 8, "madeBy": ben.account}

        def fill_his_home(records):
            take_hers_to("home-" + ada.account, 12, 8)(records)
            records["carryables"].append(where_it_stood)

        await realm.change(fill_his_home)
        await (await ben.link()).join("join_home_area")
        await step_into(ben, "Ben's Land")
        await (await ada.link()).join("join_area", areaId="land-" + ada.account)
        assert ways_in(ada) == [], "it stands in two places"


async def nobody_comes_through_a_land_into_a_locked_home():
    """He is in hers since her way in stood on his, behind his own door. Now it stands in her home."""
    async with new_realm() as realm:
        ada, ben = await new_player(realm), await new_player(realm, email="ben@example.com", displayName="Ben")
        land = "land-" + ada.account
        await ada.join("join_home_area")
        await ben.join()
        x, y = house_of("Ben", ben)
        at_his_door = {"areaId": VILLAGE, "x": x + 1, "y": y - 1}
        await realm.change(lambda records: records["accounts"][1].update(areaId=land, wentInAt=at_his_door))
        await (await ben.link()).join("join_area", areaId=land)
        await step_into(ben, "The Way Out")
        assert ben.area == "home-" + ben.account


async def a_chest_is_whose_who_takes_it_along():
    """Ada has left it on Ben's land. He may move it there; then he takes it to Cid's land, and back."""
    async with new_realm() as realm:
        ada, ben, cid = [await new_player(realm, email=f"{name}@example.com", displayName=name) for name in ("Ada", "Ben", "Cid")]
        chest = {"entityId": "carry-chest"}

        def lay_out(records):
            records["carryables"] += [
                {"id": "chest", "kind": "chest", "areaId": "land-" + ben.account, "x": 22, "y": 30, "madeBy": ada.account},
                {"id": "bens", "kind": "land-portal", "areaId": VILLAGE, "x": 20, "y": 33, "madeBy": ben.account},
                {"id": "cids", "kind": "land-portal", "areaId": VILLAGE, "x": 26, "y": 33, "madeBy": cid.account}]

        async def both_step_into(label):
            for player in ada, ben:
                await step_into(player, label)

        async def open_it(player):
            await player.game.say("chest_open", chest)
            await player.game.next("chest_contents")

        await realm.change(lay_out)
        for player in ada, ben:
            await (await player.link()).join()
        await both_step_into("Ben's Land")
        for player in ada, ben:
            await player.go(22, 31)
        assert not await carry(ben, "pick_up_intent", **chest)
        assert not await carry(ben, "put_down_intent")
        await open_it(ada)
        assert not await carry(ben, "pick_up_intent", **chest)
        for land in "Cid's Land", "Ben's Land":
            await both_step_into("The Way Out")
            await both_step_into(land)
            await ben.go(22, 30)
            assert not await carry(ben, "put_down_intent")
            await ada.game.say("chest_open", chest)
            assert (await ada.game.next("carry_result"))["reason"] == "NOT_YOURS"
            assert await carry(ada, "pick_up_intent", **chest) == "NOT_YOURS"
            await open_it(ben)
            assert not await carry(ben, "pick_up_intent", **chest)


if __name__ == "__main__":
    sys.exit(0 if asyncio.run(tell_all(200)) else 1)
