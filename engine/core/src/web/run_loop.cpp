// The browser drives the frames.
#include <emscripten.h>

#include "core/deferred.h"
#include "core/main_loop.h"

int MainLoop::run() {
    _start();
    const auto frame = [](void* loop) { static_cast<MainLoop*>(loop)->_browser_frame(); };
    emscripten_set_main_loop_arg(frame, this, _frame_pace.hz, false);
    return 0;
}

void MainLoop::_browser_frame() {
    const int hz = _frame_pace.hz;
    if (!quitting() && _idle) _idle(0);
    if (!quitting()) step();
    if (quitting()) {
        Deferred::run();
        emscripten_cancel_main_loop();
        emscripten_force_exit(*_exit_code);
    }
    if (_frame_pace.hz == hz) return;
    if (_frame_pace.hz)
        emscripten_set_main_loop_timing(EM_TIMING_SETTIMEOUT, 1000 / _frame_pace.hz);
    else
        emscripten_set_main_loop_timing(EM_TIMING_RAF, 1);
}
