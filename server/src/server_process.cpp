/*
 * Starts the process of an area and ends it in good order. The constructor reads the settings,
 * prepares signals, file handles and memory, loads the content and then wires the loop, so no tick
 * can run before the tables are there. A signal merely sets a flag. The loop looks at that flag
 * after its ticks, lets the areas close, and ends the process with an error once the deadline has
 * passed.
 */
#include "server/server_process.h"

#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "core/arguments.h"
#include "core/clock.h"
#include "core/log.h"
#include "core/memory.h"
#include "net/net.h"
#include "rules/wire/content.h"
#include "server/area_server.h"

namespace {

constexpr double STANDSTILL_SEC = 2;

constexpr const char* USE = R"(An area of the world, or in a pool_host the first of several.

%s
The game's tables are sought in "assets" beside or above the program, or where the environment's TEV_ASSETS says.
Any HTTP answer on the game port means that the area is alive.
TERM, INT and HUP let the areas save, and end the process within %d seconds.
)";

volatile std::sig_atomic_t told_to_stop = 0;

// What was to be passed over stays so, as behind nohup.
void hear_the_machine() {
    // std::signal returns what was set before, so the handler goes in first and is taken out again
    // if the signal had been ignored.
    for (const int stop : {SIGINT, SIGTERM, SIGHUP})
        if (std::signal(stop, [](int) { told_to_stop = 1; }) == SIG_IGN) std::signal(stop, SIG_IGN);
}

// Each player takes a file handle, and the usual limit is low.
void take_all_handles() {
    rlimit handles{};
    if (getrlimit(RLIMIT_NOFILE, &handles) != 0) return;
    // A process may raise its soft limit up to the hard one without special rights. Failure is
    // passed over, and the old limit stays.
    handles.rlim_cur = handles.rlim_max;
    setrlimit(RLIMIT_NOFILE, &handles);
}

// A journal adds the time by itself.
bool is_read_by_journal() {
    struct stat output{};
    // systemd puts the device and inode of its journal stream in JOURNAL_STREAM. Comparing them
    // with stdout matters because the variable is inherited even when the output has been
    // redirected to a file.
    return fstat(STDOUT_FILENO, &output) == 0 &&
           environment("JOURNAL_STREAM") == Text::format("%d:%d", output.st_dev, output.st_ino);
}

// Runs while the constructor initializes its settings, so --help and bad settings end the process
// before anything else is set up.
AreaSettings settings_or_end(int argc, char** argv) {
    if (std::find(argv + 1, argv + argc, std::string_view("--help")) != argv + argc) {
        std::fputs(Text::format(USE, AreaSettings::list(), ServerProcess::TO_STOP_MS / 1000).c_str(), stdout);
        std::exit(0);
    }
    if (!is_read_by_journal()) Log::tell_time();
    const std::optional<AreaSettings> settings = settings_of_process(argc, argv);
    if (!settings) std::exit(1);
    return *settings;
}

}  // namespace

ServerProcess::ServerProcess(int argc, char** argv) : settings(settings_or_end(argc, argv)) {
    hear_the_machine();
    take_all_handles();
    keep_freed_memory();
    Content::load();
    _loop.set_rate(AreaServer::AWAKE_HZ);
    _loop.set_idle(Net::wait);
    // The loop counts in seconds and ticked in whole microseconds: 0.05 becomes 50000.
    _loop.ticked.connect([this](double seconds) { ticked(std::llround(seconds * 1e6)); });
    _loop.framed.connect([this](double seconds) { _look_after(seconds); });
}

void ServerProcess::_look_after(double seconds) {
    if (seconds > STANDSTILL_SEC)
        Log::warning("[server] A tick came %.1f s late: the machine was too busy, or asleep", seconds);
    if (!told_to_stop) return;
    // Empty until the first look after the signal. Once set, it keeps stopped() from being called
    // again, and a second signal doesn't move the deadline.
    if (!_latest_end_ms) {
        Log::line("[server] Told to stop: the areas close");
        _latest_end_ms = Clock::now_ms() + TO_STOP_MS;
        stopped();
    } else if (Clock::now_ms() > *_latest_end_ms) {
        Log::error("[server] Ending without the director's word that every area is saved");
        end(1);
    }
}
