// Homes: whose they are, who is only a guest there, and where they stand.
#pragma once

#include <string_view>
#include <vector>

#include "rules/wire/ids.h"
#include "rules/world/cell.h"

namespace HouseRules {

inline constexpr std::string_view VISITOR_MESSAGE = "You're a guest here — you can look around, but not touch";

// In a home everybody but its owner: a guest may look around, but not touch.
inline bool is_visitor(const AccountId& home_of, const AccountId& account) {
    return !home_of.empty() && !account.empty() && home_of != account;
}

// What a house needs for itself: its site, from the north-west corner on, and the step before its door.
std::vector<Cell> reserved_cells(const Cell& anchor);

}  // namespace HouseRules
