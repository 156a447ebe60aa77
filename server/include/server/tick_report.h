// How long ticks take, what goes over the lines, and the log lines that tell it.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string_view>

#include "core/clock.h"
#include "server/tick_stats.h"

class AreaServer;

class TickReport {
public:
    static constexpr std::int64_t BUDGET_US = 50'000;

    explicit TickReport(AreaServer& area) : _area(area) {}

    void begin();  // as the settings say
    // Ends the load test when its ticks have run.
    void end_tick(std::int64_t took_us, std::int64_t elapsed_us);

    template <class Step>
    void timed(const char* name, Step&& step) {
        if (!_ticks) return step();
        const std::int64_t start = Clock::now_us();
        step();
        _steps[name] += Clock::now_us() - start;
    }

    // Of the interval since the last report.
    struct Traffic {
        std::int64_t bytes_sent = 0, bytes_received = 0;
        std::int64_t frames_sent = 0, frames_lost = 0;
        std::int64_t broadcasts = 0, broadcast_us = 0, broadcast_bytes = 0;  // the last broadcast's
    } traffic;

    void print(std::string_view tag);

private:
    void _restart();
    std::int64_t _resident_kb();

    AreaServer& _area;
    std::optional<TickStats> _ticks;
    std::map<std::string_view, std::int64_t> _steps;
    std::int64_t _gathered_us = 0;
    std::int64_t _started_ms = 0;
    std::int64_t _fields_before = 0, _field_us_before = 0;
    bool _no_memory_figure = false;
};
