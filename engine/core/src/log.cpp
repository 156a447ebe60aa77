#include "core/log.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <mutex>
#include <string>

#include "core/clock.h"

namespace {
std::recursive_mutex& lock() {
    static std::recursive_mutex mutex;  // a sink may log itself
    return mutex;
}
Log::Catch* caught_by = nullptr;
bool tells_time = false;

// "2027-01-02 23:59:07.250Z "
std::string time_now() {
    const std::chrono::sys_time<std::chrono::milliseconds> now{std::chrono::milliseconds(Clock::wall_ms())};
    const auto day = std::chrono::floor<std::chrono::days>(now);
    const std::chrono::year_month_day date(day);
    const std::chrono::hh_mm_ss time(now - day);
    return Text::format("%04d-%02d-%02d %02d:%02d:%02d.%03dZ ", static_cast<int>(date.year()),
                        static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()), time.hours().count(),
                        time.minutes().count(), time.seconds().count(), time.subseconds().count());
}

// What strangers say may hold orders to the terminal, or lines that look like the log's own.
std::string printable(std::string_view text) {
    std::u32string points = Text::to_code_points(text);
    const auto steers = [](char32_t point) { return point < U' ' || (point >= 0x7f && point < 0xa0); };
    std::replace_if(points.begin(), points.end(), steers, U'?');
    return Text::from_code_points(points);
}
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
    // At once, or programs that share a log write into each other's lines.
    const std::string line = Text::format("%s%s\n", tells_time ? time_now() : "", printable(text));
    std::fwrite(line.data(), 1, line.size(), channel);
    std::fflush(channel);
}

void Log::tell_time() { tells_time = true; }

Log::Catch::Catch(Sink sink, bool quiet) : _sink(std::move(sink)), _quiet(quiet), _outer(caught_by) {
    const std::lock_guard guard(lock());
    caught_by = this;
}

Log::Catch::~Catch() {
    const std::lock_guard guard(lock());
    caught_by = _outer;
}
