// How the ids of things begin that an area doesn't keep by itself.
#pragma once

#include <string_view>

namespace ThingIds {

inline constexpr std::string_view CARRIED = "carry-";      // put down by somebody
inline constexpr std::string_view AFLOAT = "float-";       // on the water, until it sinks
inline constexpr std::string_view CAULDRON = "cauldron-";  // of a brewer, who puts it away again
inline constexpr std::string_view ROAMING = "roam-";       // of the herd, which ranges over several areas

constexpr bool is_brought(std::string_view id) {
    return id.starts_with(CARRIED) || id.starts_with(AFLOAT) || id.starts_with(CAULDRON);
}

}  // namespace ThingIds
