// Roamers: creatures that stroll over their own ground, sit on things, and leave by the water or through a door.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/random.h"
#include "core/value.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"

namespace RoamRules {

inline constexpr int ROAM_MIN = 4, ROAM_MAX = 12;
inline constexpr double ROAM_PAUSE_SEC = 2;
inline constexpr int SIT_ONE_IN = 3;
inline constexpr int ARRIVAL_CLEAR = 8;  // cells from a door: whoever comes through it walks on that far

// How a kind roams, from the `roams` block of its row.
struct Ways {
    int near = ROAM_MIN, far = ROAM_MAX;  // cells of a stroll
    double pause_sec = ROAM_PAUSE_SEC;
    std::optional<int> near_water;  // keeps within so many cells of a pond
    std::string sits_on;
    int leave_one_in = 0;  // 0: never

    static Ways read(const Value& block);
};

// A roamer keeps to its level, and to dry ground and ponds.
bool may_stand(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied);
bool flier_may_end(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied);
Way step_toward(const AreaGrid& grid, const Cell& at, const Cell& goal, const Occupancy& occupied);

// Not too near a door; an empty set bars nothing.
std::optional<Cell> roamer_goal(const AreaGrid& grid, const Cell& at, const Ways& ways, const CellSet& allowed,
                                const std::vector<Cell>& doors, const Occupancy& occupied, Random& random);
// Of a hunter without prey, and of a flier without a route.
std::optional<Cell> roam_goal(const AreaGrid& grid, const Cell& at, bool flies, const Occupancy& occupied,
                              Random& random);

CellSet water_side(const AreaGrid& grid, int layer, int cells);
// Where it can leave the area: on pond water, if there is any at the edge.
struct WayOff {
    Cell cell;
    Way way = Way::NONE;
};
std::optional<WayOff> way_off(const AreaGrid& grid, const CellSet& ground, const Cell& at);

// What one reaches from a door without a change of level.
CellSet door_ground(const AreaGrid& grid, const Cell& door);
std::optional<Cell> clear_in(const CellSet& ground, const Cell& door, const Occupancy& occupied, Random& random);

}  // namespace RoamRules
