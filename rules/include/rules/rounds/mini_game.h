// Rounds against what comes out of its dens, and free cells for whoever comes.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"

namespace MiniGame {

// Clockwise from the north: every search around a cell goes this way.
inline constexpr std::array<Step, 8> NEIGHBOURS = {Step{0, -1}, {1, -1}, {1, 0},  {1, 1},
                                                   Step{0, 1},  {-1, 1}, {-1, 0}, {-1, -1}};

// Open ground with nobody on it and no water to swim in.
bool can_place(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied);
// The cells that far from it, row by row.
std::vector<Cell> ring_cells(const Cell& origin, int ring);

std::optional<Cell> free_neighbour(const AreaGrid& grid, const Cell& origin, const Occupancy& occupied,
                                   const Step& first = NEIGHBOURS[0]);
std::optional<Cell> free_cell_near(const AreaGrid& grid, const Cell& origin, const Occupancy& occupied,
                                   const Step& first = NEIGHBOURS[0], int max_ring = 4);

}  // namespace MiniGame
