// Homes: whose they are, and who is only a guest there.
#pragma once

#include <string_view>

#include "rules/wire/ids.h"

namespace HouseRules {

inline constexpr std::string_view VISITOR_MESSAGE = "You're a guest here — you can look around, but not touch";

// In a home everybody but its owner: a guest may look around, but not touch.
inline bool is_visitor(const AccountId& home_of, const AccountId& account) {
    return !home_of.empty() && !account.empty() && home_of != account;
}

}  // namespace HouseRules
