// Potterers at home: what they do next, and ways that always lead back.
#include "rules/creatures/potter_rules.h"

#include <gtest/gtest.h>

#include <set>
#include <string>
#include <utility>

#include "core/json.h"
#include "grids.h"

TEST(PotterRules, DecideByTheClockAndTheirPlace) {
    using PotterRules::Decision, PotterRules::Mode;
    // The clock reads 1000 in every case. A time equal to it is due, and one millisecond more
    // still waits. While a way is left, OUT and BACK step on and their time isn't asked. On the
    // way back without a way, that time decides between waiting and another try for home.
    const struct {
        PotterRules::State state;
        bool has_way, is_home;
        Decision decision;
    } cases[] = {
        {{Mode::HOME, 1000}, false, true, Decision::START},    {{Mode::HOME, 1001}, false, true, Decision::WAIT},
        {{Mode::HOME, 1000}, false, false, Decision::GO_HOME},  // somebody carried it away
        {{Mode::HOME, 0, 1001}, false, true, Decision::WAIT},   // held
        {{Mode::OUT, 5000}, true, false, Decision::STEP},      {{Mode::OUT, 5000}, false, false, Decision::ARRIVED},
        {{Mode::LINGER, 1001}, false, false, Decision::WAIT},  {{Mode::LINGER, 1000}, false, false, Decision::GO_HOME},
        {{Mode::BACK, 5000}, true, false, Decision::STEP},     {{Mode::BACK, 5000}, false, true, Decision::RESTED},
        {{Mode::BACK, 5000}, false, false, Decision::WAIT},    {{Mode::BACK, 1000}, false, false, Decision::GO_HOME},
    };
    for (const auto& c : cases)
        EXPECT_EQ(PotterRules::decide(c.state, c.has_way, c.is_home, 1000), c.decision)
            << static_cast<int>(c.state.mode) << ' ' << c.state.next_ms;
}

TEST(PotterRules, HabitsTakeTheirDefaultsForWhatMakesNoSense) {
    // A range with one number falls back to its default, here 60 at the low end, and doesn't spoil
    // the good range beside it. walkCells of 0 is raised to 1, and reach, which is not given,
    // becomes 6.
    const auto habits =
        PotterRules::Habits::read(*Json::read(R"({"restSec": [5], "busySec": [1, 2], "walkCells": 0, "by": ["bed"]})"));
    EXPECT_EQ(habits.rest.low_sec, 60);
    EXPECT_EQ(habits.busy.high_sec, 2);
    EXPECT_EQ(habits.walk_cells, 1);
    EXPECT_EQ(habits.reach, 6);
    Random random(1);
    // The set folds repeated draws together, so its size counts different things and not draws.
    std::set<std::pair<int, std::string>> things;
    for (int i = 0; i < 100; ++i) {
        const auto thing = PotterRules::choose(habits, random);
        things.emplace(thing.sort, thing.kind);
    }
    EXPECT_EQ(things.size(), 3U);
}

TEST(PotterRules, WaysKeepNearHomeAndOffTheDoors) {
    const AreaGrid grid = grid_of({"............",  //
                                   "............",  //
                                   "...####.....",  //
                                   "......#.....",  //
                                   "......#...D.",  //
                                   "............",  //
                                   "............"});
    // Home is (4, 4) and the reach is 3. The places to keep off are given by cell and not read
    // from the drawing, where (3, 6) is plain ground.
    const PotterRules::Ground ground{grid, {4, 4}, 3, PotterRules::around({{10, 4}, {3, 6}})};
    Random random(7);
    for (int i = 0; i < 50; ++i) {
        const auto goal = PotterRules::round_goal(ground, 3, random);
        ASSERT_TRUE(goal);
        const auto out = ground.path_to(ground.home, *goal);
        ASSERT_EQ(out.back(), *goal);
        for (const Cell& cell : out) EXPECT_TRUE(ground.may_be(cell)) << cell;
        // A goal is of use only if there is a way back from it, so the return is asked for each
        // goal and not just the way out.
        EXPECT_FALSE(PotterRules::home_path(ground, *goal, Way::NORTH).empty());
    }
    EXPECT_FALSE(PotterRules::round_goal(ground, 4, random)) << "beyond its reach";
    // The first place is itself wall, so one stands beside it, on (5, 3), one cell from home. The
    // other place, (11, 0), is 7 cells from home, and its nearest neighbours still lie beyond the
    // reach of 3.
    EXPECT_EQ(PotterRules::stand_by(ground, {{6, 3}, {11, 0}}), Cell(5, 3));
    EXPECT_FALSE(PotterRules::stand_by(ground, {{11, 0}}));
}

TEST(PotterRules, TheLastStepHomeGoesTheWayThatOneFacesThere) {
    const AreaGrid grid = grid_of({".......", ".......", "...T...", ".......", "......."});
    // To come in facing EAST, the last step must start at (2, 3), west of home. From (5, 3) that
    // makes four steps instead of the two of the straight way. Facing SOUTH would need (3, 2),
    // where the tree stands, so the facing is given up and the short way taken.
    const PotterRules::Ground ground{grid, {3, 3}, 3, {}};
    const struct {
        Cell at;
        Way faces;
        std::size_t steps;
        Cell before_last;
    } cases[] = {
        {{5, 3}, Way::EAST, 4, {2, 3}},   // around its home, or over it
        {{3, 4}, Way::NORTH, 1, {}},      // it is there already
        {{1, 3}, Way::SOUTH, 2, {2, 3}},  // behind it is a tree
        {{1, 3}, Way::NONE, 2, {2, 3}},  {{3, 3}, Way::NORTH, 0, {}},
    };
    for (const auto& c : cases) {
        const auto path = PotterRules::home_path(ground, c.at, c.faces);
        ASSERT_EQ(path.size(), c.steps) << c.at << ' ' << c.faces;
        // The path leaves out the cell one starts from, so the cell before the last is at steps -
        // 2. As steps is unsigned, 0 or 1 would wrap round to a huge index, and an empty path has
        // no back().
        if (c.steps > 1) EXPECT_EQ(path[c.steps - 2], c.before_last) << c.at << ' ' << c.faces;
        if (c.steps > 0) EXPECT_EQ(path.back(), ground.home);
    }
}
