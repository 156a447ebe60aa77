/*
 * Exercises the sky rules for night, wandering lights, things that fall and timed events, using
 * small drawn grids and the delivered tables. Randoms with fixed seeds make the draws repeatable,
 * and long loops turn chances into something that can be asserted. Where a pick may come back
 * empty, a counter of hits keeps the loop from passing merely because nothing was picked.
 */
#include "rules/sky/sky_rules.h"

#include <gtest/gtest.h>

#include "core/lists.h"
#include "grids.h"
#include "rules/sky/sky_clock.h"

namespace {

using SkyRules::LightKind;

TEST(SkyRules, NightIsWhatTheRealmsHourSays) {
    const HourTable& hours = SkyClock::table();
    // Walks the clock in steps of 5 seconds to the first moment whose firefly strength lies in the
    // band, and gives it in milliseconds. If no moment fits, the -1 stops the test at the
    // ASSERT_GE below.
    const auto wall_at = [&](double strength_from, double strength_to) {
        for (std::int64_t sec = 0; sec < 100'000; sec += 5) {
            const double strength = SkyClock::hour(hours, static_cast<double>(sec), 1440).frame.fireflies.value();
            if (strength >= strength_from && strength <= strength_to) return sec * 1000;
        }
        return std::int64_t{-1};
    };
    const auto clock = [](std::string_view mode) { return Value::object({{"epochMs", 0}, {"mode", mode}}); };
    const struct {
        // The second row tells the two thresholds apart: about half strength is already night for
        // the realm, while is_dark(0.45) is still false.
        double from, to;
        bool area, player;
    } cases[] = {{0.95, 1, true, true}, {0.45, 0.55, true, false}, {0.3, 0.35, false, false}, {0, 0.01, false, false}};
    for (const auto& c : cases) {
        const std::int64_t at_ms = wall_at(c.from, c.to);
        ASSERT_GE(at_ms, 0) << c.from;
        EXPECT_EQ(SkyRules::realm_night(clock("cycle"), at_ms), c.area) << c.from;
        EXPECT_EQ(SkyRules::is_dark(c.from), c.player) << c.from;
        EXPECT_FALSE(SkyRules::realm_night(clock("day"), at_ms));
        EXPECT_FALSE(SkyRules::realm_night(Value(), at_ms));
    }
}

TEST(SkyRules, LightsKeepToTheirGroundAndNearTheirPlayer) {
    const AreaGrid grid = grid_of({"..........",  //
                                   "..www.~~..",  //
                                   "..www.~~..",  //
                                   ".D....^^..",  //
                                   "..o...ll..",  //
                                   ".........."});
    Random random(7);
    const Cell player{4, 3};
    for (const LightKind kind : {LightKind::FIREFLY, LightKind::WISP}) {
        const std::vector<Cell> taken{player, {5, 5}};
        int found = 0;
        for (int i = 0; i < 500; ++i) {
            const auto cell = SkyRules::pick_light_cell(grid, player, kind, random, taken);
            if (!cell) continue;
            ++found;
            ASSERT_EQ(grid.is_liquid(*cell), kind == LightKind::WISP) << *cell;
            ASSERT_FALSE(grid.is_portal(*cell) || grid.is_swim(*cell) || holds(taken, *cell)) << *cell;
            ASSERT_GE(chebyshev(*cell, player), 2);
            ASSERT_FALSE(SkyRules::too_far(kind, *cell, player));
            // A drift may stay put or go one step, and has to end on ground that suits the kind
            // and on no taken cell.
            const Cell next = SkyRules::drift(grid, *cell, kind, random, taken);
            ASSERT_LE(chebyshev(next, *cell), 1);
            ASSERT_TRUE(SkyRules::light_cell_ok(grid, next, kind) && !holds(taken, next)) << next;
        }
        EXPECT_GT(found, 100);
    }
}

TEST(SkyRules, ThingsFallWhereTheyCanBePickedUp) {
    const AreaGrid grid = grid_of({"w~~l^^o#",  //
                                   "~.D.^T~w",  //
                                   "w~~l^^o#"});
    const auto no_house = [](const Cell& cell) { return cell != Cell{3, 1}; };
    // Of the two plain cells, (1,1) and (3,1), the filter refuses the second, so each hit has to
    // be (1,1).
    Random random(3);
    int found = 0;
    for (int i = 0; i < 500; ++i)
        if (const auto cell = SkyRules::pick_fall_cell(grid, random, {}, no_house)) {
            ++found;
            ASSERT_EQ(*cell, (Cell{1, 1}));
        }
    EXPECT_GT(found, 100);
    const auto pick_within = [&](const CellRect& rect) {
        return SkyRules::pick_fall_cell(grid, random, rect, [](const Cell&) { return true; });
    };
    // The rect reaches above and below the grid, so it has to be clipped to column 3, where only
    // the middle row will do. A rect wholly outside gives no cell.
    EXPECT_EQ(pick_within({3, -5, 1, 50}), (Cell{3, 1}));
    EXPECT_FALSE(pick_within({30, 30, 5, 5}));
}

TEST(SkyRules, EverySkyThingComesAsOftenAsTheTableSays) {
    Random random(11);
    int stars = 0;
    for (int i = 0; i < 540 * 2000; ++i) stars += SkyRules::star_falls(random, true, 0) ? 1 : 0;
    // A chance of 1 in 540 over 540 * 2000 draws gives about 2000 stars; 140 is roughly three
    // standard deviations.
    EXPECT_NEAR(stars, 2000, 140);
    EXPECT_FALSE(SkyRules::star_falls(random, false, 0));

    for (int i = 0; i < 100; ++i) {
        const int stones = SkyRules::hail_count(random, 0);
        EXPECT_TRUE(stones >= 3 && stones <= 6) << stones;
        EXPECT_EQ(SkyRules::hail_count(random, 7), 2);
        EXPECT_EQ(SkyRules::hail_count(random, 12), 0);
    }
    const SkyThings::Fall& crystal = SkyRules::table().change_crystal;
    const SkyRules::Due begun = SkyRules::clock_due(random, crystal.every_sec, 0, 1000);
    EXPECT_FALSE(begun.now);
    // A next time of 0 means the wait has not begun, so it starts now: 1000 + 120'000 ms.
    EXPECT_EQ(begun.next_ms, 121'000);
    EXPECT_FALSE(SkyRules::clock_due(random, crystal.every_sec, 121'000, 120'999).now);
    const SkyRules::Due late = SkyRules::clock_due(random, crystal.every_sec, 121'000, 150'000);
    EXPECT_TRUE(late.now);
    // The next wait counts from the late moment, 150'000 + 120'000, not from the missed 121'000,
    // so lateness causes no burst.
    EXPECT_EQ(late.next_ms, 270'000);
}

}  // namespace
