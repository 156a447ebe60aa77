// A floor in parts, by what it takes to paint them.
#pragma once

#include <array>
#include <cstdint>

#include "scene/mesh.h"
#include "scene/picture.h"

namespace GroundMesh {

// LEVEL is dry and flat, with no liquid beside it; PLAIN lies among its like, too.
enum FloorPart : std::uint8_t { SHAPED, LEVEL, PLAIN, PARTS };

// With the area's packed cells and sides.
std::array<Surface, PARTS> parts_of(const Surface& floor, const Picture& cells, const Picture& sides);

}  // namespace GroundMesh
