#include "server/realm/snapshots.h"

#include <utility>

#include "core/digest.h"
#include "core/log.h"
#include "rules/wire/protocol.h"
#include "server/area_server.h"
#include "server/realm/closing.h"
#include "server/realm/control_link.h"
#include "server/realm/presence.h"
#include "server/realm/world_state.h"

Snapshots::Snapshots(AreaServer& area) : _area(area) {
    area.from_director.on("area_snapshot_ack",
                          [this](const Value& payload) { _acknowledge(int_of(payload, "seq", -1)); });
    area.from_director.on("request_snapshot", [this](const Value&) { _answer_request(_area.director->id_heard()); });
    area.from_director.on("area_shutdown", [this](const Value& payload) {
        if (!_area.is_sealed())
            Log::line("[world %s] director requested graceful shutdown — sending final snapshot",
                      _area.settings.area_id);
        shut_down(text_of(payload, "why"));
    });
}

void Snapshots::tick(std::int64_t elapsed_us) {
    if (!_area.director->is_registered()) return;
    if (_due_us && (*_due_us -= elapsed_us) <= 0 && !_area.is_sealed()) return take_now();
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
        State state = _state_now();
        if (state.digest != _held_digest) return _take(std::move(state));
        _room = std::move(state.text);
    }
}

void Snapshots::take_within_a_second() {
    if (!_due_us) _due_us = 1'000'000 - 1'000'000 / AreaServer::AWAKE_HZ;
}

void Snapshots::take_now() { _answer_request({}); }

// With the id of the request, the director knows what the area had heard from him by then.
void Snapshots::_answer_request(const std::string& id) {
    _since_us = 0;
    _due_us.reset();
    if (_area.is_sealed() && _unacknowledged) return _transmit(id);
    _take(_state_now(), id);
}

void Snapshots::keep_final_true() {
    State state = _state_now();
    if (state.digest != _taken_digest) _take(std::move(state));
}

Snapshots::State Snapshots::_state_now() {
    State state{WorldState::save(_area, std::exchange(_room, {})), {}};
    state.digest = Digest::md5(state.text);
    return state;
}

void Snapshots::_take(State state, const std::string& id) {
    _taken_digest = std::move(state.digest);
    _unacknowledged = {++_seq, std::move(state.text), _area.is_sealed()};
    _transmit(id);
}

void Snapshots::_transmit(const std::string& id) {
    if (!_unacknowledged || !_area.director->is_registered()) return;
    std::string frame;
    frame.reserve(_unacknowledged->state.size() + 4096);
    Protocol::encode_into(frame, "area_snapshot", id.empty() ? _area.outbox.next_id() : id, [&](JsonWriter& json) {
        json.begin_object();
        json.key("areaId").value(_area.settings.area_id).key("spawnToken").value(_area.settings.spawn_token);
        json.key("seq").value(_unacknowledged->seq).key("final").value(_unacknowledged->final);
        json.key("presence").value(_area.presence->now()).key("state").raw(_unacknowledged->state);
        json.end_object();
    });
    if (frame.size() > DirectorLine::MOST_BYTES) return _refuse_to_wait(frame.size());
    _area.director->send(std::move(frame));
}

void Snapshots::_refuse_to_wait(std::size_t bytes) {
    Log::error("[world %s] the area's state can't be saved: it has %d bytes, and the director takes %d",
               _area.settings.area_id, bytes, DirectorLine::MOST_BYTES);
    if (_unacknowledged->final) _area.closing->end_after_grace(1, "unsaved");
    _unacknowledged.reset();
}

void Snapshots::registered_again() {
    _held_digest.clear();
    _transmit();
}

void Snapshots::_acknowledge(std::int64_t seq) {
    if (!_unacknowledged || _unacknowledged->seq != seq) return;
    const bool was_final = _unacknowledged->final;
    _room = std::move(_unacknowledged->state);
    _unacknowledged.reset();
    _held_digest = _taken_digest;
    held();
    if (!was_final) return;
    Log::line("[world %s] final snapshot acknowledged by director — quitting", _area.settings.area_id);
    _area.closing->end_after_grace(0, "shutdown");
}

void Snapshots::shut_down(std::string_view why) {
    if (_area.is_sealed()) return;
    _area.closing->announce("shutdown", why);
    _area.seal();
    if (_area.settings.standalone()) return _area.closing->end_after_grace(0, "shutdown");
    _since_us = 0;
    _take(_state_now());
}
