// Brewing, as everybody around sees it: what is tossed into a cauldron, what rises from it, and how it ends. The dust
// of ground that a spell has changed, too.
#pragma once

#include <set>
#include <string>

#include "client/spells/battle.h"
#include "client/spells/spell_air.h"

class BrewEffects {
public:
    explicit BrewEffects(SpellAir& air) : _air(air) {}

    // As the area tells it.
    void toss(const Value& payload);
    void settle(const Value& payload);
    void reshape(const Battle::Reshaping& cast);

    static glm::vec3 toss_point(const glm::vec3& hand, const glm::vec3& into, float share);

private:
    void _go_off(const Value& payload, const glm::vec3& feet);
    void _colour_bodies(const Value& payload, const glm::vec3& feet);

    SpellAir& _air;
    std::set<EntityId> _puffed;  // cauldrons that have told already what they brew
};
