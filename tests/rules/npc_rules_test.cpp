// Bodies that nobody drives: where they stand, and how they get on.
#include "rules/creatures/npc_rules.h"

#include <gtest/gtest.h>

#include <set>

#include "grids.h"

using NpcRules::Footing;

// Each letter of stands answers for the cell in the same column of the one-row grid. BIRD has
// neither water nor lava set and still stands on w and l, while WALKER, with every field at its
// default, is refused there. ROAMER loses the / that the other four keep, because it turns ramps
// off.
TEST(NpcRules, EachStandsOnItsOwnGround) {
    const AreaGrid grid = grid_of({".w~lo^/D#"});
    constexpr Footing WALKER, SWIMMER{.deep = true, .water = true}, SALAMANDER{.lava = true},
        BIRD{.dry = false, .deep = true, .hole = true}, ROAMER{.water = true, .ramps = false};
    const struct {
        Footing footing;
        const char* stands;  // on which cells of the row
    } cases[] = {{WALKER, "x.....x.."},
                 {SWIMMER, "xxx...x.."},
                 {SALAMANDER, "x..x..x.."},
                 {BIRD, "xxxxx.x.."},
                 {ROAMER, "xx......."}};
    for (const auto& c : cases) {
        std::string stands;
        for (int x = 0; x < grid.width; ++x) stands += NpcRules::may_stand(grid, {x, 0}, {}, c.footing) ? 'x' : '.';
        EXPECT_EQ(stands, c.stands);
    }
    // With an empty crowd the WALKER row above was allowed this same cell, so the refusal comes
    // from the crowd alone, and share lifts it.
    Occupancy crowd;
    crowd.take({0, 0});
    EXPECT_FALSE(NpcRules::may_stand(grid, {0, 0}, crowd));
    EXPECT_TRUE(NpcRules::may_stand(grid, {0, 0}, crowd, {.share = true}));
}

TEST(NpcRules, TheNextStepIsTheOneThatBringsItCloser) {
    const AreaGrid grid = grid_of({"..........",  //
                                   "..D.......",  //
                                   "......~...",  //
                                   "...###~...",  //
                                   "......~..."});
    // One step is judged at a time, not a whole way. From (4, 2) the three cells to the south are
    // wall, so the answer is NONE, although a way round by the west exists. From (5, 2) deep water
    // bars the east, and NORTHEAST to (6, 1) still gains ground. The goal (2, 1) is a door, so the
    // diagonal onto it is refused and SOUTH is taken.
    const struct {
        Cell at, goal;
        Way way;
    } cases[] = {{{7, 2}, {9, 4}, Way::SOUTHEAST}, {{0, 0}, {5, 0}, Way::EAST},     {{4, 4}, {4, 4}, Way::NONE},
                 {{5, 2}, {9, 2}, Way::NORTHEAST}, {{4, 2}, {4, 4}, Way::NONE},     {{1, 0}, {2, 1}, Way::SOUTH},
                 {{4, 4}, {4, 0}, Way::NONE},      {{6, 0}, {0, 4}, Way::SOUTHWEST}};
    for (const auto& c : cases)
        EXPECT_EQ(NpcRules::step_toward(grid, c.at, c.goal, {}), c.way) << c.at << " to " << c.goal;
    EXPECT_EQ(NpcRules::step_toward(grid, {5, 2}, {9, 2}, {}, {.dry = false, .deep = true}), Way::EAST);
    EXPECT_EQ(NpcRules::heading({4, 4}, {9, 9}), Way::SOUTHEAST);
    // The grid is ten cells wide, so x = 9 is its last column and a step east would land on x =
    // 10.
    EXPECT_TRUE(NpcRules::steps_off(grid, {9, 3}, Way::EAST));
    EXPECT_FALSE(NpcRules::steps_off(grid, {9, 3}, Way::WEST));
}

TEST(NpcRules, StrollersStayAroundHomeAndDriftersGoOn) {
    const AreaGrid grid = grid_of({"..........", "..D..~....", ".....~....", ".....~....", "..........", ".........."});
    Random random(3);
    std::set<std::pair<int, int>> seen;
    for (int i = 0; i < 200; ++i) {
        // The square of 3 around (3, 3) is cut to 42 cells by the lower edge. Without home, the
        // door and three cells of deep water 37 are left, so more than 15 different goals show a
        // real spread.
        const auto goal = NpcRules::wander_goal(grid, {3, 3}, {3, 3}, 3, {}, random);
        ASSERT_TRUE(goal);
        ASSERT_TRUE(chebyshev(*goal, {3, 3}) <= 3 && *goal != Cell(3, 3) && NpcRules::may_stand(grid, *goal, {}));
        seen.emplace(goal->x, goal->y);
    }
    EXPECT_GT(seen.size(), 15U);
    int kept = 0;
    for (int i = 0; i < 400; ++i) {
        const Way way = NpcRules::drift_heading(random, Way::EAST);
        ASSERT_NE(way, Way::NONE);
        kept += way == Way::EAST;
        // drift_goal gets no grid, so its goal isn't checked against the ground and may even have
        // negative coordinates.
        ASSERT_TRUE(chebyshev(NpcRules::drift_goal({0, 0}, way, random), {0, 0}) >= 3);
    }
    EXPECT_TRUE(kept > 200 && kept < 330) << kept;
}

TEST(NpcRules, FliersCrossHoles) {
    // The hole is at (1, 0), the wall at (1, 1) and the door at (2, 1). Going east from (0, 2)
    // leads to (1, 2), two rows away from the hole. A flier may enter the hole's cell, but wall,
    // door and the edge of the grid stop it like anybody else.
    const AreaGrid grid = grid_of({".o.", ".#D", "..."});
    EXPECT_TRUE(NpcRules::touches_hole(grid, {0, 0}, Way::EAST));
    EXPECT_FALSE(NpcRules::touches_hole(grid, {0, 2}, Way::EAST));
    EXPECT_TRUE(NpcRules::flier_step_ok(grid, {0, 0}, Way::EAST));
    EXPECT_FALSE(NpcRules::flier_step_ok(grid, {0, 0}, Way::SOUTHEAST)) << "into the wall";
    EXPECT_FALSE(NpcRules::flier_step_ok(grid, {1, 0}, Way::SOUTHEAST)) << "into the door";
    EXPECT_FALSE(NpcRules::flier_step_ok(grid, {0, 0}, Way::NORTH));
}
