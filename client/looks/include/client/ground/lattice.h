// The floor of an area: a lattice over its cells, how high each point stands, and the triangles between them.
// All of it is pure, so it runs on any thread that has a grid of its own. What is drawn is layer 0.
#pragma once

#include <cstdint>
#include <vector>

#include "client/ground/landforms.h"
#include "client/units.h"
#include "core/colour.h"
#include "rules/world/area_grid.h"
#include "scene/space.h"

// A lattice of points, row by row, and triangles over it.
struct FloorArrays {
    std::vector<glm::vec3> vertices;
    std::vector<Colour> colours;  // of a full floor
    std::vector<glm::vec2> uvs;
    std::vector<std::uint32_t> indices;
    int columns = 0, rows = 0;
    std::size_t core_indices = 0;  // the rest belongs to cells around it, and only serves the normals
    glm::ivec2 origin{0};          // of the first point, in the area's lattice
};

namespace GroundMesh {

inline constexpr int SUB = 4;  // steps of the lattice along a cell's side

// A cell that a lattice point touches, and where in the cell the point lies: from 0 in its north-west to 1.
struct Touch {
    Cell cell;
    float x = 0, y = 0;
};
struct Touches {
    Touch list[4];
    int count = 0;
    const Touch* begin() const { return list; }
    const Touch* end() const { return list + count; }
};

float lattice_coord(int i, int count);                       // of the i-th line over so many cells
Touches touching_cells(const AreaGrid& grid, int i, int j);  // those with ground

float cell_height_at(const AreaGrid& grid, const Cell& cell, float x, float y);
// The second way in which a ramp climbs, where it turns a corner.
AreaGrid::RampDir corner_dir(const AreaGrid& grid, const Cell& cell, AreaGrid::RampDir climbs);
float vertex_height(const AreaGrid& grid, int i, int j);  // without landforms
float floor_height(const AreaGrid& grid, const Landforms& landforms, int i, int j);
glm::vec3 floor_point(const AreaGrid& grid, const Landforms& landforms, int i, int j);

Colour cell_colour(const AreaGrid& grid, const Cell& cell);
Colour vertex_colour(const AreaGrid& grid, int i, int j);

CellRect whole(const AreaGrid& grid);
CellRect clipped(const CellRect& rect, const AreaGrid& grid);

// A full floor has colours, and the triangles of one more cell around it, so that normals agree where floors meet.
FloorArrays build(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect, bool full);
bool is_shaped(const AreaGrid& grid, const Cell& cell);
// Of the cells' triangles, into the points of `span`. Flat cells among their like take two, holes none.
std::vector<std::uint32_t> cell_indices(const AreaGrid& grid, const std::vector<glm::vec3>& vertices,
                                        const CellRect& span, const CellRect& cells, const CellRect& skip = {});
// Brings the points of those cells to the height that they have now; how many there were.
int patch_heights(const AreaGrid& grid, const Landforms& landforms, std::vector<glm::vec3>& vertices,
                  const CellRect& span, const std::vector<Cell>& cells);

}  // namespace GroundMesh
