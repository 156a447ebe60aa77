// What a change of ground must leave alone, and when it must be thought over again.
#include "rules/world/ground_place.h"

#include <gmock/gmock.h>

#include "rules/world/ground_settling.h"

using GroundEditRules::Context;
using GroundEditRules::Plan;
using GroundEditRules::Want;

namespace {

// Has no caster, so no cell is spared for one, and leaves the side at what SpellGround starts
// with.
Want mountain_at(const Cell& centre) {
    Want want{centre, {}, {}};
    want.ground.to = 52;
    return want;
}

}  // namespace

TEST(GroundPlace, KeepsWaysAndPlacedThings) {
    // Two floors, with a door on each. The context is for the lower one, so the door and the
    // boulder upstairs must neither protect cells nor count as starts.
    AreaGrid grid(16, 16, 2);
    grid.set_portal({0, 8}, {});
    grid.set_portal({8, 0, 1}, {});
    Context place = GroundEditRules::place_in(grid);
    GroundEditRules::add_way_in(place, {5, 3});
    ComplexItem upstairs = ComplexItem::thing("obj-4", {8, 14, 1}, "boulder");
    ComplexItem guard = ComplexItem::creature("obj-3", {4, 14}, "storyteller");
    ComplexItem frog = ComplexItem::creature("obj-2", {6, 14}, "frog");
    // The false marks those who are added as not present, which the last check reads back from the
    // player.
    for (const ComplexItem& thing :
         {ComplexItem::thing("obj-1", {2, 14}, "large-tree"), frog, guard, upstairs,
          ComplexItem::thing("carry-1", {10, 14}, "chest"), ComplexItem::thing("carry-2", {12, 12}, "land-portal"),
          ComplexItem::player("p-ada", "ada", {12, 6})})
        GroundEditRules::add_thing(place, thing, false);

    const struct {
        const char* what;
        Cell cell;
        bool kept;
    } cases[] = {
        {"a door", {0, 8}, true},
        {"beside it", {1, 9}, true},
        {"two cells off", {2, 8}, false},
        {"a door upstairs", {8, 0}, false},
        {"a standing portal", {13, 13}, true},
        {"where people come in", {4, 2}, true},
        {"a tree", {2, 14}, true},
        {"who stands guard", {4, 14}, true},
        {"a frog", {6, 14}, false},
        {"a thing upstairs", {8, 14}, false},
        {"a player's chest", {10, 14}, false},
        {"a player", {12, 6}, false},
    };
    // Doors, portals and ways in also protect the cells around them, diagonals included: (1, 9) is
    // kept for the door at (0, 8), but (2, 8) is not. Of the two things whose ids begin with
    // carry, the portal protects its surroundings and the chest protects nothing.
    for (const auto& c : cases) EXPECT_EQ(place.protected_cells.contains(c.cell), c.kept) << c.what;
    // The way in was added before the portal and still comes last: doors and portals go first,
    // whatever the order of the calls.
    EXPECT_THAT(place.starts(), testing::ElementsAre(Cell(0, 8), Cell(12, 12), Cell(5, 3)));
    // Only the frog and the player can be moved aside. The storyteller is no body, as its cell is
    // kept instead.
    ASSERT_EQ(place.bodies.size(), 2U);
    EXPECT_EQ(place.bodies[0].id, "obj-2");
    EXPECT_TRUE(place.bodies[1].player && !place.bodies[1].present);
}

// A ridge with one gap between the door and the east.
TEST(GroundPlace, APlanThatWaitedIsJudgedAgain) {
    AreaGrid grid(16, 16);
    grid.set_portal({0, 8}, {});
    for (int y = 0; y < 16; ++y)
        if (y != 5) grid.set_ground({6, y}, 52);
    // Reads the grid anew at each call, so a later edit of the grid shows. The labels are worked
    // out here for the same state, since judging against older ones would compare with ways that
    // are gone.
    const auto place_now = [&] {
        Context place = GroundEditRules::place_in(grid);
        place.before_labels = std::make_shared<const GroundEditRules::ReachLabels>(
            GroundEditRules::reach_labels(grid, 0, place.starts()));
        return place;
    };
    const Context before = place_now();
    const Plan closing = GroundEditRules::plan(before, mountain_at({6, 5}));
    // Closing the gap is allowed at first, because there is only one door and nobody stands in the
    // east.
    ASSERT_TRUE(closing.ok());
    EXPECT_TRUE(GroundEditRules::judge_again(before, closing).ok());

    Context with_guest = before;
    // The guest at (10, 5) is east of the ridge, so the same plan would now cut somebody off from
    // the door.
    GroundEditRules::add_thing(with_guest, ComplexItem::player("p-ada", "ada", {10, 5}));
    EXPECT_EQ(GroundEditRules::judge_again(with_guest, closing).reason, "WALLS_OFF");
    Context with_portal = place_now();
    // The portal stands at (7, 6), diagonally beside the gap, and so protects the cell that the
    // plan wants to change.
    GroundEditRules::add_thing(with_portal, ComplexItem::thing("carry-2", {7, 6}, "land-portal"));
    EXPECT_EQ(GroundEditRules::judge_again(with_portal, closing).reason, "PROTECTED");

    // Somebody else has raised the same mountain in the meantime, which leaves the plan without a
    // cell to change.
    grid.set_ground({6, 5}, 52);
    EXPECT_EQ(GroundEditRules::judge_again(place_now(), closing).reason, "NOTHING");
}

// Else what somebody makes beside the chest shuts the last way for good.
TEST(GroundPlace, NoWayLeadsThroughAChest) {
    AreaGrid grid(16, 16);
    for (const Cell& door : {Cell(0, 8), Cell(15, 8)}) grid.set_portal(door, {});
    // The ridge has two gaps here, at y = 5 and y = 11, so either can close as long as the other
    // is open.
    for (int y = 0; y < 16; ++y)
        if (y != 5 && y != 11) grid.set_ground({6, y}, 52);
    Context place = GroundEditRules::place_in(grid);
    EXPECT_TRUE(GroundEditRules::plan(place, mountain_at({6, 5})).ok());
    // The chest stands in the second gap. It protects no cell, but the flood may not count on a
    // way through it, and the first gap becomes the last one.
    GroundEditRules::add_thing(place, ComplexItem::thing("carry-1", {6, 11}, "chest"));
    EXPECT_EQ(GroundEditRules::plan(place, mountain_at({6, 5})).reason, "WALLS_OFF");
}

// Under a bed, the ground may change as long as the bed can stand on it.
TEST(GroundPlace, WhoRestsOnAThingStaysWithIt) {
    AreaGrid grid(8, 8);
    // The soft block stands for the bed, and the player rests on the same cell. That the cell is
    // blocked must not be reason enough to move the player.
    grid.set_soft_block({4, 4});
    Context place(grid);
    GroundEditRules::add_thing(place, ComplexItem::player("p-ada", "ada", {4, 4}));
    Want want = mountain_at({4, 4});
    // A bed can't stand on a mountain, so the player has to leave. On the ground 50 it can, and
    // the player stays.
    EXPECT_EQ(GroundEditRules::plan(place, want).moves.size(), 1U);
    want.ground.to = 50;
    EXPECT_TRUE(GroundEditRules::plan(place, want).moves.empty());
}
