#include "client/link/game_channel.h"

#include <algorithm>

std::string GameChannel::name_of(int state) {
    constexpr const char* NAMES[] = {"IDLE", "CONNECTING", "HELLO_SENT", "LIVE", "STALLED", "DEAD", "LEAVING"};
    return state >= IDLE && state <= LEAVING ? NAMES[state] : std::to_string(state);
}

void GameChannel::_become(State state, const std::string& reason) {
    if (state == _state) return;
    const State from = _state;
    _state = state;
    _last_reason = reason;
    changed(from, state, reason);
}

void GameChannel::_begin_trouble(std::int64_t now_ms) {
    if (!has_trouble()) _stalled_since_ms = now_ms;
}

void GameChannel::on_connecting(std::int64_t now_ms) {
    _pending.clear();
    _last_rx_ms = _last_ping_ms = now_ms;
    _become(CONNECTING, "connecting");
}

void GameChannel::on_open(std::int64_t now_ms) {
    _last_rx_ms = _last_ping_ms = now_ms;
    _become(HELLO_SENT, "hello_sent");
}

void GameChannel::on_hello_ack(std::int64_t now_ms) {
    _last_rx_ms = now_ms;
    _pending.clear();
    _stalled_since_ms = -1;
    _become(LIVE, "hello_ack");
}

void GameChannel::on_frame(std::int64_t now_ms) {
    _last_rx_ms = now_ms;
    if (_state != STALLED || _waits_long(now_ms)) return;
    _stalled_since_ms = -1;
    _become(LIVE, "frames_resumed");
}

void GameChannel::on_intent_sent(std::int64_t seq, std::int64_t now_ms) {
    _pending.push_back({seq, now_ms});
    if (_pending.size() > PENDING_MAX) _pending.pop_front();
}

void GameChannel::on_intent_answered(std::int64_t seq, std::int64_t now_ms) {
    std::erase_if(_pending, [seq](const Intent& intent) { return intent.seq <= seq; });
    if (_state != STALLED || _is_hushed(now_ms)) return;
    _stalled_since_ms = -1;
    _become(LIVE, "acks_resumed");
}

void GameChannel::on_send_failed(std::int64_t now_ms) {
    _begin_trouble(now_ms);
    _become(DEAD, "send_failed");
}

void GameChannel::on_closed(std::int64_t now_ms, bool expected) {
    if (expected) {
        if (_state == LEAVING) _become(IDLE, "closed_expected");
        return;
    }
    _begin_trouble(now_ms);
    _become(DEAD, "closed");
}

void GameChannel::on_leaving() {
    _pending.clear();
    _become(LEAVING, "leaving");
}

void GameChannel::on_resumed(std::int64_t now_ms) {
    _last_rx_ms = now_ms;
    _last_ping_ms = 0;  // one is due at once
}

GameChannel::Action GameChannel::tick(std::int64_t now_ms) {
    if (_state == LIVE && (_is_hushed(now_ms) || _waits_long(now_ms))) {
        _begin_trouble(now_ms);
        _become(STALLED, _is_hushed(now_ms) ? "silence" : "unacked");
    }
    if (_state == STALLED) {
        const bool silent = Liveness::is_silent(now_ms, _last_rx_ms, true);
        if (silent || oldest_unacked_age(now_ms) > UNACKED_DEAD_MS) {
            _become(DEAD, silent ? "silence" : "unacked");
            return Action::DECLARE_DEAD;
        }
    }
    if (_state != LIVE && trouble_ms(now_ms) > GIVE_UP_MS) return Action::GIVE_UP;

    const bool talks = _state == HELLO_SENT || _state == LIVE || _state == STALLED;
    if (!Liveness::should_ping(now_ms, _last_ping_ms, talks)) return Action::NONE;
    _last_ping_ms = now_ms;
    return Action::PING;
}

std::int64_t GameChannel::note_alive(std::int64_t now_ms) {
    const std::int64_t gap = _last_alive_ms < 0 ? 0 : now_ms - _last_alive_ms;
    _last_alive_ms = now_ms;
    if (gap <= ASLEEP_GAP_MS) return 0;
    if (has_trouble()) _stalled_since_ms = now_ms;
    return gap;
}

std::int64_t GameChannel::budget_left_ms(std::int64_t now_ms) const {
    return has_trouble() ? std::max<std::int64_t>(0, GIVE_UP_MS - trouble_ms(now_ms)) : -1;
}

std::int64_t GameChannel::stall_seconds(std::int64_t now_ms) const {
    return std::max<std::int64_t>(0, trouble_ms(now_ms)) / 1000;
}

std::int64_t GameChannel::oldest_unacked_age(std::int64_t now_ms) const {
    return _pending.empty() ? 0 : now_ms - _pending.front().sent_ms;
}
