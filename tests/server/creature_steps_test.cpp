// The gate that the steps of all creatures go through.
#include "server/creatures/creatures.h"

#include <gtest/gtest.h>

#include "server/player.h"
#include "server/spells/body_statuses.h"

namespace {

// It goes one way whenever it may.
class Walking final : public Mind {
public:
    Walking(AreaServer& area, Way way) : _area(area), _way(way) {}
    // It asks for the same step at each turn and never looks whether it may; that is left to
    // step(), which the tests are about.
    void act(ComplexItem& creature, std::int64_t) override { _area.creatures->step(creature, _way); }

private:
    AreaServer& _area;
    const Way _way;
};

// The walker starts at {0, 1}, so the second row is its track, and the player at {0, 0} stays off
// it.
struct Track : Meadow {
    explicit Track(std::initializer_list<std::string_view> rows) : Meadow(rows, {0, 0}) {}
    ComplexItem& walker(std::string kind, double speed, Way way) {
        ComplexItem& creature = area.add(ComplexItem::creature("walker", {0, 1}, std::move(kind)));
        // Set after it is made, so the test's speed takes the place of the kind's own.
        creature.speed = speed;
        area.creatures->give_mind(creature, std::make_unique<Walking>(area, way));
        return creature;
    }
    int ticks_for_a_step(const ComplexItem& creature) {
        const Cell from = creature.grid_position;
        int ticks = 0;
        // A walker that is stuck gives 200 instead of running on for ever.
        for (; creature.grid_position == from && ticks < 200; ++ticks) tick();
        return ticks;
    }
};

}  // namespace

TEST(CreatureSteps, KeepTheirPace) {
    // At speed 1 a cell takes 20 ticks. A slant is longer, 20 * 1.414 = 28; speed 8 gives 20 / 8 =
    // 2.5 and so 3; slowed by half it takes 40. Speed 0 doesn't mean standing still: it takes 4.
    const struct {
        double speed;
        Way way;
        double slowed;
        int ticks;
    } cases[] = {
        {1, Way::EAST, 1, 20}, {1, Way::SOUTHEAST, 1, 28}, {8, Way::EAST, 1, 3},
        {0, Way::EAST, 1, 4},  {1, Way::EAST, 0.5, 40},
    };
    for (const auto& c : cases) {
        Track here({"........", "........", "........", "........", "........"});
        ComplexItem& creature = here.walker("fire-hound", c.speed, c.way);
        if (c.slowed < 1) here.area.statuses->give(creature, {Statuses::SLOWED, 60'000, c.slowed});
        // The first step isn't measured, as it needn't take a full pace; the second starts from a
        // fresh step.
        here.ticks_for_a_step(creature);
        EXPECT_EQ(here.ticks_for_a_step(creature), c.ticks) << c.speed << ' ' << c.way;
    }
}

TEST(CreatureSteps, GoOnlyWhereTheyMay) {
    const struct {
        const char *kind, *row;
        int reached;
    } cases[] = {
        {"fire-hound", "..w..~..", 4},  // shallows hold up nobody
        {"frog", "..w..~..", 7},       {"pigeon", "..~..#..", 4},
        {"fire-hound", "...T....", 2}, {"earth-dragon", "........", 3},  // a small one stands in its way
    };
    for (const auto& c : cases) {
        Track here({"........", c.row, "........"});
        // The cat stands at 4 in every row. The hound in the first row ends on its very cell,
        // stopped by the water at 5, while the dragon halts before it at 3.
        here.area.add(ComplexItem::creature("cat", {4, 1}, "cat"));
        const ComplexItem& creature = here.walker(c.kind, 20, Way::EAST);
        // Speed 20 is a cell for each tick, so 20 ticks are more than the seven cells need, and
        // whoever stops short was held up.
        here.tick(20);
        EXPECT_EQ(creature.grid_position, Cell(c.reached, 1)) << c.kind << " over " << c.row;
    }
    Track here({"........", "........"});
    ComplexItem& creature = here.walker("cat", 20, Way::EAST);
    here.area.statuses->give(creature, {Statuses::FROZEN, 1000});
    here.run_ms(1000);
    EXPECT_EQ(creature.grid_position, Cell(0, 1));
    // Four ticks at a cell each are plenty once the frost is over.
    here.run_ms(200);
    EXPECT_NE(creature.grid_position, Cell(0, 1)) << "it has thawed";
}
