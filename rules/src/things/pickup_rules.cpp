/*
 * Counts how often each element occurs in a list, keeping the groups in order of first appearance,
 * and works out what remains of an amount once part of it was taken.
 */
#include "rules/things/pickup_rules.h"

#include <algorithm>

std::vector<PickupRules::Group> PickupRules::group_by_element(const std::vector<int>& kws) {
    std::vector<Group> groups;
    for (const int kw : kws) {
        const auto known =
            std::find_if(groups.begin(), groups.end(), [&](const Group& group) { return group.kw == kw; });
        if (known == groups.end())
            groups.push_back({kw, 1});
        else
            ++known->count;
    }
    return groups;
}

int PickupRules::left_over(std::int64_t delta, std::int64_t taken) {
    if (taken >= delta || delta <= 0) return 0;
    const std::int64_t left = taken <= 0 ? delta : delta - taken;
    // The cap applies in 64 bits, before the cast could overflow.
    return static_cast<int>(std::min<std::int64_t>(left, MAX_PUT_BACK));
}
