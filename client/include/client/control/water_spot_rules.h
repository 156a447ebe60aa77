// Where a thing of the water may go, for whoever chooses its place.
#pragma once

#include <string>
#include <string_view>

#include "rules/world/area_grid.h"

// `on` is what the thing must stand on: `MadeThings::on_of`.
namespace WaterSpotRules {

bool has_shore(const AreaGrid& grid, const Cell& cell);  // somebody can stand beside it

std::string prompt(std::string_view on, std::string_view thing);

}  // namespace WaterSpotRules
