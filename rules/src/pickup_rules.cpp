#include "rules/pickup_rules.h"

#include <algorithm>

int PickupRules::left_over(std::int64_t delta, std::int64_t taken) {
    if (taken >= delta || delta <= 0) return 0;
    const std::int64_t left = taken <= 0 ? delta : delta - taken;
    return static_cast<int>(std::min<std::int64_t>(left, MAX_PUT_BACK));
}
