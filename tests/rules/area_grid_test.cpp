#include "rules/world/area_grid.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "core/log.h"
#include "grids.h"
#include "json.h"

namespace {

long walls_in(const AreaGrid& grid) { return std::count(grid.cells.begin(), grid.cells.end(), AreaGrid::CELL_WALL); }

}  // namespace

TEST(AreaGrid, WhatACellLetsPass) {
    const AreaGrid grid = grid_of({".#DTb^o"});
    const struct {
        const char* what;
        bool walk, jump_over, squeeze;
    } cases[] = {
        {"grass", true, true, true},    {"a wall", false, false, false},      {"a door", true, true, true},
        {"a tree", false, false, true}, {"a bush", false, true, true},        {"a mountain", false, true, false},
        {"a hole", false, true, false}, {"the outside", false, false, false},
    };
    for (int x = 0; x < 8; ++x) {
        EXPECT_EQ(grid.is_walkable({x, 0}), cases[x].walk) << cases[x].what;
        EXPECT_EQ(grid.can_jump_over({x, 0}), cases[x].jump_over) << cases[x].what;
        EXPECT_EQ(grid.permits_squeeze({x, 0}), cases[x].squeeze) << cases[x].what;
    }
}

TEST(AreaGrid, GroundOpensAndClosesOnlyWhatIsGround) {
    AreaGrid grid = grid_of({".#DT"});
    for (int x = 0; x < 4; ++x) EXPECT_TRUE(grid.set_ground({x, 0}, 52));
    EXPECT_FALSE(grid.is_walkable({0, 0}));
    EXPECT_TRUE(grid.is_walkable({2, 0})) << "a door stays open on a mountain";
    grid.set_walkable({3, 0}, true);
    EXPECT_FALSE(grid.is_walkable({3, 0})) << "a thing that goes leaves the mountain";
    grid.set_ground({0, 0}, 0);
    EXPECT_TRUE(grid.is_hole({0, 0}));
    for (int x = 0; x < 4; ++x) grid.set_ground({x, 0}, 2);
    EXPECT_TRUE(grid.is_walkable({0, 0}));
    EXPECT_FALSE(grid.is_walkable({1, 0})) << "a wall stays";
    EXPECT_TRUE(grid.is_walkable({3, 0}));

    const std::uint64_t before = grid.version;
    for (const auto& [cell, kw] : {std::pair{Cell{0, 0}, -1}, {Cell{0, 0}, 65}, {Cell{4, 0}, 2}, {Cell{0, 0, 1}, 2}})
        EXPECT_FALSE(grid.set_ground(cell, kw)) << cell << ' ' << kw;
    EXPECT_EQ(grid.version, before);
}

TEST(AreaGrid, StepsMeetOnlyWhereLevelsDo) {
    const AreaGrid grid = grid_of({".......",   //
                                   "..././+",   //
                                   "...+++.",   //
                                   "../++..",   //
                                   "..~....",   //
                                   "...\\...",  //
                                   "...-..."});
    const struct {
        Cell from;
        Step step;
        bool meet;
        const char* why;
    } cases[] = {
        {{1, 3}, {1, 0}, true, "onto a ramp at its low end"},
        {{2, 3}, {1, 0}, true, "from its high end onto the top"},
        {{3, 3}, {-1, 0}, true, "and back"},
        {{2, 2}, {0, 1}, false, "onto its flank"},
        {{1, 2}, {1, 1}, false, "diagonally onto a ramp"},
        {{3, 3}, {1, -1}, true, "diagonally on the top"},
        {{3, 3}, {0, 1}, false, "off the cliff"},
        {{3, 4}, {0, -1}, false, "up the cliff"},
        {{3, 1}, {0, 1}, true, "up a ramp that rises south"},
        {{3, 0}, {0, 1}, true, "onto it from the north"},
        {{3, 4}, {0, 1}, true, "from the grass down a ramp"},
        {{3, 5}, {0, 1}, true, "and on to the low ground"},
        {{4, 6}, {-1, 0}, false, "into low ground over its edge"},
        {{2, 3}, {0, 1}, false, "off a ramp's flank into water"},
        {{1, 4}, {1, 0}, true, "into deep water"},
    };
    for (const auto& c : cases) EXPECT_EQ(grid.step_levels_meet(c.from, c.step), c.meet) << c.why;
}

TEST(AreaGrid, RampsFollowTheirNeighbours) {
    AreaGrid grid = grid_of({"...", "./.", "..."});
    EXPECT_EQ(grid.ramp_dir_at({1, 1}), AreaGrid::RAMP_NONE);
    grid.set_ground({0, 1}, 26);
    EXPECT_EQ(grid.ramp_dir_at({1, 1}), AreaGrid::RAMP_WEST);
    grid.set_ground({1, 0}, 26);
    EXPECT_EQ(grid.ramp_dir_at({1, 1}), AreaGrid::RAMP_NORTH);
    EXPECT_EQ(grid.edge_level({1, 1}, AreaGrid::RAMP_NORTH), 1);
    EXPECT_EQ(grid.edge_level({1, 1}, AreaGrid::RAMP_EAST), AreaGrid::LEVEL_NONE);

    // Painted at once, the ground gives the same ramps as cell by cell.
    AreaGrid whole(3, 3);
    whole.apply_ground({2, 26, 2, 26, 9, 2, 2, 2, 2});
    EXPECT_EQ(whole.ramp_dirs, grid.ramp_dirs);
    EXPECT_EQ(whole.levels, grid.levels);
}

TEST(AreaGrid, ReadsAnAreaFromItsPayload) {
    const AreaGrid grid = AreaGrid::from_area_payload(json(R"({
        "width": 3, "height": 1, "ground": [2, 0, 52.0],
        "portals": [7, {"x": 9}, {"x": 2, "name": "Cave", "leavesTag": true, "look": "arch"},
                    {"x": 0, "home": true, "arriveX": 4, "arriveY": 5}]})"));
    EXPECT_TRUE(grid.is_hole({1, 0}));
    ASSERT_EQ(grid.portals.size(), 2U);
    const Portal* cave = grid.get_portal({2, 0});
    ASSERT_TRUE(cave);
    EXPECT_EQ(cave->dest_name, "Cave");
    EXPECT_EQ(cave->dest_area_id, "");
    EXPECT_EQ(cave->look, "arch");
    EXPECT_FALSE(cave->dest_tag);
    EXPECT_FALSE(cave->arrival);
    EXPECT_EQ(grid.get_portal({0, 0})->dest_special, "home_area");
    EXPECT_EQ(grid.get_portal({0, 0})->arrival, Cell(4, 5));

    EXPECT_EQ(walls_in(AreaGrid::from_area_payload(Value())), 4);
    const AreaGrid arena = AreaGrid::from_area_payload(json(R"({"map": "arena64", "width": 5})"));
    EXPECT_EQ(walls_in(arena), 273);
    EXPECT_TRUE(arena.is_walkable({12, 16}) && arena.is_walkable({32, 5}) && arena.is_walkable({32, 32}));
    EXPECT_FALSE(arena.is_walkable({13, 16}) || arena.is_walkable({32, 6}));
}

TEST(AreaGrid, RefusesWhatCannotBeAnArea) {
    std::vector<std::string> said;
    const Log::Catch log([&](Log::Level, std::string_view line) { said.emplace_back(line); });

    const AreaGrid vast =
        AreaGrid::from_area_payload(json(R"({"width": 1e300, "height": 99999999999, "layers": 4000000000})"));
    EXPECT_EQ(vast.width, 10) << "no number counts as none";
    EXPECT_EQ(vast.height, AreaGrid::MAX_SIDE);
    EXPECT_EQ(vast.layers, AreaGrid::MAX_LAYERS);
    EXPECT_EQ(AreaGrid::build_for_area(-4, 0, 0).cells.size(), 1U);

    AreaGrid grid(2, 2);
    EXPECT_FALSE(grid.apply_ground({52, 52, 52}));
    EXPECT_FALSE(grid.apply_ground(AreaGrid::decode_ground(json(R"([52, "two", 52, 52])"))));
    EXPECT_EQ(grid.version, 0U);
    EXPECT_TRUE(grid.apply_ground(AreaGrid::decode_ground(json("[52, 99, -1, 1e300]"))));
    EXPECT_EQ(grid.ground, (std::vector<std::uint8_t>{52, 2, 2, 2}));
    EXPECT_THAT(said, testing::ElementsAre(testing::HasSubstr("too large"),
                                           "AreaGrid.apply_ground: 3 values for a 2x2x1 grid (4 cells) — ignored",
                                           "AreaGrid.apply_ground: 0 values for a 2x2x1 grid (4 cells) — ignored",
                                           "AreaGrid.apply_ground: 3 value(s) outside 0..64 skipped"));
}

TEST(AreaGrid, AClosedDoorLeavesTheGroundUnderIt) {
    const Log::Catch log([](Log::Level, std::string_view) {});
    AreaGrid grid = grid_of({"..^."});
    grid.apply_portal_list(json(R"([{"x": 0}, {"x": 1, "name": "old"}, {"x": 2}])"));
    EXPECT_TRUE(grid.is_walkable({2, 0}));
    grid.set_walkable({0, 0}, false);
    grid.replace_portals(json(R"([{"x": 3, "name": "new"}])"));
    EXPECT_FALSE(grid.is_walkable({0, 0})) << "a wall that was built over the door stays";
    EXPECT_TRUE(grid.is_walkable({1, 0}));
    EXPECT_FALSE(grid.is_walkable({2, 0}));
    EXPECT_EQ(grid.portals.size(), 1U);
    EXPECT_EQ(grid.get_portal({3, 0})->dest_name, "new");
}
