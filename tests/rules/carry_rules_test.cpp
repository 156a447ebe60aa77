// Where carried things go, and who may lift what.
#include "rules/things/carry_rules.h"

#include <gmock/gmock.h>

#include "grids.h"
#include "rules/homes/house_rules.h"
#include "rules/homes/land_rules.h"
#include "rules/things/pickup_rules.h"

using CarryRules::Drop;
using testing::ElementsAre;

namespace {

// Somebody stands in the middle, with things all around. "p" is a body, "r" a rug, "h" a chest, "o" a portal to a land,
// "t" a tower, and the entry is "@".
struct Room {
    // Reads the map twice: grid_of makes the ground, then the letters for things are entered one
    // by one. A body takes one place in its cell, a chest the whole cell, and a tower blocks
    // softly and is noted as passing, because it won't stand for ever. Rugs and portals only go on
    // their lists.
    explicit Room(std::initializer_list<std::string_view> rows) : grid(grid_of(rows)) {
        int y = 0;
        for (const std::string_view row : rows) {
            for (std::size_t x = 0; x < row.size(); ++x) {
                const Cell cell{static_cast<int>(x), y};
                if (row[x] == 'p') occupied.take(cell);
                if (row[x] == 'h') occupied.take_whole(cell), around.solid.insert(cell);
                if (row[x] == 't') grid.set_soft_block(cell), around.passing.insert(cell);
                if (row[x] == 'r') around.flat.insert(cell);
                if (row[x] == 'o') around.doors.insert(cell);
                // Replaces the list instead of adding to it, so a second "@" would push out the
                // first.
                if (row[x] == '@') around.ways_in = {cell};
            }
            ++y;
        }
    }
    AreaGrid grid;
    Occupancy occupied;
    // Has to come after the grid and the occupancy, since members are set up in this order and it
    // is built from both. The constructor fills those two afterwards, and the rules must see what
    // it put there.
    CarryRules::Around around{.grid = grid, .occupied = occupied, .ways_in = {}};
};

}  // namespace

TEST(CarryRules, PutsThingsDownWhereTheyFit) {
    const Room room({"++..........",  //
                     "............",  //
                     "+.....#.....",  //
                     "...........l",  //
                     "............",  //
                     "........p...",  //
                     "....r.......",  //
                     "...........~",  //
                     "............",  //
                     "....D....o..",  //
                     "............",  //
                     "@..........."});
    const struct {
        Cell from;
        Way facing;
        const char* kind;
        Drop result;
        Cell cell;
        const char* reason;
    } cases[] = {
        {{5, 5}, Way::NORTH, "lamp", Drop::STAND, {5, 4}, ""},
        {{5, 5}, Way::NONE, "lamp", Drop::STAND, {5, 6}, ""},
        {{5, 5}, Way::EAST, "kitchen-table", Drop::STAND, {6, 5}, ""},          // turned: two cells deep
        {{5, 3}, Way::NORTH, "kitchen-table", Drop::NONE, {5, 2}, "NO_ROOM"},   // its other end is in the wall
        {{7, 5}, Way::EAST, "lamp", Drop::NONE, {8, 5}, "NO_ROOM"},             // somebody stands there
        {{8, 4}, Way::SOUTH, "rug-golden-sun", Drop::STAND, {8, 5}, ""},        // under his feet
        {{3, 5}, Way::SOUTH, "rug-golden-sun", Drop::NONE, {3, 6}, "NO_ROOM"},  // a rug lies there
        {{10, 3}, Way::EAST, "lamp", Drop::BURN, {11, 3}, ""},
        {{8, 7}, Way::EAST, "rug-golden-sun", Drop::NONE, {9, 7}, "NO_ROOM"},  // into the water
        {{11, 5}, Way::EAST, "lamp", Drop::NONE, {12, 5}, "NO_ROOM"},
        {{4, 7}, Way::SOUTH, "lamp", Drop::NONE, {4, 8}, "DOORWAY"},
        {{4, 8}, Way::SOUTH, "lamp", Drop::NONE, {4, 9}, "NO_ROOM"},
        {{9, 7}, Way::SOUTH, "lamp", Drop::NONE, {9, 8}, "DOORWAY"},
        {{9, 8}, Way::SOUTH, "lamp", Drop::NONE, {9, 9}, "NO_ROOM"},
        {{9, 6}, Way::SOUTH, "rug-golden-sun", Drop::NONE, {9, 7}, "NO_ROOM"},  // over a portal
        {{1, 11}, Way::WEST, "lamp", Drop::NONE, {0, 11}, "DOORWAY"},
        {{1, 11}, Way::WEST, "land-portal", Drop::NONE, {0, 11}, "DOORWAY"},
        {{10, 3}, Way::EAST, "land-portal", Drop::NONE, {11, 3}, "GROUND"},  // never burns
        {{0, 3}, Way::NORTH, "lamp", Drop::STAND, {0, 2}, ""},
        {{0, 3}, Way::NORTH, "land-portal", Drop::NONE, {0, 2}, "GROUND"},  // nobody would get up to it
        {{0, 1}, Way::NORTH, "land-portal", Drop::STAND, {0, 0}, ""},
    };
    for (const auto& c : cases) {
        // The room is shared by all rows, which works because asking where a thing would go puts
        // nothing down.
        const CarryRules::PutDown found = CarryRules::put_down(room.around, c.from, c.facing, c.kind);
        EXPECT_EQ(found.result, c.result) << c.from << c.facing << c.kind << found.reason;
        EXPECT_EQ(found.cell, c.cell) << c.from << c.facing << c.kind;
        EXPECT_EQ(found.reason, c.reason) << c.from << c.facing << c.kind;
    }
}

TEST(CarryRules, NeverWallsAnybodyOff) {
    // Two open areas joined by a passage one cell wide, with chests in the lower left corner.
    const Room corridor({"####..###",  //
                         ".........",  //
                         "####.####",  //
                         "####.####",  //
                         "hh.......",  //
                         "h........"});
    const struct {
        std::vector<Cell> block;
        bool cuts;
    } cases[] = {
        {{{4, 2}}, true},  {{{0, 1}}, false},        {{{8, 1}}, false}, {{{3, 1}}, true},  {{{4, 1}}, true},
        {{{4, 0}}, false}, {{{4, 1}, {5, 1}}, true}, {{{5, 5}}, false}, {{{1, 5}}, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(CarryRules::cuts_off(corridor.grid, c.block, corridor.around.solid), c.cuts) << c.block.front();
    // The lamp would land at (4, 3), in the narrow passage.
    EXPECT_EQ(CarryRules::put_down(corridor.around, {4, 4}, Way::NORTH, "lamp").reason, "WALLS_OFF");
    // A tower has to be reckoned with both ways. In the first room the lamp goes behind it and
    // would still bar the way once the tower has fallen; in the second the lamp would fill the
    // only gap open while it stands. In the third the way round leads over a portal, which doesn't
    // count as a way.
    const Room barred({"...", "#t#", "#.#", "..."}), beside({"....", "#t.#", "...."}), gone({"...", "o#.", "..."});
    EXPECT_EQ(CarryRules::put_down(barred.around, {1, 3}, Way::NORTH, "lamp").reason, "WALLS_OFF") << "it falls";
    EXPECT_EQ(CarryRules::put_down(beside.around, {2, 2}, Way::NORTH, "lamp").reason, "WALLS_OFF") << "until then";
    EXPECT_EQ(CarryRules::put_down(gone.around, {2, 2}, Way::NORTH, "land-portal").reason, "WALLS_OFF")
        << "nobody gets past on the other one";
}

TEST(CarryRules, TheDyingDropThingsAroundThem) {
    const struct {
        std::initializer_list<std::string_view> rows;
        Way facing;
        Drop result;
        Cell cell;
    } cases[] = {
        {{"...", "...", "..."}, Way::NORTH, Drop::STAND, {1, 0}},
        {{".h.", "...", "..."}, Way::NORTH, Drop::STAND, {2, 0}},
        {{"hhh", "...", "..."}, Way::NORTH, Drop::STAND, {2, 1}},
        {{"hlh", "...", "..."}, Way::NORTH, Drop::BURN, {1, 0}},
        {{"hhh", "h.h", "hhh"}, Way::NORTH, Drop::NONE, {1, 1}},
        {{"hhh", "h.h", "h.."}, Way::NONE, Drop::STAND, {1, 2}},
    };
    for (const auto& c : cases) {
        // A new room for each row, since every row draws its own map.
        const Room room(c.rows);
        const CarryRules::PutDown found = CarryRules::death_drop(room.around, {1, 1}, c.facing, "lamp");
        EXPECT_EQ(found.result, c.result) << c.cell;
        EXPECT_EQ(found.cell, c.cell);
    }
}

TEST(PickupRules, AskForEachElementOnce) {
    using PickupRules::Group;
    // Groups keep the order in which their elements first appear, and each holds the element and
    // how often it came.
    EXPECT_THAT(PickupRules::group_by_element({2, 52, 52, 23, 2}),
                ElementsAre(Group{2, 2}, Group{52, 2}, Group{23, 1}));
}

TEST(Guests, TouchOnlyWhatIsTheirs) {
    EXPECT_TRUE(HouseRules::is_visitor("ada", "ben"));
    // The owner is no visitor at home, and where nobody owns the place nobody is a visitor.
    EXPECT_FALSE(HouseRules::is_visitor("ada", "ada") || HouseRules::is_visitor("", "ben"));
    // Opening is allowed if the first two names agree, or the last two.
    EXPECT_TRUE(LandRules::may_open("ada", "ada", "ben") && LandRules::may_open("ada", "ben", "ben"));
    // Picking up is stricter: here the first two names differ, and it doesn't help that the third
    // is "ada" too.
    EXPECT_FALSE(LandRules::may_pick_up("ada", "ben", "ada") || LandRules::may_pick_up("ada", "ben", ""));

    const struct {
        const char* kind;
        LandRules::Place place;
        const char* refusal;
    } cases[] = {
        {"chest", {"mini_game", "", ""}, ""},
        {"land-portal", {"shared", "", ""}, ""},
        {"land-portal", {"home", "ada", ""}, ""},
        {"land-portal", {"home", "ben", ""}, "NOT_HERE"},
        {"land-portal", {"shared", "", "ada"}, "NOT_HERE"},
        {"land-portal", {"battle_arena", "", ""}, "NOT_HERE"},
        {"land-portal-inside", {"shared", "", "ada"}, ""},
        {"land-portal-inside", {"shared", "", ""}, "INSIDE_ONLY"},
    };
    for (const auto& c : cases) EXPECT_EQ(LandRules::portal_area_refusal(c.kind, c.place, "ada"), c.refusal) << c.kind;
}
