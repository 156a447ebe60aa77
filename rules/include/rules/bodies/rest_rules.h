// Sitting on chairs and lying on beds: where a body rests, and where it stands up again.
#pragma once

#include <array>
#include <optional>
#include <string_view>

#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"

namespace RestRules {

// From the thing's anchor, in cells: x, height, z.
std::array<double, 3> seat_offset(std::string_view kind, Way facing);
Cell rest_cell(std::string_view kind, const Cell& anchor, Way facing);
Way body_facing(std::string_view kind, Way facing);

// Empty for a body that may rest there, the one that does already among them.
std::string_view refusal(std::string_view kind, std::string_view holder, std::string_view body);
std::string_view occupied_message(std::string_view pose);

std::string_view action_of(std::string_view kind);  // "sit" or "sleep"
std::string_view menu_label(std::string_view action);

// A thing that is rested on, where it stands.
struct Seat {
    std::string_view kind;
    Cell anchor;
    Way facing;
};
// Where it came from when there is room; else the nearest cell beside the thing, or near it.
std::optional<Cell> stand_cell(const AreaGrid& grid, const Cell& from, const Seat& seat, const Occupancy& occupied);

}  // namespace RestRules
