#include "server/tick_report.h"

#include <algorithm>
#include <fstream>
#include <vector>

#include "core/log.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/pool_host.h"
#include "server/things/ground_items.h"

void TickReport::begin() {
    const AreaSettings& settings = _area.settings;
    if (settings.load_test_ticks > 0)
        _ticks.emplace(settings.load_test_ticks);
    else if (settings.tick_stats_sec > 0)
        _ticks.emplace(std::max(20, settings.tick_stats_sec * AreaServer::AWAKE_HZ));
    _started_ms = Clock::now_ms();
}

void TickReport::end_tick(std::int64_t took_us, std::int64_t elapsed_us) {
    if (!_ticks) return;
    _ticks->push(took_us);
    const AreaSettings& settings = _area.settings;
    if (settings.load_test_ticks > 0) {
        if (_ticks->total_pushed() < settings.load_test_ticks) return;
        print("loadtest");
        return _area.finish(0, "loadtest");
    }
    _gathered_us += elapsed_us;
    if (_gathered_us < std::int64_t{settings.tick_stats_sec} * 1'000'000) return;
    _gathered_us = 0;
    print("tickstats");
    _ticks->reset();
    _restart();
}

void TickReport::_restart() {
    _steps.clear();
    traffic = {};
    _fields_before = _area.flow_fields.fields_computed;
    _field_us_before = _area.flow_fields.compute_usec_total;
    _started_ms = Clock::now_ms();
}

void TickReport::print(std::string_view tag) {
    const TickStats::Summary ticks = _ticks ? _ticks->summary() : TickStats::Summary();
    const std::int64_t fields = _area.flow_fields.fields_computed - _fields_before;
    const std::int64_t field_us = _area.flow_fields.compute_usec_total - _field_us_before;
    const std::int64_t span_ms = std::max<std::int64_t>(1, Clock::now_ms() - _started_ms);
    int creatures = 0;
    for (const auto& [id, thing] : _area.entities) creatures += thing.is_creature();
    const std::string scene =
        Text::format("area=%s unix_ms=%d span_ms=%d map=%dx%d peers=%d entities=%d creatures=%d ground_items=%d",
                     _area.settings.area_id, Clock::wall_ms(), span_ms, _area.grid.width, _area.grid.height,
                     _area.channel->peers.size(), _area.entities.size(), creatures, _area.ground_items->total());
    Log::line(
        "[%s] %s interest_radius=%d ticks=%d avg_us=%d p50_us=%d p95_us=%d max_us=%d fields_computed=%d "
        "field_avg_us=%d fields_dirty=%d bcast_n=%d bcast_us_avg=%d bcast_frame_bytes=%d tx_bytes=%d rx_bytes=%d "
        "tx_bps=%d rx_bps=%d frames=%d failed=%d rss_kb=%d budget_us=%d within_budget=%s pool_size=%d",
        tag, scene, _area.settings.interest_radius, ticks.n, ticks.avg, ticks.p50, ticks.p95, ticks.max, fields,
        fields ? field_us / fields : 0, _area.flow_fields.dirty_count(), traffic.broadcasts,
        traffic.broadcasts ? traffic.broadcast_us / traffic.broadcasts : 0, traffic.broadcast_bytes, traffic.bytes_sent,
        traffic.bytes_received, traffic.bytes_sent * 1000 / span_ms, traffic.bytes_received * 1000 / span_ms,
        traffic.frames_sent, traffic.frames_lost, _resident_kb(), BUDGET_US, ticks.p95 <= BUDGET_US,
        _area.pool() ? _area.pool()->size() : 1);
    if (tag == "loadtest" || _steps.empty()) return;
    std::vector<std::string> steps;
    for (const auto& [name, us] : _steps) steps.push_back(Text::format("%s=%d", name, us));
    Log::line("[subsystems] %s ticks=%d %s", scene, ticks.n, Text::join(steps, " "));
}

// The file names its size as 0: it must be read by the line.
std::int64_t TickReport::_resident_kb() {
    if (_no_memory_figure) return -1;
    std::ifstream status("/proc/self/statm");
    std::int64_t all = 0, resident = 0;
    if (status >> all >> resident) return resident * 4;
    _no_memory_figure = true;
    return -1;
}
