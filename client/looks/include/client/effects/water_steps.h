// What a step makes of the water or the mud that it leads through.
#pragma once

#include <cstdint>

#include "rules/bodies/swim_rules.h"
#include "rules/world/area_grid.h"

namespace WaterSteps {

enum class Wet : std::uint8_t {
    DRY,    // and lava, and whatever floats
    WATER,  // shallow or deep
    MUD
};
Wet wet_at(const AreaGrid& grid, const Cell& cell, const SwimRules::Decks& decks);

enum class Effect : std::uint8_t { NONE, RIPPLE, SPLASH };
inline constexpr int FARTHEST = 3;  // who goes more cells at once came through a door, or was revived
Effect effect_of(Wet from, Wet to, int cells);

}  // namespace WaterSteps
