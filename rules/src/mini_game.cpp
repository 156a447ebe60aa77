/*
 * Finds a free cell beside origin, trying the neighbours from first onward and wrapping round: a
 * start at index 2 leaves 0 and 1 for last. A first that isn't among them starts at index 0.
 */
#include "rules/mini_game.h"

#include <algorithm>
#include <cstddef>

std::optional<Cell> MiniGame::free_neighbour(const AreaGrid& grid, const Cell& origin, const Occupancy& occupied,
                                             const Step& first) {
    const auto* known = std::find(NEIGHBOURS.begin(), NEIGHBOURS.end(), first);
    const std::size_t start = known == NEIGHBOURS.end() ? 0 : static_cast<std::size_t>(known - NEIGHBOURS.begin());
    for (std::size_t i = 0; i < NEIGHBOURS.size(); ++i) {
        const Cell cell = origin + NEIGHBOURS[(start + i) % NEIGHBOURS.size()];
        if (grid.is_walkable(cell) && !grid.is_portal(cell) && !grid.is_swim(cell) && !occupied.anyone_at(cell))
            return cell;
    }
    return std::nullopt;
}
