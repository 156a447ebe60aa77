/*
 * Pins down the random generator and the clock, the two sources that would make other code differ
 * from run to run. Seeded generators must give fixed results, while the entropy source and the
 * time can be taken over by a ByHand object for as long as it lives. Such objects act on static
 * functions, so the scopes in these tests decide which source is in force.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <numeric>

#include "core/clock.h"
#include "core/random.h"

TEST(Random, IsTheSameEverywhere) {
    Random random(1);
    // The draws share one stream, so the 5 below holds only if exactly one next() came before it.
    EXPECT_EQ(random.next(), 0xb3f2af6d0fc710c5u);
    EXPECT_EQ(random.whole(1, 6), 5);
    EXPECT_EQ(Random::from_text("oba").next(), 0x1430952757a09b70u);
}

TEST(Random, DrawsEveryNumberOfARangeAlike) {
    Random random(7);
    int counts[6] = {};
    // Adding 2 turns -2..3 into the indices 0..5. Six numbers share 60'000 draws, so about 10'000
    // fall to each, and the fixed seed keeps the counts the same in each run.
    for (int i = 0; i < 60'000; ++i) ++counts[random.whole(-2, 3) + 2];
    for (const int count : counts) EXPECT_NEAR(count, 10'000, 500);

    constexpr std::int64_t LOW = std::numeric_limits<std::int64_t>::min(),
                           HIGH = std::numeric_limits<std::int64_t>::max();
    // This range has 2^64 numbers, a count that wraps to 0 in 64 bits.
    EXPECT_NE(random.whole(LOW, HIGH), random.whole(LOW, HIGH));
    EXPECT_EQ(random.whole(5, 5), 5);
    // A range whose end lies below its start yields the start.
    EXPECT_EQ(random.whole(5, 4), 5);
}

TEST(Random, ComesAgainWhenSetByHand) {
    const auto draw_by_hand = [] {
        const Random::ByHand chance;
        return std::pair(Random::from_entropy().next(), Random::from_entropy().next());
    };
    EXPECT_EQ(draw_by_hand(), draw_by_hand());
    EXPECT_NE(draw_by_hand().first, draw_by_hand().second);
}

TEST(Random, ShufflesWithoutLoss) {
    std::vector<int> cards(52), sorted(52);
    std::iota(sorted.begin(), sorted.end(), 0);
    cards = sorted;
    Random(3).shuffle(cards);
    EXPECT_NE(cards, sorted);
    std::sort(cards.begin(), cards.end());
    EXPECT_EQ(cards, sorted);
}

TEST(Clock, BeginsAboveNoughtAndCanBeSetByHand) {
    EXPECT_GT(Clock::now_ms(), 0);
    {
        Clock::ByHand outer(500, 9000);
        {
            Clock::ByHand inner(10'000);
            inner.advance_us(1999);
            EXPECT_EQ(Clock::now_us(), 10'001'999);
            EXPECT_EQ(Clock::now_ms(), 10'001);
        }
        outer.advance_ms(20);
        // With inner gone, outer counts on from its own 500 and 9000, untouched by the 1999
        // microseconds.
        EXPECT_EQ(Clock::now_ms(), 520);
        EXPECT_EQ(Clock::wall_ms(), 9020);
    }
    EXPECT_GT(Clock::wall_ms(), 1'700'000'000'000);
}

TEST(Clock, TurnsAnySecondsIntoATimeThatCanCome) {
    constexpr double INFINITE = std::numeric_limits<double>::infinity();
    EXPECT_EQ(Clock::ms_of(2.5), 2500);
    // -12.9 ms is cut toward zero, not rounded down to -13.
    EXPECT_EQ(Clock::ms_of(-0.0129), -12);
    for (const double endless : {1e10, 1e300, INFINITE}) {
        // 1e10 seconds would be 1e13 ms, past the bound, and infinity has no whole number at all;
        // both end at the same limit, on either side of zero.
        EXPECT_EQ(Clock::ms_of(endless), 3'155'760'000'000) << endless;
        EXPECT_EQ(Clock::ms_of(-endless), -3'155'760'000'000) << endless;
    }
}
