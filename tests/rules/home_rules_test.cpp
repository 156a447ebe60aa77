// Houses, whose cells they close, and what owners may clear off their land.
#include <gmock/gmock.h>

#include <limits>

#include "json.h"
#include "rules/grids.h"
#include "rules/homes/house_rules.h"
#include "rules/homes/land_rules.h"
#include "rules/world/closed_cells.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

TEST(HouseRules, KeepWhatTheDirectorTells) {
    const Value ada = json(R"({"accountId": "ada", "entityId": "p-ada", "name": "Ada", "online": true})");
    HouseRules::Houses houses;
    // Each call works on the same houses, so the checks below build on each other and can't be
    // reordered.
    const auto merge = [&](const Value& rows) { return HouseRules::merge(houses, rows); };
    // Without an owner the row is an empty site. It is kept like the others but doesn't count as
    // built.
    const auto at = [](int x, int y, Value owner = {}) {
        return Value::object({{"x", x}, {"y", y}, {"owner", std::move(owner)}});
    };

    HouseRules::Changes changes = merge(Value::array({at(2, 5), at(10, 5, ada)}));
    EXPECT_EQ(changes.houses.size(), 2U);
    EXPECT_THAT(changes.built, ElementsAre(Cell(10, 5)));
    // The account id is left out of what is sent, though the name and the entity id stay.
    EXPECT_EQ(changes.houses[1].wire(),
              json(R"({"x": 10, "y": 5, "owner": {"entityId": "p-ada", "name": "Ada", "online": true}})"));
    EXPECT_TRUE(merge(Value::array({at(10, 5, ada)})).houses.empty()) << "nothing new";

    // An owner who goes offline changes the house, so it is reported, but it is neither built nor
    // gone.
    Value asleep = ada;
    asleep.set("online", false);
    changes = merge(Value::array({at(10, 5, asleep)}));
    EXPECT_TRUE(changes.houses.size() == 1 && changes.built.empty() && changes.gone.empty()) << "it stands in the dark";
    EXPECT_THAT(merge(Value::array({at(10, 5)})).gone, ElementsAre(Cell(10, 5)));
    // Rows that lack a number for x or y are passed over without an error, and so is an infinite
    // one, which fits no cell.
    EXPECT_TRUE(merge(json(R"([{"x": 1}, "junk", null, {"x": "1", "y": 2}])")).houses.empty());
    Value nowhere = at(1, 2);
    nowhere.set("x", std::numeric_limits<double>::infinity());
    EXPECT_TRUE(merge(Value::array({nowhere})).houses.empty());
}

TEST(HouseRules, KnowTheirCells) {
    // A site is three cells wide and two deep, counted from its north-west corner and listed row
    // by row.
    EXPECT_THAT(HouseRules::site_cells({4, 6}),
                ElementsAre(Cell(4, 6), Cell(5, 6), Cell(6, 6), Cell(4, 7), Cell(5, 7), Cell(6, 7)));
    const struct {
        Cell cell;
        // The doorstep lies north of the site and is two rows deep: for a site at y = 6, the rows
        // 5 and 4 count and 3 does not. The same place one floor up doesn't count either.
        bool at_the_door;
    } cases[] = {{{5, 5}, true}, {{6, 4}, true}, {{5, 3}, false}, {{8, 5}, false}, {{5, 5, 1}, false}};
    for (const auto& c : cases) EXPECT_EQ(HouseRules::at_doorstep(c.cell, {4, 6}), c.at_the_door) << c.cell;
}

// Houses and things can stand on the same cells, and the ground can change below both.
TEST(ClosedCells, OpenOnceNothingStandsThere) {
    AreaGrid grid = grid_of({".....", ".....", "....."});
    grid.set_portal({3, 1}, {});
    ClosedCells closed;
    // The site covers six cells, but the portal at (3, 1) is left out, so five are closed. The
    // chest shares (2, 1) with the house.
    const std::vector<Cell> house = HouseRules::closed_cells(grid, {2, 1}), chest = {{2, 1}};
    EXPECT_EQ(house.size(), 5U);
    // The true closes the cell softly, so that it can still be jumped over. Where a house closes
    // the same cell as well, the harder closing wins.
    closed.close(grid, chest, true);
    EXPECT_TRUE(grid.can_jump_over({2, 1}));
    closed.close(grid, house);
    EXPECT_FALSE(grid.can_jump_over({2, 1}));
    EXPECT_TRUE(grid.is_portal({3, 1})) << "no house shuts a door";

    // Opening takes back only what the house closed. The chest still holds (2, 1), which can be
    // jumped over again.
    closed.open(grid, house);
    EXPECT_TRUE(grid.is_walkable({2, 2}) && !grid.is_walkable({2, 1}) && grid.can_jump_over({2, 1}));
    EXPECT_FALSE(closed.open(grid, house)) << "it was open";
    // The flag has to match the one the chest was closed with, since soft and hard closings are
    // kept apart.
    closed.open(grid, chest, true);
    EXPECT_TRUE(grid.is_walkable({2, 1}));

    // The mountain already blocks the cell when the house closes it. The house must still be noted
    // there, or turning the ground back to grass would open the cell.
    grid.set_ground({2, 2}, 52);
    closed.close(grid, house);
    grid.set_ground({2, 2}, 2);
    EXPECT_FALSE(grid.is_walkable({2, 2})) << "a mountain that goes leaves no hole in a house";
}

TEST(LandRules, LetOwnersClearWhatWasMade) {
    const struct {
        // The id decides as well as the maker: "made-cauldron-2" may go, but "cauldron-6" may not,
        // though somebody is named as its maker.
        const char *account, *thing, *made_by;
        bool is_pet, may;
    } cases[] = {
        {"ada", "tower-1", "ben", false, true},     {"ada", "made-cauldron-2", "ada", false, true},
        {"ben", "tower-1", "ben", false, false},    {"ada", "obj-3", "", false, false},
        {"ada", "frog-4", "ben", true, false},      {"ada", "carry-5", "ada", false, false},
        {"ada", "cauldron-6", "ben", false, false}, {"ada", "float-7", "ada", false, false},
    };
    for (const auto& c : cases) {
        // Only the owner of the land may clear it. Ben made the tower but can't remove it from
        // Ada's land, while Ada can.
        EXPECT_EQ(LandRules::may_remove("ada", c.account, {c.thing, c.made_by, c.is_pet}), c.may) << c.thing;
        EXPECT_FALSE(LandRules::may_remove("", c.account, {c.thing, c.made_by, c.is_pet})) << "it is nobody's land";
    }
}
