/*
 * Checks the figures that are kept of the last ticks, and that beats stay exact over an hour.
 */
#include "server/tick_stats.h"

#include <gtest/gtest.h>

#include "server/cadence.h"

TEST(TickStats, TellsOfTheLastTicks) {
    TickStats all(200);
    for (int us = 100; us > 0; --us) all.push(us);
    const TickStats::Summary summary = all.summary();
    // 5050 / 100 is 50.5, and the half is dropped.
    EXPECT_EQ(summary.avg, 50);
    EXPECT_EQ(summary.p50, 51);
    EXPECT_EQ(summary.p95, 96);
    EXPECT_EQ(summary.max, 100);

    TickStats few(5);
    EXPECT_EQ(few.summary().p95, 0);
    for (int us = 10; us <= 100; us += 10) few.push(us);
    // Five places hold 60 to 100, with 80 in the middle.
    EXPECT_EQ(few.summary().p50, 80);
    few.reset();
    EXPECT_EQ(few.size(), 0U);
    EXPECT_EQ(few.total_pushed(), 10);
}

TEST(Cadence, NeverDrifts) {
    Cadence half_second(500'000);
    int beats = 0;
    for (int tick = 0; tick < 20 * 3600; ++tick) beats += half_second.beats(50'000);
    EXPECT_EQ(beats, 2 * 3600);
}
