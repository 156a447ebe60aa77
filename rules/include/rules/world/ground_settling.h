// Whom and what a change of ground displaces.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "rules/world/ground_edit_rules.h"

namespace GroundEditRules {

// With the bodies where they stand by now. The plan must be of this grid.
Plan recheck(const Context& context, Plan plan);
// A plan that has waited: what was wanted, as the place is by now.
Plan judge_again(const Context& context, const Plan& plan);

enum class Fate : std::uint8_t { STAY, BURN, FLOAT, SINK, APART };
// Of a thing whose ground has changed.
Fate thing_fate(const AreaGrid& grid, const std::vector<Cell>& cells, std::string_view kind, bool swims = true);

}  // namespace GroundEditRules
