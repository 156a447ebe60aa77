// The pure rules of places: what things cover, regions, who is near, and the words of quests.
#include <gmock/gmock.h>

#include <limits>
#include <numbers>

#include "json.h"
#include "rules/things/carry_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/wire/build_id.h"
#include "rules/wire/quests.h"
#include "rules/world/region_rules.h"
#include "rules/world/spatial_hash.h"

using testing::ElementsAre;

TEST(PlacementRules, CoversWhatItStandsOn) {
    // The calls below name a kind and are handed no table, so this one must be in place before
    // them.
    const Kinds::Instead table(json(R"({"kinds": {
        "tent": {"footprint": [3, 2], "open": [[1, 1]]},
        "bench": {"footprint": [2, 1], "open": [[1, 0]], "turns": true}}})"));
    using namespace PlacementRules;
    // The anchor is the north-west corner, cells come row by row, and each keeps the anchor's
    // level. The open cell [1, 1] is counted from the anchor, so (20, 3) is left out.
    EXPECT_THAT(cells_of("tent", {19, 2, 1}),
                ElementsAre(Cell(19, 2, 1), Cell(20, 2, 1), Cell(21, 2, 1), Cell(19, 3, 1), Cell(21, 3, 1)));
    EXPECT_TRUE(covers("tent", {19, 2}, {21, 3}));
    EXPECT_FALSE(covers("tent", {19, 2}, {20, 3}) || covers("tent", {19, 2}, {22, 2}));
    // The offset runs from the anchor to the middle of the block: (3 - 1) / 2 = 1.0 and (2 - 1) /
    // 2 = 0.5. The tent's entry has no turns, so EAST neither swaps its sides nor is kept as its
    // facing.
    EXPECT_EQ(centre_offset("tent", Way::EAST), (Offset{1.0, 0.5}));
    EXPECT_EQ(facing_of("tent", Way::EAST), Way::NONE);

    EXPECT_THAT(cells_facing("bench", {3, 3}, Way::NONE), ElementsAre(Cell(3, 3)));
    // Turned west, two by one becomes one by two, and no cell of it is left open. Unturned, the
    // open cell [1, 0] leaves just the anchor.
    EXPECT_THAT(cells_facing("bench", {3, 3}, Way::WEST), ElementsAre(Cell(3, 3), Cell(3, 4)));
    EXPECT_EQ(centre_offset("bench", Way::EAST), (Offset{0.0, 0.5}));
    // Even a kind that turns holds no diagonal.
    EXPECT_EQ(facing_of("bench", Way::NORTHEAST), Way::NONE);
    // Yaw is compared exactly and counts from SOUTH. WEST has to come out as minus one quarter,
    // not as three quarters, though both point the same way.
    const double quarter = std::numbers::pi / 2;
    for (const auto& [facing, yaw] :
         {std::pair{Way::SOUTH, 0.0}, {Way::EAST, quarter}, {Way::NORTH, 2 * quarter}, {Way::WEST, -quarter}})
        EXPECT_EQ(yaw_of("bench", facing), yaw) << facing;
    // An unknown kind still covers the one cell it stands on.
    EXPECT_THAT(cells_of("nobody-knows", {4, 7}), ElementsAre(Cell(4, 7)));
}

TEST(PlacementRules, ThingsGoDownAsTheyWereHeld) {
    // The chair takes the way of the body and the chest looks back at it. A body with no way
    // counts as facing SOUTH, which turns the chest NORTH. A diagonal gives way to its north or
    // south part, as NORTHEAST does for the chair.
    const struct {
        const char* kind;
        Way body, facing;
    } cases[] = {{"kitchen-chair", Way::NORTHEAST, Way::NORTH},
                 {"kitchen-chair", Way::WEST, Way::WEST},
                 {"kitchen-chair", Way::NONE, Way::SOUTH},
                 {"chest", Way::NORTH, Way::SOUTH},
                 {"chest", Way::EAST, Way::WEST},
                 {"chest", Way::NONE, Way::NORTH},
                 {"rug-golden-sun", Way::SOUTHWEST, Way::NORTH}};
    for (const auto& c : cases)
        EXPECT_EQ(PlacementRules::facing_put_down(c.kind, c.body), c.facing) << c.kind << c.body;
}

TEST(CarryRules, TheBlockBeginsBesideTheBody) {
    // The anchor is the north-west corner, so toward north and west the block's own size is taken
    // off: WEST with {3, 2} begins at x = 5 - 3 = 2. Sideways the block is centred and a half cell
    // is dropped, so width 3 begins at x = 4 and width 2 at x = 5. A single cell keeps a diagonal,
    // while NORTHEAST with {2, 3} goes straight north to (5, 2).
    const struct {
        Way facing;
        Footprint size;
        Cell anchor;
    } cases[] = {
        {Way::NORTH, {1, 1}, {5, 4}}, {Way::SOUTHWEST, {1, 1}, {4, 6}}, {Way::NONE, {1, 1}, {5, 6}},
        {Way::NORTH, {2, 1}, {5, 4}}, {Way::NORTHEAST, {2, 3}, {5, 2}}, {Way::SOUTH, {3, 2}, {4, 6}},
        {Way::EAST, {1, 2}, {6, 5}},  {Way::WEST, {3, 2}, {2, 5}},
    };
    for (const auto& c : cases) EXPECT_EQ(CarryRules::block_in_front({5, 5}, c.facing, c.size), c.anchor) << c.facing;
}

TEST(RegionRules, TheFirstRegionOfACellHolds) {
    const Value ring = json(R"([{"id": "the-ring", "name": "The Ring", "type": "arena",
        "rect": {"x": 6, "y": 2, "w": 6, "h": 6}, "rules": ["pvp", "harm", "cast:tower", "cast:attack"],
        "arena": {"mode": "duel", "respawn": "outside"}}])");
    const std::vector<Region> regions = RegionRules::parse(ring);
    ASSERT_EQ(regions.size(), 1U);
    EXPECT_TRUE(regions[0].pvp && regions[0].harm);
    EXPECT_THAT(regions[0].cast, ElementsAre("tower", "attack"));
    // Writing must give back what was read, the arena block included, or a region would lose
    // something on its way through the server's own types.
    EXPECT_EQ(RegionRules::to_wire(regions), ring);
    // The far sides are exclusive: x runs from 6 to 11 and y from 2 to 7. The level is not looked
    // at, so (11, 7, 3) is inside.
    for (const auto& [cell, index] :
         {std::pair{Cell{6, 2}, 0}, {{11, 7, 3}, 0}, {{5, 2}, -1}, {{12, 7}, -1}, {{6, 8}, -1}})
        EXPECT_EQ(RegionRules::index_at(regions, cell), index) << cell;

    const Value area = json(R"(["harm", "jump"])");
    // Outside the ring the area's own rules hold. Inside, the region's rules replace them instead
    // of adding to them, so jump is gone at (8, 4).
    EXPECT_TRUE(RegionRules::has_rule(RegionRules::rules_at(regions, area, {2, 4}), "jump"));
    EXPECT_FALSE(RegionRules::has_rule(RegionRules::rules_at(regions, area, {8, 4}), "jump"));
    // Entries without a rect, entries that are no object and rects without width are dropped, and
    // the rest of the reading goes on.
    EXPECT_TRUE(RegionRules::parse(json(R"([{"id": "x"}, 3, {"rect": {"x": 1, "w": 0, "h": 2}}])")).empty());
}

TEST(SpatialHash, FindsWhoIsWithinTheSquare) {
    SpatialHash near;
    near.insert("center", 10, 10);
    near.insert("edge", 13, 7);
    near.insert("outside", 14, 10);
    near.insert("far", 40, 40);
    near.insert("corner", 0, 0);
    // The border counts: edge is exactly 3 away and outside is 4. ElementsAre checks the order
    // too, and this order is neither that of insertion nor that of distance, so callers can't read
    // either from it.
    EXPECT_THAT(near.query_chebyshev(10, 10, 3), ElementsAre("edge", "center"));
    EXPECT_THAT(near.query_chebyshev(2, 2, 9), ElementsAre("corner", "center"));
    EXPECT_THAT(near.query_chebyshev(10, 10, -1), ElementsAre());
    // Adding this radius to 10 would overflow an int, so the bounds of the search can't be plain
    // int sums.
    EXPECT_EQ(near.query_chebyshev(10, 10, std::numeric_limits<int>::max()).size(), 5U);
    near.clear();
    EXPECT_THAT(near.query_chebyshev(10, 10, 50), ElementsAre());
}

TEST(Quests, TheDeliveredMainLineIsKnown) {
    // With an empty list the loop below would pass without checking anything.
    ASSERT_FALSE(Quests::main_order().empty());
    for (const std::string& id : Quests::main_order()) {
        EXPECT_TRUE(Quests::quest_of(id)) << id;
        EXPECT_FALSE(Quests::step_titles_of(id).empty()) << id;
    }
    // An unknown quest shows its id as its title, so a player sees something, while its goal stays
    // empty.
    EXPECT_EQ(Quests::title_of("nobody-knows"), "nobody-knows");
    EXPECT_EQ(Quests::goal_of("nobody-knows"), "");
    EXPECT_EQ(BuildId::describe(), std::string(BuildId::LABEL) + "@" + std::string(BuildId::COMMIT));
}
