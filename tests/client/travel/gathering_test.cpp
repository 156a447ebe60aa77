// How a body goes into the light on a door, and comes back out of it.
#include "client/travel/gathering.h"

#include <gtest/gtest.h>

#include <cmath>

#include "scene/scene.h"

namespace {

constexpr double FRAME = 1.0 / 60;
const glm::vec3 SILL(4, 0, 4), BEFORE_SILL(4, 0, 5);

struct AtDoor : testing::Test {
    AtDoor() { body.set_position(SILL); }
    void step(int frames) {
        for (int i = 0; i < frames; ++i) {
            gathering.step(FRAME);
            const float moved = glm::distance(std::exchange(ball_at, ball.at()), ball.at());
            farthest = std::max(farthest, moved);
        }
    }
    void begin() {
        gathering.gather(body);
        ball_at = ball.at();
    }

    Scene scene;
    LightBall& ball = scene.root().make<LightBall>();
    Node3D& body = scene.root().make<Node3D>();
    Gathering gathering{ball};
    glm::vec3 ball_at{0};
    float farthest = 0;  // that the ball has moved within a frame
};

TEST_F(AtDoor, TheBodyShrinksIntoTheBall) {
    begin();
    EXPECT_EQ(body.scale().x, 1);
    EXPECT_EQ(ball.at(), SILL + glm::vec3(0, 1, 0)) << "at its chest";
    step(6);
    EXPECT_TRUE(body.scale().x > 0.1f && body.scale().x < 0.9f);
    EXPECT_GT(Gathering::ball_scale(0.34), 0.5f);
    step(13);
    EXPECT_TRUE(gathering.is_gathered() && ball.beats() && !body.visible());
    EXPECT_EQ(body.scale().x, 1) << "whoever shows it next shows it whole";
    EXPECT_NEAR(ball.at().y, 0.9, 0.001) << "in the middle of the door's ring";
    EXPECT_LT(farthest, 0.3f);
}

TEST_F(AtDoor, ABodyThatIsSentBackGrowsWhereItIsPut) {
    begin();
    step(25);
    gathering.give_back();
    body.set_position(BEFORE_SILL);
    EXPECT_TRUE(body.visible() && body.scale().x < 0.01f);
    step(8);
    EXPECT_TRUE(body.scale().x > 0.2f && body.scale().x < 0.8f);
    EXPECT_TRUE(ball.at().z > SILL.z && ball.at().z < BEFORE_SILL.z) << ball.at().z;
    step(9);
    EXPECT_EQ(body.scale().x, 1);
    EXPECT_FALSE(ball.visible() || gathering.holds_body());
    EXPECT_LT(farthest, 0.35f);
}

// Off the door and on again, in the midst of it all.
TEST_F(AtDoor, NothingJumpsWhenItTurnsBack) {
    begin();
    step(12);
    gathering.give_back();
    body.set_position(BEFORE_SILL);
    step(3);
    const float scale = body.scale().x;
    gathering.gather(body);
    step(1);
    EXPECT_NEAR(body.scale().x, scale, 0.1);
    step(20);
    EXPECT_TRUE(gathering.is_gathered());
    EXPECT_LT(farthest, 0.35f);
}

TEST_F(AtDoor, AFlightTakesTheBallAsItIs) {
    begin();
    step(6);
    const glm::vec3 at = ball.at();
    EXPECT_TRUE(gathering.take_off());
    EXPECT_EQ(ball.at(), at);
    const float scale = body.scale().x;
    step(1);
    EXPECT_TRUE(body.scale().x < scale && body.visible()) << "it goes on shrinking where it stood";
    step(15);
    EXPECT_FALSE(body.visible());
    EXPECT_TRUE(ball.visible());
    EXPECT_FALSE(gathering.take_off()) << "there is nobody left";
}

TEST_F(AtDoor, ADoorThatNeverAnswersGivesTheBodyBack) {
    begin();
    step(20);
    gathering.step(Gathering::MAX_HOLD_SEC);
    step(20);
    EXPECT_TRUE(body.visible() && body.scale().x == 1 && !ball.visible());
    begin();
    step(5);
    body.free_now();
    step(1);
    EXPECT_FALSE(ball.visible() || gathering.holds_body()) << "the body is gone";
}

TEST(LightBall, BeatsInTimeHoweverLongFramesAre) {
    Scene scene;
    LightBall& ball = scene.root().make<LightBall>();
    const ShaderMaterial* ring = nullptr;
    ball.walk([&ring](const Node& node) {
        const auto* const mesh = dynamic_cast<const MeshNode*>(&node);
        if (mesh && mesh->material()->facing == Facing::CAMERA)
            ring = dynamic_cast<const ShaderMaterial*>(mesh->material().get());
        return true;
    });
    ASSERT_TRUE(ring);
    ball.beat(OpeningRules::BEAT, OpeningRules::FIRST_BEAT);
    for (int frames = 1; frames <= 12; ++frames) {
        scene.frame(0.3);
        const double since_first = frames * 0.3 - OpeningRules::FIRST_BEAT;
        const double phase = since_first < 0 ? 1 : std::fmod(since_first / OpeningRules::BEAT.period, 1);
        EXPECT_NEAR(ring->values.get<float>("beat"), phase, 1e-4) << frames;
    }
}

TEST(LightBall, BeatsUntilItsLastBeatIsOver) {
    Scene scene;
    LightBall& ball = scene.root().make<LightBall>();
    const auto rings = [&] {
        int seen = 0;
        ball.walk([&](const Node& node) {
            const auto* const mesh = dynamic_cast<const MeshNode*>(&node);
            seen += mesh && mesh->visible() && mesh->material()->facing == Facing::CAMERA;
            return true;
        });
        return seen;
    };
    ball.show({0, 5, 0});
    EXPECT_EQ(rings(), 0);
    ball.beat(OpeningRules::BEAT, 0.5);
    EXPECT_TRUE(ball.beats() && rings() == 1);
    for (int i = 0; i < 100; ++i) scene.frame(0.02);
    ball.end_beat();
    EXPECT_TRUE(!ball.beats() && rings() == 1);
    for (int i = 0; i < 61; ++i) scene.frame(0.02);
    EXPECT_EQ(rings(), 0);

    ball.burst(0.18);
    ball.show({0, 6, 0});  // somebody else takes it meanwhile
    for (int i = 0; i < 20; ++i) scene.frame(0.02);
    EXPECT_TRUE(ball.visible());
    EXPECT_EQ(ball.at().y, 6);
}

}  // namespace
