/*
 * Works out how a tinted body looks from the element behind a kw: a colour bright enough to see, a
 * second tone that stands out from it, and the place of its pattern in PATTERNS. tint_of reads the
 * kw from a body's statuses and passes it to look_of, which puts the three together.
 */
#include "client/spells/tint_looks.h"

#include <algorithm>

#include "rules/spells/spells.h"
#include "rules/world/ground_types.h"

namespace {

constexpr float LEAST_VALUE = 0.62f, DARK = 0.3f;
constexpr Colour NEARLY_WHITE{0.969f, 0.969f, 0.957f};

float light_of(const Colour& colour) { return 0.2126f * colour.r + 0.7152f * colour.g + 0.0722f * colour.b; }

Colour times(const Colour& colour, float by) { return {colour.r * by, colour.g * by, colour.b * by, colour.a}; }

}  // namespace

Colour TintLooks::colour_of(int kw) {
    const Element* const element = GroundTypes::element_of(kw);
    const Colour own = element ? Colour::from_hex(element->colour).value_or(hex("808080")) : hex("808080");
    const float value = std::max({own.r, own.g, own.b});
    if (value >= LEAST_VALUE) return own;
    // Scaling all channels alike keeps the hue: (0.31, 0.155, 0) is doubled to (0.62, 0.31, 0).
    // Black has nothing to scale and would divide by zero, so it becomes grey.
    return value > 0 ? times(own, LEAST_VALUE / value) : Colour{LEAST_VALUE, LEAST_VALUE, LEAST_VALUE};
}

Colour TintLooks::tone_of(const Colour& colour) {
    const Colour dark = times(colour, DARK);
    // Takes whichever tone lies further off in lightness. A grey of 0.62 gets the dark one (0.43
    // against 0.35), and a grey of 0.5 gets the near white (0.35 against 0.47).
    return light_of(colour) - light_of(dark) > light_of(NEARLY_WHITE) - light_of(colour) ? dark : NEARLY_WHITE;
}

int TintLooks::pattern_of(int kw) {
    const auto* const known = std::find(std::begin(PATTERNS), std::end(PATTERNS), Spells::pattern_of(kw));
    // An unknown pattern shares place 0 with the first one listed.
    return known == std::end(PATTERNS) ? 0 : static_cast<int>(known - std::begin(PATTERNS));
}

TintLook TintLooks::look_of(int kw) {
    const Colour colour = colour_of(kw);
    return {colour, tone_of(colour), pattern_of(kw)};
}

std::optional<TintLook> TintLooks::tint_of(const Statuses& statuses) {
    const Status* const tint = statuses.find(Statuses::TINTED);
    const int kw = tint ? int_of<int>(tint->data, "kw") : 0;
    return kw > 0 ? std::optional(look_of(kw)) : std::nullopt;
}
