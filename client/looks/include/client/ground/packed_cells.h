// What the shaders know of each cell, packed into bytes.
#pragma once

#include <cstdint>
#include <vector>

#include "rules/world/area_grid.h"

namespace GroundMesh {

// The place of its tile across and down, its marks, and its level + 1.
enum CellMark : std::uint8_t { MARK_LIQUID = 1, MARK_MOUNTAIN = 2, MARK_RAMP = 4, MARK_HOLE = 8 };
inline constexpr std::uint8_t HOLE_LEVEL_BYTE = 255;
std::vector<std::uint8_t> pack_cells(const AreaGrid& grid);
void pack_cell_into(std::vector<std::uint8_t>& bytes, const AreaGrid& grid, const Cell& cell);

// A cell's neighbours, in the order of their bits.
inline constexpr Step AROUND[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
// Which of them are its shore (of dry ground: lava), a brink (of liquid: another one), higher, or needed to paint it.
std::vector<std::uint8_t> pack_sides(const std::vector<std::uint8_t>& cells, int width, int height);
// The colour of each cell's liquid, and how wet it is all around, which tells where the shore is drawn. Dry cells have
// their neighbours' colour, so that mixing them stains no shore.
std::vector<std::uint8_t> pack_liquids(const std::vector<std::uint8_t>& cells, int width, int height);

// All of that.
struct PackedArea {
    std::vector<std::uint8_t> cells, sides, liquids;
    bool empty() const { return cells.empty(); }
};
PackedArea pack(const AreaGrid& grid);

}  // namespace GroundMesh
