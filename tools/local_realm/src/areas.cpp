#include "local_realm/areas.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/lists.h"
#include "core/log.h"
#include "core/text.h"
#include "local_realm/area_desk.h"
#include "local_realm/area_states.h"
#include "local_realm/local_realm.h"
#include "local_realm/secrets.h"
#include "local_realm/unsaved.h"

Areas::Areas(LocalRealm& realm) : _realm(realm) {
    realm.from_areas->on("area_presence", [this](const std::string& area_id, const Value& payload) {
        std::vector<AccountId>& players = _running.at(area_id).players;
        players.clear();
        for (const Value& account : payload["boundAccounts"].items()) players.push_back(account.as_text());
        return Answer::none();
    });
    realm.from_areas->on("pool_gone", [this](const std::string&, const Value& payload) {
        const auto gone = _running.find(text_of(payload, "areaId"));
        if (gone != _running.end() && gone->second.token == text_of(payload, "spawnToken"))
            _forget(std::string(gone->first));
        return Answer::none();
    });
}

void Areas::look_after() {
    if (_pool && _pool->ended()) {
        Log::warning("[realm] The areas' process has ended (code %d) and is started again", *_pool->ended());
        _pool.reset();
        while (!_running.empty()) _forget(std::string(_running.begin()->first));
    }
    _forget_silent();
    _drop_empty();
    // It stays, so that there always is one to start the others through.
    if (!find(_realm.world.start())) _start(_realm.world.start());
}

void Areas::_forget(const std::string& area_id) {
    _realm.from_areas->forget(area_id);
    _running.erase(area_id);
}

void Areas::_forget_silent() {
    const std::int64_t now_ms = Clock::now_ms();
    for (auto& [area_id, area] : _running)
        if (_realm.from_areas->is_linked(area_id)) area.heard_of_ms = now_ms;
    std::erase_if(_running, [&](const auto& entry) { return now_ms - entry.second.heard_of_ms > 2 * PATIENCE_MS; });
}

void Areas::_drop_empty() {
    const std::int64_t now_ms = Clock::now_ms();
    for (auto& [area_id, area] : _running) {
        if (!area.players.empty()) area.used_ms = now_ms;
        if (now_ms - area.used_ms < EMPTY_MS || area.is_leaving || area_id == _realm.world.start()) continue;
        if (_realm.unsaved->any_in(area_id)) continue;
        area.is_leaving =
            !_realm.from_areas
                 ->tell(area_id, "pool_drop", Value::object({{"areaId", area_id}, {"spawnToken", area.token}}))
                 .empty();
    }
}

Task<bool> Areas::wake(std::string area_id) {
    const std::int64_t end_ms = Clock::now_ms() + PATIENCE_MS;
    while (_realm.world.find(area_id) && Clock::now_ms() < end_ms) {
        const auto area = _running.find(area_id);
        if (area == _running.end()) {
            _start(area_id);
        } else if (!area->second.is_leaving && _realm.from_areas->is_linked(area_id)) {
            area->second.used_ms = Clock::now_ms();
            co_return true;
        }
        co_await Wait::next_frame();
    }
    co_return false;
}

// Not yet, while the pool itself is starting.
void Areas::_start(const std::string& area_id) {
    const std::vector<std::string> linked = _realm.from_areas->linked();
    const std::int64_t now_ms = Clock::now_ms();
    std::int64_t& rests_until_ms = _rests_until_ms[area_id];
    if ((_pool && linked.empty()) || now_ms < rests_until_ms || _realm.area_states->is_closing()) return;
    rests_until_ms = now_ms + REST_MS;

    const std::string path = _realm.area_states->write_start_of(area_id);
    if (path.empty()) {
        rests_until_ms = now_ms + LONG_REST_MS;
        return Log::error("[realm] %s does not start without what was saved of it", area_id);
    }

    const RunningArea area{.id = area_id,
                           .token = Secrets::new_token(),
                           .port = SocketServer::free_port(),
                           .heard_of_ms = now_ms,
                           .used_ms = now_ms};
    std::vector<std::string> arguments = {"--area-id=" + area.id,
                                          Text::format("--game-port=%d", area.port),
                                          Text::format("--control-url=ws://127.0.0.1:%d", _realm.gate.port()),
                                          "--hydrate-path=" + path,
                                          Text::format("--max-peers=%d", MOST_IN_ONE),
                                          "--snapshot-interval-ms=1000",
                                          "--only-local-pages=1"};
    _running[area_id] = area;
    if (_pool) {
        const Value args(Value::array(arguments));
        _realm.from_areas->tell(linked.front(), "area_spawn",
                                Value::object({{"areaId", area.id}, {"spawnToken", area.token}, {"args", args}}));
    } else {
        arguments.insert(arguments.begin(), _realm.settings.pool_host);
        _pool.emplace(std::move(arguments), Child::Environment{{"TEV_SPAWN_TOKEN", area.token}});
    }
}

const RunningArea* Areas::find(std::string_view area_id) const {
    const auto area = _running.find(area_id);
    return area == _running.end() ? nullptr : &area->second;
}

bool Areas::runs_on(std::string_view area_id, std::string_view token) const {
    const RunningArea* area = find(area_id);
    return area && area->token == token;
}

int Areas::players() const {
    int players = 0;
    for (const auto& [id, area] : _running) players += static_cast<int>(area.players.size());
    return players;
}

bool Areas::holds(const AccountId& who) const {
    return std::any_of(_running.begin(), _running.end(),
                       [&who](const auto& entry) { return ::holds(entry.second.players, who); });
}

std::vector<AccountId> Areas::who_is_out() const {
    std::vector<AccountId> out;
    for (const auto& [id, area] : _running)
        if (_realm.world.find(id)->plays_tag()) out.insert(out.end(), area.players.begin(), area.players.end());
    return out;
}
