// How shots get through the air: in step with the area, and always to where they land.
#include "client/spells/shot_flight.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

constexpr float FRAME = 1.0f / 60;

// Goes by whole frames: 0.5 seconds are 30 steps. Stopping at half a frame keeps rounding errors
// in the sum from adding one more.
void fly(ShotFlight& shot, float seconds, const std::optional<glm::vec3>& target = std::nullopt) {
    for (float left = seconds; left > FRAME / 2; left -= FRAME) shot.step(FRAME, target);
}

TEST(ShotFlight, TakesAsLongForACellHoweverItLies) {
    std::vector<glm::vec3> straight, slanting;
    for (int i = 0; i <= 7; ++i) straight.emplace_back(i, 0, 0), slanting.emplace_back(i, 0, i);
    for (const auto& path : {straight, slanting}) {
        // Pace counts cells: 0.5 seconds at 8 bring it to point 4, on the slanting path too,
        // although that is longer by the root of two.
        ShotFlight shot({.points = path, .pace = 8});
        fly(shot, 0.5f);
        EXPECT_LT(glm::distance(shot.at(), path[4]), 0.05f);
        fly(shot, 1);
        EXPECT_EQ(shot.at(), path[7]) << "it waits at its end";
    }
    for (const glm::vec3& target : {glm::vec3(8, 0, 0), glm::vec3(8, 0, 8), glm::vec3(-3, 0, 8)}) {
        ShotFlight seeker({.points = {glm::vec3(0)}, .pace = 8, .homes = true, .reach = 14});
        fly(seeker, 0.5f, target);
        // Seekers count alike: the larger of the two distances is 0.5 * 8 = 4, whatever the
        // direction.
        EXPECT_NEAR(std::max(std::abs(seeker.at().x), std::abs(seeker.at().z)), 4, 0.05f);
    }
}

TEST(ShotFlight, LandsSoonAfterItIsTold) {
    // Told on the way, after 0.8 cells; just after the path's end, which takes 3 / 8 = 0.375
    // seconds; and long after it. The landing place lies off the path.
    for (const float told_after : {0.1f, 0.4f, 2.0f}) {
        ShotFlight shot({.points = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}}, .pace = 8, .arcs = true});
        fly(shot, told_after);
        const glm::vec3 end(2, 0, 1);
        shot.land(end);
        fly(shot, ShotFlight::CATCH_UP + FRAME);
        EXPECT_TRUE(shot.landed()) << told_after;
        EXPECT_LT(glm::distance(shot.drawn_at(), end), 0.03f) << "out of its bow, too";
    }
}

TEST(ShotFlight, IsLostWhenNobodyTellsWhereItLands) {
    const struct {
        ShotFlight::Plan plan;
        float flies, lost;
    } cases[] = {
        {{.points = {{0, 0, 0}, {0, 0, 0.4f}}, .pace = 10}, 1.6f, 1.75f},
        {{.points = {{0, 0, 0}}, .pace = 7, .homes = true, .reach = 14}, 3.4f, 3.6f},  // there and back again
    };
    for (const auto& c : cases) {
        ShotFlight shot(c.plan);
        fly(shot, c.flies);
        EXPECT_FALSE(shot.lost());
        // Flies on with the same shot, so its whole time is then c.lost.
        fly(shot, c.lost - c.flies);
        EXPECT_TRUE(shot.lost());
    }
}

}  // namespace
