#include "client/link/performance_log.h"

#include <algorithm>

#include "client/area/entities.h"
#include "client/area/world_scene.h"
#include "client/build_settings.h"
#include "client/client_main.h"
#include "core/files.h"
#include "render/renderer.h"
#include "rules/things/kinds.h"

PerformanceLog::PerformanceLog(const ClientMain& client)
    : _client(client), _on(BuildSettings::DEBUG && PlayerFiles::exists("perf_log.txt")) {}

void PerformanceLog::count(double seconds) {
    constexpr double EVERY_SEC = 5;
    if (!_on) return;
    _total += seconds;
    _longest = std::max(_longest, seconds);
    ++_frames;
    if (_total < EVERY_SEC) return;
    _write();
    _total = _longest = 0;
    _frames = 0;
}

void PerformanceLog::_write() const {
    const Scene* scene = _client.scene->world().scene();
    const auto* renderer = scene ? dynamic_cast<const Renderer*>(scene->drawer()) : nullptr;
    int creatures = 0;
    for (const auto& [id, entity] : _client.entities->all)
        creatures += entity.kind && entity.kind->family == Family::CREATURE;
    Log::line("[tev-perf] fps=%.1f avg_ms=%.1f worst_ms=%.1f draw_calls=%d creatures=%d entities=%d", _frames / _total,
              1000 * _total / _frames, 1000 * _longest, renderer ? renderer->counts().draw_calls : 0, creatures,
              _client.entities->all.size());
}
