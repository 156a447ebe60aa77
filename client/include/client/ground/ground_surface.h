// What others ask of the ground: how high it is, and where it ends.
#pragma once

#include <array>
#include <vector>

#include "client/ground/ground_mesh.h"

// A side of the ground that faces a hole or the world's edge.
struct RimSide {
    Cell cell;
    Step normal;  // out of the ground
    bool liquid = false;
    std::array<glm::vec3, GroundMesh::SUB + 1> top;  // from left to right, as seen from outside
};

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

inline constexpr std::array<Step, 4> RIM_NORMALS = {Step{0, -1}, Step{1, 0}, Step{0, 1}, Step{-1, 0}};
std::vector<RimSide> rim_sides(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect);

}  // namespace GroundMesh
