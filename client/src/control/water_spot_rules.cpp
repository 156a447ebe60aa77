/*
 * Tells whether a cell borders on dry land, and words the request to tap the water.
 */
#include "client/control/water_spot_rules.h"

#include <algorithm>

#include "core/text.h"

// A neighbour that is walkable but must be swum doesn't count.
bool WaterSpotRules::has_shore(const AreaGrid& grid, const Cell& cell) {
    return std::any_of(WAYS.begin(), WAYS.end(), [&](Way way) {
        const Cell next = cell + step_of(way);
        return grid.is_walkable(next) && !grid.is_swim(next);
    });
}

std::string WaterSpotRules::prompt(std::string_view on, std::string_view thing) {
    return Text::format(
        on == "deep-water" ? "Tap the deep water where you want the %s" : "Tap the water where you want the %s", thing);
}
