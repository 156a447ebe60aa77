// The edges of rings, and the doors of tag.
#include <gtest/gtest.h>

#include "core/json.h"
#include "rules/rounds/duel_rules.h"
#include "rules/rounds/tag_rules.h"

// Checks duel rings and tag by calling their rules as plain functions on hand-made regions, cells
// and names. Most expectations sit in tables, one row to a state or a setting, and each failure
// prints the row it came from. The ring is followed from who may cross its edge, through how long
// a fight may last, to where somebody outside it can be put. Tag is asked only whom a touch
// reaches.
TEST(DuelRules, SayWhoCrossesTheEdge) {
    using State = DuelRules::State;
    const struct {
        State state;
        bool stranger_in, admitted_in, creature_in, anyone_out;
    } cases[] = {
        {State::EMPTY, false, false, true, true},   {State::WAITING, false, false, true, true},
        {State::INTRO, false, false, false, false}, {State::FIGHTING, false, false, false, false},
        {State::OVER, false, true, false, true},
    };
    for (const auto& c : cases) {
        const auto may = [&](bool entering, bool is_body, bool admitted) {
            return DuelRules::may_cross(c.state, {entering, is_body, admitted});
        };
        const std::string_view state = DuelRules::word_of(c.state);
        EXPECT_EQ(may(true, true, false), c.stranger_in) << state;
        EXPECT_EQ(may(true, true, true), c.admitted_in) << state;
        EXPECT_EQ(may(true, false, false), c.creature_in) << state;
        EXPECT_EQ(may(false, true, true), c.anyone_out) << state;
        EXPECT_EQ(may(false, false, false), c.anyone_out) << state;
    }
}

TEST(DuelRules, LimitAFightAsTheRingSays) {
    const struct {
        const char* arena;
        // Seconds become milliseconds and fractions survive, so 1.5 gives 1500. A missing,
        // negative or quoted value gives 0, and 99999 seconds is cut to 3'600'000, one hour.
        std::int64_t limit_ms;
    } cases[] = {{"{}", 0},
                 {R"({"timeoutSec": 120})", 120'000},
                 {R"({"timeoutSec": -5})", 0},
                 {R"({"timeoutSec": "120"})", 0},
                 {R"({"timeoutSec": 1.5})", 1500},
                 {R"({"timeoutSec": 99999})", 3'600'000}};
    for (const auto& c : cases) {
        Region ring;
        ring.arena = *Json::read(c.arena);
        EXPECT_EQ(DuelRules::timeout_ms(ring), c.limit_ms) << c.arena;
    }
}

TEST(DuelRules, FindTheNearestCellOutside) {
    const AreaGrid grid(16, 16);
    Region ring;
    // The ring covers x 6 to 11 and y 2 to 7, so the first two answers lie one step beyond its
    // west and south edges.
    ring.rect = {6, 2, 6, 6};
    Occupancy taken;
    EXPECT_EQ(DuelRules::outside_cell(grid, ring, {6, 4}, taken, {}), Cell(5, 4));
    EXPECT_EQ(DuelRules::outside_cell(grid, ring, {8, 7}, taken, {}), Cell(8, 8));
    // With (5, 4) full, (5, 3) and (5, 5) are equally near, and the upper one is expected.
    taken.take_whole({5, 4});
    EXPECT_EQ(DuelRules::outside_cell(grid, ring, {6, 4}, taken, {}), Cell(5, 3));
}

TEST(TagRules, TouchWhoIsBesideIt) {
    // Each runner but the first fails for one reason: "far" is two cells off, "above" differs in
    // its third coordinate, and "idle" is beside the toucher but not among the players.
    const std::vector<TagRules::Runner> runners = {
        {"near", {5, 5}}, {"far", {6, 4}}, {"above", {4, 5, 1}}, {"idle", {3, 4}}};
    const std::set<AccountId> players = {"near", "far", "above"};
    EXPECT_EQ(TagRules::touches({4, 4}, runners, players, ""), std::vector<AccountId>{"near"});
    // The last argument names somebody who can't be touched just now, even from the next cell.
    EXPECT_TRUE(TagRules::touches({4, 4}, runners, players, "near").empty());
}
