// What the parts of the moon well share: how it is measured.
#pragma once

#include <cmath>

#include "client/models/mesh_kit.h"

namespace MoonWell {

inline constexpr float SHAFT = 0.375f;  // its inner radius
inline constexpr float WATER_Y = 0.7f;
inline constexpr float PILLAR_X = 0.52f;
inline constexpr float COURSE = 0.1875f;                      // of stones, one above the other
inline constexpr float SPRING_Y = 0.22f + 7 * COURSE + 0.1f;  // the arch's middle
inline constexpr float KEYSTONE = 0.68f;                      // its outer radius
inline constexpr float CAP_Y = SPRING_Y + KEYSTONE + 0.07f;
inline constexpr float AXLE_Y = 1.3f;

inline glm::vec3 ring(float angle, float radius, float y) {
    return {radius * std::cos(angle), y, radius * std::sin(angle)};
}

std::shared_ptr<Mesh> build_stone();

}  // namespace MoonWell
