// Roamers on their ground, and fliers on their rounds.
#include "rules/creatures/roam_rules.h"

#include <gtest/gtest.h>

#include "core/json.h"
#include "grids.h"
#include "rules/creatures/roost_rules.h"

namespace {

// A pond that reaches the edge, deep in its middle, and high ground beside it.
AreaGrid pond() {
    // The tests name cells of this drawing by column and row: the door is (7, 8), the ramp (4, 5),
    // and the high ground fills columns 0 to 3 of rows 5 to 8. Moving a row or column moves what
    // they mean.
    return grid_of({"......wwww", "......w~~w", ".....wwwww", "..........", "....^.....", "++++/.....", "++++......",
                    "++++..l...", "++++...D..", ".........."});
}

}  // namespace

TEST(RoamRules, AKindsWaysAreHeldWithinReason) {
    // Each value is put right by itself: hops are at least 1, the pause at least 0.1, and
    // nearWater at least 0. A far hop below the near one is raised to it, so [6, 2] becomes 6 and
    // 6. A hop with one number counts as not given and takes 4 and 12. nearWater stays empty when
    // absent, which is not the same as 0.
    const struct {
        const char* block;
        int near, far;
        double pause;
        std::optional<int> near_water;
    } cases[] = {{"{}", 4, 12, 2, {}},
                 {R"({"hop": [2, 6], "pauseSec": 4, "nearWater": 2})", 2, 6, 4, 2},
                 {R"({"hop": [0, 0], "pauseSec": 0, "nearWater": -3})", 1, 1, 0.1, 0},
                 {R"({"hop": [6, 2]})", 6, 6, 2, {}},
                 {R"({"hop": [6]})", 4, 12, 2, {}}};
    for (const auto& c : cases) {
        const RoamRules::Ways ways = RoamRules::Ways::read(*Json::read(c.block));
        EXPECT_EQ(ways.near, c.near) << c.block;
        EXPECT_EQ(ways.far, c.far) << c.block;
        EXPECT_EQ(ways.pause_sec, c.pause) << c.block;
        EXPECT_EQ(ways.near_water, c.near_water) << c.block;
    }
}

TEST(RoamRules, RoamersKeepToTheirLevelAndLeaveByTheWater) {
    const AreaGrid grid = pond();
    Random random(9);
    const RoamRules::Ways ways = RoamRules::Ways::read(*Json::read(R"({"hop": [1, 9]})"));
    // A draw may find no goal, and such rounds are passed over. Where there is one, it must lie on
    // level 0 and more than 3 cells from the door at (7, 8).
    for (int i = 0; i < 300; ++i)
        if (const auto goal = RoamRules::roamer_goal(grid, {5, 4}, ways, {}, {{7, 8}}, {}, random)) {
            ASSERT_EQ(grid.level_at(*goal), 0) << *goal;
            ASSERT_TRUE(RoamRules::may_stand(grid, *goal, {}) && chebyshev(*goal, {7, 8}) > 3) << *goal;
        }
    // The side holds level-0 cells within 1 of water: (5, 1) touches the w at (6, 1), but (3, 2)
    // is two cells from the nearest water.
    const CellSet side = RoamRules::water_side(grid, 0, 1);
    EXPECT_TRUE(side.contains({5, 1}));
    EXPECT_FALSE(side.contains({7, 1})) << "deep water";
    EXPECT_FALSE(side.contains({3, 2}));
    const auto off = RoamRules::way_off(grid, side, {5, 3});
    ASSERT_TRUE(off);
    // The way off ends on a cell of the top row, and one more step NORTH from there leaves the
    // grid. Without any side cells there is no way off.
    EXPECT_EQ(off->cell, Cell(6, 0));
    EXPECT_EQ(off->way, Way::NORTH);
    EXPECT_FALSE(RoamRules::way_off(grid, {}, {5, 3}));
}

TEST(RoamRules, ADoorOpensOntoItsOwnGround) {
    const AreaGrid grid = pond();
    const CellSet ground = RoamRules::door_ground(grid, {7, 8});
    EXPECT_TRUE(ground.contains({0, 0}));
    // These are the door itself, the high ground, the ramp, the l cell and deep water, in that
    // order. Whoever steps out of the door must not be set down on them.
    for (const Cell& not_there : {Cell(7, 8), {1, 6}, {4, 5}, {6, 7}, {7, 1}}) EXPECT_FALSE(ground.contains(not_there));
    Random random(1);
    for (int i = 0; i < 50; ++i)
        ASSERT_GE(chebyshev(*RoamRules::clear_in(ground, {7, 8}, {}, random), {7, 8}), RoamRules::ARRIVAL_CLEAR);
    // Both cells are 4 away from (2, 5), so neither is farther, and the tie goes to (1, 1). An
    // empty ground gives nothing, so the result has to be checked before use.
    EXPECT_EQ(RoamRules::clear_in({{1, 1}, {3, 1}}, {2, 5}, {}, random), Cell(1, 1)) << "none is far: the farthest";
    EXPECT_FALSE(RoamRules::clear_in({}, {2, 5}, {}, random));
}

TEST(RoostRules, CircuitsLeadHomeAndFeathersFallOnTheWay) {
    AreaGrid grid(40, 40);
    Random random(4);
    const Cell home{20, 20};
    const RoamRules::Ways hops{.near = 5, .far = 11, .near_water = {}, .sits_on = {}};
    const RoostRules::Feathers feathers{.kw = 44};
    for (int i = 0; i < 300; ++i) {
        // The trips ask for 3 to 12 stops in turn. Home is never among the stops, and trip_length
        // adds the last leg back to it.
        const auto route = RoostRules::roost_trip(grid, {20, 21}, home, hops, 3 + i % 10, random);
        ASSERT_FALSE(route.empty());
        for (const Cell& cell : route) ASSERT_TRUE(grid.in_bounds(cell) && cell != home) << cell;
        const int steps = RoostRules::trip_length({20, 21}, route, home);
        const std::vector<int> plan = RoostRules::trip_feathers(feathers, steps, random);
        ASSERT_TRUE(plan.size() == 2 || plan.size() == 3);
        ASSERT_LE(plan.front(), 3);
        // Strictly rising steps mean that two feathers never fall on the same step.
        for (std::size_t n = 1; n < plan.size(); ++n) ASSERT_GT(plan[n], plan[n - 1]);
        // On trips longer than 12 steps the last feather is planned at least 3 steps before the
        // end. Shorter trips are not held to this.
        if (steps > 12) ASSERT_LE(plan.back(), steps - 3);
    }
    // Each leg counts its longer side, since a diagonal step covers both: 5 + 7 + 9 = 21, with the
    // way home included.
    EXPECT_EQ(RoostRules::trip_length({0, 0}, {{5, 2}, {5, 9}}, {0, 0}), 21);
    // A feather falls on a planned step, as 2 is in {2, 9}. It also falls early when 2 steps are
    // left to the seat and the plan still has one to come, as with {9, 15} at step 4. With 3 steps
    // left it waits, and with an empty plan nothing falls even at the seat.
    const struct {
        int flown;
        std::vector<int> plan;
        std::optional<int> to_seat;
        bool due;
    } cases[] = {{2, {2, 9}, {}, true}, {1, {2, 9}, {}, false}, {4, {9, 15}, {}, false},
                 {4, {9, 15}, 2, true}, {4, {9, 15}, 3, false}, {99, {}, 0, false}};
    for (const auto& c : cases) EXPECT_EQ(RoostRules::feather_due(c.flown, c.plan, c.to_seat), c.due) << c.flown;
}
