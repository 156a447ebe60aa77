// The ways that spells take over the ground.
#pragma once

#include <vector>

#include "rules/world/area_grid.h"
#include "rules/world/cell.h"

namespace FlightPaths {

std::vector<Cell> line(const Cell& from, const Cell& to);  // without the first
// As far as a spell gets along the line. It flies over holes and liquids, and back up to where it has been, but stops
// at whatever stands, and at higher ground.
std::vector<Cell> flight(const AreaGrid& grid, const Cell& from, const Cell& to);

// The ends of several that are thrown at once: side by side ahead, or evenly all around.
Cell fanned(const Cell& from, Way facing, int reach, int number, int count);
Cell around(const Cell& from, Way facing, int reach, int number, int count);

}  // namespace FlightPaths
