// People who keep to their homes: potterers with their small things, and brewers with their cauldrons.
#include <gtest/gtest.h>

#include "core/json.h"
#include "server/creatures/creatures.h"
#include "server/player.h"
#include "server/things/ground_items.h"
#include "server/things/placements.h"

namespace {

// An open field of 20 by 16 cells with one player in a corner, far from the placements. The
// creatures' random numbers have a fixed seed, so what they do is the same in each run, and a
// change in how numbers are drawn can shift the counts these tests rely on.
struct Backyard : Meadow {
    explicit Backyard(std::string_view placements) : Meadow(OPEN, {1, 1}) {
        area.creatures->random = Random(2);
        area.placements->hydrate(Value::object({{"placements", *Json::read(placements)}}));
        forget();
    }
    // The pings keep the player from being hung up on for her silence. Time passes in whole steps
    // of 30 seconds, so 45 would last 60.
    void wait_sec(int seconds) {
        for (int i = 0; i < seconds; i += 30) {
            say(ada, "ping");
            run_ms(30'000);
        }
    }
    static constexpr std::initializer_list<std::string_view> OPEN = {
        "....................", "....................", "....................", "....................",
        "....................", "....................", "....................", "....................",
        "....................", "....................", "....................", "....................",
        "....................", "....................", "....................", "...................."};
};

// Ids follow the order of the list: the first placement becomes obj-1 and the second obj-2, which
// is how the tests find them.
constexpr std::string_view OBA = R"([
    {"kind": "object", "objectKind": "oba-bench", "x": 9, "y": 7, "facing": "south"},
    {"kind": "object", "objectKind": "oba", "x": 10, "y": 8, "facing": "north"}])";
constexpr std::string_view WITCH = R"([
    {"kind": "object", "objectKind": "cauldron", "x": 11, "y": 8},
    {"kind": "object", "objectKind": "witch", "x": 10, "y": 8}])";

}  // namespace

// Follows her for 12,000 ticks, which is 10 minutes at 20 ticks a second. She may go no further
// than 8 cells from home.
TEST(Potterers, DoSmallThingsAndComeHome) {
    Backyard here(OBA);
    const ComplexItem& oba = *here.area.find("obj-2");
    const Cell home = oba.grid_position;
    int away = 0, turns = 0;
    Cell last = home, before = home;
    for (int i = 0; i < 12'000; ++i) {
        if (i % 600 == 0) here.say(here.ada, "ping");
        here.tick();
        // This refers to the body's own position and changes with it, which is why last and before
        // are kept as copies.
        const Cell& now = oba.grid_position;
        away += now != home;
        if (now == last) continue;
        EXPECT_LE(chebyshev(now, home), 8);
        // The cell she came from has to be kept before last is overwritten.
        if (now == home) ++turns, before = last;
        last = now;
        // Home is (10,8), so a last step from (10,9) goes north, which is the way she was placed
        // to face.
        if (now == home) EXPECT_EQ(before, Cell(10, 9)) << "to face the bench";
    }
    // More than three homecomings show that she does go out, and the bound on away that she spends
    // over 2,000 of the ticks at home.
    EXPECT_GT(turns, 3);
    EXPECT_LT(away, 10'000);
    const Value& swing = here.heard(here.ada).last("tag_swing");
    EXPECT_EQ(text_of(swing, "from"), "obj-2");
    EXPECT_EQ(text_of(swing, "to"), "obj-1");
}

TEST(Potterers, AreAtHomeForSomebodysFirstVisit) {
    Backyard here(OBA);
    const ComplexItem& oba = *here.area.find("obj-2");
    const Cell home = oba.grid_position;
    // She leaves in her own time, so the test waits for it, at most 4,000 ticks.
    for (int i = 0; i < 4000 && oba.grid_position == home; ++i) here.tick();
    ASSERT_NE(oba.grid_position, home);
    here.grant("again", "ben");
    here.say(here.connect(), "hello", Value::object({{"joinGrant", "again"}}));
    EXPECT_NE(oba.grid_position, home) << "an ordinary visit";
    here.grant("first", "cat", Value::object({{"firstVisit", true}}));
    here.say(here.connect(), "hello", Value::object({{"joinGrant", "first"}}));
    // No tick has passed since the hello, so she is put back at once and does not walk.
    EXPECT_EQ(oba.grid_position, home);
    EXPECT_TRUE(here.logged("a first arrival: 1 potterer(s) home and held"));
    // She is held for at least 89 seconds of 20 ticks each. Without the hold she would wander off
    // again, as she did above.
    for (int i = 0; i < 89 * 20; ++i) {
        here.tick();
        ASSERT_EQ(oba.grid_position, home);
    }
}

TEST(Brewers, BrewAndGather) {
    Backyard here(WITCH);
    const ComplexItem& witch = *here.area.find("obj-2");
    // Two kinds lie in one cell, so that taking the whole pile would be noticed: the witch gathers
    // 20 and must leave 30.
    here.area.ground_items->place({14, 12}, 20, 1);
    here.area.ground_items->place({14, 12}, 30, 1);
    here.wait_sec(240);
    const Messages tosses = here.heard(here.ada).of("cauldron_dropped");
    ASSERT_GE(tosses.size(), 3U);
    EXPECT_EQ(text_of(tosses.front().payload, "by"), witch.id);
    EXPECT_EQ(text_of(tosses.front().payload, "cauldronId"), "obj-1");
    const Value& result = here.heard(here.ada).last("brew_result");
    EXPECT_EQ(text_of(result, "by"), witch.id);
    EXPECT_TRUE(here.area.find("obj-1")) << "her cauldron stays";
    const auto& left = here.area.ground_items->at({14, 12});
    ASSERT_EQ(left.size(), 1U) << "she takes what she gathers, and nothing else";
    EXPECT_EQ(left.front().kw, 30);
    // What a witch gathers and brews goes through no bag, so the director is asked for nothing.
    EXPECT_TRUE(here.asked().of("inventory_grant").empty() && here.asked().of("inventory_spend").empty());
    EXPECT_TRUE(here.logged("obj-2 brews at obj-1 (11,8)"));
}

TEST(Brewers, WithoutACauldronTheyAmble) {
    Backyard here(R"([{"kind": "object", "objectKind": "witch", "x": 10, "y": 8}])");
    const ComplexItem& witch = *here.area.find("obj-1");
    CellSet seen;
    // Four looks, 30 seconds apart, must find her in at least two different cells.
    for (int i = 0; i < 4; ++i) {
        here.wait_sec(30);
        seen.insert(witch.grid_position);
    }
    EXPECT_GT(seen.size(), 1U);
    EXPECT_TRUE(here.heard(here.ada).of("cauldron_dropped").empty());
}
