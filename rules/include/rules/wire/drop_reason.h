// Why the director calls a body away. It decides what its player reads.
#pragma once

#include <string_view>

namespace DropReason {

inline constexpr std::string_view GONE_ELSEWHERE = "gone elsewhere";
inline constexpr std::string_view ACCOUNT_DELETED = "account deleted";

}  // namespace DropReason
