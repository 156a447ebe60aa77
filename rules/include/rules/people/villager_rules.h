// Where villagers go: to far cells, now and then to a door, and straight ahead all the way.
#pragma once

#include <optional>
#include <set>
#include <string>

#include "core/random.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"

namespace VillagerRules {

inline constexpr int ERRAND_MIN_CELLS = 8;

// Straight at it, and around nothing: which way one looks there, and none when something is in the way.
Way walk(const AreaGrid& grid, Cell at, const Cell& goal);
// Where to go first, when that doesn't lead there; nothing when no way does.
std::optional<Cell> detour(const AreaGrid& grid, const Cell& at, const Cell& goal);

// As far away as that, or else wherever there is room. Nobody runs into a wall on the way, or ends up before one.
std::optional<Cell> errand_goal(const AreaGrid& grid, const Cell& at, const Occupancy& occupied, Random& random);
// One that leads to such an area, and that it doesn't stand at already.
std::optional<Cell> door_goal(const AreaGrid& grid, const Cell& at, const std::set<std::string>& areas, Random& random);
std::optional<Cell> nearest_door(const AreaGrid& grid, const Cell& at);  // wherever it leads
Way step_onto(const Cell& at, const Cell& door);                         // from right beside it
std::optional<Cell> wake_cell(const AreaGrid& grid, int layer, const Occupancy& occupied, Random& random);

}  // namespace VillagerRules
