// The ball's way from door to door, in numbers.
#include "client/travel/portal_flight.h"

#include <gtest/gtest.h>

namespace {

using namespace FlightPath;
using State = PortalFlight::State;

// LANDING is where feet stand, while THRESHOLD already has HEAD_Y in its height. That is why the
// goal of the ball is LANDING raised by HEAD_Y.
const glm::vec3 THRESHOLD(0, HEAD_Y, 20), LANDING(-60, 1, 15);
const glm::vec3 OVER_LANDING = LANDING + glm::vec3(0, HEAD_Y, 0);
// EXACT aims at the very point over the landing. ROUGH points 15 cells to the side and leaves
// is_exact at its default, so the two take different ways to the same end.
const FlightAim EXACT{.to = OVER_LANDING, .island = "Hollow", .origin = {-89, 0, 0}, .is_exact = true};
const FlightAim ROUGH{.to = {-75, 4, 14}, .island = "Hollow", .origin = {-89, 0, 0}};

void expect_near(const glm::vec3& at, const glm::vec3& to, float within, const char* what) {
    EXPECT_LE(glm::distance(at, to), within) << what << ": " << at.x << ' ' << at.y << ' ' << at.z;
}

TEST(FlightPath, ClimbsFirst) {
    const glm::vec3 from(0, 1, 0), low(10, -8, 4);
    // Half of the way along the straight line is (5, 1, 0), and the lift of 5 at its top makes
    // that (5, 6, 0).
    EXPECT_EQ(arc_point(from, {10, 1, 0}, 5, 0.5), glm::vec3(5, 6, 0));
    // Shares outside 0 to 1 are held at the ends: -3 gives the start and 9 the goal.
    EXPECT_EQ(arc_point(from, low, 5, -3), from);
    EXPECT_EQ(arc_point(from, low, 5, 9), low);
    // The straight line is at 1 - 9 * 0.3 = -1.7 here. The arc has to be above that even when the
    // goal lies lower than the start.
    EXPECT_GT(arc_point(from, low, 5, 0.3).y, glm::mix(from, low, 0.3f).y);
}

TEST(FlightPath, KnowsPlacesByTheirNames) {
    // Case and spaces don't count, but a shared word isn't enough, and two empty names are no
    // match.
    EXPECT_TRUE(is_same_place("Golem Hollow", "  golemhollow "));
    EXPECT_FALSE(is_same_place("Golem Hollow", "The Hollow"));
    EXPECT_FALSE(is_same_place("", " "));
    EXPECT_EQ(home_arrival_cell({15, 16}), Cell(7, 1));
}

// Whenever the answer comes: the ball doesn't jump, and ends on the landing.
TEST(PortalFlight, LandsWhenTheOtherSideAnswers) {
    // The landing comes at 0.9 or 0.3 after the answer, whichever is later: an answer at 0.5 still
    // lands at 0.9, one at 0.8 lands at 1.1.
    const struct {
        const char* what;
        FlightAim aim;
        double answered, lands;
    } cases[] = {
        {"at once", EXACT, 0, 0.9},          {"on its way", EXACT, 0.5, 0.9}, {"over the landing", EXACT, 2.9, 3.2},
        {"at once, roughly", ROUGH, 0, 0.9}, {"late", ROUGH, 0.8, 1.1},       {"while it circles", ROUGH, 4, 4.3},
    };
    for (const auto& c : cases) {
        PortalFlight flight;
        flight.begin(THRESHOLD, c.aim);
        flight.seek(c.answered);
        const glm::vec3 before = flight.ball();
        const glm::vec3 feet = LANDING + glm::vec3(1, 0, 0);  // a cell beside the aim
        flight.arrive_at(feet);
        // The answer sets a new goal but must not move the ball in that same moment, hence a
        // distance of 0.
        expect_near(flight.ball(), before, 0, c.what);
        flight.arrive_at(LANDING);  // only the first counts
        flight.seek(c.answered + 0.001);
        expect_near(flight.ball(), before, 0.5f, c.what);
        flight.seek(c.lands - 0.001);
        EXPECT_EQ(flight.state(), State::INBOUND) << c.what;
        flight.seek(c.lands + 0.001);
        EXPECT_EQ(flight.state(), State::BURST) << c.what;
        expect_near(flight.ball(), feet + glm::vec3(0, HEAD_Y, 0), 0.01f, c.what);
        // seek() takes the time since the flight began, step() the time that has passed since the
        // last call.
        flight.step(OpeningRules::BURST + 0.001);
        EXPECT_FALSE(flight.is_flying()) << c.what;
    }
}

TEST(PortalFlight, CirclesWhereItWaits) {
    for (const FlightAim& aim : {EXACT, ROUGH}) {
        // The way to the aim ends at these times when no answer has come, and the circling starts
        // right after.
        const double from = aim.is_exact ? 0.9 : 0.998;
        PortalFlight flight;
        flight.begin(THRESHOLD, aim);
        flight.seek(from);
        const glm::vec3 middle = flight.ball();
        EXPECT_FALSE(flight.is_circling());
        flight.seek(from + 1.0 / 60);
        EXPECT_TRUE(flight.is_circling());
        // The circle widens out of its middle, so one frame later the ball is hardly off it.
        expect_near(flight.ball(), middle, 0.02f, "it begins where it is");
        flight.seek(from + 3);
        // Height is left out, as the radius is measured on the ground plane: 0.8 around an exact
        // aim, 1.1 around a rough one.
        const glm::vec3 off = flight.ball() - middle;
        EXPECT_NEAR(glm::length(glm::vec2(off.x, off.z)), aim.is_exact ? 0.8 : 1.1, 0.001);
        flight.seek(MAX_FLIGHT_SEC + 0.01);
        EXPECT_FALSE(flight.is_flying()) << "nobody waits for ever";
    }
}

TEST(PortalFlight, MovesWithTheWorld) {
    const glm::vec3 by(89, 0, 0);
    PortalFlight flight, other;
    // Both flights are the same up to 0.4. Then one is shifted, so the other shows where it ought
    // to be.
    for (PortalFlight* const one : {&flight, &other}) {
        one->begin(THRESHOLD, EXACT);
        one->seek(0.4);
    }
    flight.shift(by);
    expect_near(flight.ball(), other.ball() + by, 0.0001f, "the ball");
    // After a shift, places are given in the moved world, so the landing has to be moved by the
    // same amount.
    flight.arrive_at(LANDING + by);
    other.arrive_at(LANDING);
    for (const double at : {0.5, 0.7, 0.9}) {
        flight.seek(at);
        other.seek(at);
        expect_near(flight.ball(), other.ball() + by, 0.0001f, "its way");
    }
    EXPECT_EQ(flight.aim().origin, glm::vec3(0));
}

TEST(PortalFlight, TurnsBackToADoorThatHasShut) {
    PortalFlight flight;
    flight.begin(THRESHOLD, ROUGH);
    flight.seek(0.5);
    const glm::vec3 feet = THRESHOLD - glm::vec3(0, HEAD_Y, 0);
    // It takes the place of the feet, like arrive_at(). Turned back at 0.5, the ball has burst by
    // 0.81, sooner than the 0.9 at which an arrival at 0.5 would land.
    flight.turn_back(feet);
    flight.seek(0.81);
    EXPECT_EQ(flight.state(), State::BURST);
    expect_near(flight.ball(), THRESHOLD, 0.01f, "the door");
}

}  // namespace
