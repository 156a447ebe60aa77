#include "core/log.h"

#include <csignal>
#include <cstdio>
#include <mutex>

namespace {
std::recursive_mutex& lock() {
    static std::recursive_mutex mutex;  // a sink may log itself
    return mutex;
}
Log::Catch* caught_by = nullptr;
}  // namespace

void Log::write(Level level, std::string_view text) {
    const std::lock_guard guard(lock());
    bool quiet = false;
    if (Catch* const catcher = caught_by) {
        quiet = catcher->_quiet;
        caught_by = nullptr;  // what a sink logs is not for itself
        catcher->_sink(level, text);
        caught_by = catcher;
    }
    if (quiet) return;
    // Whoever reads the log may go away: the program stays.
    [[maybe_unused]] static const auto usual = std::signal(SIGPIPE, SIG_IGN);
    std::FILE* channel = level == Level::LINE ? stdout : stderr;
    std::fwrite(text.data(), 1, text.size(), channel);
    std::fputc('\n', channel);
    std::fflush(channel);
}

Log::Catch::Catch(Sink sink, bool quiet) : _sink(std::move(sink)), _quiet(quiet), _outer(caught_by) {
    const std::lock_guard guard(lock());
    caught_by = this;
}

Log::Catch::~Catch() {
    const std::lock_guard guard(lock());
    caught_by = _outer;
}
