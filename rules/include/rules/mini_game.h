// Rounds against what comes out of its dens, and free cells for whoever comes.
#pragma once

#include <array>
#include <optional>

#include "rules/area_grid.h"
#include "rules/cell.h"
#include "rules/occupancy.h"

namespace MiniGame {

// Clockwise from the north: every search around a cell goes this way.
inline constexpr std::array<Step, 8> NEIGHBOURS = {Step{0, -1}, {1, -1}, {1, 0},  {1, 1},
                                                   Step{0, 1},  {-1, 1}, {-1, 0}, {-1, -1}};

// Open ground beside a cell, with nobody on it and no water to swim in.
std::optional<Cell> free_neighbour(const AreaGrid& grid, const Cell& origin, const Occupancy& occupied,
                                   const Step& first = NEIGHBOURS[0]);

}  // namespace MiniGame
