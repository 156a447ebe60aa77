/*
 * Runs a frozen and a wakeful area in one pool, ticked in steps of 50 ms, and checks that the pool
 * takes the pace of its fastest area, slows down when that one finishes, and ends with code 0
 * after the last.
 */
#include "server/pool_host.h"

#include <gtest/gtest.h>

#include "core/log.h"

TEST(PoolHost, LetsNoSleeperSlowItsSiblings) {
    const Log::Catch quiet([](Log::Level, std::string_view) {});
    PoolHost pool;
    std::vector<int> rates;
    std::optional<int> end;
    pool.rate_changed.connect([&](int hz) { rates.push_back(hz); });
    pool.ended.connect([&](int code) { end = code; });

    AreaSettings settings;
    settings.area_id = "asleep";
    AreaServer& asleep = pool.start(settings);
    pool.tick(50'000);
    EXPECT_EQ(rates, std::vector<int>{4});

    settings.area_id = "awake";
    settings.freeze_when_empty = false;
    AreaServer& awake = pool.start(settings);
    EXPECT_EQ(rates, (std::vector<int>{4, 20}));
    for (int i = 0; i < 100; ++i) pool.tick(50'000);
    EXPECT_EQ(awake.ticks, 100);
    // One tick from before, then 100 steps of 50 ms: 5 seconds at 4 Hz are 20 ticks.
    EXPECT_EQ(asleep.ticks, 1 + 20);

    awake.finish(1, "director_lost");
    EXPECT_EQ(pool.size(), 1);
    // A finished area is gone from the size at once, but the rate follows with the next tick.
    pool.tick(50'000);
    EXPECT_EQ(rates, (std::vector<int>{4, 20, 4}));
    asleep.finish(0, "dropped");
    pool.tick(50'000);
    pool.tick(50'000);
    EXPECT_EQ(end, 0);
}
