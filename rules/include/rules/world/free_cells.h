// Free cells for whoever comes, and the rings in which they are sought.
#pragma once

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"

namespace FreeCells {

// Clockwise from the north: every search around a cell goes this way.
inline constexpr std::array<Step, 8> NEIGHBOURS = {Step{0, -1}, {1, -1}, {1, 0},  {1, 1},
                                                   Step{0, 1},  {-1, 1}, {-1, 0}, {-1, -1}};

// Open ground with nobody on it and no water to swim in.
bool can_place(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied);

std::optional<Cell> free_neighbour(const AreaGrid& grid, const Cell& origin, const Occupancy& occupied,
                                   const Step& first = NEIGHBOURS[0]);
std::optional<Cell> free_cell_near(const AreaGrid& grid, const Cell& origin, const Occupancy& occupied,
                                   const Step& first = NEIGHBOURS[0], int max_ring = 4);

// The cells that far from it, row by row.
std::vector<Cell> ring_cells(const Cell& origin, int ring);

// Of those that will do, the nearest as the crow flies; of two the first in its row.
template <class WillDo>
std::optional<Cell> nearest_on_ring(const Cell& origin, int ring, WillDo&& will_do) {
    const auto away = [&](const Cell& cell) {
        const Step way = cell - origin;
        return way.dx * way.dx + way.dy * way.dy;
    };
    std::optional<Cell> best;
    for (const Cell& cell : ring_cells(origin, ring))
        if ((!best || away(cell) < away(*best)) && will_do(cell)) best = cell;
    return best;
}

// On the innermost ring that has a cell which will do.
template <class WillDo>
std::optional<Cell> nearest_within(const Cell& origin, int first_ring, int last_ring, WillDo&& will_do) {
    for (int ring = first_ring; ring <= last_ring; ++ring)
        if (const auto cell = nearest_on_ring(origin, ring, will_do)) return cell;
    return std::nullopt;
}
template <class WillDo>
std::optional<Cell> nearest(const AreaGrid& grid, const Cell& origin, WillDo&& will_do) {
    return nearest_within(origin, 1, std::max(grid.width, grid.height), will_do);
}

}  // namespace FreeCells
