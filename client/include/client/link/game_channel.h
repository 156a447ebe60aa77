// The health of the game socket: it is told what happens there, and says what to do. Times are the caller's.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <string>

#include "client/link/liveness.h"
#include "core/signal.h"

class GameChannel {
public:
    enum State { IDLE, CONNECTING, HELLO_SENT, LIVE, STALLED, DEAD, LEAVING };
    enum class Action { NONE, PING, DECLARE_DEAD, GIVE_UP };

    static constexpr std::int64_t STALL_MS = 2000;
    static constexpr std::int64_t SILENCE_DEAD_MS = Liveness::SILENCE_MS;
    static constexpr std::int64_t UNACKED_DEAD_MS = 6000;
    static constexpr std::int64_t GIVE_UP_MS = 15'000;  // from the first sign of trouble until it is live again
    static constexpr std::int64_t ASLEEP_GAP_MS = 5000;
    static constexpr std::size_t PENDING_MAX = 32;

    Signal<State, State, const std::string&> changed;  // from, to, and why

    State state() const { return _state; }
    const std::string& last_reason() const { return _last_reason; }
    static std::string name_of(int state);

    void on_connecting(std::int64_t now_ms);
    void on_open(std::int64_t now_ms);
    void on_hello_ack(std::int64_t now_ms);
    void on_frame(std::int64_t now_ms);
    void on_intent_sent(std::int64_t seq, std::int64_t now_ms);
    void on_intent_answered(std::int64_t seq, std::int64_t now_ms);
    void on_intents_dropped() { _pending.clear(); }  // their numbers are used again
    void on_send_failed(std::int64_t now_ms);
    void on_closed(std::int64_t now_ms, bool expected);
    void on_leaving();
    void on_resumed(std::int64_t now_ms);  // the app is back in the foreground

    // Once a frame while the socket is open.
    Action tick(std::int64_t now_ms);

    // Once a frame, first of all. Gives how long the app has slept; a slow frame is no sleep.
    std::int64_t note_alive(std::int64_t now_ms);

    bool is_live() const { return _state == LIVE; }
    bool can_predict() const { return is_live(); }  // whether a move may be shown before the area has answered
    bool has_trouble() const { return _stalled_since_ms >= 0; }
    std::int64_t trouble_ms(std::int64_t now_ms) const { return has_trouble() ? now_ms - _stalled_since_ms : -1; }
    std::int64_t budget_left_ms(std::int64_t now_ms) const;  // -1 without trouble
    std::int64_t stall_seconds(std::int64_t now_ms) const;
    std::size_t unacked() const { return _pending.size(); }
    std::int64_t oldest_unacked_age(std::int64_t now_ms) const;

private:
    struct Intent {
        std::int64_t seq;
        std::int64_t sent_ms;
    };

    void _become(State state, const std::string& reason);
    void _begin_trouble(std::int64_t now_ms);
    bool _is_hushed(std::int64_t now_ms) const { return now_ms - _last_rx_ms > STALL_MS; }
    bool _waits_long(std::int64_t now_ms) const { return oldest_unacked_age(now_ms) > STALL_MS; }

    State _state = IDLE;
    std::string _last_reason;
    std::deque<Intent> _pending;  // oldest first
    std::int64_t _last_rx_ms = 0;
    std::int64_t _last_ping_ms = 0;
    std::int64_t _stalled_since_ms = -1;
    std::int64_t _last_alive_ms = -1;
};
