// The program drives its own frames.
#include <chrono>
#include <thread>

#include "core/deferred.h"
#include "core/main_loop.h"
#include "frame_pace.h"

void frame_pace_changed(int) {}

int MainLoop::run() {
    if (!_idle) _idle = [](std::int64_t us) { std::this_thread::sleep_for(std::chrono::microseconds(us)); };
    _start();
    while (!quitting()) {
        _spend_idle_time();
        // The idle time runs tasks, and one of them may have quit.
        if (!quitting()) step();
    }
    // Runs what was deferred after the last frame.
    Deferred::run();
    return *_exit_code;
}
