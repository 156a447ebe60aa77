// Rounds in a hollow and against a boss: won or lost once, told once, and begun anew.
#include <gmock/gmock.h>

#include "core/json.h"
#include "core/random.h"
#include "rules/things/kinds.h"
#include "server/bodies/kills.h"
#include "server/realm/world_state.h"
#include "server/rounds/game_round.h"
#include "server/test_area.h"
#include "server/things/ground_items.h"

namespace {

constexpr int LEAF = 37;  // what a grove tree gives

// A den beside a tree, and a pile that lay there from the start.
constexpr const char* HOLLOW = R"([
    {"kind": "object", "objectKind": "spawn-point", "x": 3, "y": 3, "stopToWin": 3, "everySec": 0.5, "firstSec": 0.5,
     "maxAlive": 5, "waves": []},
    {"kind": "object", "objectKind": "grove-tree", "x": 12, "y": 12},
    {"kind": "element", "x": 6, "y": 6, "kw": 3, "count": 3}])";
// Unlike the hollow it has nothing to guard: the round here turns on the dragon alone.
constexpr const char* LAIR = R"([
    {"kind": "object", "objectKind": "fire-dragon", "x": 10, "y": 10},
    {"kind": "object", "objectKind": "hound-den", "x": 2, "y": 2, "firstSec": 0.5, "everySec": 0.5}])";

// Builds what an area starts from. The given state keeps all it holds except its area and
// placements, which are set anew, so a saved round can be put on its original ground. The type
// mini_game is what gives the area rounds.
Value saved_with(const char* placements, Value state = Value::object()) {
    state.set("area", *Json::read(R"({"areaType": "mini_game", "rules": ["harm"], "width": 20, "height": 20})"));
    state.set("placements", *Json::read(placements));
    return state;
}

// An area with a round and one player, who is put well away from dens, trees and boss. Snapshots
// come every second instead of at the usual interval, for the test that restarts from them.
struct Played : TestArea {
    explicit Played(const Value& saved) : TestArea(saved, {"--snapshot-interval-ms=1000"}), ada(join("ada")) {
        body("ada").grid_position = {17, 2};
        forget();
    }
    // The pointers are gathered before anything is done with them, since callers kill what they
    // get and that changes the entities. They should not be kept across a kill or a tick.
    std::vector<ComplexItem*> all(std::string_view kind) {
        std::vector<ComplexItem*> found;
        for (auto& [id, thing] : area.entities)
            if (thing.kind == kind) found.push_back(&thing);
        return found;
    }
    // Each as it comes out.
    void stop(std::string_view kind, int count, std::string_view cause = "spell") {
        // At most 100 ticks for each one wanted, so three have 300 ticks, or 15 seconds, to come
        // out. One is killed in a tick, and with a count of 0 nothing happens at all.
        for (int left = count * 100; count > 0 && left > 0; --left) {
            tick();
            if (const auto out = all(kind); !out.empty()) Kills::kill(area, *out.front(), cause), --count;
        }
        ASSERT_EQ(count, 0);
    }
    void pass_sec(int seconds) {
        // Split into parts of at most 30 seconds, with a ping before each to keep her connected:
        // 119 seconds are 30, 30, 30 and 29.
        for (; seconds > 0; seconds -= 30) {
            say(ada, "ping");
            run_ms(1000 * std::min(30, seconds));
        }
    }
    // The area is killed and started again with what the director holds.
    Value asleep(const char* placements) { return saved_with(placements, *Json::read(WorldState::save(area))); }
    // In the order they were told since the last forget, so a result told twice shows up as two.
    std::vector<std::string> results() {
        std::vector<std::string> told;
        for (const Message& result : asked().of("mini_game_result")) told.push_back(text_of(result.payload, "result"));
        return told;
    }
    Value wire() { return area.game_round->wire(); }
    int lying(int kw) { return area.ground_items->count_of(kw); }
    void lift(int kw) {
        // Takes from the first pile that has one, and does nothing if there is none. It must
        // return straight after lifting, because that changes the piles being walked through.
        for (const auto& [cell, pile] : area.ground_items->piles())
            if (std::ranges::count(pile, kw, &GroundItem::kw) > 0) {
                area.ground_items->lift(cell, "p-ada");
                return;
            }
    }

    PeerId ada;
};

using Results = std::vector<std::string>;

}  // namespace

TEST(Rounds, AHollowIsWonByStoppingItsBrood) {
    Played hollow(saved_with(HOLLOW));
    // A golem that dries up is dead but not stopped, so it does not count towards the three
    // needed.
    hollow.stop("stone-golem", 1, "dried");
    EXPECT_EQ(int_of(hollow.wire(), "golemsStopped"), 0) << "nobody stopped that one: another comes in its place";
    hollow.stop("stone-golem", 3);
    EXPECT_TRUE(flag_of(hollow.wire(), "won"));
    EXPECT_EQ(hollow.results(), Results{"won"});
    // The win leaves exactly one leaf, whose taking will start the next round.
    EXPECT_EQ(hollow.lying(LEAF), 1);
    EXPECT_EQ(text_of(hollow.heard(hollow.ada).last("mini_game_won"), "message"),
              "This place is safe — the Grove Tree has dropped a Heart Shaped Leaf for you. Take it.");
    hollow.pass_sec(20);
    EXPECT_TRUE(hollow.all("stone-golem").empty()) << "nothing comes out any more";
    // The tree is felled after the win, which must bring no second result; the reset below has to
    // put it back.
    Kills::kill(hollow.area, *hollow.all("grove-tree").front(), "spell");
    EXPECT_EQ(hollow.results(), Results{"won"}) << "what is won can't be lost";

    hollow.lift(LEAF);
    EXPECT_EQ(text_of(hollow.heard(hollow.ada).last("mini_game_claimed"), "by"), "p-ada");
    // The new round begins about 4 seconds after the reward is claimed, not after the win.
    hollow.run_ms(4100);
    EXPECT_EQ(hollow.heard(hollow.ada).of("mini_game_reset").size(), 1U);
    EXPECT_EQ(hollow.all("grove-tree").size(), 1U);
    EXPECT_EQ(hollow.lying(3), 3);
    // Three more are needed, so the count from the first round must have been cleared.
    hollow.stop("stone-golem", 3);
    EXPECT_EQ(hollow.results(), (Results{"won", "won"})) << "the next round can be won, too";
}

// Who has died there is at home by then, and the area may have slept since.
TEST(Rounds, WhatFellOutOfABagGoesBackThereWithTheNext) {
    Played hollow(saved_with(HOLLOW));
    // Ben never joins, so whatever goes back to him has to go by his account.
    for (int i = 0; i < 3; ++i) hollow.area.ground_items->lay({8, 8}, 9, {}, "ben");
    Played woken(hollow.asleep(HOLLOW));
    EXPECT_FALSE(woken.area.ground_items->wire().items().front().has("of")) << "nobody is told whose it is";
    // One of the three is taken by ada, so 3 - 1 = 2 are left to be sent back.
    woken.area.ground_items->lift_some({8, 8}, "p-ada", {9}, 1);
    woken.stop("stone-golem", 3);
    woken.lift(LEAF);
    woken.run_ms(4100);
    // Owners are not shown to players, but they must be in the saved state: this area knows of ben
    // from there alone.
    const Value& back = woken.asked().last("inventory_grant");
    EXPECT_EQ(std::tuple(text_of(back, "accountId"), int_of(back, "kw"), int_of(back, "delta")),
              std::tuple("ben", 9, 2));
    EXPECT_TRUE(woken.area.ground_items->at({8, 8}).empty());
}

TEST(Rounds, AHollowIsLostWithWhatItsPlayersGuard) {
    Played hollow(saved_with(HOLLOW));
    // Of the same kind as the hollow's tree, but with an owner, which is what keeps its fall from
    // losing the round.
    ComplexItem own = ComplexItem::thing("made-tree", {15, 3}, "grove-tree");
    own.owner_account_id = "ada";
    Kills::kill(hollow.area, hollow.area.add(own), "spell");
    EXPECT_TRUE(hollow.results().empty()) << "a player's own tree";

    hollow.stop("stone-golem", 1);
    hollow.area.ground_items->lay({8, 8}, 9, {});
    // She stands in the tree's own cell, which is free once the tree has fallen and taken again
    // when the next round puts it back.
    hollow.body("ada").grid_position = {12, 12};
    Kills::kill(hollow.area, *hollow.all("grove-tree").front(), "blow");
    EXPECT_EQ(text_of(hollow.heard(hollow.ada).last("mini_game_over"), "reason"), "tree_fell");
    for (ComplexItem* golem : hollow.all("stone-golem")) Kills::kill(hollow.area, *golem, "spell");
    hollow.stop("stone-golem", 0);
    EXPECT_TRUE(flag_of(hollow.wire(), "resetting"));
    // A lost round starts anew by itself after about 8 seconds, with nobody having to claim
    // anything.
    hollow.run_ms(8100);
    EXPECT_EQ(hollow.results(), Results{"lost"});
    EXPECT_EQ(int_of(hollow.wire(), "golemsStopped"), 0);
    EXPECT_EQ(hollow.lying(9), 1) << "a lost round keeps its ground";
    EXPECT_EQ(hollow.lying(3), 3);
    // The tree is back at (12,12), so she must have been moved to a cell that can be walked on.
    EXPECT_TRUE(hollow.area.grid.is_walkable(hollow.body("ada").grid_position)) << "nobody stands in the tree";
}

TEST(Rounds, TheGroundGivesItsFirstAnewInEach) {
    constexpr int VOLCANO = 56, CRYSTAL = 30;
    Value ground = Value::array();
    // The ground is one row after another, so index 8 * 20 + 8 = 168 is the cell (8,8).
    for (int i = 0; i < 20 * 20; ++i) ground.push(i == 8 * 20 + 8 ? VOLCANO : 2);
    Played hollow(saved_with(HOLLOW, Value::object({{"ground", ground}})));
    hollow.run_ms(10'000);
    EXPECT_EQ(hollow.lying(CRYSTAL), 1);
    hollow.lift(CRYSTAL);
    Kills::kill(hollow.area, *hollow.all("grove-tree").front(), "blow");
    // 8 seconds until the new round, then the same 10 that brought the first crystal. If the old
    // round's timing went on, there would be none yet.
    hollow.run_ms(8000 + 10'000);
    EXPECT_EQ(hollow.lying(CRYSTAL), 1) << "the next of this round would come after a minute";
}

TEST(Rounds, AllThatBurstOutOfAWellIsItsReward) {
    constexpr const char* WELL = R"([
        {"kind": "object", "objectKind": "gloom-burrow", "x": 3, "y": 3, "stopToWin": 1, "firstSec": 0.5},
        {"kind": "object", "objectKind": "moon-well", "x": 12, "y": 12}])";
    std::vector<Cell> cells;
    // Notes the cells around the well once for each thing lying there, so a pile of two gives its
    // cell twice and the size is the number of things.
    const auto look = [&](const Played& hollow) {
        cells.clear();
        for (const auto& [cell, pile] : hollow.area.ground_items->piles())
            if (chebyshev(cell, {12, 12}) == 1) cells.insert(cells.end(), pile.size(), cell);
    };
    Value held;
    {
        // The first area is gone before the second one starts, and passes on no more than what was
        // saved.
        Played hollow(saved_with(WELL));
        hollow.stop("gloomling", 1);
        look(hollow);
        EXPECT_EQ(
            text_of(hollow.heard(hollow.ada).last("mini_game_won"), "message"),
            Text::format("This place is safe — the Moon Well has burst out %d dyes for you. Take them!", cells.size()));
        // This takes the whole pile of that cell, so the cells are looked up again rather than
        // counted down.
        hollow.area.ground_items->lift(cells.front(), "p-ada");
        look(hollow);
        held = hollow.asleep(WELL);
    }
    const std::size_t left = cells.size();
    Played hollow(held);
    look(hollow);
    // Neither the dyes already taken may come back, nor the others be missing or doubled.
    EXPECT_EQ(cells.size(), left);
    while (!cells.empty()) {
        // Checked before each lift: the reward counts as claimed when its last dye is taken, not
        // its first.
        EXPECT_TRUE(hollow.heard(hollow.ada).of("mini_game_claimed").empty());
        hollow.area.ground_items->lift(cells.front(), "p-ada");
        look(hollow);
    }
    EXPECT_EQ(text_of(hollow.heard(hollow.ada).last("mini_game_claimed"), "message"),
              "The dyes are all taken — a new round begins in a moment");
}

TEST(Rounds, ABossBurstsOpenAndIsHomeAgain) {
    Played lair(saved_with(LAIR));
    ComplexItem& boss = *lair.all("fire-dragon").front();
    // What the dragon will drop is settled while it lives, which is why it can be compared with
    // what bursts out.
    EXPECT_FALSE(boss.loot.empty());
    lair.stop("fire-hound", 2);
    // Stopping the brood wins nothing here and leaves the dragon's health as it was.
    EXPECT_TRUE(lair.results().empty());
    EXPECT_EQ(int_of(lair.wire()["boss"], "hp"), boss.hp_max);
    EXPECT_EQ(text_of(lair.wire(), "brood") + text_of(lair.wire(), "guard"), "") << "nobody guards anything here";

    // Read before the kill, after which the boss may no longer be there to ask.
    const std::size_t loot = boss.loot.size();
    boss.hp = 1;
    Kills::kill(lair.area, boss, "spell");
    const Value& won = lair.heard(lair.ada).last("mini_game_won");
    EXPECT_EQ(text_of(won, "message"), "The Fire Dragon is dead.");
    EXPECT_EQ(int_of(won, "resetInSec"), 120);
    int burst = 0;
    // A burst tells where each thing flew from, so those with from are counted and others on the
    // ground are not.
    for (const Message& item : lair.heard(lair.ada).of("ground_item_spawned")) burst += item.payload.has("from");
    EXPECT_EQ(static_cast<std::size_t>(burst), loot);
    // The hounds go with their boss.
    EXPECT_TRUE(lair.all("fire-hound").empty());
    // The dragon is promised in 120 seconds: after 119 it is still away, and after 121 it is back
    // with full health.
    lair.pass_sec(119);
    EXPECT_TRUE(lair.all("fire-dragon").empty());
    lair.pass_sec(2);
    ASSERT_EQ(lair.all("fire-dragon").size(), 1U);
    EXPECT_EQ(lair.all("fire-dragon").front()->hp, Kinds::row("fire-dragon").hp_max);
    EXPECT_EQ(lair.results(), Results{"won"});
}

// Each time the area starts again from what it had told the director.
TEST(Rounds, NothingIsDoubledOrMissingAfterSleep) {
    Value held = saved_with(HOLLOW);
    // One day starts an area from held, lets the given steps happen, and puts what it would save
    // back into held, so each day goes on from the one before.
    const auto days = [&](const char* placements, auto&& live) {
        Played day(held);
        live(day);
        held = day.asleep(placements);
    };
    days(HOLLOW, [](Played& hollow) {
        hollow.stop("stone-golem", 2);
        hollow.all("grove-tree").front()->hp = 40;
    });
    // Kept for later: two golems stopped and the tree at 40, a round well under way.
    const Value halfway = held;
    days(HOLLOW, [](Played& hollow) {
        EXPECT_EQ(int_of(hollow.wire(), "golemsStopped"), 2);
        EXPECT_EQ(int_of(hollow.wire(), "treeHp"), 40);
        // Two from the day before and this one make three, so the count did survive the restart.
        hollow.stop("stone-golem", 1);
    });
    days(HOLLOW, [](Played& hollow) {
        EXPECT_TRUE(flag_of(hollow.wire(), "won"));
        EXPECT_EQ(hollow.lying(LEAF), 1) << "the reward lies there once";
        // A leaf of another origin is taken while the reward still lies there. The day then ends
        // before the 4 seconds to the reset are over.
        hollow.area.ground_items->lay({8, 8}, LEAF, {});
        hollow.area.ground_items->lift({8, 8}, "p-ada");
        EXPECT_EQ(hollow.heard(hollow.ada).of("mini_game_claimed").size(), 1U) << "any leaf claims it";
    });
    days(HOLLOW, [](Played& hollow) {
        EXPECT_FALSE(flag_of(hollow.wire(), "won")) << "nothing is left to take: the next round has begun";
        EXPECT_EQ(hollow.lying(LEAF), 0);
        hollow.stop("stone-golem", 1);
        // The pile is taken and the tree felled with her standing in its cell, and the area stops
        // before the lost round is reset. The next start has to make up for all three.
        hollow.lift(3);
        hollow.body("ada").grid_position = {12, 12};
        Kills::kill(hollow.area, *hollow.all("grove-tree").front(), "blow");
    });
    {
        // A plain area, since Played would move her away from the tree's cell before it could be
        // looked at.
        TestArea before_anybody_comes(held);
        const Cell& cell = before_anybody_comes.body("ada").grid_position;
        EXPECT_TRUE(before_anybody_comes.area.grid.is_walkable(cell)) << "the tree stands where she stood";
    }
    days(HOLLOW, [](Played& hollow) {
        // The tree is whole, the pile is back and the count is 0, without the 8 seconds a running
        // area waits.
        EXPECT_EQ(int_of(hollow.wire(), "treeHp"), 100);
        EXPECT_EQ(hollow.lying(3), 3);
        EXPECT_EQ(int_of(hollow.wire(), "golemsStopped"), 0);
        hollow.stop("stone-golem", 3);
        EXPECT_EQ(hollow.results(), Results{"won"});
    });

    held = halfway;
    // With this mark the saved round is dropped: the same state would otherwise go on with 2
    // stopped and the tree at 40.
    held.set("freshRound", true);
    days(HOLLOW, [](Played& hollow) {
        EXPECT_EQ(int_of(hollow.wire(), "golemsStopped"), 0) << "it has slept for long";
        EXPECT_EQ(int_of(hollow.wire(), "treeHp"), 100);
        EXPECT_EQ(hollow.lying(3), 3);
    });

    held = saved_with(LAIR);
    std::vector<int> loot;
    days(LAIR, [&](Played& lair) {
        lair.all("fire-dragon").front()->hp = 120;
        // The dragon's loot must be saved along with its health, or a restart would let it be
        // drawn anew.
        loot = lair.all("fire-dragon").front()->loot;
    });
    days(LAIR, [&](Played& lair) {
        ASSERT_EQ(lair.all("fire-dragon").size(), 1U);
        EXPECT_EQ(lair.all("fire-dragon").front()->hp, 120);
        EXPECT_EQ(lair.all("fire-dragon").front()->loot, loot);
        // The next day starts with the dragon at home, so the 120 seconds are not waited out
        // across a restart.
        Kills::kill(lair.area, *lair.all("fire-dragon").front(), "blow");
    });
    days(LAIR, [](Played& lair) {
        EXPECT_FALSE(flag_of(lair.wire(), "won"));
        EXPECT_EQ(lair.all("fire-dragon").size(), 1U);
    });
}

// Whenever the area is killed, it goes on from what the director holds by then.
TEST(Rounds, GoOnAfterAnyMoment) {
    // A fixed text as seed gives the same nights in each run, so a failure can be repeated.
    Random random = Random::from_text("a bad night");
    Value held = saved_with(HOLLOW);
    int won = 0, lost = 0, claimed = 0;
    // Plays on at random and counts what was won, lost and claimed. While guarded, the tree is not
    // felled, so no round can be lost that way.
    const auto live = [&](Played& hollow, std::int64_t ticks, bool is_guarded) {
        for (; ticks > 0; --ticks) {
            const auto golems = hollow.all("stone-golem"), trees = hollow.all("grove-tree");
            if (!golems.empty() && random.chance(0.05)) Kills::kill(hollow.area, *golems.front(), "spell");
            if (!trees.empty() && !is_guarded && random.chance(0.003)) Kills::kill(hollow.area, *trees.front(), "blow");
            if (random.chance(0.02)) hollow.lift(LEAF);
            hollow.tick();
            for (const std::string& result : hollow.results()) ++(result == "won" ? won : lost);
            claimed += static_cast<int>(hollow.heard(hollow.ada).of("mini_game_claimed").size());
            const Messages snapshots = hollow.asked().of("area_snapshot");
            // What was heard is dropped after each tick, so nothing is counted twice.
            hollow.forget();
            if (snapshots.empty()) continue;
            // The newest snapshot is all that outlives the night; anything that happened after it
            // is forgotten by the next area.
            held = saved_with(HOLLOW, snapshots.back().payload["state"]);
            hollow.tell("area_snapshot_ack", Value::object({{"seq", snapshots.back().payload["seq"]}}));
        }
    };
    for (int night = 0; night < 80; ++night) {
        Played hollow(held);
        // After 7 wins and 6 claims, one leaf must lie there. If a win or claim were counted in
        // the last tick of a night with no snapshot sent by then, this sum would fail.
        ASSERT_EQ(hollow.lying(LEAF), won - claimed) << "one reward for each round won, in night " << night;
        ASSERT_EQ(hollow.lying(3), 3);
        ASSERT_EQ(hollow.all("grove-tree").size(), 1U);
        // Up to 300 ticks, or 15 seconds, so nights may end in the middle of a round, before a
        // claim or during a reset.
        live(hollow, random.whole(1, 300), false);
    }
    // Shows that the nights did contain losses and claims, without which the checks above would
    // prove little.
    EXPECT_GT(lost, 3);
    EXPECT_GT(claimed, 3);
    const int won_before = won;
    Played hollow(held);
    // 2,000 ticks are 100 seconds, enough to stop three golems and claim what may still lie there
    // from before.
    live(hollow, 2000, true);
    EXPECT_GT(won, won_before) << "the next round can be won";
}

TEST(Rounds, DensKeepTheirPaceAndTheirNumber) {
    constexpr const char* ROOST = R"([{"kind": "object", "objectKind": "pigeon-roost", "x": 3, "y": 3, "everySec": 2,
                                      "firstSec": 5, "maxAlive": 3, "waves": [{"from": 0, "batch": 9}]}])";
    Value open = saved_with(ROOST);
    // Replaces the area made by saved_with by one without the type mini_game, so there is no round
    // here.
    open.set("area", *Json::read(R"({"rules": [], "width": 20, "height": 20})"));
    Played place(open);
    // The first pigeon is due after 5 seconds and is out by the sixth. It comes alone, so the
    // wave's batch of 9 is ignored.
    place.run_ms(5000);
    EXPECT_EQ(place.all("pigeon").size(), 0U);
    place.run_ms(1000);
    EXPECT_EQ(place.all("pigeon").size(), 1U) << "waves belong to rounds";
    place.pass_sec(30);
    // At one every 2 seconds, 30 seconds would bring 15, but no more than maxAlive = 3 are out at
    // once.
    EXPECT_EQ(place.all("pigeon").size(), 3U);
    Kills::kill(place.area, *place.all("pigeon").front(), "blow");
    // A free place is filled at the den's usual pace, within 2.5 seconds.
    place.run_ms(2500);
    EXPECT_EQ(place.all("pigeon").size(), 3U);
    EXPECT_TRUE(place.wire().is_null());
}
