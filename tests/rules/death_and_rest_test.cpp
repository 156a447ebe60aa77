// What becomes of the dead and their bags, and of those who only sit down.
#include <gmock/gmock.h>

#include "grids.h"
#include "rules/bodies/death_rules.h"
#include "rules/bodies/rest_rules.h"
#include "rules/rounds/duel_rules.h"
#include "rules/world/free_cells.h"

using testing::ElementsAre;

TEST(DeathRules, BagsSpillInADisc) {
    const AreaGrid open(15, 15);
    const Cell at{7, 7};
    // Two items don't open the disc yet: both stay where the bag fell. With four, each has a cell
    // of its own.
    EXPECT_THAT(DeathRules::spill_cells(open, at, 2), ElementsAre(at, at));
    EXPECT_THAT(DeathRules::spill_cells(open, at, 4), ElementsAre(at, Cell(7, 6), Cell(6, 7), Cell(8, 7)));
    // What doesn't divide evenly goes to the cells nearest the start of the list. 20 items on 9
    // cells are 2 each and 2 over, so the centre has 3 and the last cell 2; 40 on 21 are 1 each
    // and 19 over, so 2 and 1.
    const struct {
        int items;
        std::size_t cells;
        long most, least;
    } discs[] = {{5, 5, 1, 1}, {20, 9, 3, 2}, {40, 21, 2, 1}};
    for (const auto& c : discs) {
        const std::vector<Cell> spilled = DeathRules::spill_cells(open, at, c.items);
        // The set drops repeated cells, so its size is the number of cells used, not of items.
        const CellSet cells(spilled.begin(), spilled.end());
        EXPECT_EQ(spilled.size(), static_cast<std::size_t>(c.items));
        EXPECT_EQ(cells.size(), c.cells);
        EXPECT_EQ(std::count(spilled.begin(), spilled.end(), at), c.most);
        EXPECT_EQ(std::count(spilled.begin(), spilled.end(), spilled.back()), c.least);
    }
    // Four cells have to hold all 30: a small grid piles items higher but loses none.
    EXPECT_EQ(DeathRules::spill_cells(AreaGrid(2, 2), {0, 0}, 30).size(), 30U);
    EXPECT_TRUE(DeathRules::spill_cells(open, at, 0).empty());

    // The rectangle is 2 wide and 3 high, which rules out the last column, and the set rules out
    // (1, 2). That leaves five cells at most for 21 items.
    const AreaGrid ledge = grid_of({"l.#", "l.D", "l.."});
    for (const Cell& cell : DeathRules::spill_cells(ledge, {1, 1}, 21, {{1, 2}}, {0, 0, 2, 3}))
        EXPECT_TRUE(cell.x == 0 || cell == Cell(1, 0) || cell == Cell(1, 1)) << cell;
}

TEST(DeathRules, RestMends) {
    EXPECT_EQ(DeathRules::heal_every_ms(""), 30'000);
    EXPECT_EQ(DeathRules::heal_every_ms("seated"), 15'000);
    EXPECT_EQ(DeathRules::heal_every_ms("asleep"), 3'750);
    // One millisecond short of the 30 seconds mends nothing. A whole day holds 2,880 such spans,
    // but health stops at the 20 it can have.
    EXPECT_EQ(DeathRules::healed_after(10, 20, 29'999), 10);
    EXPECT_EQ(DeathRules::healed_after(3, 20, 86'400'000), 20);
}

TEST(RestRules, ABodyRestsOnTheThing) {
    // The seat is the end of the bed that the body looks away from. Facing south or east that is
    // the thing's own cell; facing north or west it is the next one along, {3, 4} or {4, 3}. A
    // chair without a facing seats its body looking south.
    const struct {
        const char* kind;
        Way facing;
        Cell seat;
        Way looks;
    } cases[] = {{"bed", Way::SOUTH, {3, 3}, Way::SOUTH},
                 {"bed", Way::NORTH, {3, 4}, Way::NORTH},
                 {"bed", Way::EAST, {3, 3}, Way::EAST},
                 {"bed", Way::WEST, {4, 3}, Way::WEST},
                 {"kitchen-chair", Way::NONE, {3, 3}, Way::SOUTH}};
    for (const auto& c : cases) {
        EXPECT_EQ(RestRules::rest_cell(c.kind, {3, 3}, c.facing), c.seat) << c.kind << c.facing;
        EXPECT_EQ(RestRules::body_facing(c.kind, c.facing), c.looks);
    }
    // First comes who rests there, then who asks. An empty answer means no refusal, so ada may
    // have the bed that she is in already.
    EXPECT_EQ(RestRules::refusal("bed", "ben", "ada"), "OCCUPIED");
    EXPECT_EQ(RestRules::refusal("bed", "ada", "ada"), "");
    EXPECT_EQ(RestRules::refusal("lamp", "", "ada"), "NOT_RESTABLE");
    EXPECT_EQ(RestRules::menu_label(RestRules::action_of("bed")), "Lie down");
}

TEST(RestRules, ABodyGetsUpBesideTheThing) {
    const AreaGrid kitchen = grid_of({"......", "......", "......", "......", "....b.", "....bb"});
    const RestRules::Seat chair{"kitchen-chair", {4, 4}, Way::SOUTH};
    Occupancy occupied;
    EXPECT_EQ(RestRules::stand_cell(kitchen, {1, 1}, chair, occupied), Cell(1, 1)) << "wherever it came from";
    // The cell that it came from is tried first; once that is taken, another one beside the chair
    // will do.
    occupied.take_whole({3, 4});
    EXPECT_EQ(RestRules::stand_cell(kitchen, {3, 4}, chair, occupied), Cell(3, 3));
    // With all eight neighbours taken, the search goes one ring further out.
    for (const Cell& cell : FreeCells::ring_cells({4, 4}, 1)) occupied.take_whole(cell);
    EXPECT_EQ(RestRules::stand_cell(kitchen, {3, 4}, chair, occupied), Cell(2, 2)) << "near it at least";
}

TEST(DuelRules, TheDeadWakeOutsideTheRing) {
    // The ring covers x from 6 to 11 and y from 2 to 7, so (5, 4) and (8, 8) are the first cells
    // beyond its west and south edges.
    const Value row = Value::object({{"x", 6}, {"y", 2}, {"w", 6}, {"h", 6}});
    const std::vector<Region> regions = RegionRules::parse(Value::array(
        {Value::object({{"type", "arena"}, {"rect", row}, {"arena", Value::object({{"mode", "duel"}})}})}));
    const AreaGrid grid(16, 16);
    Occupancy occupied;
    EXPECT_EQ(DuelRules::outside_cell(grid, regions[0], {6, 4}, occupied, regions), Cell(5, 4));
    EXPECT_EQ(DuelRules::outside_cell(grid, regions[0], {8, 7}, occupied, regions), Cell(8, 8));
    occupied.take({5, 4});
    EXPECT_EQ(DuelRules::outside_cell(grid, regions[0], {6, 4}, occupied, regions), Cell(5, 3));
}
