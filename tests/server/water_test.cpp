// What floats, what sinks, and who stands on it.
#include <gtest/gtest.h>

#include "server/player.h"
#include "server/things/arms.h"
#include "server/things/floats.h"
#include "server/things/ground_items.h"

namespace {

// A lake to the east, and a pond of one cell.
struct Shore : Meadow {
    // The lake fills columns 4 to 7 of the upper three rows and the pond is the cell {2, 4}. Ada
    // begins at {3, 1}, so a single step east takes her onto the water at {4, 1}.
    Shore() : Meadow({"....~~~~", "....~~~~", "....~~~~", "........", "..~....."}, {3, 1}) {}
    void carry(std::string_view kind) { area.arms->fill("ada", Carried{"7", std::string(kind)}); }
};

}  // namespace

// Each row is one step towards water with something in the arms. The chest goes in and leaves ada
// ashore with empty hands. The table floats on the lake, but finds no room on the pond's one cell.
// The portal is refused and stays in her arms. With the rug the step itself succeeds, and the rug
// is gone.
TEST(Water, TakesWhatIsCarriedIn) {
    const struct {
        const char* kind;
        Cell from;
        const char* way;
        const char *refusal, *result;
        const char* asked;
    } cases[] = {
        {"chest", {3, 1}, "east", "CARRY_FLOATED", "float", "carry_put_down"},
        {"kitchen-table", {3, 1}, "east", "CARRY_FLOATED", "float", "carry_put_down"},
        {"kitchen-table", {2, 3}, "south", "NO_WATER_ROOM", "", ""},
        {"land-portal", {3, 1}, "east", "NO_WATER_ROOM", "", ""},
        {"rug-golden-sun", {3, 1}, "east", "", "sink", "carry_burn"},
    };
    for (const auto& c : cases) {
        Shore shore;
        shore.carry(c.kind);
        shore.body("ada").grid_position = c.from;
        EXPECT_EQ(shore.step(c.way), c.refusal) << c.kind;
        EXPECT_EQ(shore.result(shore.ada), c.result) << c.kind;
        // A refusal and a move exclude each other: she is still at her starting cell exactly when
        // the step gave a refusal, even where the refusal means that her load now floats.
        EXPECT_EQ(shore.cell() == c.from, c.refusal[0] != '\0');
        EXPECT_EQ(shore.area.arms->held_by("ada") != nullptr, c.result[0] == '\0');
        if (c.asked[0]) EXPECT_EQ(shore.times_asked(c.asked), 1U);
    }
}

// Whoever swims already has got there by no step: his raft has sunk, or he came down from the air.
TEST(Water, LetsThoseWithAPortalSwimAshore) {
    Shore shore;
    shore.carry("land-portal");
    // Her place is set by hand, because a step into the water with the portal would be refused.
    // After three steps west she is on dry land at {3, 1}, and from there the usual refusal holds
    // again.
    shore.body("ada").grid_position = {6, 1};
    for (const Cell& to : {Cell(5, 1), {4, 1}, {3, 1}}) {
        shore.run_ms(1000);
        EXPECT_EQ(shore.step("west"), "");
        EXPECT_EQ(shore.cell(), to);
    }
    EXPECT_TRUE(shore.area.arms->held_by("ada"));
    EXPECT_EQ(shore.step("east"), "NO_WATER_ROOM") << "and stays there";
}

// A chest makes a bridge, a table is carried over it, and the bridge goes.
TEST(Water, BridgesDoNotLast) {
    Shore shore;
    shore.carry("chest");
    shore.step("east");
    shore.answer("carry_put_down");
    // The row is read after the answer to carry_put_down, since the float is only settled then: it
    // may carry people and has no "carry" left in it. In the next test the same float is still
    // BUSY before that answer.
    const Value row = shore.row_of("float-1");
    EXPECT_TRUE(flag_of(row, "afloat") && flag_of(row, "rescue") && !row.has("carry"));
    EXPECT_EQ(shore.handle(shore.ada, "chest_open", "float-1"), "NOT_HERE");

    shore.area.arms->fill("ada", {"8", "lamp"});
    EXPECT_EQ(shore.step("east", true), "") << "dry-footed";
    EXPECT_TRUE(flag_of(shore.heard(shore.ada).last("intent_ack"), "running"));
    EXPECT_FALSE(shore.area.floats->swims(shore.body("ada")));
    // She stands on the chest herself now, so she can't lift it. Once it has sunk, the same
    // request finds nothing and gets NOT_HERE.
    EXPECT_EQ(shore.handle(shore.ada, "pick_up_intent", "float-1"), "ON_IT");

    // Thirty seconds are enough for the chest to go down. Its sinking sets off the rest: the chest
    // is destroyed, ada swims where she stood, and the lamp with the id 8 is burnt because it was
    // in her arms.
    shore.run_ms(30'000);
    EXPECT_EQ(shore.heard(shore.ada).of("sank").front().payload["cells"], Value::array({Value::array({4, 1})}));
    EXPECT_EQ(text_of(shore.asked().last("carry_destroy"), "how"), "sink");
    EXPECT_TRUE(shore.area.floats->swims(shore.body("ada")));
    EXPECT_FALSE(shore.area.arms->held_by("ada")) << "a swimmer's arms hold nothing";
    EXPECT_EQ(text_of(shore.asked().last("carry_burn"), "carryableId"), "8");
    EXPECT_EQ(shore.handle(shore.ada, "pick_up_intent", "float-1"), "NOT_HERE");
}

TEST(Water, GivesBackWhatIsSavedInTime) {
    Shore shore;
    const PeerId ben = shore.join_at("ben", {3, 2});
    // Cy is put in the middle of the lake, so that she swims beside the chest at {4, 1}, while ben
    // stands next to it on land. Only the one on land may lift it.
    const PeerId cy = shore.join_at("cy", {5, 1});
    shore.carry("chest");
    shore.step("east");
    EXPECT_EQ(shore.handle(ben, "pick_up_intent", "float-1"), "BUSY") << "its way into the water is still open";
    shore.answer("carry_put_down");
    EXPECT_EQ(shore.handle(cy, "pick_up_intent", "float-1"), "SWIMMING");
    shore.run_ms(28'000);
    EXPECT_EQ(shore.handle(ben, "pick_up_intent", "float-1"), "");
    // 28 and 4 seconds make 32, more than the 30 after which a chest sinks. It is still there
    // because ben's request came in time and waits for its answer, so nothing may be destroyed
    // meanwhile.
    shore.run_ms(4000);
    EXPECT_TRUE(shore.area.floats->holds("float-1")) << "hands are on it";
    shore.answer("carry_pick_up",
                 Value::object({{"ok", true}, {"carrying", Value::object({{"id", "7"}, {"kind", "chest"}})}}));
    EXPECT_EQ(shore.result(ben), "pick_up");
    EXPECT_EQ(shore.heard(ben).of("lifted").size(), 1U);
    EXPECT_EQ(shore.times_asked("carry_destroy"), 0U);
}

TEST(Water, SwallowsWhatLiesOnIt) {
    Shore shore;
    for (const int kw : {5, 9, 5}) shore.area.ground_items->lay({6, 0}, kw, {});
    shore.area.ground_items->lay({0, 0}, 5, {});
    shore.area.ground_items->lay({7, 0}, 5, {});
    // The time is stopped just before the first things sink. One more 5 joins the pile at {6, 0},
    // and the ground under {7, 0} is changed so that it no longer swallows what lies there.
    shore.run_ms(29'900);
    shore.area.ground_items->lay({6, 0}, 5, {});
    shore.area.grid.set_ground({7, 0}, 2);
    EXPECT_EQ(shore.area.ground_items->total(), 6);
    shore.run_ms(200);
    // Of six things four are gone. The late 5 sinks with the two older ones, as equal things on
    // one cell count as one pile: hence a count of 3 in the first message, and the single 9 in the
    // second. What lies at {0, 0} and {7, 0} remains.
    EXPECT_EQ(shore.area.ground_items->total(), 2) << "dry land keeps its own";
    const Messages sank = shore.heard(shore.ada).of("sank");
    ASSERT_EQ(sank.size(), 2U);
    EXPECT_EQ(int_of(sank[0].payload, "count"), 3);
    EXPECT_EQ(int_of(sank[1].payload, "kw"), 9);
}

// It lies below, and has its whole time again once the chest has sunk.
TEST(Water, KeepsWhatLiesOnItUnderAChest) {
    Shore shore;
    shore.area.ground_items->lay({4, 1}, 5, {});
    shore.run_ms(20'000);
    shore.carry("chest");
    shore.step("east");
    shore.answer("carry_put_down");
    EXPECT_EQ(shore.area.ground_items->at({4, 1}).size(), 1U);
    // The chest comes at 20 seconds and sinks at about 50, and from then the thing below has 30
    // seconds of its own. At 79 seconds it is still there, at 81 it is gone.
    shore.run_ms(59'000);
    EXPECT_EQ(shore.area.ground_items->total(), 1);
    shore.run_ms(2000);
    EXPECT_EQ(shore.area.ground_items->total(), 0);
}

TEST(Flight, CrossesWhatNobodyWalksOn) {
    // From west to east: start, hole, lava, deep water, and two cells of dry land. Flying is tied
    // to the same setting as jumping, so it is refused while that is off.
    Meadow ground({".ol~.."}, {0, 0});
    ground.body("ada").set_form("pigeon");
    ground.area.config.jump = false;
    EXPECT_EQ(ground.ask("fly_intent", ""), "NO_JUMP");
    ground.area.config.jump = true;
    EXPECT_EQ(ground.ask("fly_intent", ""), "");
    EXPECT_EQ(ground.heard(ground.ada).last("intent_ack")["flying"], Value(true));
    EXPECT_EQ(ground.jump("east"), "FLYING");
    for (const char* over : {"a hole", "lava"}) {
        EXPECT_EQ(ground.step("east"), "") << over;
        EXPECT_EQ(ground.body("ada").hp, ground.body("ada").hp_max);
    }
    // One step back from the lava brings her over the hole again, where nobody can land. Two steps
    // east then lead from x 1 to x 3, over the water.
    EXPECT_EQ(ground.step("west"), "");
    EXPECT_EQ(ground.ask("land_intent", ""), "CANT_LAND");
    ground.run_ms(1000);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(ground.step("east"), "");
    ground.area.arms->fill("ada", {"8", "lamp"});
    EXPECT_EQ(ground.ask("land_intent", ""), "CANT_LAND") << "in deep water, with full arms";
    ground.area.arms->empty("ada");
    EXPECT_EQ(ground.ask("land_intent", ""), "");
    EXPECT_TRUE(ground.area.floats->swims(ground.body("ada")));
    EXPECT_EQ(ground.ask("fly_intent", ""), "CANT_TAKE_OFF");
}

TEST(Flight, EndsWithTheWings) {
    // She flies over x 2 and loses her shape by leaving. Over lava she comes down on the spot and
    // is hurt by 4, over a hole she is set on the next cell, x 3, unhurt.
    const struct {
        const char* row;
        Cell down;
        int hurt;
    } cases[] = {{"..l.", {2, 0}, 4}, {"..o.", {3, 0}, 0}};
    for (const auto& c : cases) {
        Meadow ground({c.row}, {1, 0});
        ground.body("ada").set_form("pigeon");
        ground.ask("fly_intent", "");
        EXPECT_EQ(ground.step("east"), "");
        ground.hang_up(ground.ada);
        const PeerId back = ground.join("ada");  // in no shape but one's own
        EXPECT_EQ(ground.cell(), c.down);
        EXPECT_EQ(ground.body("ada").hp, ground.body("ada").hp_max - c.hurt);
        EXPECT_EQ(int_of(ground.heard(back).last("player_revived"), "x"), c.down.x);
    }
}
