// The eight trigrams: two make an element, and one is the nature of a spell or a creature.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <ostream>
#include <string_view>

enum class Trigram : std::uint8_t { HEAVEN, LAKE, FIRE, THUNDER, WIND, WATER, MOUNTAIN, EARTH, NONE };
inline constexpr std::array<Trigram, 8> TRIGRAMS = {Trigram::HEAVEN,   Trigram::LAKE, Trigram::FIRE,
                                                    Trigram::THUNDER,  Trigram::WIND, Trigram::WATER,
                                                    Trigram::MOUNTAIN, Trigram::EARTH};

// In files: "heaven", and nothing for none.
constexpr std::string_view word_of(Trigram trigram) {
    constexpr std::array<std::string_view, 9> WORDS = {"heaven", "lake",     "fire",  "thunder", "wind",
                                                       "water",  "mountain", "earth", ""};
    return WORDS[static_cast<std::size_t>(trigram)];
}
constexpr Trigram trigram_named(std::string_view word) {  // none for any other word
    for (const Trigram trigram : TRIGRAMS)
        if (word_of(trigram) == word) return trigram;
    return Trigram::NONE;
}
inline std::ostream& operator<<(std::ostream& out, Trigram trigram) { return out << word_of(trigram); }
