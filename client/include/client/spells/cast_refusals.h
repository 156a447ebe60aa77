// Why a spell could not be cast, in the player's words: what is wrong, and what to do about it.
#pragma once

#include <string>
#include <string_view>

namespace CastRefusals {

inline constexpr std::string_view UNKNOWN_MESSAGE = "That didn't work";
inline constexpr std::string_view NOT_HERE_MESSAGE = "That kind of spell cannot be cast here";
inline constexpr std::string_view OWN_LAND_MESSAGE = "That only takes root in a land of your own";

// By the area's reason and its own words, which may be missing.
std::string refusal_sentence(std::string_view reason, std::string_view message, std::string_view spell = {});
std::string refusal_detail(std::string_view reason, std::string_view spell = {});  // "" when there is no more to say
std::string too_soon_detail(double every_sec);

}  // namespace CastRefusals
