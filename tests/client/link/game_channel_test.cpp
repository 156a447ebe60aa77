// The health of the game socket, told as stories: what happens when, and what the channel makes of it.
#include "client/link/game_channel.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

namespace {

using Channel = GameChannel;
using Action = GameChannel::Action;

constexpr std::int64_t T = 100'000;  // hello was answered then

// Takes the channel through its opening steps in the order a real connection has them, and returns
// the same channel so that a call can follow. Silence is counted from the hello's answer at T.
Channel& live(Channel& channel) {
    channel.on_connecting(T - 100);
    channel.on_open(T - 50);
    channel.on_hello_ack(T);
    return channel;
}

// One moment of a story. The event comes first, then a tick at the same time, and state is what
// holds after that tick.
struct Beat {
    std::int64_t ms;  // after the hello's answer
    std::function<void(Channel&, std::int64_t now)> happens;
    Channel::State state;
    Action action = Action::NONE;  // of the tick that follows
};
const auto nothing = [](Channel&, std::int64_t) {};
const auto frame = [](Channel& channel, std::int64_t now) { channel.on_frame(now); };
const auto step = [](Channel& channel, std::int64_t now) { channel.on_intent_sent(7, now); };
// An answer is itself a frame, so it ends the silence as well as the wait for step 7.
const auto answer = [](Channel& channel, std::int64_t now) {
    channel.on_frame(now);
    channel.on_intent_answered(7, now);
};

TEST(GameChannel, TellsAStallFromALoss) {
    // The limits are inclusive: 2000 ms of silence are still LIVE and 2001 are STALLED, 6000 still
    // pass and 6001 are DEAD. The budget runs from the stall, not from the loss: 2001 + 15'000 =
    // 17'001 is still in time, 17'002 gives up. An unanswered step has the same limits from its
    // sending, so one sent at 100 stalls at 2101 and is dead at 6101, however many frames come in
    // between.
    const struct {
        const char* name;
        std::vector<Beat> beats;
    } stories[] = {
        {"silence",
         {{100, nothing, Channel::LIVE},
          {2000, nothing, Channel::LIVE},
          {2001, nothing, Channel::STALLED},
          {3000, nothing, Channel::STALLED, Action::PING},
          {6000, nothing, Channel::STALLED, Action::PING},
          {6001, nothing, Channel::DEAD, Action::DECLARE_DEAD},
          {17'001, nothing, Channel::DEAD},
          {17'002, nothing, Channel::DEAD, Action::GIVE_UP}}},
        {"a pause", {{2500, nothing, Channel::STALLED}, {2600, frame, Channel::LIVE}, {2700, nothing, Channel::LIVE}}},
        {"a move without an answer, though the area speaks",
         {{100, step, Channel::LIVE},
          {2100, frame, Channel::LIVE},
          {2101, frame, Channel::STALLED},
          {2200, frame, Channel::STALLED},
          {4000, frame, Channel::STALLED, Action::PING},
          {6100, frame, Channel::STALLED},
          {6101, frame, Channel::DEAD, Action::DECLARE_DEAD}}},
        {"a late answer", {{100, step, Channel::LIVE}, {2500, frame, Channel::STALLED}, {2600, answer, Channel::LIVE}}},
        {"back from the background",
         {{60'000, [](Channel& channel, std::int64_t now) { channel.on_resumed(now); }, Channel::LIVE, Action::PING},
          {62'000, nothing, Channel::LIVE},
          {62'001, nothing, Channel::STALLED}}},
    };
    for (const auto& story : stories) {
        Channel channel;
        live(channel);
        for (const Beat& beat : story.beats) {
            beat.happens(channel, T + beat.ms);
            EXPECT_EQ(channel.tick(T + beat.ms), beat.action) << story.name << " at " << beat.ms;
            EXPECT_EQ(channel.state(), beat.state) << story.name << " at " << beat.ms;
            // Steps may be shown ahead of the area's answer only while the line is LIVE; a stall
            // already forbids it.
            EXPECT_EQ(channel.can_predict(), beat.state == Channel::LIVE);
        }
    }
}

TEST(GameChannel, SpendsOneBudgetOnAllTries) {
    Channel channel;
    live(channel).on_closed(T, false);
    std::int64_t now = T;
    Action action = Action::NONE;
    // Each round opens a new connection that gets no answer. If a try renewed the budget, GIVE_UP
    // would not come, and the second condition ends the loop so that the check below can fail.
    while (action != Action::GIVE_UP && now < T + 60'000) {
        channel.on_connecting(now);
        channel.on_open(now);
        now += 100;
        // Called each 100 ms, so that no gap is long enough to pass for sleep.
        channel.note_alive(now);
        action = channel.tick(now);
    }
    // At 15'000 ms the budget is used up but not exceeded; the next round, 100 ms later, is the
    // first beyond it.
    EXPECT_EQ(now, T + 15'100);
}

TEST(GameChannel, HoldsNoSleepAgainstTheRealm) {
    Channel channel;
    live(channel).note_alive(T);
    channel.on_closed(T, false);
    // A gap of five seconds counts as time awake, so it is taken from the budget: 15'000 - 5000 =
    // 10'000.
    EXPECT_EQ(channel.note_alive(T + 5000), 0);  // a slow frame
    EXPECT_EQ(channel.budget_left_ms(T + 5000), 10'000);
    // A gap of 720'000 ms is returned as time slept. It costs nothing, and the budget is whole
    // again, not just the 10'000 left before.
    EXPECT_EQ(channel.note_alive(T + 725'000), 720'000);
    EXPECT_EQ(channel.budget_left_ms(T + 725'000), 15'000);
    channel.on_connecting(T + 726'000);
    channel.on_open(T + 726'000);
    EXPECT_EQ(channel.tick(T + 726'000), Action::NONE);
    channel.on_hello_ack(T + 727'000);
    // The hello's answer ends the trouble; an open socket alone doesn't.
    EXPECT_FALSE(channel.has_trouble());
}

TEST(GameChannel, LeavesWithoutTrouble) {
    Channel channel;
    std::string told;
    channel.changed.connect([&](Channel::State, Channel::State to, const std::string& reason) {
        told += Channel::name_of(to) + " " + reason + ", ";
    });
    // Connected to the signal before this call, the test hears the opening steps, too.
    live(channel);
    channel.on_leaving();
    // The true says that the close was expected, which leads to IDLE and not to DEAD.
    channel.on_closed(T, true);
    EXPECT_EQ(told,
              "CONNECTING connecting, HELLO_SENT hello_sent, LIVE hello_ack, LEAVING leaving, IDLE closed_expected, ");
    EXPECT_FALSE(channel.has_trouble());
}

TEST(GameChannel, RemembersTheNewestMoves) {
    Channel channel;
    live(channel);
    // Only 32 of the 42 are kept, 11 to 42. The oldest was sent at T + 11, which makes it 89 ms
    // old at T + 100.
    for (int seq = 1; seq <= 42; ++seq) channel.on_intent_sent(seq, T + seq);
    EXPECT_EQ(channel.unacked(), 32U);
    EXPECT_EQ(channel.oldest_unacked_age(T + 100), 89);
    // An answer settles the steps before it as well: after 40 only 41 and 42 are open.
    channel.on_intent_answered(40, T + 100);
    EXPECT_EQ(channel.unacked(), 2U);
}

}  // namespace
