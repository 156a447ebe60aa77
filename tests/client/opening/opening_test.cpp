// What the player sees from Start until the first step, and what that waits for.
#include "client/opening/opening.h"

#include <gtest/gtest.h>

#include <thread>

#include "client/area/footing.h"
#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "client/travel/travel.h"
#include "scene/scene.h"

namespace {

// Puts a client with a scene into a realm that answers from a table, and begins the opening at
// once. The answers are in place before signing in, because the client asks for them on its way.
// Time is counted in frames of fixed length, so the moments that the tests expect do not depend on
// the machine, and all waiting goes through until(), which keeps realm and scene in step.
struct Newcomer {
    explicit Newcomer(double realm_answers_after = 0) {
        visitor.area().set("ground", Value::array(std::vector<int>(120, 2)));
        visitor.realm.answers["hello"] = [this, realm_answers_after](const Value&) {
            return Reply{"hello_ack", visitor.ack, static_cast<std::int64_t>(realm_answers_after * 1000)};
        };
        visitor.realm.answers["get_neighbours"] = [](const Value& payload) {
            // The ground has one value for each cell, 10 times 12, and the marsh lies 40 to the
            // east on the map.
            const Value marsh = Value::object({{"areaId", "marsh"},
                                               {"name", "The Marsh"},
                                               {"digest", "of-marsh"},
                                               {"gridWidth", 10},
                                               {"gridHeight", 12},
                                               {"mapX", 40},
                                               {"mapY", 0},
                                               {"ground", Value::array(std::vector<int>(120, 2))}});
            return Reply{
                "area_neighbours",
                Value::object(
                    {{"areaId", payload["areaId"]}, {"mapX", 0}, {"mapY", 0}, {"neighbours", Value::array({marsh})}})};
        };
        visitor.realm.sign_in();
        visitor.realm.enter();
        client().scene->show_in(scene.root());
        // Connected before the opening begins. The 0 that it starts with means that the signal has
        // not come.
        client().opening->hud_wanted.connect([this] { hud_came_at = passed; });
        client().opening->begin();
    }
    void frame() {
        visitor.realm.frame();
        scene.frame(TestRealm::FRAME_MS / 1000.0);
        passed += TestRealm::FRAME_MS / 1000.0;
        // Frames run much faster than real time. Without this pause the working threads would get
        // almost no time while many counted seconds go by.
        std::this_thread::sleep_for(std::chrono::microseconds(500));  // for those who work beside the frames
    }
    // Looks before each frame, so what is already true costs no time. With a condition that is
    // never true it simply lets that many seconds pass.
    bool until(const std::function<bool()>& so, double within = 30) {
        for (const double end = passed + within; !so() && passed < end;) frame();
        return so();
    }
    ClientMain& client() { return visitor.client(); }
    bool shows_body() { return client().body->node() && client().body->node()->shown(); }

    double passed = 0, hud_came_at = 0;
    Visitor visitor;
    Scene scene;
};

TEST(Opening, BringsThePlayerDownIntoTheArea) {
    Newcomer ada;
    ClientMain& client = ada.client();
    const LightBall& ball = client.travel->ball();
    // Both the neighbour's island and the area itself must be ready early, or the descent could
    // miss the beat at 2.0 that is expected below.
    ASSERT_TRUE(ada.until([&] { return client.travel->islands().stands("The Marsh") && client.scene->may_stand(); }));
    EXPECT_TRUE(ball.shown() && ball.beats());
    EXPECT_FALSE(client.scene->shows_area() || client.travel->islands().shown() || ada.shows_body());
    // The stick is held for 0.3 s, time enough for steps to be asked for if the controls were
    // heard already.
    client.controls->steering.push_stick({0, 60});
    ada.until([] { return false; }, 0.3);
    client.controls->let_go();
    EXPECT_TRUE(client.body->pending.empty()) << "nobody walks yet";

    ASSERT_TRUE(ada.until([&] { return client.scene->shows_area(); }));
    EXPECT_NEAR(ada.passed, 2.0, 0.05);
    EXPECT_TRUE(client.travel->islands().shown() && !ada.shows_body());
    EXPECT_TRUE(ball.beats()) << "the beat that it leaves with is seen";

    const Camera& camera = client.scene->camera();
    glm::vec3 at = camera.position();
    ASSERT_TRUE(ada.until([&] {
        // Taken before the frame, so that at the end it holds the camera's place from the last
        // frame without the body, to compare with the first one that has it.
        at = camera.position();
        ada.frame();
        return ada.shows_body();
    }));
    EXPECT_NEAR(ada.passed, 3.6, 0.1);
    EXPECT_LT(glm::distance(at, camera.position()), 0.1f) << "the player's own view begins where the descent ended";
    EXPECT_TRUE(client.controls->viewpoint.is_players() && !client.opening->opening_running());
    at = camera.position();
    ASSERT_TRUE(ada.until([&] { return ada.hud_came_at > 0; }));
    EXPECT_LT(glm::distance(at, camera.position()), 0.01f);
    EXPECT_NEAR(ada.hud_came_at, 3.8, 0.1);
    EXPECT_FALSE(ball.shown());

    std::string steps;
    // Only the order is compared, for the times of these marks may vary.
    for (const auto& [step, at_ms] : client.opening->opening_marks) steps += std::string(step) + " ";
    EXPECT_EQ(steps, "join_sent join_answered game_open hello_ack hello_ack_applied floor_begun ");
}

TEST(Opening, WaitsForALateRealmAndSaysSo) {
    Newcomer ada(8);
    ada.until([] { return false; }, 4.9);
    EXPECT_TRUE(ada.visitor.realm.told.empty());
    ASSERT_TRUE(ada.until([&] { return ada.shows_body(); }));
    EXPECT_EQ(ada.visitor.realm.told.front(), "OPENING: Opening the way…");
    // The realm answers after 8 s, and the descent takes 1.6, as from 2.0 to 3.6 in the test
    // before: 9.6 at the earliest. The upper limit leaves room to wait for a beat.
    EXPECT_GT(ada.passed, 9.6);
    EXPECT_LT(ada.passed, 11.5);
}

TEST(Opening, WaitsForTheEndOfAFilm) {
    Newcomer ada;
    Opening& opening = *ada.client().opening;
    // All else is ready long before 5 s are over, so it is this hold alone that keeps the world
    // hidden.
    opening.hold_descent();
    ada.until([] { return false; }, 5);
    EXPECT_TRUE(opening.hides_world() && !opening.quiet_for_film());
    opening.release_descent();
    // Three seconds cover the wait for the next beat, 1.2 at most, and the 1.6 of the descent.
    ASSERT_TRUE(ada.until([&] { return ada.shows_body(); }, 3));
    EXPECT_TRUE(opening.quiet_for_film());
}

TEST(Opening, ComesDownThoughSomethingIsNeverReady) {
    Newcomer ada;
    const Lifetime life;
    // This job answers LATER whenever it is asked, so the descent can come only from the opening's
    // own patience, which ends between 5 and 17 s.
    ada.client().arrival->jobs.add_patient(life, [] { return ArrivalQueue::Answer::LATER; });
    ada.until([] { return false; }, 5);
    EXPECT_TRUE(ada.client().opening->hides_world());
    EXPECT_TRUE(ada.until([&] { return ada.shows_body(); }, 12));
}

}  // namespace
