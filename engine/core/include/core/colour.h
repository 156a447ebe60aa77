// A colour, as authored: sRGB with straight alpha.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct Colour {
    float r = 1, g = 1, b = 1, a = 1;

    // 3, 4, 6 or 8 hex digits, with or without "#".
    static std::optional<Colour> from_hex(std::string_view text);
    std::string to_hex(bool with_alpha = false) const;
    static Colour from_hsv(float hue, float saturation, float value);  // each from 0 to 1; the hue goes round

    constexpr Colour with_alpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Colour mixed(const Colour& to, float share) const {
        return {r + (to.r - r) * share, g + (to.g - g) * share, b + (to.b - b) * share, a + (to.a - a) * share};
    }
    friend constexpr bool operator==(const Colour&, const Colour&) = default;
};

// A colour that stands in the code.
inline Colour hex(std::string_view text) { return *Colour::from_hex(text); }
