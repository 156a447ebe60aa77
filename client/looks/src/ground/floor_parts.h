// A floor in parts, by what it takes to paint them.
#pragma once

#include <array>
#include <cstdint>

#include "scene/mesh.h"
#include "scene/picture.h"

namespace GroundMesh {

// By what lies there. LEVEL is dry and flat, PLAIN lies among its like, too, and LAVA lights what is beside it.
enum FloorPart : std::uint8_t { ANY, PLAIN, LEVEL, SLOPE, ROCK, WATER, LAVA, PARTS };

// With the area's packed cells and sides.
std::array<Surface, PARTS> parts_of(const Surface& floor, const Picture& cells, const Picture& sides);

}  // namespace GroundMesh
