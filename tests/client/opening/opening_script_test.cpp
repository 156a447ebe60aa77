// The opening from its first moment to its last.
#include "client/opening/opening_script.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <string>

namespace {

// Runs the script by hand, with steps of chosen length, and follows its phases, its ball and its
// camera. The feet are given anew with each question, so the tests can move the body during the
// descent.
constexpr glm::vec3 FEET(20, 0, 30);

TEST(Opening, GoesDownWithABeatAtAnyFrameRate) {
    for (const double frame : {1.0 / 120, 1.0 / 30, 0.25})
        for (const double ready_at : {0.05, 6.0, 6.84, 99.0}) {
            // A fresh script for each pair of frame length and ready time. The caller decides
            // about the descent after each step, and a ready time of 99 lies beyond the 20 s, so
            // that script must still be holding at the end.
            OpeningScript script;
            std::string phases;
            double left_at = 0;
            script.phase_changed.connect([&](OpeningScript::Phase phase) {
                phases += OpeningRules::name_of(phase) + std::string(" ");
                if (phase == OpeningScript::Phase::DESCENT) left_at = script.since_start();
            });
            script.begin();
            while (script.since_start() < 20) {
                script.step(frame);
                const double now = script.since_start();
                if (OpeningRules::may_descend(script.phase(), now, now >= ready_at)) script.descend();
            }
            if (ready_at > 20) {
                EXPECT_EQ(phases, "dissolve hold ");
                continue;
            }
            EXPECT_EQ(phases, "dissolve hold descent land hud done ");
            // The tiny addition keeps a start right on the beat from being rounded to just before
            // it, where the remainder would be almost a whole period instead of nothing.
            const double since_beat = std::fmod(left_at - OpeningRules::FIRST_BEAT + 1e-9, OpeningRules::BEAT.period);
            EXPECT_LE(since_beat, std::max(frame, OpeningRules::BEAT_CATCH)) << ready_at << " by " << frame;
            // Nobody leaves before 2.0, so an area ready at 0.05 is counted from there. After that
            // one period may pass, and two frames for rounding up to whole steps.
            EXPECT_LE(left_at - std::max(ready_at, 2.0), OpeningRules::BEAT.period + 2 * frame) << ready_at;
        }
}

TEST(Opening, KeepsTheBallInThePicture) {
    OpeningScript script;
    script.begin();
    const CameraPose before = script.pose(FEET, 1);
    const glm::vec3 from_camera = script.ball(FEET) - before.place;
    script.place_over(FEET, 40);
    EXPECT_EQ(script.ball(FEET), FEET + glm::vec3(0, 40, 0));
    // Ball and camera must move together: measured from the camera, the ball stays where it was.
    EXPECT_LT(glm::distance(script.ball(FEET) - script.pose(FEET, 1).place, from_camera), 0.001f) << "nobody sees it";

    script.step(2);
    script.descend();
    script.place_over(FEET, 60);  // too late
    glm::vec3 feet = FEET;
    // The ball starts at 40, just under this limit. Had the late call to 60 been heeded, the first
    // round would fail.
    for (float before_that = 42; script.phase() == OpeningScript::Phase::DESCENT; script.step(0.02)) {
        const CameraPose pose = script.pose(feet, 1);
        const glm::vec3 seen =
            glm::lookAt(pose.place, pose.focus, glm::vec3(0, 1, 0)) * glm::vec4(script.ball(feet), 1);
        // The camera looks along -z, so -seen.z is the depth and its product with the tangent is
        // half the picture's height there. At a depth of 10 with a tangent of 0.5 that is 5, and
        // the ball must stay within 4.25.
        EXPECT_LT(std::abs(seen.y), -seen.z * std::tan(pose.fov / 2) * 0.85f) << script.since_start();
        EXPECT_LT(script.ball(feet).y, std::exchange(before_that, script.ball(feet).y) + 0.001f);
        feet.x += 0.01f;  // the ground carries the body away meanwhile
    }
    // The end must fit the feet where they are now, not where the descent began, or the view would
    // jump when the chase camera takes over.
    EXPECT_EQ(script.ball(feet), feet + glm::vec3(0, OpeningRules::HEAD_Y, 0));
    EXPECT_EQ(script.pose(feet, 1).place, OpeningRules::chase_pose(feet, 1).place);
    EXPECT_EQ(script.pose(feet, 1).focus, OpeningRules::chase_pose(feet, 1).focus);
}

TEST(Opening, StaysWhereItIsWhenTheAreaIsLostAgain) {
    OpeningScript script;
    script.begin();
    script.step(2.3);
    script.descend();
    script.call_off();
    // Long enough for a descent to have ended, had it gone on.
    script.step(5);
    EXPECT_TRUE(script.holding());
}

}  // namespace
