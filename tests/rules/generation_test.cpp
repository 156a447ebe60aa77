// Where elements appear by themselves.
#include "rules/world/generation.h"

#include <gmock/gmock.h>

#include "json.h"
#include "rules/things/kinds.h"

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

void lay(AreaGrid& grid, int kw, const CellRect& rect) {
    for (int y = rect.y; y < rect.y + rect.height; ++y)
        for (int x = rect.x; x < rect.x + rect.width; ++x) grid.set_ground({x, y}, kw);
}

AreaGrid volcano_glade() {
    // Two separate volcanoes, one of nine cells and one of a single cell, and a patch of ice,
    // three cells by two. They don't touch, so each has to come out as its own group.
    AreaGrid grid(12, 12);
    lay(grid, 56, {4, 4, 3, 3});
    lay(grid, 56, {10, 10, 1, 1});
    lay(grid, 3, {8, 1, 3, 2});
    return grid;
}

constexpr auto NOTHING_LIES = [](const Cell&) { return 0; };

}  // namespace

TEST(Generation, ConnectedGroundIsOneGroup) {
    const AreaGrid grid = volcano_glade();
    const auto volcanoes = Generation::scatter_groups(grid);
    ASSERT_THAT(volcanoes, SizeIs(2));
    EXPECT_THAT(volcanoes[0].cells, SizeIs(9));
    EXPECT_EQ(Generation::centre_of(volcanoes[0].cells), Cell(5, 5));
    EXPECT_THAT(volcanoes[1].cells, ElementsAre(Cell(10, 10)));
    EXPECT_EQ(volcanoes[0].generates.kw, 30);
    EXPECT_EQ(volcanoes[0].generates.max, 1) << "unless it is told";

    const auto patches = Generation::patch_groups(grid);
    ASSERT_THAT(patches, SizeIs(2));  // the grass and the ice
    EXPECT_EQ(patches[0].kw, 2);
    // The order of the cells counts, for centre_of goes by it in a tie. The middle lies at (9,
    // 1.5), as far from (9, 1) as from (9, 2), and (9, 2) is earlier in the list.
    EXPECT_THAT(patches[1].cells,
                ElementsAre(Cell(8, 1), Cell(9, 2), Cell(10, 2), Cell(10, 1), Cell(8, 2), Cell(9, 1)));
    EXPECT_EQ(Generation::centre_of(patches[1].cells), Cell(9, 2));  // the first of two as near the middle
    EXPECT_EQ(Generation::centre_of({}), std::nullopt);
    EXPECT_THAT(Generation::patch_groups(grid, 1), IsEmpty());
}

TEST(Generation, DropsLandAroundTheirSource) {
    AreaGrid grid = volcano_glade();
    const std::vector<Cell> volcano = Generation::scatter_groups(grid)[0].cells;
    const auto landing = [&](int radius, const Generation::LyingAt& lying_at = NOTHING_LIES) {
        return Generation::landing_cells(grid, volcano, radius, lying_at, 1);
    };
    EXPECT_THAT(landing(0), IsEmpty());
    // One cell round the 3 by 3 source makes a square of 5 by 5, and less the source's own 9 cells
    // that is 16. A radius of 3 gives 9 by 9, so 72.
    EXPECT_THAT(landing(1), AllOf(SizeIs(16), Contains(Cell(3, 3)), Contains(Cell(7, 7)), Not(Contains(Cell(5, 5)))));
    EXPECT_THAT(landing(3), AllOf(SizeIs(72), Contains(Cell(1, 1)), Contains(Cell(9, 9)), Not(Contains(Cell(0, 0)))));
    EXPECT_EQ(landing(1).front(), Cell(3, 3));
    // The last argument of landing_cells is how much may lie on a cell. At 1, the one thing on (3,
    // 3) fills it, and 15 remain.
    EXPECT_THAT(landing(1, [](const Cell& cell) { return cell == Cell{3, 3} ? 1 : 0; }), SizeIs(15));
    // A portal and a soft block each take one of the 16 cells away.
    grid.set_portal({3, 4}, {});
    grid.set_soft_block({3, 5});
    EXPECT_THAT(landing(1), SizeIs(14));
    // So large a radius has to be cut to the grid: twice its value doesn't fit into a 32-bit int,
    // and a square of that size could never be walked cell by cell.
    EXPECT_THAT(landing(2'000'000'000), Contains(Cell(0, 0)));

    // The well covers 6 to 7 both ways. A radius of 1 reaches from 5 to 8 and finds two things; a
    // radius of 4 reaches back to 2 and finds the third.
    const std::vector<Cell> well = {{6, 6}, {7, 6}, {6, 7}, {7, 7}};
    const CellSet lying = {{5, 5}, {8, 7}, {2, 2}};
    const auto count = [&](int radius) {
        return Generation::count_on_ground(grid, well, radius,
                                           [&](const Cell& cell) { return static_cast<int>(lying.count(cell)); });
    };
    EXPECT_EQ(count(0), 0);
    EXPECT_EQ(count(1), 2);
    EXPECT_EQ(count(4), 3);
}

TEST(Generation, ThingsShedWhatTheirKindSays) {
    // The {"kw": 0} and the 7 in the tree's list can't generate anything and must be passed over
    // without spoiling the 50 before them.
    const Kinds::Instead table(json(R"({"kinds": {
        "tree": {"footprint": [2, 2], "generates": {"kw": 21, "scatter": 1, "minIntervalSec": 10, "maxIntervalSec": 20},
                 "alsoGenerates": [{"kw": 50, "scatter": 1}, {"kw": 0}, 7]},
        "patch": {"generates": {"kw": 0, "minIntervalSec": 20}}, "rock": {"generates": {}},
        "ram": {"family": "creature", "generates": {"kw": 34}}}})"));
    // A patch sheds nothing until its own word names an element, and a negative one doesn't count.
    // A rock's empty block can't be filled that way. placed counts only the thing's own word, so a
    // plain tree has 0 there although it sheds 21 and 50.
    const struct {
        const char *kind, *own;
        std::vector<int> kws;
        int placed;
    } cases[] = {
        {"tree", "{}", {21, 50}, 0},      {"tree", R"({"kw": 2})", {2, 50}, 2},  // its own word is for its first alone
        {"patch", "{}", {}, 0},           {"patch", R"({"kw": 20})", {20}, 20},     {"patch", R"({"kw": -3})", {}, 0},
        {"rock", R"({"kw": 20})", {}, 0}, {"nobody-knows", R"({"kw": 20})", {}, 0},
    };
    for (const auto& c : cases) {
        std::vector<int> kws;
        for (const auto& source : Generation::object_generators(c.kind, {6, 6}, json(c.own)))
            kws.push_back(source.generates.kw);
        EXPECT_EQ(kws, c.kws) << c.kind << c.own;
        EXPECT_EQ(Generation::placed_sheds(c.kind, json(c.own)), c.placed) << c.kind << c.own;
    }
    // The thing's own 30 is above the kind's maximum of 20, so the longest interval has to rise
    // with it.
    const auto slower = Generation::object_generator("tree", {6, 6}, json(R"({"minIntervalSec": 30})"));
    EXPECT_EQ(slower->generates.min_interval_sec, 30);
    EXPECT_EQ(slower->generates.longest_interval_sec(), 30);  // never less
    // The footprint of 2 by 2 grows east and south from the cell where the thing stands.
    EXPECT_THAT(slower->cells, ElementsAre(Cell(6, 6), Cell(7, 6), Cell(6, 7), Cell(7, 7)));
    EXPECT_EQ(Generation::object_generator("tree", {6, 6})->generates.longest_interval_sec(), 20);

    EXPECT_EQ(Generation::creature_shed_block("ram")->kw, 34);
    // The tree has a generates block too, but its row doesn't make it a creature.
    EXPECT_EQ(Generation::creature_shed_block("tree"), std::nullopt);
}

TEST(Generation, NowAndThenAnotherElement) {
    // One in 40 is 0.025, and the roll has to be below that: 0.0249 gives the other element, 0.025
    // no longer does. With oneIn at 1 even 0.999 gives it. A oneIn below 1 or an instead without a
    // kw is ignored, even for a roll of 0.
    const struct {
        const char* block;
        double roll;
        int kw;
    } cases[] = {
        {R"({"kw": 20})", 0, 20},
        {R"({"kw": 20, "instead": {"kw": 25, "oneIn": 40}})", 0.0249, 25},
        {R"({"kw": 20, "instead": {"kw": 25, "oneIn": 40}})", 0.025, 20},
        {R"({"kw": 20, "instead": {"kw": 9, "oneIn": 1}})", 0.999, 9},
        {R"({"kw": 20, "instead": {"kw": 9, "oneIn": 0.5}})", 0, 20},
        {R"({"kw": 20, "instead": {"oneIn": 1}})", 0, 20},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Generation::pick_kw(Generates().with(json(c.block)), c.roll), c.kw) << c.block;
    // A cap of 0 means no cap, so 999 is still under it. With a real cap, the count must be below
    // it: 19 of 20 leaves room for one more, 20 doesn't.
    EXPECT_TRUE(Generation::under_element_cap(19, 20) && Generation::under_element_cap(999, 0));
    EXPECT_FALSE(Generation::under_element_cap(20, 20));
}

TEST(Generation, CreaturesShedOnDryGround) {
    AreaGrid grid(8, 1);
    const int grounds[] = {2, 0, 7, 30, 19, 52};
    for (int x = 0; x < 6; ++x) grid.set_ground({x, 0}, grounds[x]);
    grid.set_portal({6, 0}, {});
    // Cell 7 keeps the ground that a new grid has, cell 6 is ruled out by its portal, and 8 lies
    // outside the grid and must be refused as well.
    for (int x = 0; x < 9; ++x) EXPECT_EQ(Generation::may_shed_under(grid, {x, 0}), x == 0 || x == 7) << x;
}
