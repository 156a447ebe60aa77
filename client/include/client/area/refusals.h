// What the player reads when the area refuses a move, where a step back alone wouldn't tell why.
#pragma once

#include <cstdint>
#include <string>

#include "core/signal.h"
#include "core/value.h"

class ClientMain;

class Refusals {
public:
    explicit Refusals(ClientMain& client);

    Signal<const std::string&> wing_notice;                               // why the player doesn't fly, or jump
    Signal<bool, const std::string&, const std::string&> carry_resolved;  // ok, what was tried, message

    // A carried thing finds no place in the water; said now and then, however often it is tried.
    void say_no_water_room(const std::string& words = {});

private:
    void _hear(const Value& refusal);

    ClientMain& _client;
    std::int64_t _said_no_room_ms;
};
