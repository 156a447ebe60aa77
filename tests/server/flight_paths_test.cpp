/*
 * Checks which cells a spell flies over and where several of them aim. A line gives the cells
 * between two points, and a flight is cut short by the ground or the edge. Fanned and around
 * spread a number of targets over a row or a ring.
 */
#include "server/spells/flight_paths.h"

#include <gmock/gmock.h>

#include "rules/grids.h"

using testing::ElementsAre;
using testing::IsEmpty;

// The start is left out and the end included. Halfway to {2, 1} the row is 0.5, and the tie goes
// to the new row, so the way back uses another cell.
TEST(FlightPaths, LinesStepAcrossAtATie) {
    EXPECT_THAT(FlightPaths::line({0, 0}, {0, 0}), IsEmpty());
    EXPECT_THAT(FlightPaths::line({0, 0}, {3, 1}), ElementsAre(Cell(1, 0), Cell(2, 1), Cell(3, 1)));
    EXPECT_THAT(FlightPaths::line({0, 0}, {2, 1}), ElementsAre(Cell(1, 1), Cell(2, 1)));
    EXPECT_THAT(FlightPaths::line({2, 1}, {0, 0}), ElementsAre(Cell(1, 0), Cell(0, 0)));
}

// Flights go from x = 0 towards x = 5, so 5 is the whole way and 1 means stopped before x = 2. A
// raised cell stops what comes from below, but not what starts as high.
TEST(FlightPaths, EndBeforeWhatStands) {
    const struct {
        const char* ground;
        std::size_t cells;
    } cases[] = {
        {"......", 5}, {"..#...", 1}, {"..T...", 1}, {".~wlo.", 5}, {"..+...", 1}, {"+.+...", 5},
        {"+..^..", 2}, {"..D...", 5}, {"./+...", 5}, {"..~+..", 2}, {"+~o~+.", 5},
    };
    for (const auto& c : cases)
        EXPECT_EQ(FlightPaths::flight(grid_of({c.ground}), {0, 0}, {5, 0}).size(), c.cells) << c.ground;
    EXPECT_EQ(FlightPaths::flight(grid_of({"..."}), {0, 0}, {7, 0}).size(), 2U) << "and at the edge";
}

TEST(FlightPaths, SeveralSpreadOut) {
    const auto offsets = [](int count) {
        std::vector<int> rows;
        for (int i = 0; i < count; ++i) rows.push_back(FlightPaths::fanned({4, 4}, Way::EAST, 7, i, count).y - 4);
        return rows;
    };
    EXPECT_THAT(offsets(1), ElementsAre(0));
    EXPECT_THAT(offsets(2), ElementsAre(-1, 1));
    EXPECT_THAT(offsets(3), ElementsAre(-1, 0, 1));
    // An even number leaves the middle free.
    EXPECT_THAT(offsets(4), ElementsAre(-2, -1, 1, 2));
    // Two cells northwest is {2, 2}, and the last of three is moved one across from there.
    EXPECT_EQ(FlightPaths::fanned({4, 4}, Way::NORTHWEST, 2, 2, 3), Cell(3, 1));
    // Facing nowhere counts as south.
    EXPECT_EQ(FlightPaths::fanned({4, 4}, Way::NONE, 2, 0, 1), Cell(4, 6));

    const auto ring = [](Way facing) {
        std::vector<Cell> cells;
        for (int i = 0; i < 4; ++i) cells.push_back(FlightPaths::around({0, 0}, facing, 3, i, 4));
        return cells;
    };
    EXPECT_THAT(ring(Way::EAST), ElementsAre(Cell(3, 0), Cell(0, 3), Cell(-3, 0), Cell(0, -3)));
    // A diagonal of radius 3 is 2.1 cells each way, rounded to 2.
    EXPECT_THAT(ring(Way::NORTHEAST), ElementsAre(Cell(2, -2), Cell(2, 2), Cell(-2, 2), Cell(-2, -2)));
}
