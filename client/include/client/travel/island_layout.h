// Where neighbouring areas float around the one that the player is in: as the world map has them, but apart.
#pragma once

#include <vector>

#include "scene/space.h"

namespace IslandLayout {

inline constexpr float MAP_SCALE = 0.5f;  // cells for each unit of the world map
inline constexpr float GAP = 6;           // of open sky between any two, in cells

struct Plot {
    glm::ivec2 size{0};  // in cells
    glm::vec2 map{0};    // of its middle
};

// The least distance between two middles along a direction at which the areas are that far apart.
float clearance(const glm::ivec2& size, const glm::ivec2& other, const glm::vec2& direction);
// Whether two areas that begin there overlap, when the first is that much wider on each side.
bool overlap(const glm::vec3& origin, const glm::ivec2& size, const glm::vec3& other_origin,
             const glm::ivec2& other_size, float margin = 0);
// The nearest come first, and push the others out.
std::vector<glm::vec3> origins(const Plot& here, const std::vector<Plot>& others);

}  // namespace IslandLayout
