// A floor in parts, by what it takes to paint them.
#pragma once

#include <array>
#include <cstdint>

#include "scene/mesh.h"
#include "scene/picture.h"

namespace GroundMesh {

// By what lies there: PLAIN is dry and flat and lies among its like, LEVEL is dry and flat, STEEP is dry. Few, since
// browsers make a shader for each before anybody comes in.
enum FloorPart : std::uint8_t { PLAIN, LEVEL, STEEP, WATER, ANY, PARTS };

// With the area's packed cells and sides.
std::array<Surface, PARTS> parts_of(const Surface& floor, const Picture& cells, const Picture& sides);

}  // namespace GroundMesh
