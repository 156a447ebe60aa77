// What others ask of the ground: how high it is, where it ends, and what each cell is, packed for the shaders.
#pragma once

#include <array>
#include <cstdint>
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

// Four bytes for each cell: the place of its tile across and down, its marks, and its level + 1.
enum CellMark : std::uint8_t { MARK_LIQUID = 1, MARK_MOUNTAIN = 2, MARK_RAMP = 4, MARK_HOLE = 8 };
inline constexpr std::uint8_t HOLE_LEVEL_BYTE = 255;
std::vector<std::uint8_t> pack_cells(const AreaGrid& grid);
void pack_cell_into(std::vector<std::uint8_t>& bytes, const AreaGrid& grid, const Cell& cell);

// Four bytes for each cell, with a bit for each neighbour that is its shore (for dry ground: lava beside it), a brink,
// higher, or needed to paint it. In the order west, east, north, south, and the corners from the north-west on.
std::vector<std::uint8_t> pack_sides(const std::vector<std::uint8_t>& cells, int width, int height);
// The colour of each cell's liquid, and how much of what lies around it is liquid. Dry cells have their neighbours'
// colour, so that mixing them stains no shore.
std::vector<std::uint8_t> pack_liquids(const std::vector<std::uint8_t>& cells, int width, int height);

}  // namespace GroundMesh
