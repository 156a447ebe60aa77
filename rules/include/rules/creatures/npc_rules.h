// Bodies that nobody drives: where each may stand, and the one step that brings it closer to where it wants to be.
#pragma once

#include <functional>
#include <optional>

#include "core/random.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"

struct KindRow;

namespace NpcRules {

// Which ground will do.
struct Footing {
    bool dry = true;     // no liquid but those below
    bool share = false;  // a cell with somebody in it, as long as it has room
    bool deep = false;   // deep water
    bool lava = false;
    bool water = false;  // ponds
    bool hole = false;   // on the wing
    bool ramps = true;
};
Footing footing_of(const KindRow& kind, bool dry = true);

bool may_stand(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied, const Footing& footing = {});
bool is_pond_water(const AreaGrid& grid, const Cell& cell);

// On the wing over a hole no level and no corner of walking counts.
bool touches_hole(const AreaGrid& grid, const Cell& from, Way way);
bool flier_step_ok(const AreaGrid& grid, const Cell& from, Way way);

// Straight at it, and none where no cell is closer. Some keep off more cells than their feet do.
Way step_toward(const AreaGrid& grid, const Cell& at, const Cell& goal, const Occupancy& occupied,
                const Footing& footing = {}, const std::function<bool(const Cell&)>& may_be = {});
Way heading(const Cell& at, const Cell& goal);  // as the crow flies
bool steps_off(const AreaGrid& grid, const Cell& at, Way way);

// Somewhere around its home, on dry ground.
std::optional<Cell> wander_goal(const AreaGrid& grid, const Cell& home, const Cell& at, int radius,
                                const Occupancy& occupied, Random& random);
// Drifters mostly go on as they went, even where the area ends.
Way drift_heading(Random& random, Way previous);
Cell drift_goal(const Cell& at, Way heading, Random& random);

constexpr bool should_follow(const Cell& at, const Cell& leader, int gap) {
    return chebyshev(at, leader) > (gap < 1 ? 1 : gap);
}

}  // namespace NpcRules
