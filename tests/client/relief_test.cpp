// What a slow device is spared, by how long its frames take.
#include "client/relief.h"

#include <gtest/gtest.h>

namespace {

int step_after(Relief& relief, double minutes, double frame_sec) {
    for (double spent = 0; spent < minutes * 60; spent += frame_sec) relief.frame(frame_sec);
    return relief.step();
}

}  // namespace

TEST(Relief, ComesInStepsAndGoesWhereItIsNotNeeded) {
    Relief relief;
    EXPECT_EQ(step_after(relief, 1, 0.02), 0);
    EXPECT_EQ(step_after(relief, 0.06, 0.08), 0);
    EXPECT_TRUE(relief.will_spare_paint());
    EXPECT_EQ(step_after(relief, 0.06, 0.08), 1);
    EXPECT_TRUE(relief.spares_paint() && !relief.spares_pixels());
    EXPECT_EQ(step_after(relief, 1, 0.08), Relief::MOST);
    EXPECT_TRUE(relief.spares_pixels());
    EXPECT_EQ(step_after(relief, 0.5, 0.016), Relief::MOST);
    EXPECT_EQ(step_after(relief, 4, 0.016), 0);
}

// Of a phone that manages 26 pictures a second, and 50 with less paint.
TEST(Relief, SparesPaintEarlyAndGivesItBackOnce) {
    Relief relief;
    int changes = 0;
    for (double spent = 0; spent < 1800;) {
        const double frame = relief.spares_paint() ? 0.02 : 0.038;
        changes += relief.frame(frame);
        spent += frame;
    }
    EXPECT_EQ(relief.step(), 1);
    EXPECT_EQ(changes, 3);
}

TEST(Relief, TriesMoreAndMoreSeldom) {
    Relief relief(1);
    // As long as it has the second step, such a device is quick enough.
    int changes = 0;
    for (double spent = 0; spent < 1800;) {
        const double frame = relief.step() >= 2 ? 0.03 : 0.05;
        changes += relief.frame(frame);
        spent += frame;
    }
    EXPECT_LT(changes, 13);
    EXPECT_EQ(relief.step(), 2);
}

// An arrival takes some long frames, and is no reason.
TEST(Relief, IsNotForAMoment) {
    Relief relief;
    for (int i = 0; i < 2000; ++i) relief.frame(i % 100 < 8 ? 0.2 : 0.016);
    EXPECT_EQ(relief.step(), 0);
}
