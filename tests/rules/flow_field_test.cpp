/*
 * Checks the fields that tell for each cell which way to step towards a target, and the manager
 * that keeps one field for each named target. Fields are judged by walking them: a walker follows
 * the ways through Movement::try_move, so they have to agree with what movement allows. In the
 * manager a new target merely waits until process() works it off, and until then its direction is
 * NONE. Changed ground counts only after forget_ground().
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "grids.h"
#include "rules/world/flow_field_manager.h"
#include "rules/world/movement.h"

using Flow = FlowFieldManager;

namespace {

// Steps from here to where the field ends; -1 when the way is none.
int steps_to_target(const Flow::Field& field, const AreaGrid& grid, Cell at, const Cell& target) {
    // The limit catches a field that leads in a circle, which then gives -1 as a blocked step
    // does.
    for (int steps = 0; steps < 1000; ++steps) {
        if (at == target) return steps;
        const auto dir = field[grid.index_of({at.x, at.y})];
        // A new walker for each step, so nothing carries over from the one before.
        ComplexItem walker = ComplexItem::player("w", "", at);
        if (dir == Way::NONE || Movement::try_move(walker, dir, grid).result != Movement::OK) return -1;
        at = walker.grid_position;
    }
    return -1;
}

long without_way(const Flow::Field& field) { return std::count(field.begin(), field.end(), Way::NONE); }

}  // namespace

TEST(FlowField, LeadsRoundWhatIsInTheWay) {
    const AreaGrid grid = AreaGrid::build_test_map();
    const Flow::Field field = Flow::compute(grid, {5, 7});
    // Three steps in a straight line, so six shows that the way goes round.
    EXPECT_EQ(steps_to_target(field, grid, {5, 4}, {5, 7}), 6);
    EXPECT_EQ(steps_to_target(field, grid, {8, 8}, {5, 7}), 3);
    // A target outside the grid or on another layer leaves all 100 cells without a way.
    EXPECT_EQ(without_way(Flow::compute(grid, {10, 0})), 100);
    EXPECT_EQ(without_way(Flow::compute(grid, {0, 0, 1})), 100);
}

TEST(FlowField, EveryWayCanBeWalked) {
    const AreaGrid grid = grid_of({"....~~...b..",  //
                                   ".##.~~..+/..",  //
                                   ".#...~.+++..",  //
                                   ".#.^.~./++T.",  //
                                   "...o.~......",  //
                                   "-\\...~.D..##", "--....w...#."});
    for (const Cell target : {Cell{0, 0}, Cell{8, 2}, Cell{0, 6}, Cell{5, 3}, Cell{11, 3}}) {
        const Flow::Field field = Flow::compute(grid, target);
        // A cell with a way must arrive in more than 0 steps. Walking from the target itself gives
        // 0, so its own cell has to hold NONE.
        for (int y = 0; y < grid.height; ++y)
            for (int x = 0; x < grid.width; ++x)
                if (field[grid.index_of({x, y})] != Way::NONE)
                    EXPECT_GT(steps_to_target(field, grid, {x, y}, target), 0) << Cell{x, y} << " to " << target;
        // Only what is closed, sealed off or deep water has none.
        EXPECT_LT(without_way(field), 26) << target;
    }
    // Index 5 is (5, 0), in the water of the top row. The empty third argument bars nothing, and
    // then that cell does get a way.
    EXPECT_EQ(Flow::compute(grid, {0, 0})[5], Way::NONE) << "nobody is led through deep water";
    EXPECT_EQ(Flow::compute(grid, {0, 0}, {})[5], Way::WEST) << "unless nothing is barred";
}

TEST(FlowField, LeadsUpToAWallThatIsTheTarget) {
    const AreaGrid grid = grid_of({".....", ".###.", ".#.#.", ".###.", "....."});
    const Flow::Field field = Flow::compute(grid, {1, 1});
    EXPECT_EQ(field[0], Way::SOUTHEAST);
    EXPECT_EQ(field[1], Way::SOUTH);
    EXPECT_EQ(field[5], Way::EAST);
    // The eight wall cells, the target among them, and the one that they seal in.
    EXPECT_EQ(without_way(field), 9);
}

TEST(FlowFieldManager, WorksOffWhatWaitsWithinItsTime) {
    AreaGrid grid(8, 8);
    Flow manager(grid);
    manager.set_target("a", {1, 1});
    manager.set_target("b", {2, 2});
    manager.set_target("c", {3, 3});
    // A new target for a name replaces the old one, and the same target again changes nothing, so
    // three wait and not five.
    manager.set_target("a", {5, 5});
    manager.set_target("a", {5, 5});
    EXPECT_EQ(manager.dirty_count(), 3U);
    EXPECT_EQ(manager.direction_at("a", 0, 0), Way::NONE);
    // Even with no time at all one field is worked off, so what waits can't wait for ever.
    EXPECT_EQ(manager.process(0), 1);
    EXPECT_EQ(manager.direction_at("a", 4, 4), Way::SOUTHEAST);
    // Removed while it still waits, "b" is never computed: only "c" is left, which makes two
    // fields in all.
    manager.remove_target("b");
    EXPECT_EQ(manager.process(1'000'000), 1);
    EXPECT_EQ(manager.process(1'000'000), 0);
    EXPECT_EQ(manager.fields_computed, 2);

    // A full column between (0, 0) and the target at (5, 5), so once it is noticed there is no way
    // across.
    for (int y = 0; y < 8; ++y) grid.set_ground({4, y}, 19);
    manager.recompute_all();
    manager.process(1'000'000);
    EXPECT_EQ(manager.direction_at("a", 0, 0), Way::SOUTHEAST) << "it still remembers the old ground";
    manager.forget_ground();
    // Forgetting the ground puts both remaining targets back in the queue by itself.
    EXPECT_EQ(manager.dirty_count(), 2U);
    manager.process(1'000'000);
    EXPECT_EQ(manager.direction_at("a", 0, 0), Way::NONE);
    // x = 8 is just outside the grid and gets NONE rather than a cell of the next row.
    EXPECT_EQ(manager.direction_at("a", 8, 0), Way::NONE);

    manager.remove_target("a");
    EXPECT_FALSE(manager.has_target("a"));
    EXPECT_EQ(manager.direction_at("a", 4, 4), Way::NONE);
}
