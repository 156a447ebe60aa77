#include "server/pool_host.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/log.h"
#include "server/door/player_channel.h"
#include "server/realm/closing.h"
#include "server/realm/control_link.h"
#include "server/realm/snapshots.h"

PoolHost::PoolHost(Lines lines) : _lines(std::move(lines)) {}

int PoolHost::size() const {
    return static_cast<int>(std::ranges::count_if(_areas, [](const auto& area) { return !area->is_finished(); }));
}

AreaServer& PoolHost::start(const AreaSettings& settings) {
    AreaServer& area = *_areas.emplace_back(std::make_unique<AreaServer>(_lines, this));
    area.finished.connect([this, &area](int code) { _area_finished(area, code); });
    area.freeze_changed.connect([this] { _set_rate(); });
    area.spawn_requested.connect([this, &area](const Value& payload) { _handle_spawn(payload, area); });
    area.drop_requested.connect([this, &area](const Value& payload) { _handle_drop(payload, area); });
    area.configure(settings);
    if (area.is_finished()) return area;
    Log::line("[pool] %s joined this pool on port %d — %d Area(s) here", settings.area_id, settings.game_port, size());
    _set_rate();
    return area;
}

void PoolHost::shut_down() {
    _is_closing = true;
    for (const auto& area : _areas)
        if (!area->is_finished()) area->snapshots->shut_down();
}

void PoolHost::_handle_spawn(const Value& payload, AreaServer& through) {
    const std::string &area_id = text_of(payload, "areaId"), &token = text_of(payload, "spawnToken");
    if (area_id.empty() || token.empty() || !payload["args"].is_array()) {
        Log::warning("[pool] area_spawn without an areaId, a spawnToken or args — ignored");
        if (!area_id.empty() && !token.empty()) _tell_gone(&through, area_id, token, 1, "bad_spawn");
        return;
    }
    const auto has_token = [&](const auto& area) {
        return !area->is_finished() && area->settings.spawn_token == token;
    };
    if (std::ranges::any_of(_areas, has_token)) return;
    if (_is_closing) return _tell_gone(&through, area_id, token, 0, "shutdown");

    std::vector<std::string> texts;
    for (const Value& text : payload["args"].items()) texts.push_back(text.as_text());
    std::optional<AreaSettings> settings = AreaSettings::read(texts);
    if (settings && settings->area_id != area_id) {
        Log::warning("[pool] area_spawn for %s carried args for %s — refused", area_id, settings->area_id);
        settings.reset();
    }
    if (!settings) return _tell_gone(&through, area_id, token, 1, "bad_spawn");
    settings->spawn_token = token;
    start(*settings);
}

void PoolHost::_handle_drop(const Value& payload, AreaServer& through) {
    const std::string &area_id = text_of(payload, "areaId"), &token = text_of(payload, "spawnToken");
    const auto area = std::ranges::find_if(_areas, [&](const auto& each) {
        return !each->is_finished() && each->settings.area_id == area_id &&
               (token.empty() || each->settings.spawn_token == token);
    });
    if (area == _areas.end()) return _tell_gone(&through, area_id, token, 0, "not_here");
    Log::line("[pool] pool_drop %s — closing it", area_id);
    (*area)->closing->announce("shutdown");
    (*area)->closing->end_after_grace(0, "dropped");
}

void PoolHost::_area_finished(AreaServer& area, int code) {
    AreaServer* through = area.director->is_registered() ? &area : _registered_area();
    _tell_gone(through, area.settings.area_id, area.settings.spawn_token, code, area.finish_reason());
    _last_code = code;
    Log::line("[pool] %s finished (code %d, %s) — %d Area(s) remain", area.settings.area_id, code, area.finish_reason(),
              size());
}

AreaServer* PoolHost::_registered_area() {
    const auto area = std::ranges::find_if(
        _areas, [](const auto& each) { return !each->is_finished() && each->director->is_registered(); });
    return area == _areas.end() ? nullptr : area->get();
}

void PoolHost::_tell_gone(AreaServer* through, std::string_view area_id, std::string_view token, int code,
                          std::string_view reason) {
    if (!through || !through->director->is_registered())
        return Log::line("[pool] %s gone (code %d, %s) — no registered Area to tell the director through", area_id,
                         code, reason);
    through->outbox.to_director(
        "pool_gone", Value::object({{"areaId", area_id}, {"spawnToken", token}, {"code", code}, {"reason", reason}}));
}

void PoolHost::tick(std::int64_t elapsed_us) {
    for (const auto& area : _areas) area->tick(elapsed_us);
    _let_go_of_finished();
    _close_lines();
    if (size() > 0) {
        _end_ms.reset();
    } else if (_end_ms && (_closing.empty() || Clock::now_ms() >= *_end_ms)) {
        _end_ms.reset();
        ended(_last_code);
    }
}

void PoolHost::_let_go_of_finished() {
    const std::int64_t now_ms = Clock::now_ms();
    const std::size_t before = _areas.size();
    _areas.remove_if([&](const auto& area) {
        if (!area->is_finished()) return false;
        area->channel->close();
        if (auto line = area->director->detach())
            _closing.push_back({std::move(line), now_ms + FLUSH_MS, now_ms + GIVE_UP_MS});
        return true;
    });
    if (_areas.size() == before) return;
    _set_rate();
    if (!_areas.empty()) return;
    _end_ms = now_ms + FLUSH_MS + 50;
    Log::line("[pool] no Areas left — the pool process ends (code %d)", _last_code);
}

void PoolHost::_close_lines() {
    const std::int64_t now_ms = Clock::now_ms();
    _closing.remove_if([&](ClosingLine& closing) {
        closing.line->poll();
        if (closing.line->state() == SocketClient::CLOSED || now_ms >= closing.drop_ms) return true;
        if (!closing.is_closing && now_ms >= closing.close_ms) {
            closing.line->close("pool_gone");
            closing.is_closing = true;
        }
        return false;
    });
}

void PoolHost::_set_rate() {
    const bool all_frozen = size() > 0 && std::ranges::all_of(_areas, [](const auto& area) {
                                return area->is_finished() || area->is_frozen();
                            });
    if (all_frozen == _all_frozen) return;
    _all_frozen = all_frozen;
    const int hz = all_frozen ? AreaServer::FROZEN_HZ : AreaServer::AWAKE_HZ;
    if (all_frozen)
        Log::line("[pool] all %d Area(s) frozen — %d fps / %d Hz until someone is coming", size(), hz, hz);
    else
        Log::line("[pool] awake — %d fps / %d Hz (%d Area(s))", hz, hz, size());
    rate_changed(hz);
}
