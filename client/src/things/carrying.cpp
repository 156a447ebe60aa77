#include "client/things/carrying.h"

#include <utility>

#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/things/handling.h"
#include "rules/things/carry_rules.h"

namespace {

constexpr std::int64_t NO_ROOM_EVERY_MS = 2500;

}  // namespace

Carrying::Carrying(ClientMain& client) : _client(client), _said_no_room_ms(Clock::now_ms() - NO_ROOM_EVERY_MS) {
    client.game.messages.on("carry_result", [this](const Value& payload) { _hear(payload); });
    client.game.messages.on("hello_ack", [this](const Value&) { _answers_by_ms = 0; });  // lost with the old line
    client.body->answered.connect([this](std::int64_t, bool taken, const Value& answer) {
        if (!taken && text_of(answer, "reason") == "NO_WATER_ROOM") say_no_water_room(text_of(answer, "message"));
    });
    client.body->checks.set(MoveChecks::CARRYING, [this](const MoveRules::Move& move) { return _meets_water(move); });
}

void Carrying::_hear(const Value& result) {
    const bool ok = flag_of(result, "ok");
    const std::string& action = text_of(result, "action");
    const bool is_wet = action == "float" || action == "sink", is_down = action == "put_down" || action == "burn";
    if (PersonNode* const body = _client.body->node(); body && ok && is_wet) body->set_carrying("");
    if (ok && (is_wet || is_down)) _hold("");
    _answers_by_ms = 0;
    _client.log("CLIENT_EVENT type=carry_result action=%s ok=%s reason=%s", action, ok, text_of(result, "reason"));
    carry_resolved(ok, action, text_of(result, "message"));
}

void Carrying::_hold(const std::string& kind) {
    if (kind == _kind) return;
    _kind = kind;
    _answers_by_ms = 0;
    _client.log("CLIENT_EVENT type=carrying kind=%s", kind);
    carrying_changed(kind);
    _watch_lava();
}

bool Carrying::request_put_down() {
    constexpr std::int64_t ANSWER_MS = 5000;  // whoever waits in a door gets none, and may be sent back from it
    const std::int64_t now_ms = Clock::now_ms();
    if (_kind.empty() || now_ms < _answers_by_ms) return false;
    _client.controls->approach.give_up();
    _client.handling->dismiss_carryable();
    if (!_client.game.send("put_down_intent")) return false;
    _answers_by_ms = now_ms + ANSWER_MS;
    return true;
}

void Carrying::_watch_lava() {
    const bool burns =
        !_kind.empty() && CarryRules::would_burn(*_client.area.grid, _client.me.cell, _client.body->facing, _kind);
    if (std::exchange(_burns, burns) == burns) return;
    _client.log("CLIENT_EVENT type=put_down_burns burns=%s", burns);
    put_down_burns_changed(burns);
}

// --- At the water's edge ---

// It goes in first, and the body stays behind.
bool Carrying::_meets_water(const MoveRules::Move& move) {
    const SwimRules::Fate fate = move.carried.fate;
    if (fate == SwimRules::REFUSED) say_no_water_room();
    if (fate == SwimRules::FLOAT) _client.body->push_ahead(move.way);
    return fate == SwimRules::REFUSED || fate == SwimRules::FLOAT;
}

void Carrying::say_no_water_room(const std::string& words) {
    const std::int64_t now_ms = Clock::now_ms();
    if (now_ms - _said_no_room_ms < NO_ROOM_EVERY_MS) return;
    _said_no_room_ms = now_ms;
    _client.log("CLIENT_EVENT type=float_refused kind=%s", _kind);
    carry_resolved(false, "float", words.empty() ? std::string(SwimLook::NO_ROOM) : words);
}
