// The shapes of furniture, plants and stones.
#pragma once

#include <cmath>
#include <span>
#include <string_view>

#include "client/models/kit.h"
#include "core/random.h"

namespace ThingShapes {

struct Drawing {
    Colour colour;  // of the kind
    int variant = 0;
    Kit body{};      // lit by the sun
    Kit polished{};  // the sun is seen in it
    Kit light{};     // shines by itself
};

struct Shape {
    std::string_view name;
    void (*draw)(Drawing& on);
    int variants = 1;  // of what grows: no two trees are alike
    float shines = 0;  // how far, over the ground
};

std::span<const Shape> plants();
std::span<const Shape> stones();
std::span<const Shape> furniture();

inline constexpr Colour BARK{0.45f, 0.32f, 0.22f}, WOOD{0.66f, 0.47f, 0.29f}, DARK_WOOD{0.42f, 0.28f, 0.18f};
inline constexpr Colour IRON{0.23f, 0.24f, 0.28f}, STONE{0.6f, 0.59f, 0.57f};
inline constexpr Colour CREAM{0.95f, 0.9f, 0.78f}, LEAF{0.36f, 0.6f, 0.27f}, GOLD{0.93f, 0.74f, 0.3f};
inline constexpr Colour LAMPLIGHT{1.0f, 0.88f, 0.55f}, FLAME{1.0f, 0.62f, 0.16f}, EMBER{1.0f, 0.36f, 0.12f};

inline glm::vec3 around(float turns, float reach, float y) {
    return {std::cos(turns * 2 * PI) * reach, y, std::sin(turns * 2 * PI) * reach};
}

}  // namespace ThingShapes
