// The floor as surfaces to draw. Pure, as all that makes them.
#pragma once

#include <vector>

#include "client/ground/lattice.h"
#include "client/ground/packed_cells.h"
#include "scene/mesh.h"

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

std::shared_ptr<Mesh> mesh_from_arrays(Surface arrays);  // without surfaces for an empty one

}  // namespace GroundMesh
