// The opening's beats and pictures.
#include "client/opening/opening_rules.h"

#include <gtest/gtest.h>

#include <vector>

using OpeningRules::Phase;

namespace {

constexpr float FOV = glm::radians(ChaseCamera::FOV_DEG);

TEST(Opening, GoesDownOnABeat) {
    const struct {
        double ready_at, descends_at;
    } cases[] = {{0.05, 2.0}, {6.0, 6.8}, {6.84, 6.84}};
    for (const auto& c : cases) {
        std::vector<double> began(6);
        Phase phase = Phase::DISSOLVE;
        constexpr double FRAME = 0.01;
        for (double time = 0, since = 0; time < 20; time += FRAME, since += FRAME) {
            const Phase next = OpeningRules::step(phase, since, time, time >= c.ready_at);
            if (next == phase) continue;
            phase = next;
            since = 0;
            began[static_cast<std::size_t>(phase)] = time;
        }
        EXPECT_EQ(phase, Phase::DONE);
        EXPECT_NEAR(began[2], c.descends_at, 0.03);
        EXPECT_NEAR(began[3], began[2] + 1.6, 0.03);
        EXPECT_NEAR(began[5], began[2] + 1.6 + 0.18 + 0.55, 0.06);
    }
    EXPECT_FALSE(OpeningRules::may_descend(Phase::LAND, 9, true));
}

TEST(Opening, HidesTheAreaBelowThePicture) {
    const struct {
        int width, height, x, y;
    } cases[] = {{10, 10, 5, 5}, {40, 40, 20, 38}, {60, 60, 30, 59}, {60, 60, 20, 1}, {30, 30, 0, 20}};
    for (const auto& c : cases) {
        const glm::vec3 feet(c.x, 0, c.y);
        const CameraPose pose =
            OpeningRules::hold_pose(OpeningRules::hold_ball(feet, OpeningRules::hold_height(c.y, FOV)));
        for (const float x : {-0.5f, static_cast<float>(c.width) - 0.5f})
            for (const float z : {-0.5f, static_cast<float>(c.height) - 0.5f})
                for (const float y : {0.0f, 9.0f}) EXPECT_TRUE(OpeningRules::below_frame(pose, {x, y, z})) << x << z;
    }
}

TEST(Opening, SeesTheBallAndItsPlaceOnTheWay) {
    const glm::vec3 feet(20, 0, 30), ball = OpeningRules::hold_ball(feet, 40);
    const CameraPose pose = OpeningRules::descent_mid_pose(ball, feet, 1);
    for (const glm::vec3& point : {feet, OpeningRules::descent_mid_ball(ball, feet)})
        EXPECT_FALSE(OpeningRules::below_frame(pose, point));
}

}  // namespace
