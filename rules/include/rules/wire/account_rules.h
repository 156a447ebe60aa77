// What an account may be called, and what signs in to it: the client tells players at once, and the director insists.
#pragma once

#include <cstddef>
#include <string_view>

namespace AccountRules {

inline constexpr std::size_t LONGEST_NAME = 20;
inline constexpr std::size_t LEAST_PASSWORD = 8;  // letters

bool is_name(std::string_view name);
bool looks_like_email(std::string_view text);  // whether there is such an address, nobody knows

}  // namespace AccountRules
