#include "rules/things/character_seed.h"

#include <cstdint>

#include "core/text.h"

std::string CharacterSeed::generate(Random chance) {
    std::string seed(SEED_LENGTH, '0');
    for (char& digit : seed) digit = chance.pick(HEX_CHARS);
    return seed;
}

bool CharacterSeed::is_valid(std::string_view seed) {
    return seed.size() == SEED_LENGTH && seed.find_first_not_of(HEX_CHARS) == std::string_view::npos;
}

Colour CharacterSeed::tint_for(std::string_view seed) {
    if (seed.empty()) return {0.6F, 0.6F, 0.6F};
    std::uint64_t hash = 5381;
    for (const char32_t point : Text::to_code_points(seed)) hash = (hash * 33 + point) & 0x7fffffff;
    return Colour::from_hsv(static_cast<float>(hash % 360) / 360.0F, 0.7F, 0.85F);
}
