// Spells as everybody in the area sees them: casts, shots and landings, strikes of towers, brews, and the marks on
// bodies.
#pragma once

#include "client/spells/brew_effects.h"
#include "client/spells/cast_effects.h"
#include "client/spells/spell_air.h"
#include "client/spells/strike_effects.h"

class SceneDrawer;

class SpellEffects {
public:
    explicit SpellEffects(ClientMain& client);        // they follow what the area tells
    explicit SpellEffects(SpellAir::Place on_stage);  // whoever directs tells them

    static void warm_up(SceneDrawer& drawer);
    // One of everything that they are made of, so that no first cast stalls a frame.
    static void show_all(Node& in, const glm::vec3& at);

    SpellAir air;
    CastEffects casts;
    StrikeEffects strikes;
    BrewEffects brews;
};
