// The area's own game, where it has one: what the player reads of its rounds.
#pragma once

#include <cstdint>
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

    // The spell whose tower would help against what comes here: once in each round, when the player has looked around.
    // Empty while there is nothing to say.
    std::string take_hint();
    bool take_hint(const std::string& spell);  // at once, when that is the one
    std::string brood() const { return _round["brood"].as_text("golems"); }
    static std::string hint_spell_for(bool is_mini_game, const Value& rules);

private:
    void _handle_won(const Value& payload);
    bool _lacks_what(std::string_view spell_makes) const;

    ClientMain& _client;
    Value _round = Value::object();
    std::int64_t _hint_from_ms = -1;  // −1: it was said
};
