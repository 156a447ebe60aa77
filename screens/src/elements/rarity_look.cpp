#include "screens/elements/rarity_look.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using TevUI::rgb;

const std::array<RarityLook, 6> RarityLook::ALL = {{
    {.tier = "abundant",
     .pad = 5,
     .c0 = rgb(0x4f6694),
     .c1 = rgb(0x6f88b6),
     .c2 = rgb(0x3e5078),
     .plate = {rgb(0x5a6d8c), rgb(0x3e4d66), rgb(0xf2f4f8)},
     .tile_border = rgb(0x4a6cb0)},
    {.tier = "common",
     .pad = 5,
     .c0 = rgb(0xa0622a),
     .c1 = rgb(0xd89a5c),
     .c2 = rgb(0x6a3612),
     .lines = {{{rgb(0xf0c48e), 3, 1}}},
     .plate = {rgb(0xa0622a), rgb(0xe0a868), rgb(0xfdf6e6)},
     .tile_border = rgb(0xa0622a)},
    {.tier = "uncommon",
     .pad = 6,
     .c0 = rgb(0xa6aeb6),
     .c1 = rgb(0xd8dde2),
     .c2 = rgb(0x707a85),
     .plate = {rgb(0xd5dbe0), rgb(0x6e7882), rgb(0x2c3640)},
     .tile_border = rgb(0xdfe4ea)},
    {.tier = "rare",
     .pad = 7,
     .c0 = rgb(0xe1aa36),
     .c1 = rgb(0xfbe08f),
     .c2 = rgb(0xb47a14),
     .glow = rgb(0xf0b429, 0.4f),
     .glow_size = 8,
     .plate = {rgb(0xf0b429), rgb(0x7a4a0e), rgb(0x4a2c06)},
     .tile_border = rgb(0xf0b429)},
    {.tier = "legendary",
     .pad = 9,
     .mode = 1,
     .c0 = rgb(0xc2461a),
     .c1 = rgb(0xffd86b),
     .c2 = rgb(0x6e1e0c),
     .period = 4,
     .glow = rgb(0xf06e1e, 0.85f),
     .glow_size = 26,
     .lines = {{{rgb(0x4a1406), 0, 2}, {rgb(0xf0b429), 7, 2}}},
     .plate = {rgb(0x8a2a10), rgb(0xf0b429), rgb(0xffd36b)},
     .tile_border = rgb(0xf07a1e),
     .tile_glow = {1, 0.45f, 0.1f, 1},
     .tile_glow_size = 10},
    {.tier = "mythical",
     .pad = 10,
     .mode = 2,
     .c0 = rgb(0xf0b429),
     .c1 = rgb(0xffffff),
     .c2 = rgb(0xc0c8d0),
     .period = 7,
     .glow = {1, 0.93f, 0.78f, 0.85f},
     .glow_size = 24,
     .lines = {{{rgb(0xe4ebf2), 6, 2}, {rgb(0xf0b429), 8, 2}}},
     .plate = {rgb(0x2a2135), rgb(0xf0b429), rgb(0xf5d98a)},
     .tile_border = rgb(0xf0b429),
     .tile_glow = {1, 0.92f, 0.75f, 0.9f},
     .tile_glow_size = 9,
     .has_rainbow = true},
}};

const RarityLook& RarityLook::of(std::string_view tier) {
    const auto found =
        std::find_if(ALL.begin(), ALL.end(), [tier](const RarityLook& look) { return look.tier == tier; });
    return found == ALL.end() ? ALL[1] : *found;
}

RainbowRing::RainbowRing(float radius, float width) : _radius(radius), _width(width) { fill(); }

void RainbowRing::paint(Pen& pen) {
    const Path ring = path({{0, 0}, pen.size()}, _radius, _width);
    pen.polyline(ring.points, ring.colours, _width);
}

RainbowRing::Path RainbowRing::path(const Rect& box, float radius, float width) {
    static constexpr std::array<Colour, 7> RAINBOW = {{{0.91f, 0.25f, 0.24f},
                                                       {0.96f, 0.55f, 0.16f},
                                                       {0.94f, 0.71f, 0.16f},
                                                       {0.18f, 0.76f, 0.49f},
                                                       {0.23f, 0.53f, 1},
                                                       {0.61f, 0.36f, 0.9f},
                                                       {0.9f, 0.92f, 0.94f}}};
    constexpr int ON_CORNER = 5, ON_EDGE = 7;
    const float round = std::min(radius, std::min(box.size.x, box.size.y) / 2);
    const Rect line = box.grown(-width / 2);
    const glm::vec2 low = line.at + round, high = line.end() - round;
    const glm::vec2 centres[] = {{high.x, low.y}, high, {low.x, high.y}, low};  // clockwise from the top right

    Path ring;
    const auto go_to = [&ring](const glm::vec2 to, int steps) {
        const glm::vec2 from = ring.points.back();
        for (int i = 1; i <= steps; ++i)
            ring.points.push_back(glm::mix(from, to, static_cast<float>(i) / static_cast<float>(ON_EDGE + 1)));
    };
    for (int corner = 0; corner < 4; ++corner)
        for (int i = 0; i < ON_CORNER; ++i) {
            const float quarters = static_cast<float>(corner) - 1 + static_cast<float>(i) / (ON_CORNER - 1);
            const float angle = quarters * std::numbers::pi_v<float> / 2;
            const glm::vec2 at = centres[corner] + round * glm::vec2(std::cos(angle), std::sin(angle));
            if (i == 0 && corner > 0) go_to(at, ON_EDGE);
            ring.points.push_back(at);
        }
    go_to(ring.points.front(), ON_EDGE + 1);

    std::vector<float> way{0};
    for (std::size_t i = 1; i < ring.points.size(); ++i)
        way.push_back(way.back() + glm::distance(ring.points[i - 1], ring.points[i]));
    for (const float gone : way) {
        const float at = gone / std::max(way.back(), 0.001f) * RAINBOW.size();
        const auto which = static_cast<std::size_t>(at);
        const Colour& from = RAINBOW[which % RAINBOW.size()];
        ring.colours.push_back(from.mixed(RAINBOW[(which + 1) % RAINBOW.size()], at - std::floor(at)));
    }
    return ring;
}
