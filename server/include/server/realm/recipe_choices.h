// Players choose what a spell takes at its wild places. The director keeps the choice.
#pragma once

#include "core/value.h"

class AreaServer;
struct Peer;

class RecipeChoices {
public:
    explicit RecipeChoices(AreaServer& area);

private:
    void _handle_set_spell_fill(Peer& peer, const Value& payload);
    void _relay_spell_fills(const Value& payload);

    AreaServer& _area;
};
