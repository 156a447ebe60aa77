// Who hides a node of the world, each for itself: `node.set_hidden(HiddenBy::FLIGHT, true)`. It is seen again when
// nobody hides it any more.
#pragma once

#include <cstdint>

namespace HiddenBy {

inline constexpr std::uint32_t ITSELF = 1;  // as `set_visible` has it
inline constexpr std::uint32_t OPENING = 2;
inline constexpr std::uint32_t FLIGHT = 4;  // the light ball carries the body
inline constexpr std::uint32_t UNSEEN = 8;  // a spell, from all others
inline constexpr std::uint32_t DISGUISE = 16;
inline constexpr std::uint32_t FORM = 32;  // a creature is drawn in its place

}  // namespace HiddenBy
