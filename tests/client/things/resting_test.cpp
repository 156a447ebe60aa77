// Sitting down, and getting up where the area will have the body stand, too.
#include "client/things/resting.h"

#include <gtest/gtest.h>

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "scene/scene.h"

namespace {

// A bed in a corner: only the cells east of it are free, and the player came from (2, 2).
struct Asleep : testing::Test {
    void SetUp() override {
        visitor.come();
        visitor.client().scene->show_in(scene.root());
        scene.draws = false;
        for (const Cell& wall : {Cell(0, 0), Cell(1, 0), Cell(2, 0), Cell(0, 1), Cell(0, 2), Cell(0, 3), Cell(1, 3)})
            visitor.client().area.grid->set_walkable(wall, false);
        visitor.hear("placed_spawned", R"({"entities": [{"entityId": "bed", "x": 1, "y": 1, "layer": 0, "kind": "bed",
            "facing": "south"}]})");
        lie_down();
    }
    void lie_down() {
        visitor.hear("pose_set", R"({"entityId": "me", "pose": "asleep", "x": 1, "y": 1, "layer": 0, "slot": 0,
            "fromX": 2, "fromY": 2, "poseOn": {"id": "bed", "kind": "bed", "x": 1, "y": 1, "facing": "south"}})");
    }
    LocalBody& body() { return *visitor.client().body; }
    void run_ms(int ms) { visitor.run_ms(scene, ms); }

    Scene scene;
    Visitor visitor;
};

TEST_F(Asleep, GetsUpWhereverItIsPushed) {
    for (const Way way : WAYS) {
        ASSERT_TRUE(visitor.client().resting->is_resting());
        EXPECT_EQ(body().node()->pose(), "asleep");
        ASSERT_TRUE(body().could_step(way));
        visitor.realm.heard.clear();
        body().step(way);
        EXPECT_EQ(body().node()->pose(), "");
        EXPECT_EQ(visitor.realm.heard, std::vector<std::string>{"move_intent"}) << word_of(way);
        EXPECT_LE(chebyshev(body().record.grid_position, {2, 2}), 1) << word_of(way);

        visitor.hear("pose_set", R"({"entityId": "me", "pose": "", "x": 2, "y": 2, "layer": 0, "slot": 0})");
        EXPECT_EQ(body().pending.size(), 1U) << "the area says what was known";
        EXPECT_EQ(body().corrections, 0);
        lie_down();
        run_ms(300);  // for breath
    }
}

TEST_F(Asleep, StandsWhereTheAreaPutsIt) {
    visitor.hear("pose_set", R"({"entityId": "other", "pose": "", "x": 7, "y": 7, "layer": 0, "slot": 0})");
    EXPECT_TRUE(visitor.client().resting->is_resting());
    visitor.hear("pose_set", R"({"entityId": "me", "pose": "", "x": 3, "y": 4, "layer": 0, "slot": 2})");
    EXPECT_FALSE(visitor.client().resting->is_resting());
    EXPECT_EQ(body().record.grid_position, Cell(3, 4));
}

TEST_F(Asleep, LiesDownAgainWhenItFreezesGettingUp) {
    body().step(Way::EAST);
    visitor.hear("intent_rejected", R"({"entityId": "me", "seq": 1, "reason": "FROZEN"})");
    EXPECT_EQ(body().record.grid_position, Cell(2, 2));
    visitor.update(R"({"entityId": "me", "kind": "player", "x": 1, "y": 1, "layer": 0, "pose": "asleep",
        "poseOn": {"id": "bed", "kind": "bed", "x": 1, "y": 1, "facing": "south"}})");
    EXPECT_TRUE(visitor.client().resting->is_resting());
    EXPECT_EQ(body().record.grid_position, Cell(1, 1));
}

TEST_F(Asleep, WalksOffToWhereThePlayerTaps) {
    visitor.take_steps();
    for (const Cell& goal : {Cell(5, 5), Cell(2, 2)}) {
        ASSERT_TRUE(visitor.client().controls->tap_walk.go_to(goal));
        run_ms(5000);
        EXPECT_EQ(visitor.client().me.cell, goal);
        lie_down();
    }
}

TEST(RestOffers, GoToPeopleAndForFreeSeats) {
    EXPECT_EQ(Resting::rest_offer("kitchen-chair", false, ""), "sit");
    EXPECT_EQ(Resting::rest_offer("kitchen-chair", false, "player"), "sit");
    EXPECT_EQ(Resting::rest_offer("bed", false, ""), "sleep");
    EXPECT_EQ(Resting::rest_offer("bed", false, "pigeon"), "");
    EXPECT_EQ(Resting::rest_offer("kitchen-chair", true, ""), "");
    EXPECT_EQ(Resting::rest_offer("chest", false, ""), "");
}

}  // namespace
