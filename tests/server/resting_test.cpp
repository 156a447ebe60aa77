// Bodies that sit and lie.
#include "server/bodies/resting.h"

#include <gtest/gtest.h>

#include "core/json.h"
#include "server/bodies/health.h"
#include "server/player.h"
#include "server/realm/world_state.h"
#include "server/things/carryables.h"

namespace {

// The chair stands just south of where ada begins, and the bed two columns further east. The names
// "1" and "2" become the ids carry-1 and carry-2.
struct Parlour : Meadow {
    Parlour() : Meadow({"........", "........", "........", "........", "........", "........", "........"}, {4, 3}) {
        area.carryables->stand("1", "kitchen-chair", {4, 4}, Way::SOUTH);
        area.carryables->stand("2", "bed", {6, 4}, Way::NORTH);
    }
    // Empty when she is up.
    std::string pose() { return std::string(area.resting->pose_of("p-ada")); }
};

}  // namespace

TEST(Resting, SeatsABodyAndGetsItUpAgain) {
    Parlour parlour;
    const PeerId ben = parlour.join_at("ben", {3, 4});
    // She has to be hurt first, or resting would have nothing to heal.
    parlour.area.health->take_damage(parlour.body("ada"), 5);
    const int hurt = parlour.body("ada").hp;
    parlour.handle(parlour.ada, "rest_intent", "carry-1");
    const Value& seated = parlour.heard(parlour.ada).last("pose_set");
    EXPECT_EQ(text_of(seated["poseOn"], "facing"), "south");
    EXPECT_EQ(Cell(int_of(seated, "fromX"), int_of(seated, "fromY")), Cell(4, 3));
    // A copy, since the second device has messages of its own and the comparison needs what the
    // first one was told.
    const Value told = seated;
    // The same account on a second connection; from here on the test acts through the new one.
    parlour.ada = parlour.join("ada");
    EXPECT_EQ(parlour.heard(parlour.ada).last("pose_set"), told) << "where she gets up, her other device must know";
    const Value row = parlour.row_of("p-ada");
    EXPECT_EQ(text_of(row, "pose"), "seated");
    EXPECT_FALSE(row.has("slot"));
    const Value saved = *Json::read(WorldState::save(parlour.area));
    EXPECT_EQ(int_of(saved["entities"].items()[0], "y"), 3) << "saved where it can stand";

    // Ben stands beside the chair, so distance is no reason to refuse him: a chair in use can be
    // neither shared nor carried off.
    EXPECT_EQ(parlour.handle(ben, "rest_intent", "carry-1"), "OCCUPIED");
    EXPECT_EQ(parlour.handle(ben, "pick_up_intent", "carry-1"), "OCCUPIED");
    parlour.run_ms(15'000);
    EXPECT_EQ(parlour.body("ada").hp, hurt + 1);

    // From (4,3) the way south is the chair itself at (4,4). Judged from the chair it would be
    // (4,5), which is free. Though refused, the step still gets her up.
    EXPECT_EQ(parlour.step("south"), "BLOCKED") << "judged from where it got up";
    EXPECT_EQ(text_of(parlour.heard(parlour.ada).last("pose_set"), "pose"), "");
    EXPECT_EQ(parlour.cell(), Cell(4, 3));
    EXPECT_EQ(parlour.pose(), "");
}

TEST(Resting, EndsWithABlowOrTheThing) {
    Parlour parlour;
    // She lies at (6,5), although the bed was stood at (6,4), so the cell to its west counts as
    // beside it.
    parlour.body("ada").grid_position = {5, 5};
    parlour.handle(parlour.ada, "rest_intent", "carry-2");
    EXPECT_EQ(parlour.cell(), Cell(6, 5));
    EXPECT_EQ(parlour.pose(), "asleep");
    // Even a blow of 1 ends the rest, and puts her back in the cell she came from.
    parlour.area.health->take_damage(parlour.body("ada"), 1);
    EXPECT_EQ(parlour.cell(), Cell(5, 5));

    parlour.handle(parlour.ada, "rest_intent", "carry-2");
    // With the bed gone the pose must end too, or she would be asleep on nothing.
    parlour.area.remove("carry-2");
    EXPECT_EQ(parlour.pose(), "");

    parlour.body("ada").grid_position = {4, 3};
    parlour.handle(parlour.ada, "rest_intent", "carry-1");
    parlour.say(parlour.ada, "hello");
    EXPECT_EQ(parlour.pose(), "seated") << "who says hello again stays seated";
    // The body stays behind when its player goes, so it is put back on its feet where it can
    // stand.
    parlour.hang_up(parlour.ada);
    EXPECT_EQ(parlour.cell(), Cell(4, 3));
}

TEST(Resting, IsRefusedForAReason) {
    // A body is no thing to rest on, so p-ada gets the same answer as an id that does not exist.
    // In the last case the chair is within reach and the cat's form alone is the reason.
    const struct {
        const char *thing, *reason;
        Cell from;
        const char* form;
    } cases[] = {{"carry-1", "NOT_BESIDE", {1, 1}, ""},
                 {"carry-9", "NOT_HERE", {4, 3}, ""},
                 {"p-ada", "NOT_HERE", {4, 3}, ""},
                 {"carry-1", "FORM", {4, 3}, "cat"}};
    for (const auto& c : cases) {
        Parlour parlour;
        parlour.body("ada").grid_position = c.from;
        parlour.body("ada").set_form(c.form);
        EXPECT_EQ(parlour.handle(parlour.ada, "rest_intent", c.thing), c.reason);
        // A refusal must leave her where she was.
        EXPECT_EQ(parlour.cell(), c.from);
    }
}
