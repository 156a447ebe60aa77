// Walks to a place: which way they take, and what ends them.
#include "client/control/tap_walk.h"

#include <gtest/gtest.h>

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "client/control/go_marks.h"
#include "client/spells/spell_placing.h"
#include "scene/scene.h"

namespace {

// The player stands at (2, 2). A wall with a gap at its east end lies below, lava at (0, 9), and a door at (4, 1).
struct Walks : testing::Test {
    // The visitor has to come first, since grid() reaches into the area that the client then has.
    // The wall and the lava are put into that grid afterwards.
    void SetUp() override {
        visitor.come();
        client().scene->show_in(scene.root());
        scene.draws = false;
        // Shuts x = 0 to 8 of row 5, which leaves x = 9 as the way through.
        for (int x = 0; x < 9; ++x) grid().set_walkable({x, 5}, false);
        grid().set_ground({0, 9}, 30);
        visitor.realm.answers["move_intent"] = [this](const Value& asked) {
            // Counts down while refusals are left and stops at 0, so later steps are granted.
            const bool refused = refusals > 0 && refusals-- > 0;
            // The body goes ahead of the answer, so a granted step confirms the cell its record
            // already has. A refused one leaves the player in the cell the client last knew.
            const Cell& cell = refused ? client().me.cell : client().body->record.grid_position;
            // Refused steps are listed too, with the cell the player was kept in.
            walked.push_back(cell);
            // The reason goes out with both kinds of answer, but the place is added to a granted
            // one alone.
            Value answer = Value::object({{"entityId", Visitor::ME}, {"seq", asked["seq"]}, {"reason", "OCCUPIED"}});
            if (!refused)
                for (const auto& [key, value] : {std::pair("x", cell.x), {"y", cell.y}, {"layer", 0}, {"slot", 0}})
                    answer.set(key, value);
            return Reply{refused ? "intent_rejected" : "intent_ack", answer};
        };
    }
    ClientMain& client() { return visitor.client(); }
    AreaGrid& grid() { return *client().area.grid; }
    TapWalk& walk() { return client().controls->tap_walk; }
    void run_ms(int ms) { visitor.run_ms(scene, ms); }
    // Gives the walk up to 100 times 200 ms, or 20 seconds, and stops as soon as it ends. It is
    // false for a walk that ended elsewhere as well as for one that never got there in time.
    bool arrives(const Cell& cell) {
        for (int i = 0; i < 100 && walk().is_live(); ++i) run_ms(200);
        return client().me.cell == cell;
    }

    Scene scene;
    Visitor visitor{R"({"rules": ["cast:tower"], "portals": [{"x": 4, "y": 1, "label": "Home"}]})"};
    int refusals = 0;  // of the next steps
    std::vector<Cell> walked;
};

TEST_F(Walks, LeadAroundWhatIsInTheWay) {
    ASSERT_TRUE(walk().go_to({2, 7}));
    EXPECT_TRUE(arrives({2, 7}));
    // A wall, lava and a cell outside the area: each is refused at once, without a step.
    for (const Cell& shut : {Cell(4, 5), Cell(0, 9), Cell(-1, 0)}) EXPECT_FALSE(walk().go_to(shut)) << shut;
    // Closes the last gap while the player is south of the wall, so that no way leads back north.
    grid().set_walkable({9, 5}, false);
    EXPECT_FALSE(walk().go_to({2, 2}));
    EXPECT_FALSE(walk().is_live());
}

TEST_F(Walks, EnterADoorOnlyWhenTheyAreMeantTo) {
    // The door is on the straight line from (2, 2) to (6, 2), so the first walk has to bend around
    // it. The second has the door as its goal and may step in.
    visitor.update(R"({"entityId": "door", "x": 4, "y": 2, "layer": 0, "kind": "land-portal", "carry": true})");
    ASSERT_TRUE(walk().go_to({6, 2}));
    EXPECT_TRUE(arrives({6, 2}));
    EXPECT_EQ(std::count(walked.begin(), walked.end(), Cell(4, 2)), 0);
    ASSERT_TRUE(walk().go_to({4, 2}));
    EXPECT_TRUE(arrives({4, 2}));
}

TEST_F(Walks, LeadPastDoorsAndLavaAlsoToASpellsSpot) {
    // With lava at (4, 2) and the portal at (4, 1), both short ways east are shut. The walk ends
    // at (6, 2), beside the spot and not on it.
    grid().set_ground({4, 2}, 30);
    client().placing->begin_placing("fireball-tower");
    client().placing->pick_placing_cell({7, 2});
    run_ms(3000);
    EXPECT_EQ(client().me.cell, Cell(6, 2));
    for (const Cell& shut : {Cell(4, 1), Cell(4, 2)}) EXPECT_EQ(std::count(walked.begin(), walked.end(), shut), 0);
}

// Nobody gets onto the rock, but beside it.
TEST_F(Walks, ReachWhatStandsWhereNoRoadLeads) {
    grid().set_ground({7, 2}, 26);
    client().placing->begin_placing("fireball-tower");
    client().placing->pick_placing_cell({7, 2});
    run_ms(3000);
    EXPECT_EQ(client().me.cell, Cell(6, 2));
}

TEST_F(Walks, TryAnotherWayOnceForEachStep) {
    refusals = 1;
    walk().go_to({7, 2});
    EXPECT_TRUE(arrives({7, 2}));
    // One refusal was made good by another way. Two in a row use that up, and the walk ends with a
    // line in the log.
    refusals = 2;
    walk().go_to({2, 2});
    EXPECT_FALSE(arrives({2, 2}));
    EXPECT_TRUE(visitor.logged("tap_go_gave_up x=2 y=2"));
}

// The player looks at it until the next one stands.
TEST_F(Walks, LeaveNoMarkInAnAreaThatIsLeft) {
    walk().go_to({7, 2});
    while (!client().scene->shows_area()) run_ms(50);
    // The pointer is read again after forget_area(), so the old view has to outlive that call.
    const auto* const marks = client().scene->view()->first<GoMarks>();
    EXPECT_TRUE(marks->children().front()->visible());
    client().forget_area();
    EXPECT_FALSE(marks->children().front()->visible());
}

TEST_F(Walks, GoOnWhereNobodyCanJump) {
    walk().go_to({7, 2});
    // Without the "jump" key the request does nothing and the walk lives on. Once the key has
    // come, the same request ends it.
    client().controls->request_jump();
    EXPECT_TRUE(walk().is_live());
    visitor.hear("unlock_update", R"({"key": "jump"})");
    client().controls->request_jump();
    EXPECT_FALSE(walk().is_live());
}

// The player stands between walls.
TEST_F(Walks, AskForHelpWhenNoneLeadsAnywhere) {
    // Shuts the eight cells around (2, 2) and leaves out the middle, where the player is.
    for (int y = 1; y <= 3; ++y)
        for (int x = 1; x <= 3; ++x)
            if (x != 2 || y != 2) grid().set_walkable({x, y}, false);
    int offered = 0;
    client().controls->help_out.offered.connect([&] { ++offered; });
    visitor.realm.replies["way_out_ask"] = {"no_way_out"};
    client().controls->steering.push_stick({0, 50});
    // Pushing in vain has to last before help is offered: not yet after 1.8 seconds, but by 2.4.
    run_ms(1800);
    EXPECT_EQ(offered, 0);
    run_ms(600);
    EXPECT_EQ(offered, 1);
    client().controls->steering.push_stick({});
    // A tap that finds no way doesn't wait like the stick: its offer is there within 100 ms.
    walk().go_to({2, 7});
    run_ms(100);
    EXPECT_EQ(offered, 2);
}

// What was in the way is forgotten as soon as the player turns.
TEST_F(Walks, WithTheStickTurnAtOnce) {
    Steering& steering = client().controls->steering;
    steering.push_stick({0, 50});
    run_ms(2000);  // against the wall, and along it
    steering.push_stick({});
    const Cell corner = client().me.cell;
    // Shuts row 4 ahead of the gap at x = 9, so the second push south can't slide along the wall
    // and through.
    grid().set_walkable({8, 4}, false);
    EXPECT_EQ(corner.y, 4);
    steering.push_stick({0, 50});
    run_ms(100);
    steering.push_stick({0, -50});
    run_ms(100);
    // Smaller y is north. A tenth of a second has to be enough, so nothing left from the push
    // south may hold the step back.
    EXPECT_LT(client().me.cell.y, corner.y);
}

}  // namespace
