// Ways over the ground around a home, for those who look before they set out.
#pragma once

#include <array>
#include <functional>
#include <vector>

#include "rules/world/area_grid.h"
#include "rules/world/cell.h"

namespace HomePaths {

using Order = std::array<Step, 8>;  // in which neighbours are tried: of ways as short, the first one met is taken
using MayBe = std::function<bool(const Cell&)>;

// From the first step on, the goal last. Empty when there is no way, or no need of one. Where it begins is not judged.
std::vector<Cell> path_to(const AreaGrid& grid, const Cell& from, const Cell& goal, const Order& order,
                          const MayBe& may_be);

}  // namespace HomePaths
