#include "core/colour.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "core/numbers.h"
#include "core/text.h"

std::optional<Colour> Colour::from_hex(std::string_view text) {
    if (text.starts_with('#')) text.remove_prefix(1);
    const bool single = text.size() == 3 || text.size() == 4;
    if (!single && text.size() != 6 && text.size() != 8) return std::nullopt;
    const std::size_t width = single ? 1 : 2;
    float parts[4] = {1, 1, 1, 1};
    for (std::size_t i = 0; i * width < text.size(); ++i) {
        const char* begin = text.data() + i * width;
        unsigned number = 0;
        if (std::from_chars(begin, begin + width, number, 16).ptr != begin + width) return std::nullopt;
        parts[i] = static_cast<float>(single ? number * 17 : number) / 255.0f;
    }
    return Colour{parts[0], parts[1], parts[2], parts[3]};
}

std::string Colour::to_hex(bool with_alpha) const {
    std::string text;
    for (const float part : {r, g, b, a})
        text += Text::format("%02x", static_cast<int>(Numbers::hold_between(part, 0.0f, 1.0f) * 255.0f + 0.5f));
    return with_alpha ? text : text.substr(0, 6);
}

Colour Colour::from_hsv(float hue, float saturation, float value) {
    const auto part = [&](float turned) {
        const float place = std::fmod(turned + hue * 6, 6.0f);
        return value * (1 - saturation * Numbers::hold_between(std::min(place, 4 - place), 0.0f, 1.0f));
    };
    return {part(5), part(3), part(1)};
}
