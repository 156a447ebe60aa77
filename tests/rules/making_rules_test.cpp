// What spells may make where.
#include "rules/spells/making_rules.h"

#include <gtest/gtest.h>

#include "core/text.h"
#include "rules/grids.h"
#include "rules/spells/spells.h"

namespace {

// "@" is where people arrive, "p" somebody, "r" a rug, "h" the site of a house, "O" a portal to a land, "c" a chest
// that somebody has put down, "n" a den, "i" a patch of an ingredient, and "s" a sign.
struct Field {
    explicit Field(std::initializer_list<std::string_view> rows) : grid(grid_of(rows)), place(grid, {}) {
        int y = 0;
        for (const std::string_view row : rows) {
            for (std::size_t x = 0; x < row.size(); ++x) {
                const Cell cell{static_cast<int>(x), y};
                const auto stands = [&](const char* id, const char* kind) {
                    if (row[x] != 'r') place.taken.take_whole(cell);
                    MakingRules::add_thing(place, ComplexItem::thing(id, cell, kind));
                };
                if (row[x] == '@') place.ways_in = {cell};
                if (row[x] == 'p') place.taken.take(cell);
                if (row[x] == 'h') place.kept_free.insert(cell);
                if (row[x] == 'r') stands("carry-rug", "rug-golden-sun");
                if (row[x] == 'O') stands("carry-portal", "land-portal");
                if (row[x] == 'c') stands("carry-chest", "chest");
                if (row[x] == 'n') stands("obj-den", "hound-den");
                if (row[x] == 'i') stands("obj-patch", "ingredient-patch");
                if (row[x] == 's') stands("obj-sign", "signpost");
                if (row[x] == 'i' || row[x] == 's') grid.set_soft_block(cell);
            }
            ++y;
        }
    }
    std::string make(const char* spell, const Cell& meant) const {
        const MakingRules::Verdict verdict = MakingRules::judge(place, spell, Spells::makes_kind_of(spell), meant);
        return verdict.cell ? Text::format("%d,%d", verdict.cell->x, verdict.cell->y) : std::string(verdict.reason);
    }

    AreaGrid grid;
    MakingRules::Place place;
};

}  // namespace

TEST(MakingRules, KeepEveryWayOpen) {
    Field field({"...........",  //
                 ".@....p..h.",  //
                 "...........",  //
                 "D.........O",  //
                 "...........",  //
                 "####.######",  //
                 "......r....",  //
                 "c#.......n.",  //
                 "..........."});
    const struct {
        const char* spell;
        Cell meant;
        const char *anywhere, *on_own_land;
    } cases[] = {
        {"rocks", {4, 2}, "4,2", "4,2"},
        {"rocks", {6, 1}, "6,0", "6,0"},                        // where somebody is: beside him
        {"rocks", {9, 1}, "9,0", "9,0"},                        // the site of a house
        {"rocks", {1, 1}, "WALLS_OFF", "1,1"},                  // where people arrive
        {"rocks", {1, 4}, "WALLS_OFF", "1,4"},                  // beside a door
        {"rocks", {9, 4}, "WALLS_OFF", "9,4"},                  // beside a portal to a land
        {"rocks", {4, 5}, "WALLS_OFF", "4,5"},                  // the only way south
        {"rocks", {1, 6}, "WALLS_OFF", "1,6"},                  // nobody would get past the chest behind it
        {"rocks", {6, 6}, "6,6", "6,6"},                        // onto a rug
        {"rocks", {8, 6}, "TOO_CLOSE", "TOO_CLOSE"},            // to the den
        {"lightning-tower", {4, 5}, "4,5", "4,5"},              // it falls some day
        {"lightning-tower", {1, 1}, "1,1", "1,1"},              //
        {"fire-hound", {4, 5}, "4,5", "4,5"},                   // it walks away
        {"crumbling-outcrop", {7, 4}, "7,3", "7,3"},            // where all of it fits
        {"crumbling-outcrop", {3, 3}, "WALLS_OFF", "3,3"},      // its corner lies before the way south
        {"frogspawn", {3, 3}, "ON_WATER", "ON_WATER"},          //
        {"narwhal", {3, 3}, "NO_DEEP_WATER", "NO_DEEP_WATER"},  //
    };
    for (const auto& c : cases) {
        field.place.is_makers_land = false;
        EXPECT_EQ(field.make(c.spell, c.meant), c.anywhere) << c.spell << c.meant;
        field.place.is_makers_land = true;
        EXPECT_EQ(field.make(c.spell, c.meant), c.on_own_land) << c.spell << c.meant;
    }
}

// Whoever went around through lava would be dead.
TEST(MakingRules, CountLavaAsNoWay) {
    const Field field({"......",  //
                       "l#.###",  //
                       "l#.###",  //
                       "......"});
    EXPECT_EQ(field.make("rocks", {2, 1}), "WALLS_OFF");
}

// Another one can follow in its place, for as long as somebody likes.
TEST(MakingRules, BarNoDoorWithTowers) {
    Field field({"D...#...#...",  //
                 "............",  //
                 "....#...#..."});
    const Cell near{4, 1}, far{8, 1};
    EXPECT_EQ(field.make("lightning-tower", far), "8,1") << "most of the ground is left";
    field.grid.set_soft_block(far);
    MakingRules::add_thing(field.place, ComplexItem::thing("tower-1", far, "tower"));
    EXPECT_EQ(field.make("lightning-tower", near), "WALLS_OFF") << "together they take more than half of it";
    field.place.is_makers_land = true;
    EXPECT_EQ(field.make("lightning-tower", near), "4,1");
}

// What stays would shut the way for good as soon as the tower has fallen.
TEST(MakingRules, RelyOnNoTower) {
    Field field({"......",  //
                 "##.###",  //
                 "##.###",  //
                 "......"});
    const Cell tower{2, 1};
    field.grid.set_soft_block(tower);
    MakingRules::add_thing(field.place, ComplexItem::thing("tower-1", tower, "tower"));
    EXPECT_EQ(field.make("rocks", {2, 2}), "WALLS_OFF");
}

// Nobody could read the sign any more, open the chest, or find what the patch sheds, and nothing takes a rock away.
TEST(MakingRules, LeaveRoomBesideWhatPeopleWalkUpTo) {
    for (const char* row : {".#i....", ".#s....", ".#c...."}) {
        Field field({".......",  //
                     row,        //
                     ".###...",  //
                     "......."});
        const Cell above{2, 0}, beside{3, 0}, last{3, 1};
        for (const Cell& cell : {above, Cell(1, 0), beside}) {
            EXPECT_EQ(field.make("rocks", cell), Text::format("%d,%d", cell.x, cell.y)) << row;
            field.grid.set_soft_block(cell);
        }
        EXPECT_EQ(field.make("rocks", last), "TOO_CLOSE") << row;
        EXPECT_EQ(field.make("lightning-tower", last), "3,1") << "it falls some day";
        field.place.is_makers_land = true;
        EXPECT_EQ(field.make("rocks", last), "3,1");
    }
}

TEST(MakingRules, FindFreeWater) {
    const Field lake({"......",  //
                      ".w~~r.",  //
                      "..~p~.",  //
                      "......"});
    EXPECT_EQ(lake.make("frogspawn", {1, 1}), "1,1");
    EXPECT_EQ(lake.make("frogspawn", {3, 2}), "3,1") << "somebody swims there";
    EXPECT_EQ(lake.make("narwhal", {1, 1}), "2,1");
}
