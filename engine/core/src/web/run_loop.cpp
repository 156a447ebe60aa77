// The browser drives the frames.
#include <emscripten.h>

#include "core/deferred.h"
#include "core/main_loop.h"
#include "frame_pace.h"

// A browser wakes a page that nobody sees once in a minute at last, but not its workers: one of them calls each frame.
EM_JS(void, be_woken_every, (int ms), {
    if (!Module.waker) {
        const work = "onmessage = ({data}) => setTimeout(() => postMessage(0), data)";
        Module.waker = new Worker(URL.createObjectURL(new Blob([work])));
    }
    const loop = typeof MainLoop == "undefined" ? Browser.mainLoop : MainLoop;  // as newer toolchains call it
    loop.scheduler = function() {
        const next = loop.runner;  // it does nothing once another pace has begun
        Module.waker.onmessage = function() { next(); };
        Module.waker.postMessage(ms);
    };
});

namespace {
bool runs = false;
}

int MainLoop::run() {
    _start();
    const auto frame = [](void* loop) { static_cast<MainLoop*>(loop)->_browser_frame(); };
    emscripten_set_main_loop_arg(frame, this, 0, false);
    runs = true;
    if (_frame_pace.hz) frame_pace_changed(_frame_pace.hz);  // the page may have been opened behind another
    return 0;
}

void MainLoop::_browser_frame() {
    if (!quitting() && _idle) _idle(0);
    if (!quitting()) step();
    if (!quitting()) return;
    Deferred::run();
    runs = false;
    emscripten_cancel_main_loop();
    emscripten_force_exit(*_exit_code);
}

void frame_pace_changed(int hz) {
    if (!runs) return;
    // A hidden page never gets the picture that the next frame waits for, so that wait is called off.
    emscripten_pause_main_loop();
    if (hz)
        emscripten_set_main_loop_timing(EM_TIMING_SETTIMEOUT, 1000 / hz);
    else
        emscripten_set_main_loop_timing(EM_TIMING_RAF, 1);
    emscripten_resume_main_loop();
    if (hz) be_woken_every(1000 / hz);
}
