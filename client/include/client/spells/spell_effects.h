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
    explicit SpellEffects(ClientMain& client);

    static void warm_up(SceneDrawer& drawer);

    SpellAir air;
    CastEffects casts;
    StrikeEffects strikes;
    BrewEffects brews;
};
