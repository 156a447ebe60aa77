// Where things that spells make may go.
#include "rules/spells/made_things.h"

#include <gtest/gtest.h>

#include "rules/grids.h"

TEST(MadeThings, FindTheNearestWater) {
    const AreaGrid pond = grid_of({"..w...~", ".w~w.l.", "..w..m.", "......."});
    const Cell nowhere{-1, -1};
    const struct {
        Cell from;
        const char* on;
        int reach;
        Cell found;
    } cases[] = {
        {{2, 1}, "water", 0, {2, 1}},  // deep water is water
        {{0, 0}, "water", 1, {1, 1}},  // across a corner
        {{0, 3}, "water", 1, nowhere},
        {{2, 0}, "deep-water", 1, {2, 1}},
        {{4, 0}, "water", 1, {3, 1}},  // neither mud nor lava
        {{5, 2}, "water", 1, nowhere},
        {{5, 3}, "deep-water", 3, {6, 0}},  // no farther rings away than (2, 1), but straighter
    };
    for (const auto& c : cases) {
        const auto found = MadeThings::water_near(pond, c.from, c.on, c.reach, [](const Cell&) { return true; });
        EXPECT_EQ(found.value_or(nowhere), c.found) << c.on << " from " << c.from;
    }
    const auto none_free = MadeThings::water_near(pond, {2, 0}, "deep-water", 1, [](const Cell&) { return false; });
    EXPECT_FALSE(none_free);
}

TEST(MadeThings, MoveUntilTheyFit) {
    const AreaGrid yard = grid_of({"......", "...#..", "......"});
    const auto is_open = [&](const Cell& cell) { return yard.is_walkable(cell); };
    EXPECT_EQ(MadeThings::anchor_near("table", {0, 1}, is_open), Cell(0, 1)) << "three cells wide";
    EXPECT_EQ(MadeThings::anchor_near("table", {1, 1}, is_open), Cell(1, 0));
    EXPECT_EQ(MadeThings::anchor_near("table", {9, 1}, is_open), std::nullopt);
}

TEST(MadeThings, HaveIdsOfTheirOwn) {
    EXPECT_EQ(MadeThings::id_stem("fire-hound"), "fire-hound");
    EXPECT_EQ(MadeThings::id_stem("cauldron"), "made-cauldron") << "a player's own one is cauldron-1";
}
