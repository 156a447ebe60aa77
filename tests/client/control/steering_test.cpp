// Walking by keys: the body does what the hand says, at once, on slow machines too.
#include "client/control/steering.h"

#include <gtest/gtest.h>

#include "client/control/meadow.h"

namespace {

TEST(Steering, GoesAsFastWhereFramesAreFew) {
    for (const int rate : {15, 20, 60}) {
        Meadow meadow(rate);
        meadow.press({Key::SHIFT_LEFT, Key::D});
        meadow.frames(rate);
        const float from = meadow.place().x;
        meadow.frames(2 * rate);
        EXPECT_GT(meadow.place().x - from, 14) << rate;
    }
}

TEST(Steering, TurnsInTheFrameOfThePress) {
    for (int moment = 0; moment < 12; ++moment) {  // wherever between two cells it is
        Meadow meadow;
        meadow.press({Key::D});
        meadow.frames(60 + moment);
        const float before = meadow.place().z;
        meadow.press({Key::S});
        meadow.frames(1);
        EXPECT_GT(meadow.place().z, before) << moment;
    }
}

TEST(Steering, GoesWhereTheLastKeyLeads) {
    Meadow meadow;
    const auto goes = [&] {
        meadow.frames(20);
        return meadow.client().body->facing;
    };
    meadow.press({Key::D});
    EXPECT_EQ(goes(), Way::EAST);
    meadow.press({Key::A});
    EXPECT_EQ(goes(), Way::WEST);
    meadow.press({Key::S});
    EXPECT_EQ(goes(), Way::SOUTHWEST);
    meadow.let_go({Key::A});
    EXPECT_EQ(goes(), Way::SOUTHEAST);
}

// That takes more steps than anybody's pace allows. The next one comes as soon as it does.
TEST(Steering, GoesOnAfterMuchToAndFro) {
    Meadow meadow;
    for (int round = 0; round < 8; ++round) {
        for (int i = 0; i < 20 + round; ++i) {
            const Key key = i % 2 ? Key::A : Key::D;
            meadow.press({key});
            meadow.frames(4);
            meadow.let_go({key});
        }
        meadow.press({Key::S});
        meadow.frames(11);
        EXPECT_EQ(meadow.client().body->facing, Way::SOUTH) << round;
        meadow.let_go({Key::S});
    }
}

}  // namespace
