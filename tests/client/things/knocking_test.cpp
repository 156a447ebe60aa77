// Knocking at doors, and hearing who stands there.
#include "client/things/knocking.h"

#include <gmock/gmock.h>

#include "client/area/houses.h"
#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "scene/scene.h"

namespace {

using testing::ElementsAre;

struct Doorstep : testing::Test {
    void SetUp() override {
        visitor.come();
        knocking().house_notice.connect([this](const std::string& words) { read.push_back(words); });
    }
    Knocking& knocking() { return *visitor.client().knocking; }

    // The player stands beside its doorstep.
    Visitor visitor{R"({"houses": [{"x": 1, "y": 3, "owner": {"entityId": "ben", "name": "Ben", "online": true}}]})"};
    std::vector<std::string> read;
};

TEST_F(Doorstep, IsLeftForTheHouseOnceSomebodyOpens) {
    knocking().knock_at(1, 3);
    EXPECT_EQ(int_of(visitor.realm.last["knock"], "y"), 3);
    visitor.hear("knock_result", R"({"x": 1, "y": 3, "result": "let_in", "name": "Ben"})");
    EXPECT_EQ(int_of(visitor.realm.last["house_enter"], "x"), 1);
    EXPECT_EQ(knocking().take_entered_name(), "Ben's home");
    EXPECT_THAT(read, ElementsAre("Knock knock…"));
}

TEST_F(Doorstep, HoldsTheBodyUntilTheDoorOpens) {
    LocalBody& body = *visitor.client().body;
    const auto steps = [&] {
        const Cell from = body.record.grid_position;
        body.step(Way::EAST);
        return body.record.grid_position != from;
    };
    const char* const LET_IN = R"({"x": 1, "y": 3, "result": "let_in", "name": "Ben"})";
    EXPECT_TRUE(steps());
    visitor.hear("knock_result", LET_IN);
    EXPECT_FALSE(steps()) << "a key is still pressed";
    visitor.hear("house_refused", R"({"x": 1, "y": 3, "reason": "NO_PASS"})");
    EXPECT_TRUE(steps());
    visitor.hear("knock_result", LET_IN);
    visitor.hello_again();
    EXPECT_TRUE(steps()) << "the area has forgotten it";
    visitor.hear("knock_result", LET_IN);
    visitor.hear("portal_blocked", "{}");
    EXPECT_TRUE(steps()) << "the last step led to another door";
}

TEST_F(Doorstep, HearsOneLineForEachAnswer) {
    for (const char* result : {"away", "too_far", "busy", "wait", "no"})
        visitor.hear("knock_result", Text::format(R"({"x": 1, "y": 3, "result": "%s", "name": "Ben"})", result));
    EXPECT_THAT(std::exchange(read, {}),
                ElementsAre("Ben isn't home", "Stand at the door to knock", "You're already knocking",
                            "You need to wait for a while before you knock here again", "Nobody came to the door"));
    visitor.realm.refuses_frames = true;
    knocking().knock_at(1, 3);
    EXPECT_TRUE(read.empty());
    visitor.hear("knock_result", R"({"x": 1, "y": 3, "result": "let_in", "name": "Ben"})");
    EXPECT_EQ(knocking().take_entered_name(), "") << "the next door would have that name";
}

TEST_F(Doorstep, IsForgottenOnTheWayToSomebodyElse) {
    Scene scene;
    visitor.client().scene->show_in(scene.root());
    scene.draws = false;
    visitor.take_steps();
    visitor.run_ms(scene, 500);
    const auto is_outlined = [&] { return visitor.client().houses->view()->find("outline") != nullptr; };
    knocking().knock_at(1, 3);
    EXPECT_TRUE(is_outlined());
    visitor.client().controls->errand.begin([] { return std::optional(Cell(8, 10)); }, [](Errand::End) {});
    visitor.run_ms(scene, 3000);
    EXPECT_FALSE(is_outlined());
}

TEST(OwnHouse, IsEnteredWithATap) {
    Visitor visitor{R"({"houses": [{"x": 5, "y": 5, "owner": {"entityId": "me", "name": "Ada", "online": true}}]})"};
    Scene scene;
    visitor.come();
    ClientMain& client = visitor.client();
    client.scene->show_in(scene.root());
    scene.draws = false;
    visitor.take_steps();
    const auto frames = [&](int ms) { visitor.run_ms(scene, ms); };
    frames(500);
    client.controls->tap_world(client.scene->camera().to_screen({6, 1, 5.5f}));
    frames(4000);
    EXPECT_EQ(int_of(visitor.realm.last["house_enter"], "x"), 5);
    EXPECT_EQ(client.knocking->take_entered_name(), "Ada's home");
}

}  // namespace
