// Which cells a thing covers, and which way it faces.
#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "rules/world/cell.h"

struct ComplexItem;

// A thing's position is its anchor: the north-west corner of what it covers, turned as it stands.
namespace PlacementRules {

inline constexpr std::string_view AUTHORED = "obj-";  // so begin the ids of what an area's designers have placed
inline constexpr Footprint DEFAULT_FOOTPRINT{1, 1};
// Each next one is a quarter turn on.
inline constexpr std::array<Way, 4> FACINGS = {Way::SOUTH, Way::WEST, Way::NORTH, Way::EAST};

Footprint footprint_of(std::string_view kind);
const std::vector<Step>& open_of(std::string_view kind);

// Row by row from the anchor.
std::vector<Cell> cells_for(const Footprint& footprint, const Cell& anchor, const std::vector<Step>& open = {});
std::vector<Cell> cells_of(std::string_view kind, const Cell& anchor);     // unturned
bool covers(std::string_view kind, const Cell& anchor, const Cell& cell);  // unturned

Way facing_of(std::string_view kind, Way facing);  // none for what does not turn
Footprint footprint_facing(std::string_view kind, Way facing);
// Once it keeps a facing a thing covers its open cells too.
std::vector<Cell> cells_facing(std::string_view kind, const Cell& anchor, Way facing);
std::vector<Cell> cells_under(const ComplexItem& thing);
Offset centre_offset(std::string_view kind, Way facing = Way::NONE);
double yaw_of(std::string_view kind, Way facing);  // radians, from south toward east

Way facing_put_down(std::string_view kind, Way body_facing);
Way cardinal_of(Way body_facing);
Way opposite(Way way);

}  // namespace PlacementRules
