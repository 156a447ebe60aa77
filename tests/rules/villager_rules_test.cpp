// Where villagers want to go.
#include "rules/people/villager_rules.h"

#include <gtest/gtest.h>

#include "rules/creatures/npc_rules.h"
#include "rules/grids.h"

namespace {

Portal door_to(std::string area, std::string special = {}) {
    Portal door;
    door.dest_area_id = std::move(area);
    door.dest_special = std::move(special);
    return door;
}

AreaGrid green_with_doors() {
    AreaGrid grid(30, 30);
    grid.set_portal({0, 15}, door_to("wilds"));
    grid.set_portal({29, 15}, door_to("lair"));
    grid.set_portal({15, 0}, door_to("wilds", "home_area"));
    return grid;
}

}  // namespace

TEST(VillagerRules, ErrandsLeadFarWhereThereIsRoom) {
    const AreaGrid green = green_with_doors(), room(5, 5);
    Random random(2);
    for (int i = 0; i < 100; ++i) {
        const auto goal = VillagerRules::errand_goal(green, {15, 15}, {}, random);
        ASSERT_TRUE(goal && NpcRules::may_stand(green, *goal, {}));
        EXPECT_GE(chebyshev(*goal, {15, 15}), VillagerRules::ERRAND_MIN_CELLS);
        EXPECT_NE(VillagerRules::errand_goal(room, {2, 2}, {}, random).value_or(Cell(2, 2)), Cell(2, 2));
    }
}

// Walls are run into only by those who go straight ahead and don't look before.
TEST(VillagerRules, NobodyRunsIntoWalls) {
    const AreaGrid yard = grid_of({"............",  //
                                   "............",  //
                                   "..########..",  //
                                   ".........#..",  //
                                   ".........#..",  //
                                   ".........#..",  //
                                   "............"});
    const Cell inside{7, 4}, outside{11, 1};
    EXPECT_EQ(VillagerRules::walk(yard, {0, 0}, {3, 1}), Way::EAST);
    EXPECT_EQ(VillagerRules::walk(yard, inside, outside), Way::NONE);
    Random random(2);
    for (int i = 0; i < 100; ++i) {
        const auto goal = VillagerRules::errand_goal(yard, inside, {}, random);
        ASSERT_TRUE(goal);
        const Way way = VillagerRules::walk(yard, inside, *goal);
        const Cell seen = *goal + step_of(way);
        EXPECT_TRUE(way != Way::NONE && (!yard.in_bounds(seen) || yard.is_walkable(seen))) << *goal;
    }
}

TEST(VillagerRules, ALongWayRoundIsWalkedInStraightPieces) {
    const AreaGrid maze = grid_of({"....#....",  //
                                   ".##.#.##.",  //
                                   ".#..#..#.",  //
                                   ".#.###.#.",  //
                                   ".#.....#.",  //
                                   ".#######D"});
    const Cell begin{0, 5}, door{8, 5};
    Cell at = begin;
    int pieces = 0;
    for (auto detour = VillagerRules::detour(maze, at, door); detour; detour = VillagerRules::detour(maze, at, door)) {
        ASSERT_TRUE(VillagerRules::walk(maze, at, *detour) != Way::NONE && ++pieces < 10) << at << *detour;
        at = *detour;
    }
    EXPECT_NE(VillagerRules::walk(maze, at, door), Way::NONE);
    EXPECT_GT(pieces, 2);
    const AreaGrid halves = grid_of({"..#.."});
    EXPECT_FALSE(VillagerRules::detour(halves, {0, 0}, {4, 0})) << "no way leads there";
}

TEST(VillagerRules, DoorsAreThoseThatTheyMayUse) {
    const AreaGrid grid = green_with_doors();
    Random random(2);
    const std::set<std::string> both = {"wilds", "lair"};
    const struct {
        Cell at;
        std::set<std::string> areas;
        std::optional<Cell> door;
    } cases[] = {
        {{15, 15}, {"wilds"}, Cell(0, 15)}, {{15, 15}, {}, std::nullopt},       {{1, 15}, both, Cell(29, 15)},
        {{29, 15}, both, Cell(0, 15)},      {{1, 14}, {"wilds"}, std::nullopt},
    };
    for (const auto& c : cases)
        for (int i = 0; i < 20; ++i) EXPECT_EQ(VillagerRules::door_goal(grid, c.at, c.areas, random), c.door) << c.at;
    EXPECT_EQ(VillagerRules::nearest_door(grid, {25, 14}), Cell(29, 15));
    EXPECT_FALSE(VillagerRules::nearest_door(AreaGrid(5, 5), {1, 1}));
    EXPECT_EQ(VillagerRules::step_onto({1, 15}, {0, 15}), Way::WEST);
    EXPECT_EQ(VillagerRules::step_onto({3, 15}, {0, 15}), Way::NONE);
}
