/*
 * Checks how Gait decides whether the player runs and whether the next step may be taken yet. A
 * wish to run counts only after refresh, which weighs it against the stamina bar and deep water;
 * spend takes from the bar, and tick gives back with time.
 */
#include "client/control/gait.h"

#include <gtest/gtest.h>

namespace {

const MoveRules::Move STEP{.way = Way::EAST, .cost = 10}, RUN{.way = Way::EAST, .runs = true};

TEST(Gait, RunsUntilTheBarIsEmptyAndRestsBeforeTheNextRun) {
    Gait gait;
    gait.wish(Gait::KEY, true);
    gait.refresh(false);
    int steps = 0;
    // The limit of 100 ends the loop should the bar never run out.
    for (; gait.running() && steps < 100; ++steps) {
        gait.spend(RUN);
        gait.refresh(false);
    }
    EXPECT_EQ(steps, StaminaRules::RUN_STEPS);
    gait.tick(4.9, false);  // not yet a quarter
    EXPECT_FALSE(gait.running());
    gait.tick(0.2, false);
    EXPECT_TRUE(gait.running());
    gait.refresh(true);  // nobody runs in deep water
    EXPECT_FALSE(gait.running());
}

TEST(Gait, TakesTheAreasWord) {
    Gait gait;
    int shown = 0;
    gait.stamina_changed.connect([&](double) { ++shown; });
    gait.wish(Gait::STICK, true);
    gait.answered(0.2, false);
    gait.refresh(false);
    EXPECT_FALSE(gait.running());
    gait.answered(0.2, true);  // it ran there, and may go on
    // 0.2 is below the quarter needed to start a run, so it is the area's word that it ran which
    // lets it go on. The bar stays at 0.2, hence a single change is shown.
    gait.refresh(false);
    EXPECT_TRUE(gait.running());
    EXPECT_EQ(shown, 1);
}

TEST(Gait, FeelsWhatLiesOnTheBody) {
    Gait gait;
    Statuses statuses;
    statuses.put({"slowed", 0, 0.5, {}});
    gait.feel(statuses);
    gait.tick(0, false);
    EXPECT_EQ(gait.pace(), StaminaRules::PACE_CAP / 2);
}

TEST(Gait, HoldsStepsBackThatComeTooSoon) {
    Gait gait;
    int steps = 0;
    while (gait.affords(10)) gait.spend(STEP), ++steps;
    EXPECT_EQ(steps, 4);
    // About 0.166 s win back enough for one step of cost 10. What is saved up has a limit, though,
    // so even 100 s do not reach 42.
    gait.tick(10 / 60.72 + 0.001, false);
    EXPECT_TRUE(gait.affords(10));
    gait.tick(100, false);
    EXPECT_FALSE(gait.affords(42));  // a long jump takes a run-up
}

}  // namespace
