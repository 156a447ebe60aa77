// What the player carries: the place that it would be put down on, and the water that it meets ahead.
#pragma once

#include <cstdint>
#include <string>

#include "client/area/move_checks.h"
#include "core/signal.h"
#include "core/value.h"

class ClientMain;

class Carrying {
public:
    explicit Carrying(ClientMain& client);

    const std::string& kind() const { return _kind; }  // empty: nothing

    bool request_put_down();                                // whether it was sent
    void say_no_water_room(const std::string& words = {});  // now and then, however often it is tried

    Signal<const std::string&> carrying_changed;
    Signal<bool> put_down_burns_changed;
    // How it went with any thing that was to be handled: `ok`, what was tried, and words for the player, if any.
    Signal<bool, const std::string&, const std::string&> carry_resolved;

    void take_own(const Value& row) { _hold(text_of(row, "carrying")); }
    void frame() { _watch_lava(); }

private:
    void _hear(const Value& result);
    void _hold(const std::string& kind);
    void _watch_lava();
    bool _meets_water(const MoveRules::Move& move);

    ClientMain& _client;
    std::string _kind;
    bool _burns = false;
    std::int64_t _answers_by_ms = 0;  // while the area has yet to say how putting down went
    std::int64_t _said_no_room_ms;
};
