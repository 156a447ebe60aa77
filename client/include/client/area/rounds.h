// The area's own game, where it has one: what the player reads of its rounds.
#pragma once

#include <string>

#include "core/signal.h"
#include "core/value.h"

class ClientMain;

class Rounds {
public:
    explicit Rounds(ClientMain& client);

    Signal<const Value&> mini_game_changed;             // an empty object where there is none
    Signal<const std::string&> mini_game_over;          // it was lost
    Signal<const std::string&, bool> mini_game_notice;  // the words, and whether they are long

    void arrive(const Value& round);  // as the area tells it with the player's arrival

private:
    void _handle_won(const Value& payload);

    Value _round = Value::object();
};
