// The player's own body between what was asked and what the area answers.
#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/link/way_in.h"
#include "client/things/carrying.h"
#include "client/things/wings.h"
#include "rules/world/movement.h"

namespace {

// The player starts at 2, 2 on open grass. ask() plays the part of the controls and answer() that
// of the area, so a test decides which step is answered, when and how.
struct Prediction : testing::Test {
    void SetUp() override { visitor.come(); }
    LocalBody& body() { return *visitor.client().body; }
    // As if the player had asked for it.
    void ask(Way way, bool held = false) {
        // The number must rise by one with each request, as answers are matched to waiting steps
        // by it. A held request is numbered and waits like the others, but the body does not move
        // for it in advance.
        body().pending.push_back({.seq = ++body().last_seq, .way = way, .held = held});
        if (!held) Movement::try_move(body().record, way, *visitor.client().area.grid);
    }
    void answer(const char* type, int seq, const std::string& more) {
        // What is added goes in right after the number, so it must begin with a comma or be empty.
        visitor.hear(type, Text::format("{\"entityId\": \"me\", \"seq\": %d%s}", seq, more));
    }
    Cell at() { return body().record.grid_position; }

    Visitor visitor;
};

TEST_F(Prediction, KeepsWhatTheAreaConfirms) {
    ask(Way::EAST), ask(Way::EAST), ask(Way::SOUTH);
    answer("intent_ack", 1, R"(, "x": 3, "y": 2, "layer": 0, "slot": 0)");
    answer("intent_ack", 2, R"(, "x": 4, "y": 2, "layer": 0, "slot": 0)");
    // The body is two answers ahead of nobody's objection: east, east and south lead from 2, 2 to
    // 4, 3, and the answers 3, 2 and 4, 2 are where it was after the first and second step. So it
    // stays, with only the third step waiting.
    EXPECT_EQ(at(), Cell(4, 3));
    EXPECT_EQ(body().pending.size(), 1U);
    EXPECT_EQ(body().corrections, 0);
    answer("intent_ack", 3, R"(, "x": 4, "y": 3, "layer": 0, "slot": 2)");
    // The place within the cell is the area's to give. Taking it over does not count as a
    // correction.
    EXPECT_EQ(body().record.cell_slot, 2);
    EXPECT_EQ(body().corrections, 0);
}

TEST_F(Prediction, TakesTheStepsAgainThatAreOnTheirWay) {
    int blocked = 0;
    body().way_blocked.connect([&] { ++blocked; });
    ask(Way::EAST), ask(Way::EAST);
    answer("intent_rejected", 1, R"(, "reason": "MOVE_BUDGET")");
    // Without the first step the second is taken again from 2, 2 and ends at 3, 2 instead of 4, 2.
    // That is one correction.
    EXPECT_EQ(at(), Cell(3, 2));
    EXPECT_EQ(body().corrections, 1);
    EXPECT_GT(blocked, 0);
    EXPECT_TRUE(
        visitor.logged("reconcile_correction seq=1 predicted_before_x=4 predicted_before_y=2 corrected_x=3 "
                       "corrected_y=2"));
    // Somebody else's answer, and one to a move that put a thing down.
    visitor.hear("intent_ack", R"({"entityId": "other", "seq": 9, "x": 8, "y": 8, "layer": 0})");
    // Step 2 is still waiting when this third request is refused. The answer to 3 settles both, so
    // the body goes back to 2, 2, where the area last had it.
    ask(Way::EAST, true);
    answer("intent_rejected", 3, R"(, "reason": "CARRY_FLOATED")");
    EXPECT_EQ(at(), Cell(2, 2));
    EXPECT_TRUE(body().pending.empty());
}

// A line that stalls is no reason to run far ahead: the area refuses the ninth, and the body would be thrown back.
TEST_F(Prediction, AsksForNoMoreThanTheAreaKeeps) {
    // East and west by turns, so that the body goes between two free cells and no edge can be what
    // stops it.
    for (int i = 0; i < 12; ++i) {
        visitor.realm.run_ms(140);  // so that its pace would let it
        body().step(i % 2 ? Way::WEST : Way::EAST);
    }
    EXPECT_EQ(body().pending.size(), MoveRules::MOST_WAITING);
    answer("intent_ack", 1, R"(, "x": 3, "y": 2, "layer": 0, "slot": 0)");
    // The answer has made room for one more. Eight were numbered before, so this one gets 9, and
    // the steps turned away in between have used no numbers.
    body().step(Way::EAST);
    EXPECT_EQ(body().last_seq, 9);
}

TEST_F(Prediction, MindsWhoElseIsThere) {
    visitor.update(R"({"entityId": "ram", "x": 3, "y": 2, "layer": 0, "kind": "earth-dragon"})");
    // try_move is handed the grid and nothing about who stands where, so this step is taken at
    // first. Only when it is repeated after the answer does the dragon count.
    ask(Way::EAST);
    answer("intent_rejected", 0, R"(, "reason": "TOO_FAST")");  // an answer that is late: the step is taken again
    EXPECT_EQ(at(), Cell(2, 2));                                // but a dragon has come there
}

// Both signals write into one list, so what counts is the words and their order. Of five refusals
// three are read: being too fast is passed over in silence, and the second lack of room in the
// water is not told again.
TEST_F(Prediction, TellsWhyWhereAStepBackWouldNot) {
    std::vector<std::string> read;
    visitor.client().wings->wing_notice.connect([&](const std::string& words) { read.push_back(words); });
    visitor.client().carrying->carry_resolved.connect(
        [&](bool, const std::string&, const std::string& words) { read.push_back(words); });
    for (const char* refusal :
         {R"("reason": "NO_JUMP")", R"("reason": "CANT_LAND", "message": "Not on the roses")",
          R"("reason": "TOO_FAST")", R"("reason": "NO_WATER_ROOM")", R"("reason": "NO_WATER_ROOM")"})
        answer("intent_rejected", 0, std::string(", ") + refusal);
    EXPECT_THAT(read, testing::ElementsAre("You can't fly here", "Not on the roses", SwimLook::NO_ROOM));
}

TEST_F(Prediction, StandsBackFromAShutDoorAtOnce) {
    // Puts the drawn figure somewhere else, so that the last check shows it is moved back at once
    // and does not glide there.
    body().node()->snap_to_cell({5, 2});
    visitor.hear("portal_blocked", R"({"x": 3, "y": 2})");
    EXPECT_EQ(at(), Cell(3, 2));
    EXPECT_EQ(body().node()->position().x, 3);
}

// Which is no door of the ground.
TEST_F(Prediction, StaysOnALandsPortalUntilTheAreaHasAnswered) {
    visitor.update(R"({"entityId": "door", "x": 3, "y": 2, "layer": 0, "kind": "land-portal", "carry": true})");
    body().step(Way::EAST);
    // The second step would lead on to 4, 2, but the body waits on the portal's cell.
    body().step(Way::EAST);
    EXPECT_EQ(at(), Cell(3, 2));
    answer("intent_ack", 1, R"(, "x": 3, "y": 2, "layer": 0, "slot": 0)");
    EXPECT_TRUE(visitor.client().way_in->awaits_portal_result());
}

TEST_F(Prediction, GoesWhereTheAreaPutsIt) {
    // Leaves a step unanswered, which somebody else's revival must not touch and the player's own
    // must throw away.
    ask(Way::EAST);
    visitor.hear("player_revived", R"({"entityId": "other", "x": 7, "y": 7, "layer": 0, "slot": 0, "rise": false})");
    EXPECT_EQ(at(), Cell(3, 2));
    visitor.hear("player_revived", R"({"entityId": "me", "x": 5, "y": 4, "layer": 0, "slot": 3, "rise": false})");
    EXPECT_EQ(at(), Cell(5, 4));
    EXPECT_EQ(body().record.cell_slot, 3);
    EXPECT_TRUE(body().pending.empty());
}

TEST_F(Prediction, EndsWithTheConnection) {
    ask(Way::EAST);
    // Nobody will answer the waiting step any more, so it is taken back and the body stands where
    // the area last had it.
    visitor.client().drop_predictions();
    EXPECT_EQ(at(), Cell(2, 2));
    EXPECT_TRUE(body().pending.empty());
}

}  // namespace
