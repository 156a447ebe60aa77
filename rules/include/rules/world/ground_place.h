// The place where ground is to change, put together from all that is there: by the area, which makes the change, and by
// clients, which show it first.
#pragma once

#include "rules/things/complex_item.h"
#include "rules/world/ground_edit_rules.h"

namespace GroundEditRules {

Context place_in(const AreaGrid& grid, int layer = 0);  // with the doors that the grid knows

// Ways in and out keep the ground around them.
void add_way_in(Context& place, const Cell& cell);
// A portal to a land is a door. What designers have placed keeps the ground under it, and whoever walks about can be
// moved aside. All else that stands there takes what comes.
void add_thing(Context& place, const ComplexItem& thing, bool is_awake = true);

}  // namespace GroundEditRules
