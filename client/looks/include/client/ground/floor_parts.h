// A floor in parts, by what it takes to paint them.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "client/ground/ground_look.h"
#include "client/ground/packed_cells.h"
#include "scene/mesh.h"

namespace GroundMesh {

// By what lies there: PLAIN is dry and flat and lies among its like, LEVEL is dry and flat, STEEP is dry. Few, since
// browsers make a shader for each before anybody comes in.
enum FloorPart : std::uint8_t { PLAIN, LEVEL, STEEP, WATER, ANY, PARTS };

inline constexpr std::string_view PART_NAMES[PARTS] = {"plain", "level", "steep", "water", "any"};

// The cells and sides that are shown: a copy, for any thread.
PackedArea shown_in(const GroundLook::CellPictures& pictures);

// A mesh with a surface for each part that there is, which has its name. On any thread.
std::shared_ptr<Mesh> in_parts(const Surface& floor, const PackedArea& packed, int width);

}  // namespace GroundMesh
