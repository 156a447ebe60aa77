#include "rules/rounds/duel_rules.h"

#include <algorithm>
#include <tuple>

#include "rules/rounds/mini_game.h"

std::optional<Cell> DuelRules::outside_cell(const AreaGrid& grid, const Region& region, const Cell& from,
                                            const Occupancy& occupied, const std::vector<Region>& regions) {
    const auto is_outside = [&](const Cell& cell) {
        return !region.rect.holds(cell) && std::none_of(regions.begin(), regions.end(), [&](const Region& other) {
            return is_duel(other) && other.rect.holds(cell);
        });
    };
    const auto rank = [&](const Cell& cell) {
        const Step way = cell - from;
        return std::tuple(way.dx * way.dx + way.dy * way.dy, cell.y, cell.x);
    };
    for (int ring = 1; ring <= std::max(grid.width, grid.height); ++ring) {
        std::optional<Cell> best;
        for (const Cell& cell : MiniGame::ring_cells(from, ring))
            if (grid.is_walkable(cell) && !grid.is_portal(cell) && !occupied.anyone_at(cell) && is_outside(cell) &&
                (!best || rank(cell) < rank(*best)))
                best = cell;
        if (best) return best;
    }
    return std::nullopt;
}
