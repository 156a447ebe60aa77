/*
 * Checks the hour table that the game itself uses, together with the code that turns a time into a
 * sky. The time and the length of a cycle give the places of a warm and a cold lamp on a ring of
 * eight phases, and from these come a blended frame and, where the lamps meet, an eclipse. Most
 * tests read the one shared table, so changing its numbers can break them with no change of code.
 * The test of faulty tables works on copies of its drawing.
 */
#include "rules/sky/sky_clock.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "rules/sky/sky_extras.h"

namespace {

using SkyClock::EclipseKind;

const HourTable& hours() { return SkyClock::table(); }

// value() throws when the frame lacks the colour, so a missing tint fails the test instead of
// being read as some number.
double part(const std::optional<HourFrame::Colour>& colour, std::size_t i) { return colour.value()[i]; }

TEST(SkyClock, TheGamesHoursAreWhatPlayersKnowThemBy) {
    ASSERT_FALSE(hours().is_empty);
    std::set<int> hexagrams;
    for (int warm = 0; warm < 8; ++warm)
        for (int cold = 0; cold < 8; ++cold) hexagrams.insert(SkyClock::hexagram(hours(), warm, cold));
    // Eight by eight pairs must give 64 different numbers. An answer of -1 would count as one of
    // them, so it is ruled out separately.
    EXPECT_EQ(hexagrams.size(), 64U);
    EXPECT_FALSE(hexagrams.contains(-1));
    for (std::size_t phase = 0; phase < 8; ++phase)
        EXPECT_EQ(hours().phases[phase].light >= 0.5, phase < 4) << "a lamp sets in wind, phase " << phase;

    EXPECT_TRUE(SkyClock::is_plain_day(SkyClock::corner_blend(hours(), 1, 1)));
    // The two arguments are how far the warm and the cold lamp are up. Warm alone gives more red
    // than blue, and cold alone the reverse.
    const HourFrame gold = SkyClock::corner_blend(hours(), 1, 0), blue = SkyClock::corner_blend(hours(), 0, 1);
    EXPECT_GT(part(gold.tint, 0), part(gold.tint, 2));
    EXPECT_LT(part(blue.tint, 0), part(blue.tint, 2));
    const HourFrame night = SkyClock::frame_at(hours(), 6.5, 7.5);
    EXPECT_LT(part(night.tint, 0), 0.7);
    EXPECT_GT(part(night.tint, 2), part(night.tint, 0));

    const double cold = hours().cold.period_cycles;
    // The period is counted in rounds of the warm lamp. A whole number would bring the cold lamp
    // back to the same place at the same hour each day.
    EXPECT_GT(cold, 1);
    EXPECT_GE(std::abs(cold - std::round(cold)), 0.05) << "or every day is like the last";
    // The lamps draw apart by 1 - 1 / cold of a round in each cycle and meet again once that adds
    // up to a full round. A period of 1.5 would give 1440 / (1 / 3) = 4320 seconds.
    EXPECT_GT(1440 / (1 - 1 / cold), 3600) << "between two eclipses";
}

TEST(SkyClock, EclipsesComeWhenTheyAreForetoldAndAreSeen) {
    double now = 0;
    std::set<EclipseKind> seen;
    for (int i = 0; i < 100; ++i) {
        const SkyClock::Hour before = SkyClock::hour(hours(), now, 1440);
        // The wait is counted to the middle of the eclipse, where its weight is nearly 1. At 7.5
        // seconds before that the weight must still be 0.
        now += SkyClock::seconds_to_eclipse(hours(), before.warm, before.cold, 1440);
        const SkyClock::Hour middle = SkyClock::hour(hours(), now, 1440);
        EXPECT_GT(middle.eclipse.weight, 0.99);
        EXPECT_TRUE(part(middle.frame.tint, 0) < 0.6 || middle.frame.lamp_halo > 2.0);
        EXPECT_EQ(SkyClock::hour(hours(), now - 7.5, 1440).eclipse.weight, 0);
        for (const double beside : {-6.9, 6.9})
            EXPECT_EQ(SkyClock::hour(hours(), now + beside, 1440).eclipse.kind, middle.eclipse.kind)
                << "it is one sky from its first moment to its last";
        seen.insert(middle.eclipse.kind);
        // This moves past the eclipse just seen. Otherwise the next search would start at its
        // middle and could find the same one again.
        now += 8;
    }
    EXPECT_EQ(seen, (std::set{EclipseKind::DARK, EclipseKind::FLARE}));
}

TEST(SkyClock, NoHourJumps) {
    // Single steps must stay a quarter below the size that counts as a jump, so the table has some
    // room left. A cycle of 240 seconds runs six times as fast as the 1440 used for eclipses,
    // which makes this the harder case.
    constexpr double STEP = SkyClock::BIG_STEP * 0.75;
    SkyClock::ShownLook last = SkyClock::shown_look(SkyClock::hour(hours(), 0, 240).frame, true, false);
    for (double now = 0.25; now < 1500; now += 0.25) {
        const SkyClock::ShownLook next = SkyClock::shown_look(SkyClock::hour(hours(), now, 240).frame, true, false);
        ASSERT_FALSE(SkyClock::big_step(last, next)) << now;
        for (std::size_t i = 0; i < 3; ++i) ASSERT_LE(std::abs(last.tint[i] - next.tint[i]), STEP) << now;
        // Each look is compared with the one a quarter second before it, not with the first.
        last = next;
    }
}

TEST(SkyClock, LampsGoRoundAndMeet) {
    const HourTable& t = hours();
    const double start = SkyClock::lamp_at(t, SkyClock::Lamp::WARM, 0, 600);
    // 1800 seconds are three whole rounds of 600, and 75 are an eighth of one, which is one phase.
    EXPECT_NEAR(SkyClock::lamp_at(t, SkyClock::Lamp::WARM, 1800, 600), start, 1e-9);
    EXPECT_NEAR(SkyClock::lamp_at(t, SkyClock::Lamp::WARM, 75, 600), std::fmod(start + 1, 8), 1e-9);
    // std::fmod keeps the minus sign of its first argument, so a time before the start needs care
    // to stay within 0 to 8.
    EXPECT_GE(SkyClock::lamp_at(t, SkyClock::Lamp::COLD, -5000, 600), 0);

    // The ring closes at 8: 7.99 is still phase 7, while 8.0 is phase 0 again and not a ninth one.
    const struct {
        double position;
        int phase;
    } phases[] = {{0.2, 0}, {7.99, 7}, {8.0, 0}};
    for (const auto& c : phases) EXPECT_EQ(SkyClock::phase_of(c.position), c.phase) << c.position;

    // Lamps that meet in the lit half give DARK, and in the unlit half FLARE. 7.9999 and 0.0001
    // are 0.0002 apart across the seam, not nearly 8, so they must count as meeting. 1 and 5 lie
    // on opposite sides of the ring.
    const struct {
        double warm, cold, at_least;
        EclipseKind kind;
    } meetings[] = {{2.5, 2.5, 1, EclipseKind::DARK},
                    {6.5, 6.5, 1, EclipseKind::FLARE},
                    {7.9999, 0.0001, 0.9, EclipseKind::FLARE},
                    {1, 5, 0, EclipseKind::NONE}};
    for (const auto& c : meetings) {
        const SkyClock::Eclipse eclipse = SkyClock::eclipse_at(t, c.warm, c.cold, 1440);
        EXPECT_GE(eclipse.weight, c.at_least) << c.warm;
        EXPECT_EQ(eclipse.kind, c.kind) << c.warm;
    }
    // At the middle of a phase a lamp stands where the table puts it.
    EXPECT_NEAR(SkyClock::position_at(t, 2.5).x, t.phases[2].place.x, 1e-9);
    // The 60 seconds between the first two times and the 2 seconds between the last two add up to
    // 62.
    EXPECT_EQ(SkyClock::elapsed_sec(1000, 61'000, 1000, 3000), 62);
}

TEST(SkyClock, BlendsKeepWhatOnlyOneFrameHas) {
    HourFrame a, b;
    a.tint = {1, 0, 0.5, 1};
    a.roads = 7;
    b.tint = {0, 1, 0.5, 1};
    b.stars = 2;
    // A quarter of the way from a to b, red is 0.75 * 1 + 0.25 * 0 = 0.75. roads and stars are
    // each set in one frame alone and come through whole, not scaled by the blend.
    const HourFrame blended = SkyClock::lerp_frame(a, b, 0.25);
    EXPECT_EQ(blended.tint, (HourFrame::Colour{0.75, 0.25, 0.5, 1}));
    EXPECT_EQ(blended.roads, 7);
    EXPECT_EQ(blended.stars, 2);

    HourFrame amber;
    amber.tint = {1, 0.9, 0.8, 1};
    amber.haze = {1, 0.5, 0, 0.3};
    const HourFrame laid_over = SkyClock::with_zone(hours().skies.day, amber);
    EXPECT_FALSE(SkyClock::is_plain_day(laid_over));
    // The zone's haze strength of 0.3 is added to what the day already has and doesn't replace it.
    EXPECT_NEAR(part(laid_over.haze, 3), part(hours().skies.day.haze, 3) + 0.3, 1e-9);
}

TEST(SkyClock, RefusesATableThatGivesNoHour) {
    const Value whole = hours().drawing;
    // Takes one key out of one block. Both the file and the block are copies, so the shared
    // drawing stays whole for the other tests.
    const auto without = [&](std::string_view block, std::string_view key) {
        Value file = whole, inner = whole[block];
        inner.erase(key);
        file.set(block, std::move(inner));
        return file;
    };
    Value seven = whole;
    // Starting one past the first item leaves seven phases.
    seven.set("phases", Value(Value::Array(whole["phases"].items().begin() + 1, whole["phases"].items().end())));
    Value misspelt = whole;
    misspelt.entries().find("zones")->set("land", Value::object({{"tnit", 1}}));
    const auto tinted = [&](const Value& colour) {
        Value file = whole;
        file.entries().find("zones")->set("land", Value::object({{"tint", colour}}));
        return file;
    };
    // Each file has a single thing wrong, so the fault can only name that. The tints fail for
    // being text, an object and a list that is too short.
    const struct {
        Value file;
        const char* why;
    } cases[] = {{misspelt, "the zone land has the key \"tnit\", which nobody reads"},
                 {without("lamps", "cold"), "the lamp cold is missing"},
                 {without("skies", "eclipseFlare"), "the sky eclipseFlare is missing"},
                 {seven, "the table has not eight phases"},
                 {tinted("#5c99a0"), "the zone land has a tint that is no colour"},
                 {tinted(Value::object({{"r", 1}, {"g", 1}, {"b", 1}})), "the zone land has a tint that is no colour"},
                 {tinted(Value::array({1, 1})), "the zone land has a tint that is no colour"}};
    for (const auto& c : cases) {
        std::string fault;
        HourTable::read(c.file, fault);
        EXPECT_EQ(fault, c.why);
    }
}

TEST(SkyExtras, ShootingStarsFlyAtNightAndBeforeEclipses) {
    using namespace SkyExtras;
    const ShootingStars rules = ShootingStars::read(piece(hours().drawing, "shootingStars"));
    ASSERT_TRUE(rules.flurry);
    double next = -1, last = 0;
    for (double now = 0; now < 3600; now += 0.25) {
        // The eclipse is kept far off with 1e9, so only the ordinary wait between stars is tried.
        // The last number stands in for chance and changes with the time.
        const Planned step = shooting_step(rules, now, next, 1e9, 1.5, std::fmod(now * 0.37, 1.0));
        next = step.next;
        if (!step.fire) continue;
        ASSERT_GE(now - last, rules.min_sec);
        // The clock moves in quarter seconds, so a star may come up to 0.25 late.
        ASSERT_LE(now - last, rules.max_sec + 0.25);
        last = now;
    }
    EXPECT_GT(last, 3500);

    // The time is 100 in each case. A star that is due needs more than 1.0 of stars in the sky,
    // but with an eclipse 5 seconds away it flies under 0.5, and even before its planned time of
    // 150. 500 seconds ahead is too early for that.
    const struct {
        double next, to_start, stars;
        bool fires;
    } due[] = {{100, 1e9, 1.0, false},
               {100, 5, 0.5, true},
               {100, 500, 0.5, false},
               {150, 5, 0.5, true},
               {5000, 1e9, 2, false}};
    for (const auto& c : due)
        EXPECT_EQ(shooting_step(rules, 100, c.next, c.to_start, c.stars, 0.5).fire, c.fires) << c.to_start;
    // A plan of 5000 is much farther off than any wait could be, so a new one is made from now.
    // With chance at 0 it is the shortest wait.
    EXPECT_EQ(shooting_step(rules, 100, 5000, 1e9, 2, 0).next, 100 + rules.min_sec) << "the clock moved back";

    Planet low;
    low.centre.y = 0.65;
    low.radius.y = 0.5;
    // An orbit of radius 0.5 around 0.65 would dip to 0.15, so the floor of 0.6 is what holds the
    // planet up. 6000 seconds cover more than four rounds of 1440.
    for (double now = 0; now < 6000; now += 60) EXPECT_GE(planet_at(low, 0.6, now, 1440).y, 0.6 - 1e-9);
}

}  // namespace
