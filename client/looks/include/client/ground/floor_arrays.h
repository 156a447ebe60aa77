// The floor as surfaces to draw. Pure, as all that makes them.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "client/ground/lattice.h"
#include "client/ground/packed_cells.h"
#include "scene/mesh.h"
#include "scene/picture.h"

// What a job hands over for a whole floor.
struct FloorWork {
    Surface arrays;
    GroundMesh::PackedArea cells;
};

namespace GroundMesh {

// The whole floor, with colours and smooth normals.
Surface ground_arrays(const AreaGrid& grid, const Landforms& landforms);
// It with places and triangles alone, which is all that the ground's shader needs.
Surface lean_arrays(const AreaGrid& grid, const Landforms& landforms);
Surface lean_arrays(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect);  // of one piece
// One piece of it; without ground it is empty. A lean one has neither colours nor normals.
Surface chunk_arrays(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect, bool full);
FloorWork floor_work(const AreaGrid& grid);

// By how much it takes to paint it: LEVEL is dry and flat, with no liquid beside it; PLAIN lies among its like, too.
enum FloorPart : std::uint8_t { SHAPED, LEVEL, PLAIN };
template <class T>
using FloorParts = std::array<T, 3>;

// A floor in its parts, with the area's packed cells and sides.
FloorParts<Surface> parts_of(const Surface& floor, const Picture& cells, const Picture& sides);

std::shared_ptr<Mesh> mesh_from_arrays(Surface arrays);  // without surfaces for an empty one

}  // namespace GroundMesh
