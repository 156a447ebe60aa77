// What towers and creatures do from afar, as it is seen: lightning, a shot, or a gift to a friend.
#pragma once

#include "client/spells/battle.h"
#include "client/spells/spell_air.h"
#include "core/random.h"

class StrikeEffects {
public:
    explicit StrikeEffects(SpellAir& air) : _air(air) {}

    void show(const Battle::Bolt& bolt);

    // A plain blow needs no word: there would be one every second.
    static HitMark mark_of(const Value& bolt);
    static float size_of(const Value& bolt);  // of a large creature's breath

private:
    void _draw_lightning(const glm::vec3& from, const glm::vec3& to, const Colour& colour);
    void _land(EntityNode* on, const glm::vec3& at, const SpellLook& look, const Value& bolt);

    SpellAir& _air;
    Random _chance{1};
};
