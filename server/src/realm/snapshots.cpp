#include "server/realm/snapshots.h"

#include <utility>

#include "core/digest.h"
#include "core/log.h"
#include "rules/wire/protocol.h"
#include "server/area_server.h"
#include "server/door/transfers.h"
#include "server/realm/closing.h"
#include "server/realm/control_link.h"
#include "server/realm/presence.h"
#include "server/realm/world_state.h"

Snapshots::Snapshots(AreaServer& area) : _area(area) {
    area.from_director.on("area_snapshot_ack",
                          [this](const Value& payload) { _acknowledge(int_of(payload, "seq", -1)); });
    area.from_director.on("request_snapshot", [this](const Value&) { take_now(); });
    area.from_director.on("area_shutdown", [this](const Value& payload) { _shut_down(text_of(payload, "why")); });
}

void Snapshots::tick(std::int64_t elapsed_us) {
    if (!_area.director->is_registered()) return;
    _since_us += elapsed_us;
    const std::int64_t interval_us = _area.settings.snapshot_interval_ms * 1000;
    if (_unacknowledged) {
        if (_since_us < 2 * interval_us) return;
        _since_us = 0;
        Log::line("[world %s] snapshot seq %d unacknowledged for %ds — resending", _area.settings.area_id,
                  _unacknowledged->seq, 2 * interval_us / 1'000'000);
        _transmit();
    } else if (_since_us >= interval_us && !_area.is_sealed()) {
        _since_us = 0;
        std::string state = WorldState::save(_area);
        if (Digest::md5(state) != _held_digest) _take(std::move(state));
    }
}

void Snapshots::take_now() {
    _since_us = 0;
    if (_area.is_sealed()) return _transmit();
    _take(WorldState::save(_area));
}

void Snapshots::keep_final_true() {
    std::string state = WorldState::save(_area);
    if (Digest::md5(state) != _taken_digest) _take(std::move(state));
}

void Snapshots::_take(std::string state) {
    _taken_digest = Digest::md5(state);
    _unacknowledged = {++_seq, std::move(state), _area.is_sealed()};
    _transmit();
}

void Snapshots::_transmit() {
    if (!_unacknowledged || !_area.director->is_registered()) return;
    std::string frame;
    frame.reserve(_unacknowledged->state.size() + 4096);
    Protocol::encode_into(frame, "area_snapshot", _area.outbox.next_id(), [&](JsonWriter& json) {
        json.begin_object();
        json.key("areaId").value(_area.settings.area_id).key("spawnToken").value(_area.settings.spawn_token);
        json.key("seq").value(_unacknowledged->seq).key("final").value(_unacknowledged->final);
        json.key("presence").value(_area.presence->now()).key("state").raw(_unacknowledged->state);
        json.end_object();
    });
    _area.director->send(std::move(frame));
}

void Snapshots::registered_again() {
    _held_digest.clear();
    _transmit();
}

void Snapshots::_acknowledge(std::int64_t seq) {
    if (!_unacknowledged || _unacknowledged->seq != seq) return;
    const bool was_final = _unacknowledged->final;
    _unacknowledged.reset();
    _held_digest = _taken_digest;
    if (!was_final) return;
    Log::line("[world %s] final snapshot acknowledged by director — quitting", _area.settings.area_id);
    _area.closing->end_after_grace(0, "shutdown");
}

void Snapshots::_shut_down(const std::string& why) {
    if (_area.is_sealed()) return;
    Log::line("[world %s] director requested graceful shutdown — sending final snapshot", _area.settings.area_id);
    _area.closing->announce("shutdown", why);
    _area.transfers->give_up(0);  // an answer may come too late for them
    _area.seal();
    _since_us = 0;
    _take(WorldState::save(_area));
}
