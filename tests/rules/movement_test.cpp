#include "rules/world/movement.h"

#include <gtest/gtest.h>

#include "grids.h"

namespace {

ComplexItem player_at(const Cell& cell) { return ComplexItem::player("p", "acct", cell); }

Occupancy holding(const Cell& cell, int bodies) {
    Occupancy occupied;
    for (int i = 0; i < bodies; ++i) occupied.take(cell);
    return occupied;
}

}  // namespace

TEST(Occupancy, NineShareACell) {
    Occupancy occupied;
    const Cell here{2, 3, 1};
    for (const int slot : {0, 1, 2, 3, 4, 5, 6, 7, 8, 0, 0}) EXPECT_EQ(occupied.take(here), slot);
    EXPECT_EQ(occupied.mask_at({2, 3}), Occupancy::FULL) << "on every layer";
    EXPECT_FALSE(occupied.has_room(here));
    EXPECT_EQ(occupied.take(here, 40), 8);

    occupied.leave(here, 3);
    occupied.leave(here, 9);
    EXPECT_EQ(occupied.free_slot(here), 3);
    for (int slot = 0; slot < 9; ++slot) occupied.leave(here, slot);
    EXPECT_TRUE(occupied.empty());

    EXPECT_EQ(occupied.take(here, 6), 6);
    EXPECT_EQ(occupied.take(here, 6), 0);
    EXPECT_EQ(occupied.take(here, 5, true), 0);
    EXPECT_FALSE(occupied.has_room(here));
    occupied.leave(here, 0, true);
    EXPECT_FALSE(occupied.anyone_at(here));
}

TEST(Occupancy, HoldsAWholeArea) {
    Occupancy occupied;
    for (int y = -20; y < 80; ++y)
        for (int x = -20; x < 80; ++x) occupied.take({x, y}, (x + 20) % 9);
    for (int y = -20; y < 80; ++y)
        for (int x = -20; x < 80; ++x) ASSERT_EQ(occupied.mask_at({x, y}), 1 << (x + 20) % 9) << x << ' ' << y;
    EXPECT_FALSE(occupied.anyone_at({80, 0}));
}

TEST(Movement, JudgesAStep) {
    const AreaGrid glade = grid_of({"..b..o",  //
                                    ".b...o",  //
                                    "..#.o.",  //
                                    "../+..",  //
                                    "....D."});
    const struct {
        Cell from;
        Way way;
        Movement::Result result;
        const char* why;
    } cases[] = {
        {{3, 1}, Way::EAST, Movement::OK, "over open ground"},
        {{4, 3}, Way::SOUTH, Movement::OK, "through a door"},
        {{2, 1}, Way::NORTHWEST, Movement::OK, "between two bushes"},
        {{1, 3}, Way::EAST, Movement::OK, "onto a ramp"},
        {{2, 3}, Way::EAST, Movement::OK, "and up"},
        {{0, 0}, Way::NORTHWEST, Movement::OUT_OF_BOUNDS, "off the area"},
        {{3, 1}, Way::NONE, Movement::UNKNOWN_DIRECTION, "no way at all"},
        {{2, 1}, Way::WEST, Movement::BLOCKED, "into a bush"},
        {{2, 1}, Way::SOUTH, Movement::BLOCKED, "against the rock"},
        {{2, 1}, Way::SOUTHEAST, Movement::CORNER_BLOCKED, "past its corner"},
        {{4, 1}, Way::SOUTH, Movement::BLOCKED, "into a hole"},
        {{4, 1}, Way::SOUTHEAST, Movement::CORNER_BLOCKED, "between two holes"},
        {{2, 4}, Way::NORTH, Movement::LEVEL_BLOCKED, "onto a ramp's flank"},
        {{3, 2}, Way::SOUTH, Movement::LEVEL_BLOCKED, "up a cliff"},
    };
    for (const auto& c : cases) {
        ComplexItem body = player_at(c.from);
        const Movement::Move move = Movement::try_move(body, c.way, glade);
        const Cell end = c.result == Movement::OK ? c.from + step_of(c.way) : c.from;
        EXPECT_EQ(move.result, c.result) << c.why;
        EXPECT_EQ(move.position, end) << c.why;
        EXPECT_EQ(body.grid_position, end) << c.why;
    }
}

TEST(Movement, JudgesAJump) {
    const struct {
        const char* strip;
        int from;
        bool running;
        Movement::Result result;
        const char* why;
    } cases[] = {
        {"..~..", 1, false, Movement::OK, "over deep water"},
        {".~~.", 0, true, Movement::OK, "running, over more of it"},
        {"..o..", 1, false, Movement::OK, "over a hole"},
        {"..b..", 1, false, Movement::OK, "over a bush"},
        {".+...", 1, false, Movement::OK, "down from a height"},
        {".+.+.", 1, false, Movement::OK, "over a gap between heights"},
        {"...D", 1, false, Movement::OK, "into a door"},
        {"..T..", 1, false, Movement::BLOCKED, "over a tree"},
        {"..#..", 1, false, Movement::BLOCKED, "over a wall"},
        {"...b.", 1, false, Movement::BLOCKED, "onto a bush"},
        {"...o.", 1, false, Movement::BLOCKED, "into a hole"},
        {"..+..", 1, false, Movement::LEVEL_BLOCKED, "over a height"},
        {"..^..", 1, false, Movement::LEVEL_BLOCKED, "over a mountain"},
        {"...+.", 1, false, Movement::LEVEL_BLOCKED, "up"},
        {"./+..", 1, false, Movement::LEVEL_BLOCKED, "from a ramp"},
        {"..../+", 2, false, Movement::LEVEL_BLOCKED, "onto a ramp"},
        {"....", 2, false, Movement::OUT_OF_BOUNDS, "off the area"},
    };
    for (const auto& c : cases) {
        ComplexItem body = player_at({c.from, 0});
        const Movement::Result result = Movement::try_jump(body, Way::EAST, grid_of({c.strip}), c.running).result;
        EXPECT_EQ(result, c.result) << c.why;
        EXPECT_EQ(body.grid_position.x, c.from + (c.result != Movement::OK ? 0 : c.running ? 3 : 2)) << c.why;
    }

    ComplexItem body = player_at({0, 0});
    EXPECT_EQ(Movement::try_jump(body, Way::SOUTHEAST, grid_of({"...", "..#", "..."}), false).result,
              Movement::CORNER_BLOCKED);
    EXPECT_EQ(Movement::try_jump(body, Way::SOUTHEAST, grid_of({".#.", "...", "..."}), false).result, Movement::OK)
        << "only the last hop's corner counts";
}

TEST(Movement, BodiesMakeRoom) {
    const AreaGrid open = grid_of({"..."});
    const Cell next{1, 0};
    const struct {
        const char* kind;
        Occupancy occupied;
        Movement::Result result;
        int slot;
    } cases[] = {
        {"player", {}, Movement::OK, 0},
        {"player", holding(next, 2), Movement::OK, 2},
        {"player", holding(next, 9), Movement::OCCUPIED, 5},
        {"earth-dragon", holding({2, 0}, 9), Movement::OK, 0},
        {"earth-dragon", holding(next, 1), Movement::OCCUPIED, 5},
    };
    for (const auto& c : cases) {
        ComplexItem body = ComplexItem::thing("b", {0, 0}, c.kind);
        body.cell_slot = 5;
        EXPECT_EQ(Movement::try_move(body, Way::EAST, open, c.occupied).result, c.result) << c.kind;
        EXPECT_EQ(body.cell_slot, c.slot) << c.kind;
    }
}
