/*
 * Lets the main loop run by itself and checks when it waits and when it ends. The idle function
 * records each wait asked for and moves the hand-set clock on, so no real time passes and the list
 * of waits shows the loop's pace. Each test has to call quit() somewhere, or run() would not
 * return.
 */
#include <gtest/gtest.h>

#include <vector>

#include "core/clock.h"
#include "core/deferred.h"
#include "core/main_loop.h"
#include "core/task.h"

namespace {

// Time passes in the idle wait alone.
struct RunningLoop : testing::Test {
    RunningLoop() {
        loop.set_frame_rate(20);
        // At 20 frames a second a full wait is 50'000 microseconds.
        loop.set_idle([this](std::int64_t us) {
            idle.push_back(us);
            clock.advance_us(us);
        });
        loop.ticked.connect([this](double) { ++ticks; });
    }

    Clock::ByHand clock;
    MainLoop loop;
    std::vector<std::int64_t> idle;
    int ticks = 0;
};

TEST_F(RunningLoop, RunsUntilSomebodyQuits) {
    loop.framed.connect([&](double) {
        if (ticks < 3) return;
        Deferred::call([&] { ++ticks; });
        // The first code holds against the later 0. Quitting also lets the frame finish its
        // deferred calls, which is how ticks gets from 3 to 4.
        loop.quit(7);
        loop.quit(0);
    });
    EXPECT_EQ(loop.run(), 7);
    EXPECT_EQ(ticks, 4);
    EXPECT_EQ(idle, (std::vector<std::int64_t>{50'000, 50'000, 50'000}));  // each frame has its tick
}

TEST_F(RunningLoop, MayEndBeforeItBegins) {
    bool told = false;
    Deferred::call([&] { told = true; });
    // A quit ahead of run() is kept: the loop doesn't wait even once, yet the deferred call still
    // runs.
    loop.quit(3);
    EXPECT_EQ(loop.run(), 3);
    EXPECT_TRUE(idle.empty());
    EXPECT_TRUE(told);
}

// What comes in while it idles is answered at once, and may call for a faster pace.
TEST_F(RunningLoop, WakesInItsIdleTime) {
    loop.set_tick_rate(4);
    loop.set_frame_rate(4);
    Signal<> knocked;
    const auto task = [](Signal<>& heard, MainLoop& woken) -> Task<> {
        co_await Wait::signal(heard);
        woken.set_tick_rate(20);
        woken.set_frame_rate(20);
    }(knocked, loop);
    loop.set_idle([&](std::int64_t us) {
        idle.push_back(us);
        // The first wait ends after 100 of its 250 ms, and the signal wakes the task, which sets
        // the faster rates. The next wait is then 50'000, counted from that change, and not the
        // 150'000 left over.
        clock.advance_us(idle.size() == 1 ? 100'000 : us);
        if (idle.size() == 1) knocked();
    });
    loop.ticked.connect([&](double) { loop.quit(); });
    loop.run();
    EXPECT_EQ(idle, (std::vector<std::int64_t>{250'000, 50'000}));
}

TEST_F(RunningLoop, IdlesOnceInEachFrameEvenWhenItIsLate) {
    loop.ticked.connect([&](double) { clock.advance_ms(120); });
    loop.framed.connect([&](double) {
        if (idle.size() == 3) loop.quit();
    });
    loop.run();
    // A tick takes 120 ms, longer than a frame's 50, so no time is left. The idle function is
    // still called with 0, which gives events their chance to come in.
    EXPECT_EQ(idle, (std::vector<std::int64_t>{50'000, 0, 0}));
}

}  // namespace
