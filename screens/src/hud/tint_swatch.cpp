/*
 * Paints a round, rimmed swatch of a tint with its pattern and keeps it for later calls. A pixel's
 * place is scaled to run from −1 to 1, so the pattern looks alike at any size.
 */
#include "screens/hud/tint_swatch.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "client/spells/tint_looks.h"
#include "client/theme/tev_ui.h"
#include "scene/texture.h"

namespace {

// Whether the other tone lies there; both run from −1 to 1, y downward.
bool is_toned(std::string_view pattern, float x, float y) {
    // Rounding down keeps the part from 0 up to 1 for negative numbers too: −0.25 gives 0.75.
    const auto part = [](float number) { return number - std::floor(number); };
    // The quarter centres a band on the middle, from y −0.25 to 0.25.
    if (pattern == "stripes") return part(y + 0.25f) < 0.5f;
    if (pattern == "checks") return (x >= 0) != (y >= 0);
    if (pattern != "spots") return false;
    constexpr float APART = 0.9f;
    const float row = std::floor(y / APART);
    // Every other row moves half a step. The sign is dropped first because fmod keeps it, and row
    // −1 would else count as even.
    const float shift = std::fmod(std::abs(row), 2.0f) > 0.5f ? 0.5f : 0;
    return glm::distance(glm::vec2(part(x / APART + shift), part(y / APART)), glm::vec2(0.5f)) < 0.3f;
}

std::shared_ptr<Texture> paint_swatch(int kw, int px) {
    constexpr float RIM_PX = 1.6f;
    const Colour colour = TintLooks::colour_of(kw), tone = TintLooks::tone_of(colour);
    const std::string_view pattern = TintLooks::PATTERNS[static_cast<std::size_t>(TintLooks::pattern_of(kw))];
    const float radius = static_cast<float>(px) / 2;
    Picture picture(px, px);
    for (int y = 0; y < px; ++y)
        for (int x = 0; x < px; ++x) {
            // The half takes the middle of the pixel: at 48 px, x 0 lies at −23.5.
            const glm::vec2 from_middle = glm::vec2(x, y) + 0.5f - radius;
            const float distance = glm::length(from_middle);
            const glm::vec2 at = from_middle / radius;
            const Colour& paint = distance > radius - RIM_PX      ? TevUI::GOLD_OUTLINE
                                  : is_toned(pattern, at.x, at.y) ? tone
                                                                  : colour;
            // Smooths the edge over one pixel: with radius 24, a distance of 23.5 is solid, 24 is
            // half clear and 24.5 is gone.
            picture.set_colour(x, y, paint.with_alpha(std::clamp(radius - distance + 0.5f, 0.0f, 1.0f)));
        }
    return Texture::make(std::move(picture));
}

}  // namespace

std::shared_ptr<Texture> TintSwatch::texture(int kw, int px) {
    static std::map<std::pair<int, int>, std::shared_ptr<Texture>> kept;
    // A new key gives an empty pointer, so each kw is painted once for each size and then shared
    // by its callers.
    std::shared_ptr<Texture>& swatch = kept[{kw, px}];
    if (!swatch) swatch = paint_swatch(kw, px);
    return swatch;
}
