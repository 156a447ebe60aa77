// Whether a body gets away from where it is, by all the moves that it has.
#pragma once

#include <cstddef>
#include <functional>

#include "rules/bodies/move_rules.h"

namespace EscapeRules {

// To a cell that will do; or about more than `room` cells, and nobody would call that shut in. Wings take off only
// where the ground lets them.
bool gets_away(MoveRules::Mover mover, bool has_wings, const MoveRules::Around& around,
               const std::function<bool(const Cell&)>& will_do, std::size_t room);

}  // namespace EscapeRules
