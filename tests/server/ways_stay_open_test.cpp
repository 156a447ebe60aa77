// Whatever people make of a place, together and one after the other, its doors stay joined.
#include <gtest/gtest.h>

#include "core/random.h"
#include "rules/spells/making_rules.h"
#include "rules/spells/spells.h"
#include "rules/world/ground_reach.h"
#include "server/ground/live_ground.h"
#include "server/player.h"
#include "server/spells/making_room.h"
#include "server/things/arms.h"

namespace {

// Both doors lie in the middle row. Between them the ^ column at x 6 leaves gaps in rows 0, 4 and
// 8 only, so a few things in the wrong cells would part the doors.
const Cell WEST_DOOR{0, 4}, EAST_DOOR{12, 4};

struct Builders : Meadow {
    explicit Builders(std::uint64_t seed)
        : Meadow({".............", "......^......", "......^......", "......^......", "D...........D", "......^......",
                  "......^......", "......^......", "............."},
                 {2, 2}),
          random(seed) {
        area.config.entry = {1, 1};
    }

    // The answer is given only if the put-down was asked for, as it may have been refused.
    // Forgetting comes last: otherwise a question from an earlier chest would still be counted for
    // the next one.
    void put_down_a_chest(const Cell& from) {
        body("ada").grid_position = from;
        area.doings["p-ada"].facing = random.chance(0.5) ? Way::NORTH : Way::EAST;
        area.arms->fill("ada", Value::object({{"id", std::to_string(++chests)}, {"kind", "chest"}}));
        say(ada, "put_down_intent");
        if (times_asked("carry_put_down") > 0) answer("carry_put_down");
        forget();
    }
    // The rules choose the cell, which needn't be the one asked for, and may choose none. Then
    // nothing is made.
    void make(const char* kind, const Cell& at) {
        const auto cell = MakingRules::judge(MakingRoom::around(area, 0, "ben"), "rocks", kind, at).cell;
        if (cell) area.add(ComplexItem::thing(area.free_id(kind), *cell, kind));
    }
    // It returns with the first tower removed, since the loop must not go on over entities that
    // have just changed.
    void let_a_tower_fall() {
        for (const auto& [id, thing] : area.entities)
            if (thing.kind == "tower") return area.remove(EntityId(id));
    }
    void shape_the_ground(const Cell& at) {
        const char* spell = random.chance(0.6) ? "raise-ground" : "lower-ground";
        area.live_ground->change(area.live_ground->plan({at, *Spells::ground_of(spell), {}}, 0));
    }
    // West is the only start, so its label is 0. The doors are joined when the east door bears the
    // same label.
    bool are_doors_joined() const {
        const auto labels = GroundEditRules::reach_labels(area.grid, 0, {WEST_DOOR});
        return GroundEditRules::label_at(area.grid, labels, EAST_DOOR) == 0;
    }

    Random random;
    int chests = 0;
};

}  // namespace

TEST(WaysStayOpen, WhateverPeopleMake) {
    // Each seed gives its own row of 150 deeds, and the message names the seed so that a failure
    // can be played again. The doors are checked after every deed, and the first break ends the
    // test, as later deeds would only build on it.
    for (std::uint64_t seed = 1; seed <= 40; ++seed) {
        Builders builders(seed);
        for (int i = 0; i < 150; ++i) {
            builders.clock.advance_ms(1000);  // the ground needs a moment to settle
            const Cell at{static_cast<int>(builders.random.whole(0, 12)),
                          static_cast<int>(builders.random.whole(0, 8))};
            const std::int64_t deed = builders.random.whole(0, 4);
            if (deed == 0 && builders.area.grid.is_walkable(at)) builders.put_down_a_chest(at);
            if (deed == 1) builders.make("boulder", at);
            if (deed == 2) builders.shape_the_ground(at);
            if (deed == 3) builders.make("tower", at);
            if (deed == 4) builders.let_a_tower_fall();
            ASSERT_TRUE(builders.are_doors_joined()) << "seed " << seed << ", after deed " << i << " at " << at;
        }
    }
}
