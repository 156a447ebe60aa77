// The opening's beats and pictures.
#include "client/opening/opening_rules.h"

#include <gtest/gtest.h>

using OpeningRules::Phase;

namespace {

// Checks the opening's arithmetic without a running script: when the ball's beat lets it leave,
// and what the camera has in its picture while it holds and on the way down.
constexpr float FOV = glm::radians(WorldLook::FOV_DEG);

TEST(Opening, WaitsForABeatAndNoLonger) {
    // The waits end on beats 1.2 s apart: 0.3 + 0.5 = 0.8, 2.4 + 0.8 = 3.2, 6.0 + 0.8 = 6.8. At
    // 2.04 the beat of 2.0 is only just past and still counts.
    const struct {
        double since_start, wait;
    } cases[] = {{0.3, 0.5}, {2.0, 0}, {2.04, 0}, {2.4, 0.8}, {3.15, 0.05}, {6.0, 0.8}};
    for (const auto& c : cases) EXPECT_NEAR(OpeningRules::beat_wait(c.since_start), c.wait, 1e-9) << c.since_start;
    EXPECT_FALSE(OpeningRules::may_descend(Phase::LAND, 9, true));
    EXPECT_FALSE(OpeningRules::may_descend(Phase::DISSOLVE, 1.9, true));
}

TEST(Opening, HidesTheAreaBelowThePicture) {
    const struct {
        int width, height, x, y;
    } cases[] = {{10, 10, 5, 5}, {40, 40, 20, 38}, {60, 60, 30, 59}, {60, 60, 20, 1}, {30, 30, 0, 20}};
    for (const auto& c : cases) {
        const glm::vec3 feet(c.x, 0, c.y);
        const CameraPose pose =
            OpeningRules::hold_pose(OpeningRules::hold_ball(feet, OpeningRules::hold_height(c.y, FOV)));
        // Cells are centred on whole numbers, so an area 10 wide reaches from -0.5 to 9.5.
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
