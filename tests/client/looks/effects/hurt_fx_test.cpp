// How red the edges of the screen are after one hit, and after many.
#include "client/effects/hurt_fx.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

TEST(HurtFx, KnowsAHit) {
    const struct {
        // Only a loss under the same maximum counts: 20 to 18 is no hit when the maximum goes from
        // 20 to 25, nor is any loss with a maximum of 0.
        int hp_before, hp_max_before, hp, hp_max;
        bool hit;
    } cases[] = {
        {-1, -1, 12, 20, false},  // the first look
        {20, 20, 16, 20, true},  {16, 20, 16, 20, false}, {16, 20, 17, 20, false},
        {20, 20, 18, 25, false}, {5, 0, 4, 0, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(HurtFx::is_hit(c.hp_before, c.hp_max_before, c.hp, c.hp_max), c.hit) << c.hp_before << " to " << c.hp;
}

TEST(HurtFx, ThrobsUnderManyHits) {
    const struct {
        int apart_ms, last_ms;
        int streak_from_ms;  // from there on, the red stays within these
        float least, most;
        int over_ms;
    } cases[] = {
        {5000, 0, 5000, 0, 0, 450},            // a single one
        {500, 2500, 560, 0.25f, 0.45f, 3700},  // standing in lava
        {100, 3000, 1000, 0.3f, 0.45f, 4200},
    };
    for (const auto& c : cases) {
        HurtFx red;
        constexpr std::int64_t BEGIN_MS = 10'000;
        float most = 0;
        // Steps of 20 ms divide every gap between hits, so none of the hits is passed over.
        for (int ms = 0; ms <= c.over_ms; ms += 20) {
            if (ms <= c.last_ms && ms % c.apart_ms == 0) red.hurt(BEGIN_MS + ms);
            const float level = red.level_now(BEGIN_MS + ms);
            most = std::max(most, level);
            // For the single hit the streak would start after the end, so its limits of 0 are not
            // tested.
            if (ms < c.streak_from_ms || ms > c.last_ms) continue;
            EXPECT_GE(level, c.least - 1e-4f) << c.apart_ms << " apart, at " << ms;
            EXPECT_LE(level, c.most + 1e-4f) << c.apart_ms << " apart, at " << ms;
        }
        EXPECT_NEAR(most, 1, 0.01f);
        // In the streaks this asks for a time the loop has already gone past, so level_now must
        // not forget the hits once it has returned 0.
        EXPECT_GT(red.level_now(BEGIN_MS + c.over_ms - 50), 0);
        EXPECT_EQ(red.level_now(BEGIN_MS + c.over_ms), 0);
    }
}

}  // namespace
