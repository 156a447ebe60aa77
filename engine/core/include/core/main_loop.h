// The main loop of a program: ticks at a fixed rate, within frames.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <utility>

#include "core/signal.h"

class MainLoop {
public:
    using Idle = std::function<void(std::int64_t us)>;
    using Frame = std::function<void(double seconds)>;

    MainLoop();

    Signal<double> ticked;  // with the length of a tick in seconds, always the same at one rate
    Signal<double> framed;  // with the seconds since the last frame

    // How many a second. Both can change at any time; the next tick and frame then come one length later.
    void set_tick_rate(int hz);
    void set_frame_rate(int hz);  // 0: as fast as they come, where drawing or the browser sets the pace
    void set_rate(int hz) { set_tick_rate(hz), set_frame_rate(hz); }

    // Spends the time until the next frame; without one, the program sleeps. It may come back early, and is called at
    // least once for each frame, also when no time is left.
    void set_idle(Idle idle) { _idle = std::move(idle); }

    // The order of a frame after its ticks. Without one: `framed`, tasks, deferred calls.
    void set_frame(Frame frame) { _frame = std::move(frame); }

    // Until somebody quits; gives the exit code. On the web the browser goes on after it has returned at once, so the
    // loop and all it serves must be static there.
    int run();

    // One frame now, whatever the time: the ticks that are due, then the frame. For whoever drives the loop by hand.
    void step();

    // The frame under way is finished, with its deferred calls. The first code counts.
    void quit(int code = 0);
    bool quitting() const { return _exit_code.has_value(); }

private:
    // So many beats a second, counted from the beginning in whole microseconds, so that nothing adds up to a drift.
    struct Pace {
        int hz;
        std::int64_t beats_in(std::int64_t us) const { return us * hz / 1'000'000; }
        std::int64_t us_until(std::int64_t beat) const { return (beat * 1'000'000 + hz - 1) / hz; }
    };

    void _start();
    void _begin_anew();
    void _browser_frame();
    void _run_ticks(std::int64_t now_us);
    std::int64_t _us_to_next_frame() const;
    void _spend_idle_time();

    Pace _tick_pace{20};
    Pace _frame_pace{60};
    std::int64_t _begun_us = 0;
    std::int64_t _ticks = 0;  // since then
    std::int64_t _last_frame_us = 0;
    Idle _idle;
    Frame _frame;
    std::optional<int> _exit_code;
};
