// How a spell reaches those whom it works on.
#pragma once

#include <cstdint>
#include <ostream>
#include <string_view>

enum class Delivery : std::uint8_t { NONE, AHEAD, SELF, AREA, HOMING, NEAR, FAR, BURST };

// On the wire and in files: "ahead", and nothing for none.
constexpr std::string_view word_of(Delivery delivery) {
    switch (delivery) {
        case Delivery::NONE:
            break;
        case Delivery::AHEAD:
            return "ahead";
        case Delivery::SELF:
            return "self";
        case Delivery::AREA:
            return "area";
        case Delivery::HOMING:
            return "homing";
        case Delivery::NEAR:
            return "near";
        case Delivery::FAR:
            return "far";
        case Delivery::BURST:
            return "burst";
    }
    return "";
}
constexpr Delivery delivery_named(std::string_view word) {  // none for any other word
    for (std::uint8_t i = 1; !word_of(Delivery{i}).empty(); ++i)
        if (word_of(Delivery{i}) == word) return Delivery{i};
    return Delivery::NONE;
}
inline std::ostream& operator<<(std::ostream& out, Delivery delivery) { return out << word_of(delivery); }
