// How high the ground is: where one stands, floats and lies.
#pragma once

#include "client/ground/lattice.h"

namespace GroundMesh {

// Of the ground at a cell's centre: where things lie or float.
float surface_height(const AreaGrid& grid, const Cell& cell);
// Of a body's feet: below the surface of what it wades in.
float standing_height(const AreaGrid& grid, const Cell& cell);
// Of the drawn floor at a place in the world, landforms too.
float surface_at(const AreaGrid& grid, const Landforms& landforms, float x, float z);
// How far from `origin` a lake of that level reaches along `dir`, without leaving its own cells.
float lake_edge(const AreaGrid& grid, const Landforms& landforms, const CellSet& own, const glm::vec2& origin,
                const glm::vec2& dir, float level, float step, float max_r);

}  // namespace GroundMesh
