// Creatures of the water: thrown ashore, saved by whoever carries them back, and happy in a pond.
#include <gtest/gtest.h>

#include "core/json.h"
#include "rules/spells/made_things.h"
#include "server/bodies/health.h"
#include "server/casters.h"
#include "server/creatures/belonging.h"
#include "server/creatures/swimmers.h"
#include "server/ground/live_ground.h"
#include "server/realm/world_state.h"
#include "server/things/arms.h"
#include "server/things/held_creatures.h"

namespace {

// Ada stands at a pond to the east, and Ben is far away.
struct Pond : Casters {
    Pond() : Casters({15, 11}) {
        // Six columns by four rows, which gives the 24 cells that a later test counts.
        for (int y = 3; y <= 6; ++y)
            for (int x = 6; x <= 11; ++x) area.grid.set_ground({x, y}, 19);
    }
    // All that lie or swim here.
    std::vector<const ComplexItem*> narwhals() const {
        std::vector<const ComplexItem*> all;
        for (const auto& [id, thing] : area.entities)
            if (thing.kind == "narwhal") all.push_back(&thing);
        return all;
    }
    bool is_stranded(const ComplexItem& creature) const { return area.swimmers->is_stranded(creature); }
    // One that lies beside her, with ten seconds to live.
    EntityId strand() {
        ComplexItem& creature = area.add(ComplexItem::creature("narwhal-9", {5, 5}, "narwhal"));
        area.swimmers->begin(creature);
        return creature.id;
    }
};

}  // namespace

TEST(WaterCreatures, AreThrownAllAround) {
    Pond here;
    // Away from the pond, so all three land on dry ground. Facing east, further down, they land
    // where there is water to reach.
    here.area.doings["p-ada"].facing = Way::WEST;
    here.landed(here.ada, "narwhal-blast");
    ASSERT_EQ(here.narwhals().size(), 3U);
    for (const ComplexItem* narwhal : here.narwhals()) {
        EXPECT_TRUE(here.is_stranded(*narwhal));
        EXPECT_TRUE(narwhal->owner_account_id == "ada" && !narwhal->is_pet);
        EXPECT_EQ(here.row_of(narwhal->id)["carry"], Value(true));
    }
    EXPECT_EQ(text_of(here.heard(here.ben).last("spell_landed"), "made"), here.narwhals().back()->id);
    here.run_ms(10'000);
    EXPECT_TRUE(here.narwhals().empty()) << "they have dried out";

    here.area.doings["p-ada"].facing = Way::EAST;
    here.landed(here.ada, "narwhal-blast");
    // Six times as long as a stranded one lives, so those still here must have got into the water.
    here.run_ms(60'000);
    ASSERT_EQ(here.narwhals().size(), 3U);
    for (const ComplexItem* narwhal : here.narwhals())
        EXPECT_TRUE(MadeThings::is_water(here.area.grid, narwhal->grid_position));

    here.area.config.harm = false;
    here.landed(here.ada, "narwhal-blast");
    EXPECT_EQ(here.narwhals().size(), 3U) << "where nothing hurts, nothing is thrown";

    here.area.config.harm = true;
    here.area.config.land_of = "ada";
    // Twelve casts of three would make 36 more, 39 with those already there, but it stops at 30.
    for (int i = 0; i < 12; ++i) here.landed(here.ada, "narwhal-blast");
    EXPECT_EQ(here.narwhals().size(), 30U) << "a land feeds no more, though they cost her nothing";
}

TEST(WaterCreatures, SwimAwayWhenTheyBecomeTooMany) {
    Pond here;
    here.area.doings["p-ada"].facing = Way::EAST;
    here.landed(here.ada, "narwhal-blast");
    // The id is copied, since this is the creature that is expected to go.
    const EntityId oldest = here.narwhals().front()->id;
    // With the first cast that makes 14 times three, 42 in all, of which 40 stay.
    for (int i = 0; i < 13; ++i) here.landed(here.ada, "narwhal-blast");
    EXPECT_EQ(here.narwhals().size(), 40U);
    EXPECT_EQ(here.area.find(oldest), nullptr);
}

// Whatever they are. Nobody loses one because somebody else can't stop.
TEST(Strays, GoWhereThereAreMost) {
    TestArea here;
    const auto make = [&](const AccountId& owner, int count) {
        for (int i = 0; i < count; ++i)
            Belonging::give(here.area, here.area.add(ComplexItem::creature("", {3, 3}, "mud-monster")), owner);
    };
    const auto count_of = [&](std::string_view owner) {
        int count = 0;
        for (const auto& [id, creature] : here.area.entities) count += creature.owner_account_id == owner;
        return count;
    };
    // Ben's are made first. If age alone decided, his would be the ones to go; instead all nine
    // that are lost are Ada's, who has the most.
    make("ben", 6);
    make("ada", 45);
    EXPECT_EQ(count_of("ben"), 6);
    EXPECT_EQ(count_of("ada"), 36) << "one of them follows her";
}

TEST(WaterCreatures, NeverLeaveTheirPond) {
    Pond here;
    ComplexItem& narwhal = here.area.add(ComplexItem::creature("narwhal-9", {7, 4}, "narwhal"));
    here.area.swimmers->begin(narwhal);
    CellSet seen;
    for (int i = 0; i < 2000; ++i) {
        here.say(here.ada, "ping");
        here.run_ms(1000);
        seen.insert(narwhal.grid_position);
    }
    // The size shows that it got everywhere, and the loop below that each of those cells is water.
    // Together they mean exactly the pond.
    EXPECT_EQ(seen.size(), 24U) << "every cell of it, and no other";
    for (const Cell& cell : seen) EXPECT_TRUE(here.area.grid.is_swim(cell)) << cell;
    EXPECT_EQ(here.handle(here.ada, "pick_up_intent", narwhal.id), "NOT_HERE") << "it is at home";
}

TEST(WaterCreatures, AreStrandedWhenTheirWaterGoes) {
    constexpr int HOLE = 0, GRASS = 2;
    for (const int ground : {HOLE, GRASS}) {
        Pond here;
        ComplexItem& narwhal = here.area.add(ComplexItem::creature("narwhal-9", {7, 4}, "narwhal"));
        here.area.swimmers->begin(narwhal);
        // Changes just the cell it swims in. The other 23 are still water, and it must count as
        // stranded all the same.
        GroundEditRules::Want want{{7, 4}, {}, {}};
        want.ground.to = ground;
        EXPECT_TRUE(here.area.live_ground->change(here.area.live_ground->plan(want, 0)).ok());
        EXPECT_TRUE(here.is_stranded(narwhal)) << "at " << narwhal.grid_position;
    }
}

TEST(WaterCreatures, AreCarriedBack) {
    // Each case does one deed with the narwhal in her arms. The cell is where it lies right after
    // that, with (-1, -1) for not in the area; told is the last result Ada hears, empty if none;
    // lives says whether it is still there at the end.
    const struct {
        const char* deed;
        void (*carry)(Pond&);
        const char* told;
        Cell at;
        bool lives;
    } cases[] = {
        {"put down before the water",
         [](Pond& here) { here.handle(here.ada, "put_down_intent"); },
         "put_down",
         {6, 4},
         true},
        {"put down on grass",
         [](Pond& here) {
             here.area.doings["p-ada"].facing = Way::WEST;
             here.handle(here.ada, "put_down_intent");
         },
         "put_down",
         {4, 4},
         false},
        {"walked in with", [](Pond& here) { here.step("east"); }, "put_down", {6, 4}, true},
        {"dead on the way",
         [](Pond& here) { here.area.health->hurt_player(here.body("ada"), 99, "lava"); },
         "",
         {5, 4},
         false},
        {"left with", [](Pond& here) { here.area.remove("p-ada"); }, "", {5, 4}, false},
        {"kept in the arms", [](Pond&) {}, "died", {-1, -1}, false},
    };
    for (const auto& c : cases) {
        Pond here;
        const EntityId id = here.strand();
        // Beside the narwhal at (5, 5) and one step west of the water at (6, 4), so a single deed
        // can end on either side of the shore.
        here.body("ada").grid_position = {5, 4};
        // These 4 seconds and the 6 after the deed make up its ten. If being picked up started the
        // time afresh, those left on land or in her arms would still be alive at the end.
        here.run_ms(4000);
        EXPECT_EQ(here.handle(here.ada, "pick_up_intent", id), "pick_up");
        EXPECT_FALSE(here.area.find(id));
        EXPECT_EQ(text_of(here.row_of("p-ada"), "carrying"), "narwhal");
        EXPECT_EQ(here.cast(here.ada, "found-chest"), "HANDS_FULL");
        c.carry(here);
        const ComplexItem* narwhal = here.area.find(id);
        EXPECT_EQ(narwhal ? narwhal->grid_position : Cell(-1, -1), c.at) << c.deed;
        here.run_ms(6000);
        EXPECT_EQ(here.area.find(id) != nullptr, c.lives) << c.deed << ": the ten seconds go on";
        EXPECT_EQ(here.result(here.ada), c.told) << c.deed;
        EXPECT_FALSE(here.area.held_creatures->held_by("ada"));
        // The director is asked nothing about a carried creature; the area settles it alone.
        for (const Message& question : here.asked()) EXPECT_FALSE(question.type.starts_with("carry_")) << question.type;
    }
}

TEST(WaterCreatures, AreNotAnybodysToTake) {
    // Each case spoils one thing about a pick-up that would otherwise succeed. At (3, 5) Ada is
    // two columns away from the narwhal; at (6, 5) she is right beside it, but in the pond.
    const struct {
        const char* reason;
        void (*given)(Pond&);
    } cases[] = {
        {"VISITOR", [](Pond& here) { here.area.config.home_of = "ben"; }},
        {"NOT_BESIDE", [](Pond& here) { here.body("ada").grid_position = {3, 5}; }},
        {"HANDS_FULL", [](Pond& here) { here.area.arms->fill("ada", {"8", "lamp"}); }},
        {"SWIMMING", [](Pond& here) { here.body("ada").grid_position = {6, 5}; }},
    };
    for (const auto& c : cases) {
        Pond here;
        const EntityId id = here.strand();
        c.given(here);
        EXPECT_EQ(here.handle(here.ada, "pick_up_intent", id), c.reason);
        EXPECT_TRUE(here.area.find(id));
    }
}

// The director's word is about his own things.
TEST(WaterCreatures, AreNoneOfTheDirectorsBusiness) {
    Pond here;
    const EntityId id = here.strand();
    here.handle(here.ada, "pick_up_intent", id);
    // Saved while it is in her arms and so not among the area's entities. The save has to lay it
    // down at its carrier's cell, or it would be lost overnight.
    const Value saved = *Json::read(WorldState::save(here.area));
    // The director reports empty arms, which is true of the things he keeps, and this must not
    // make her drop the narwhal.
    here.tell("carry_update", Value::object({{"accountId", "ada"}, {"entityId", "p-ada"}, {"carrying", nullptr}}));
    EXPECT_TRUE(here.area.held_creatures->held_by("ada"));

    TestArea next_day(saved);
    ASSERT_TRUE(next_day.area.find(id)) << "at her feet";
    EXPECT_EQ(next_day.area.find(id)->grid_position, Cell(4, 4));
}
