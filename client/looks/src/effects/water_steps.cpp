/*
 * Tells how wet a cell is and which effect a step between two cells calls for.
 */
#include "client/effects/water_steps.h"

#include "rules/bodies/mud_rules.h"

WaterSteps::Wet WaterSteps::wet_at(const AreaGrid& grid, const Cell& cell, const SwimRules::Decks& decks) {
    // The bounds are asked first, as the ground is read below; a deck keeps whoever is on it dry.
    if (!grid.in_bounds(cell) || decks.contains({cell.x, cell.y})) return Wet::DRY;
    const int kw = grid.ground_at(cell);
    return MudRules::is_washing(kw) ? Wet::WATER : MudRules::is_muddy(kw) ? Wet::MUD : Wet::DRY;
}

WaterSteps::Effect WaterSteps::effect_of(Wet from, Wet to, int cells) {
    if (cells < 1 || cells > FARTHEST) return Effect::NONE;
    // Leaving water ripples wherever the step leads, while a splash needs a dry start; out of mud
    // there is nothing.
    if (from == Wet::WATER) return Effect::RIPPLE;
    return from == Wet::DRY && to != Wet::DRY ? Effect::SPLASH : Effect::NONE;
}
