// Sizes of the 3D world. The centre of cell (x, y) stands at (x, height, y).
#pragma once

#include "rules/world/cell.h"
#include "scene/space.h"

namespace Units {

inline constexpr float CELL_3D = 1.0f;  // the engine's unit too: a place in cells is a place in the world
inline constexpr float LEVEL_HEIGHT = 1.0f;
inline constexpr float ENTITY_SINK = 0.5f;  // of a body in plain water

// How far mountain ground is lifted, and how much more for each step from its edge.
inline constexpr float MOUNTAIN_HEIGHT = 1.2f;
inline constexpr float MOUNTAIN_STACK_STEP = 1.1f;
inline constexpr float BOULDER_HEIGHT = 0.7f;
inline constexpr float BOULDER_STACK_STEP = 0.6f;
inline constexpr float CRATER_DIP = 0.5f;  // of a crater's floor below its ring

// Where a body stands that has that slot of the cell.
glm::vec3 cell_to_world(const Cell& cell, float y, int slot = 0);
Cell cell_of(const glm::vec3& place);

}  // namespace Units
