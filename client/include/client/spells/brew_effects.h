// Brewing, as everybody around sees it: what is tossed into a cauldron, what rises from it, and how it ends. The dust
// of ground that a spell has changed, too.
#pragma once

#include <set>
#include <string>

#include "client/area/battle.h"
#include "client/spells/spell_air.h"

class BrewEffects {
public:
    BrewEffects(ClientMain& client, SpellAir& air);

    static glm::vec3 toss_point(const glm::vec3& hand, const glm::vec3& into, float share);

private:
    void _toss(const Value& payload);
    void _settle(const Value& payload);
    void _go_off(const Value& payload, const glm::vec3& feet);
    void _colour_bodies(const Value& payload, const glm::vec3& feet);
    void _reshape(const Battle::Reshaping& cast);

    ClientMain& _client;
    SpellAir& _air;
    std::set<EntityId> _puffed;  // cauldrons that have told already what they brew
};
