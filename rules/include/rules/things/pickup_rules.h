// Picking ingredients up from the ground.
#pragma once

#include <cstdint>
#include <vector>

namespace PickupRules {

inline constexpr int MAX_PUT_BACK = 999;

// How many of one element there are, in the order in which each was first met.
struct Group {
    int kw = 0;
    int count = 0;
    friend bool operator==(const Group&, const Group&) = default;
};
std::vector<Group> group_by_element(const std::vector<int>& kws);

// How many of a pick go back to the ground when the bag took only some.
int left_over(std::int64_t delta, std::int64_t taken);

}  // namespace PickupRules
