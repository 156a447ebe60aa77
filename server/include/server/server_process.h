// The process that areas run in: how it is started, keeps its pace, and is stopped.
#pragma once

#include <cstdint>
#include <optional>

#include "core/main_loop.h"
#include "core/signal.h"
#include "server/settings.h"

class ServerProcess {
public:
    static constexpr std::int64_t TO_STOP_MS = 5000;

    // Ends the program where it can't start; the log says why.
    ServerProcess(int argc, char** argv);

    const AreaSettings settings;

    Signal<std::int64_t> ticked;  // with the length of a tick in µs
    // By the machine or whoever looks after it. The areas end now, or are cut off when their time is over.
    Signal<> stopped;

    void set_rate(int hz) { _loop.set_rate(hz); }
    void end(int code) { _loop.quit(code); }
    int run() { return _loop.run(); }

private:
    void _look_after(double seconds);

    MainLoop _loop;
    std::optional<std::int64_t> _latest_end_ms;
};
