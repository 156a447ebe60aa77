// Who hides the HUD.
#include "screens/shell/hud_gate.h"

#include <gtest/gtest.h>

TEST(HudGate, OpensWhenTheLastHoldEnds) {
    std::string told;
    HudGate gate;
    gate.changed.connect([&told](bool shows, HudGate::Why why) { told += (shows ? "+" : "-") + std::to_string(why); });
    Hold talk = gate.hide(HudGate::TALK);
    {
        const Hold door = gate.hide(HudGate::DOOR);
        const Hold other_talk = gate.hide(HudGate::TALK);
        talk.let_go();
        talk.let_go();
        EXPECT_TRUE(gate.is_hidden_by(HudGate::TALK));
    }
    EXPECT_TRUE(gate.shows());
    EXPECT_EQ(told, "-3+1");
}

TEST(HudGate, MayEndBeforeItsHolds) {
    auto gate = std::make_unique<HudGate>();
    const Hold hold = gate->hide(HudGate::OPENING);
    gate.reset();
}
