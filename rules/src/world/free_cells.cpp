/*
 * Looks for a cell where something can be put down, going outwards from an origin. The eight
 * neighbours come first, beginning with a preferred step, then square rings up to max_ring. The
 * origin itself is never offered, and the neighbours are tried even if max_ring is below 2.
 */
#include "rules/world/free_cells.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>

bool FreeCells::can_place(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied) {
    return grid.is_walkable(cell) && !grid.is_portal(cell) && !grid.is_swim(cell) && !occupied.anyone_at(cell);
}

std::vector<Cell> FreeCells::ring_cells(const Cell& origin, int ring) {
    if (ring <= 0) return {origin};
    std::vector<Cell> cells;
    for (int dy = -ring; dy <= ring; ++dy)
        for (int dx = -ring; dx <= ring; dx += std::abs(dy) == ring ? 1 : 2 * ring)
            cells.push_back(origin + Step{dx, dy});
    return cells;
}

std::optional<Cell> FreeCells::free_neighbour(const AreaGrid& grid, const Cell& origin, const Occupancy& occupied,
                                              const Step& first) {
    const auto* known = std::find(NEIGHBOURS.begin(), NEIGHBOURS.end(), first);
    // A step that is no neighbour, such as a zero step, starts at the beginning of the list.
    const std::size_t start = known == NEIGHBOURS.end() ? 0 : static_cast<std::size_t>(known - NEIGHBOURS.begin());
    for (std::size_t i = 0; i < NEIGHBOURS.size(); ++i) {
        const Cell cell = origin + NEIGHBOURS[(start + i) % NEIGHBOURS.size()];
        if (can_place(grid, cell, occupied)) return cell;
    }
    return std::nullopt;
}

std::optional<Cell> FreeCells::free_cell_near(const AreaGrid& grid, const Cell& origin, const Occupancy& occupied,
                                              const Step& first, int max_ring) {
    if (const auto beside = free_neighbour(grid, origin, occupied, first)) return beside;
    for (int ring = 2; ring <= max_ring; ++ring)
        for (const Cell& cell : ring_cells(origin, ring))
            if (can_place(grid, cell, occupied)) return cell;
    return std::nullopt;
}
