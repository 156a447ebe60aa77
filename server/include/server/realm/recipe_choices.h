// What players know of the wild places of their spells, and choose to use there. The director keeps it all.
#pragma once

#include <string>

#include "core/value.h"
#include "rules/spells/spells.h"
#include "server/names.h"

class AreaServer;
struct Peer;

class RecipeChoices {
public:
    explicit RecipeChoices(AreaServer& area);

    // Whoever brews a spell of the own book finds out what else it takes.
    void learn(const EntityId& brewer, const std::string& spell, const WildFills& brewed);

private:
    void _handle_set_spell_fill(Peer& peer, const Value& payload);
    void _relay_spell_fills(const Value& payload);

    AreaServer& _area;
};
