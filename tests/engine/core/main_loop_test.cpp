/*
 * Drives the queue of deferred calls and the main loop one step at a time. The fixture puts a
 * hand-set clock under the loop, so a test advances the time, calls step() and counts what ticked
 * and framed reported. Ticks have a fixed length and may come several times or not at all in a
 * step, while a frame comes once with the time that really passed.
 */
#include "core/main_loop.h"

#include <gtest/gtest.h>

#include <optional>
#include <string>

#include "core/clock.h"
#include "core/deferred.h"
#include "core/task.h"

namespace {

TEST(Deferred, RunsInOrderWhatIsStillWanted) {
    std::string said;
    std::optional<Lifetime> owner{std::in_place};
    Signal<> done;
    // The signal and the log are parameters, not captures: the lambda is a temporary that is gone
    // after this statement, while parameters live on in the coroutine's own frame.
    const auto task = [](Signal<>& awaited, std::string& log) -> Task<> {
        co_await Wait::signal(awaited);
        log += "task ";
    }(done, said);

    Deferred::call([&] {
        said += "1 ";
        done();
        // "2 " is queued already but bound to owner, so it is dropped when its turn comes. "4 " is
        // added during the run, goes behind "3 " and still runs in it.
        owner.reset();
        Deferred::call([&] { said += "4 "; });
    });
    Deferred::call(*owner, [&] { said += "2 "; });
    Deferred::call([&] { said += "3 "; });
    EXPECT_EQ(said, "");
    Deferred::run();
    EXPECT_EQ(said, "1 task 3 4 ");
}

struct Looping : testing::Test {
    Looping() {
        loop.ticked.connect([this](double seconds) {
            ++ticks;
            ticked_seconds = seconds;
        });
        loop.framed.connect([this](double seconds) {
            ++frames;
            framed_seconds += seconds;
        });
    }

    // The clock stands before the loop, so it is in force when the loop is constructed and
    // outlives it.
    Clock::ByHand clock;
    MainLoop loop;
    int ticks = 0;
    int frames = 0;
    double ticked_seconds = 0;
    double framed_seconds = 0;
};

TEST_F(Looping, AFrameHasItsOrder) {
    std::string said;
    loop.ticked.connect([&](double) {
        said += "tick ";
        Deferred::call([&] { said += "deferred "; });
    });
    loop.framed.connect([&](double) { said += "frame "; });
    const auto task = [](std::string& log) -> Task<> {
        co_await Wait::next_frame();
        log += "task ";
    }(said);
    clock.advance_ms(100);
    // At the 20 ticks a second the loop starts with, 100 ms make two ticks. What they deferred
    // waits until the frame and its tasks are through.
    loop.step();
    EXPECT_EQ(said, "tick tick frame task deferred deferred ");

    said = "";
    // The function set here takes the place of the framed signal, and step() then leaves the
    // deferred calls alone.
    loop.set_frame([&](double seconds) { said += std::to_string(seconds); });
    clock.advance_ms(50);
    loop.step();
    EXPECT_EQ(said, "tick 0.050000");
    // The call still queued refers to said, so it must run before that string is gone.
    Deferred::run();
}

TEST_F(Looping, TicksDoNotDrift) {
    loop.set_tick_rate(60);
    for (int i = 0; i < 3600 * 70; ++i) {
        // A tick of 1/60 s is no whole number of microseconds. The 3'599'946'000 that pass here
        // make 215'996 ticks; with a length rounded to 16'667 it would be 215'992.
        clock.advance_us(i % 2 ? 14'285 : 14'286);
        loop.step();
    }
    EXPECT_EQ(ticks, static_cast<std::int64_t>(3600 * 70 / 2) * (14'285 + 14'286) * 60 / 1'000'000);
    EXPECT_DOUBLE_EQ(ticked_seconds, 1.0 / 60);
    EXPECT_NEAR(framed_seconds, 3600, 0.2);
}

TEST_F(Looping, LeavesOutWhatALongStallHeldUp) {
    clock.advance_ms(60'000);
    loop.step();
    // A minute would owe 1200 ticks. Eight are run and the rest is forgotten, as the single tick
    // after the next 50 ms shows.
    EXPECT_EQ(ticks, 8);
    clock.advance_ms(50);
    loop.step();
    EXPECT_EQ(ticks, 9);

    // Few frames are no stall.
    loop.set_frame_rate(1);
    clock.advance_ms(1000);
    loop.step();
    // With one frame a second, 20 ticks belong to an ordinary frame, so the limit must grow with
    // the frame's length: 9 + 20 = 29.
    EXPECT_EQ(ticks, 29);
}

TEST_F(Looping, ATickMayChangeTheRate) {
    loop.ticked.connect([&](double) { loop.set_tick_rate(4); });
    clock.advance_ms(200);
    loop.step();
    // Four ticks were due at the old rate, but the first one changes it and the other three lapse.
    // The next comes a full 250 ms after this step.
    EXPECT_EQ(ticks, 1);
    clock.advance_ms(249);
    loop.step();
    EXPECT_EQ(ticks, 1);
    clock.advance_ms(1);
    loop.step();
    EXPECT_EQ(ticks, 2);
    EXPECT_EQ(ticked_seconds, 0.25);
}

}  // namespace
