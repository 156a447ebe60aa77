/*
 * Plays presses, moves and frames to Gestures by a clock of its own and compares the words that
 * come back, in their order. A press is judged by its length, by how far the pointer went and by
 * what the ControlMode's ground does with a finger. Time passes only in Player::wait, so a press
 * without a wait lasts no time at all.
 */
#include "client/control/gestures.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

namespace {

constexpr glm::vec2 HERE{500, 200};

// Writes down what is told, in a word each.
struct Player {
    // The ground is the one part of the mode that varies here; it says what a finger on the ground
    // does.
    explicit Player(Gestures::Ground ground = Gestures::Ground::NOTHING) : mode{"", false, false, ground} {
        gestures.tapped.connect([this](const glm::vec2&) { heard += "tap "; });
        gestures.hold_began.connect([this](const glm::vec2&) { heard += "hold "; });
        gestures.dragged.connect([this](const glm::vec2&) { heard += "drag "; });
        gestures.run_wished.connect([this](bool on) { heard += on ? "run " : "walk "; });
        gestures.pinched.connect([this](float factor) { heard += factor > 1 ? "spread " : "pinch "; });
    }
    Player& down(int pointer, glm::vec2 at = HERE) {
        gestures.press(pointer, at, now_ms);
        return *this;
    }
    Player& move(int pointer, glm::vec2 to) {
        gestures.move(pointer, to, {5, 0});
        return *this;
    }
    Player& up(int pointer, glm::vec2 at = HERE) {
        gestures.release(pointer, at, now_ms);
        return *this;
    }
    // Time goes on in whole frames, and the last is cut short to end on time: 120 ms are seven
    // frames of 16 and one of 8.
    Player& wait(int ms) {
        for (const std::int64_t end_ms = now_ms + ms; now_ms < end_ms;) {
            now_ms = std::min(now_ms + frame_ms, end_ms);
            gestures.frame(now_ms);
        }
        return *this;
    }

    // The mode must stay above the gestures, which are built from it.
    const ControlMode mode;
    Gestures gestures{mode};
    std::string heard;
    std::int64_t now_ms = 1000, frame_ms = 16;
};

TEST(Gestures, KnowsATapFromALongPress) {
    // A finger may slip 7 pixels and still tap, but not 200, and not after a whole second. On
    // ground that is held, the finger's press is told as a hold, while the mouse button tells
    // nothing.
    const struct {
        Gestures::Ground ground;
        int pointer, held_ms;
        glm::vec2 lifted_at;
        const char* heard;
    } cases[] = {
        {Gestures::Ground::TAP, 0, 120, {507, 200}, "tap "},
        {Gestures::Ground::TAP, 0, 1000, HERE, ""},
        {Gestures::Ground::TAP, 0, 120, {700, 200}, ""},
        {Gestures::Ground::TAP, Gestures::LEFT_BUTTON, 1000, HERE, "tap "},  // a mouse may take its time
        {Gestures::Ground::HOLD, 0, 120, HERE, "hold "},
        {Gestures::Ground::HOLD, Gestures::LEFT_BUTTON, 120, HERE, ""},
        {Gestures::Ground::NOTHING, 0, 120, HERE, ""},
    };
    for (const auto& c : cases) {
        Player player(c.ground);
        player.down(c.pointer).wait(c.held_ms).up(c.pointer, c.lifted_at);
        EXPECT_EQ(player.heard, c.heard) << c.held_ms;
    }
}

// Its end comes a frame late, however soon the finger was gone.
TEST(Gestures, KnowsATapInSlowFrames) {
    Player player(Gestures::Ground::TAP);
    // With frames of 400 ms the first press sees a single frame and still counts as a tap. The
    // second lasts four frames, too long even so, and adds no word.
    player.frame_ms = 400;
    player.down(0).wait(400).up(0);
    EXPECT_EQ(player.heard, "tap ");
    player.down(0).wait(1600).up(0);
    EXPECT_EQ(player.heard, "tap ");
}

TEST(Gestures, LetsAFingerAim) {
    Player player(Gestures::Ground::HOLD);
    // While aiming, a long press ends as a tap and no hold begins, even on ground that is meant
    // for holding.
    player.gestures.aims = [] { return true; };
    player.down(0).wait(1000).up(0);
    EXPECT_EQ(player.heard, "tap ");
}

TEST(Gestures, HoldsOnAThingOnlyOnceItIsNoTap) {
    Player player(Gestures::Ground::HOLD);
    // Where something would answer a tap, the hold is put off: nothing after 100 ms, a hold by 300
    // ms. Once it has begun, lifting the finger no longer makes a tap.
    player.gestures.answers_taps = [](const glm::vec2&) { return true; };
    player.down(0).wait(100);
    EXPECT_EQ(player.heard, "");
    player.wait(200);
    EXPECT_EQ(player.heard, "hold ");
    player.up(0);
    EXPECT_EQ(player.heard, "hold ");
    EXPECT_FALSE(player.gestures.held());
}

TEST(Gestures, RunsAfterATapAndAHold) {
    Player player(Gestures::Ground::HOLD);
    // The first press is short enough for a tap, and the second follows 180 ms after it, so it
    // starts a run before its own hold. Lifting that finger ends the run with "walk".
    player.down(0).wait(100).up(0).wait(180).down(0).wait(2000).up(0);
    EXPECT_EQ(player.heard, "hold run hold walk ");
    player.heard.clear();
    player.down(0).wait(3000).up(0).wait(50).down(0).up(0);  // the long press was no tap
    EXPECT_EQ(player.heard, "hold hold ");
    player.heard.clear();
    bool aims = true;
    player.gestures.aims = [&aims] { return aims; };
    // Two quick taps while aiming start no run, and neither does the plain press that comes 50 ms
    // after them: a tap that aimed is no first half of a run.
    player.down(0).wait(100).up(0).wait(50).down(0).wait(100).up(0).wait(50);
    aims = false;
    player.down(0).up(0);
    EXPECT_EQ(player.heard, "tap tap hold ");
}

TEST(Gestures, TurnsTheViewOnceADragIsOne) {
    Player player;
    player.gestures.may_drag = [](const glm::vec2& at) { return at.x > 300; };
    // 8 pixels are still a wobble, 20 are a drag. After the finger is lifted, its moves tell
    // nothing.
    player.down(0).move(0, {508, 200});
    EXPECT_EQ(player.heard, "");
    player.move(0, {520, 200}).up(0).move(0, {540, 200});
    EXPECT_EQ(player.heard, "drag ");
    // may_drag is asked about the place of the press, and 100 is not past 300, so this finger
    // turns nothing. The right button from the same place does.
    player.down(0, {100, 200}).move(0, {200, 200}).up(0);
    EXPECT_EQ(player.heard, "drag ");
    player.down(Gestures::RIGHT_BUTTON, {100, 200}).move(Gestures::RIGHT_BUTTON, {200, 200});
    EXPECT_EQ(player.heard, "drag drag ");
}

TEST(Gestures, ASecondFingerEndsWhatOneBegan) {
    Player player(Gestures::Ground::HOLD);
    // Dragging is allowed everywhere, so any silence below comes from the second finger and not
    // from the place.
    player.gestures.may_drag = [](const glm::vec2&) { return true; };
    player.down(0).down(1, {600, 200});
    EXPECT_FALSE(player.gestures.held());
    // The gap between the fingers goes from 100 to 110, 200 and 150. The two widenings together
    // give one "spread", and the last move a "pinch".
    player.move(1, {610, 200}).move(1, {700, 200}).move(1, {650, 200});
    EXPECT_EQ(player.heard, "hold spread pinch ");
    player.up(1).move(0, {560, 200});  // the finger left over turns nothing
    EXPECT_EQ(player.heard, "hold spread pinch ");
}

}  // namespace
