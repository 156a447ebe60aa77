#include "client/rounds/tag_game.h"

#include <utility>

#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/session/account_session.h"
#include "core/clock.h"

TagGame::TagGame(ClientMain& client) : _client(client) {
    client.game.messages.on("tag_state", [this](const Value& state) { _apply(state); });
}

void TagGame::area_forgotten() {
    _state = {};
    _part.clear();
    _lock_ms = 0;
}

void TagGame::_apply(const Value& state) {
    const Value before = std::exchange(_state, state);
    const std::int64_t locked_ms = int_of(state, "butcherRemainingMs");
    _lock_ms = locked_ms > 0 ? Clock::now_ms() + locked_ms : 0;
    if (flag_of(state, "selectedYou"))
        tag_notice("You've been selected to be it in tag", 5);
    else if (before.is_object() && !flag_of(before, "youAreIt") && flag_of(state, "youAreIt") &&
             int_of(state, "playingNow") > 1)
        tag_notice("You're it!", 3);
    tag_state_changed(state);
}

// Both hear it while they stand side by side, once the first seconds of the lock are over.
void TagGame::frame(double seconds) {
    constexpr std::int64_t LOCK_MS = 20'000, SAID_AFTER_MS = 5000;
    constexpr double EVERY_SEC = 0.25;
    if (_lock_ms == 0 || !_client.session.account().plays_tag || !_client.body->is_here()) return;
    _since_said += seconds;
    if (_since_said < EVERY_SEC) return;
    _since_said = 0;
    const std::int64_t left_ms = _lock_ms - Clock::now_ms();
    if (left_ms <= 0) {
        _lock_ms = 0;
        return;
    }
    if (LOCK_MS - left_ms < SAID_AFTER_MS) return;
    const char* const other = _part == "it" ? "butcher" : _part == "butcher" ? "it" : nullptr;
    if (other && _stands_beside(other))
        tag_notice(Text::format("Can't get the butcher back for %d s", (left_ms + 999) / 1000), 0.6);
}

bool TagGame::_stands_beside(const std::string& part) const {
    const Cell& here = _client.body->record.grid_position;
    for (const auto& [id, other] : _client.entities->all)
        if (other.tag == part && other.cell.layer == here.layer && chebyshev(other.cell, here) <= 1) return true;
    return false;
}

void TagGame::tag_portal_ok(const Cell& door) {
    _client.game.send("tag_portal_ok", Value::object({{"x", door.x}, {"y", door.y}, {"layer", door.layer}}));
    if (!_client.body->is_here()) return;
    const Cell& here = _client.body->record.grid_position;
    for (const Way way : WAYS)
        if (here + step_of(way) == door) return _client.body->step(way);
}
