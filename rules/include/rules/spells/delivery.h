// How a spell reaches those whom it works on.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <ostream>
#include <string_view>

enum class Delivery : std::uint8_t { NONE, AHEAD, SELF, AREA, HOMING, NEAR, FAR, BURST };
inline constexpr std::array<Delivery, 7> DELIVERIES = {
    Delivery::AHEAD, Delivery::SELF, Delivery::AREA, Delivery::HOMING, Delivery::NEAR, Delivery::FAR, Delivery::BURST};

// On the wire and in files: "ahead", and nothing for none.
constexpr std::string_view word_of(Delivery delivery) {
    constexpr std::array<std::string_view, 8> WORDS = {"", "ahead", "self", "area", "homing", "near", "far", "burst"};
    return WORDS[static_cast<std::size_t>(delivery)];
}
constexpr Delivery delivery_named(std::string_view word) {  // none for any other word
    for (const Delivery delivery : DELIVERIES)
        if (word_of(delivery) == word) return delivery;
    return Delivery::NONE;
}
inline std::ostream& operator<<(std::ostream& out, Delivery delivery) { return out << word_of(delivery); }
