// The seed of a character: a short random text from which all of its looks come that the player didn't choose.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "core/colour.h"
#include "core/random.h"

namespace CharacterSeed {

inline constexpr std::size_t SEED_LENGTH = 16;
inline constexpr std::string_view HEX_CHARS = "0123456789abcdef";

std::string generate(Random chance = Random::from_entropy());
bool is_valid(std::string_view seed);
Colour tint_for(std::string_view seed);  // grey without a seed

}  // namespace CharacterSeed
