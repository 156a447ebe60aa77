// The look of the hour: where it comes from, and how it changes.
#include <gmock/gmock.h>

#include "client/sky/atmosphere.h"
#include "core/clock.h"
#include "rules/grids.h"
#include "scene/scene.h"

namespace {

// An atmosphere in a scene of its own, under a clock moved by hand. Members are made in the order
// they are declared, so the clock is in place before the scene, and setup runs when all of them
// exist.
struct Day {
    Day() { atmosphere.setup(scene.root(), camera, nullptr); }

    // The realm's clock, so that this hour is now.
    void set_hour(double elapsed, const char* mode = "cycle") {
        // With the epoch at 0, the server's time in milliseconds is simply the elapsed seconds
        // times 1000.
        const auto now = static_cast<std::int64_t>(elapsed * 1000);
        atmosphere.set_clock(Value::object({{"epochMs", 0}, {"cycleSec", 1440}, {"mode", mode}, {"nowMs", now}}));
    }
    // Moves the clock first and then the scene by the same time, so the frame already sees the new
    // hour. The clock counts whole milliseconds; smaller parts are cut off.
    void pass(double seconds) {
        clock.advance_ms(static_cast<std::int64_t>(seconds * 1000));
        scene.frame(seconds);
    }
    glm::vec3 tint() const {
        // Needs a grade that is painted with a ShaderMaterial, as the cast gives null for another
        // kind.
        const auto* const paint = dynamic_cast<ShaderMaterial*>(atmosphere.grade()->material().get());
        return paint->values.get<glm::vec3>("tint");
    }
    // The first such hour of the realm.
    static double find(bool night) {
        // Tries every tenth second from 0 and passes over hours with an eclipse. There is no upper
        // end, so the table must contain such an hour. A frame that says nothing of fireflies
        // counts as 0 and is no night.
        const HourTable& table = SkyClock::table();
        for (double at = 0;; at += 10) {
            const SkyClock::Hour hour = SkyClock::hour(table, at, 1440);
            const bool is_night = hour.frame.fireflies.value_or(0) > 0.97;
            if (hour.eclipse.weight == 0 && (night ? is_night : SkyClock::is_plain_day(hour.frame))) return at;
        }
    }

    Clock::ByHand clock;
    Scene scene;
    Camera& camera = scene.root().make<Camera>();
    Atmosphere& atmosphere = scene.root().make<Atmosphere>();
};

TEST(Atmosphere, ShowsTheHourOfTheRealm) {
    Day day;
    EXPECT_EQ(day.atmosphere.sky_source(), "none");
    EXPECT_FALSE(day.atmosphere.grade()->visible());

    day.set_hour(Day::find(true));
    EXPECT_TRUE(day.atmosphere.last->grading);
    EXPECT_LT(day.tint().r, 0.7f);
    EXPECT_GT(day.tint().b, day.tint().r);
    EXPECT_GT(day.scene.root().surroundings.haze.amount, 0);

    day.atmosphere.set_enabled(false);
    EXPECT_FALSE(day.atmosphere.grade()->visible());
    EXPECT_EQ(day.atmosphere.last->hour.hexagram, 0);
}

TEST(Atmosphere, GoesByTheServersTime) {
    Day day;
    const double night = Day::find(true);
    day.set_hour(night);  // years from this device's clock
    EXPECT_NEAR(day.atmosphere.elapsed_now(), night, 0.01);
    day.pass(60);
    EXPECT_NEAR(day.atmosphere.elapsed_now(), night + 60, 0.01);

    // A second clock takes over with the same running time but a wall clock 3600 seconds on. The
    // elapsed time must follow the wall: 60 + 3600 = 3660 past the night.
    const Clock::ByHand slept(Clock::now_ms(), Clock::wall_ms() + 3'600'000);  // the laptop did, for an hour
    EXPECT_NEAR(day.atmosphere.elapsed_now(), night + 3660, 0.01);
}

TEST(Atmosphere, FadesWhereTheLightLeaps) {
    Day day;
    day.atmosphere.set_place(nullptr, "glade", nullptr);
    day.set_hour(Day::find(true));
    const float wanted = static_cast<float>((*day.atmosphere.last->look.tint)[0]);
    EXPECT_TRUE(day.atmosphere.fading());
    EXPECT_FLOAT_EQ(day.tint().r, 1);
    // After 15 steps, 0.75 seconds, the red is still between 1, which is no tint, and the wanted
    // one. The 20 below bring it to 1.75 seconds, when the fade must be over.
    for (int i = 0; i < 15; ++i) day.pass(0.05);
    EXPECT_LT(day.tint().r, 0.95f);
    EXPECT_GT(day.tint().r, wanted + 0.05f);
    for (int i = 0; i < 20; ++i) day.pass(0.05);
    EXPECT_NEAR(day.tint().r, wanted, 0.01);

    day.set_hour(0, "day");
    EXPECT_TRUE(day.atmosphere.grade()->visible()) << "it goes slowly";
    EXPECT_EQ(day.atmosphere.sky_source(), "day");
    for (int i = 0; i < 40; ++i) day.pass(0.05);
    EXPECT_FALSE(day.atmosphere.grade()->visible());
}

TEST(Atmosphere, LeavesRoomsAsTheyAre) {
    Day day;
    // The mood is set before the hour, so even a deep night leaves neither grade nor haze.
    day.atmosphere.set_mood("home", true);
    day.set_hour(Day::find(true));
    EXPECT_FALSE(day.atmosphere.grade()->visible());
    EXPECT_EQ(day.scene.root().surroundings.haze.amount, 0);
}

TEST(Atmosphere, WhatIsFarFadesIntoTheSkyBehindIt) {
    Scene scene;
    const Screen screen(scene);
    SkyBackdrop& backdrop = scene.root().make<SkyBackdrop>();
    Atmosphere& atmosphere = scene.root().make<Atmosphere>();
    atmosphere.setup(scene.root(), scene.root().make<Camera>(), &backdrop);
    // A reference, so the check after pose reads the new colour without fetching it again.
    const Colour& haze = scene.root().surroundings.haze.colour;
    EXPECT_LT(haze.g, 0.4f) << "the still night, though it is day in the world";
    atmosphere.pose(Atmosphere::Pose{2.5, 3.5});
    EXPECT_GT(haze.g, 0.8f) << "noon";
}

TEST(Fireflies, HoverOverDryGroundAlikeForEverybody) {
    // Rows 0 to 2 are water, so dry ground starts at row 3 and has 30 cells. The counts fit one
    // spot to three cells, 30 / 3 = 10, and with 1 as the third argument the 30 are held to the 20
    // that are asked for.
    const AreaGrid grid = grid_of({"~~~~~~~~~~", "~~~~~~~~~~", "~~~~~~~~~~", "..........", "..........", ".........."});
    const std::vector<glm::vec3> here = Fireflies::spots(grid, "glade", 3, 56);
    EXPECT_EQ(here.size(), 10u);
    for (const glm::vec3& at : here) EXPECT_GT(at.z, 2.5f);
    EXPECT_EQ(here, Fireflies::spots(grid, "glade", 3, 56));
    EXPECT_NE(here, Fireflies::spots(grid, "wilds", 3, 56));
    EXPECT_EQ(Fireflies::spots(grid, "glade", 1, 20).size(), 20u);
}

}  // namespace
