// Picking ingredients up from the ground.
#pragma once

#include <cstdint>

namespace PickupRules {

inline constexpr int MAX_PUT_BACK = 999;

// How many of a pick go back to the ground when the bag took only some.
int left_over(std::int64_t delta, std::int64_t taken);

}  // namespace PickupRules
