// Flying in the form of a kind that has wings: taking off, crossing cells at one level, and landing.
#pragma once

#include <string_view>

#include "rules/bodies/swim_rules.h"
#include "rules/things/complex_item.h"
#include "rules/world/area_grid.h"
#include "rules/world/movement.h"
#include "rules/world/occupancy.h"

namespace FlightRules {

bool can_take_off(const AreaGrid& grid, const Cell& cell, const SwimRules::Decks& decks = {});
int fly_level_at(const AreaGrid& grid, const Cell& cell);  // kept until the landing

bool open_on_wing(const AreaGrid& grid, const Cell& cell, int fly_level);
Movement::Result fly_result(const AreaGrid& grid, const Cell& from, const Cell& to, int fly_level);

// The slot that a lander takes, or -1. Water and lava can be landed on.
int land_slot(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied = {}, bool big = false);
inline bool can_land(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied = {}, bool big = false) {
    return land_slot(grid, cell, occupied, big) >= 0;
}

bool form_flies(std::string_view form);

}  // namespace FlightRules
