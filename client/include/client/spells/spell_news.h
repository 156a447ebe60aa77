// News of the spells that the player learns and casts, and of those that others cast around.
#pragma once

#include <string>

#include "core/signal.h"
#include "core/value.h"

class ClientMain;

class SpellNews {
public:
    explicit SpellNews(ClientMain& client);

    Signal<const std::string&, const Value&, const Value&> spell_fills_updated;  // spell, fills, recipe
    Signal<const std::string&> brewed_spell_added;
    Signal<const std::string&, int> spell_slotted;  // -1: the bar has no room, -2: the realm didn't say
    Signal<const std::string&, bool> spell_learned;

    // `ok`, spell, reason, message:
    Signal<bool, const std::string&, const std::string&, const std::string&> cast_resolved;
    Signal<const Value&> battle_spell_cast;
    Signal<const Value&> battle_spell_landed;

private:
    void _handle_spell_update(const Value& payload);

    ClientMain& _client;
};
