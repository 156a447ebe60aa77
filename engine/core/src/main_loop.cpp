#include "core/main_loop.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/deferred.h"
#include "core/task.h"
#include "frame_pace.h"

namespace {

constexpr int MOST_LATE_TICKS = 8;  // made up for in one frame; what a longer stall held up is left out

}  // namespace

MainLoop::MainLoop() { _start(); }

void MainLoop::set_tick_rate(int hz) {
    hz = std::max(hz, 1);
    if (hz == std::exchange(_tick_pace.hz, hz)) return;
    _begin_anew();
}

void MainLoop::set_frame_rate(int hz) {
    hz = std::max(hz, 0);
    if (hz == std::exchange(_frame_pace.hz, hz)) return;
    _begin_anew();
    frame_pace_changed(hz);
}

void MainLoop::step() {
    const std::int64_t now_us = Clock::now_us();
    const double seconds = static_cast<double>(now_us - std::exchange(_last_frame_us, now_us)) / 1e6;
    _run_ticks(now_us);
    if (_frame) return _frame(seconds);
    framed(seconds);
    Tasks::run_frame();
    Deferred::run();
}

void MainLoop::quit(int code) {
    if (!_exit_code) _exit_code = code;
}

void MainLoop::_start() {
    _begin_anew();
    _last_frame_us = _begun_us;
}

// Ticks and frames begin together, so that at equal rates each frame has its tick.
void MainLoop::_begin_anew() {
    _begun_us = Clock::now_us();
    _ticks = 0;
}

void MainLoop::_run_ticks(std::int64_t now_us) {
    const int usual = _frame_pace.hz ? _tick_pace.hz / _frame_pace.hz : 0;
    for (int run = 0; run < usual + MOST_LATE_TICKS && !quitting(); ++run) {
        // Looked up each time, since a tick may change the rate.
        if (_ticks >= _tick_pace.beats_in(now_us - _begun_us)) return;
        ++_ticks;
        ticked(1.0 / _tick_pace.hz);
        Tasks::run_ready();
    }
    _ticks = std::max(_ticks, _tick_pace.beats_in(now_us - _begun_us));
}

std::int64_t MainLoop::_us_to_next_frame() const {
    if (!_frame_pace.hz) return 0;
    const std::int64_t frames = _frame_pace.beats_in(std::max(_last_frame_us, _begun_us) - _begun_us);
    return std::max<std::int64_t>(_begun_us + _frame_pace.us_until(frames + 1) - Clock::now_us(), 0);
}

void MainLoop::_spend_idle_time() {
    do {
        _idle(_us_to_next_frame());
        Tasks::run_ready();
    } while (!quitting() && _us_to_next_frame() > 0);
}
