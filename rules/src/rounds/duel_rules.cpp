#include "rules/rounds/duel_rules.h"

#include <algorithm>

#include "rules/world/free_cells.h"

std::optional<Cell> DuelRules::outside_cell(const AreaGrid& grid, const Region& region, const Cell& from,
                                            const Occupancy& occupied, const std::vector<Region>& regions) {
    const auto is_outside = [&](const Cell& cell) {
        return !region.rect.holds(cell) && std::none_of(regions.begin(), regions.end(), [&](const Region& other) {
            return is_duel(other) && other.rect.holds(cell);
        });
    };
    return FreeCells::nearest(grid, from, [&](const Cell& cell) {
        return grid.is_walkable(cell) && !grid.is_portal(cell) && !occupied.anyone_at(cell) && is_outside(cell);
    });
}
