#include "client/ground/lattice.h"

#include <algorithm>
#include <array>

#include "rules/world/ground_types.h"

namespace {

constexpr float OFFSETS[GroundMesh::SUB] = {0.0f, 0.25f, 0.5f, 0.75f};
constexpr float FLAT_WITHIN = 0.0001f;
constexpr Colour NO_COLOUR{1, 0, 1, 1};

// The cells along one axis that a lattice line touches, the one before it first.
struct LineTouches {
    int cell[2];
    float at[2];
    int count;

    LineTouches(int i, int cells) {
        if (i >= cells * GroundMesh::SUB) {
            cell[0] = cells - 1, at[0] = 1, count = 1;
        } else if (i % GroundMesh::SUB != 0) {
            cell[0] = i / GroundMesh::SUB, at[0] = OFFSETS[i % GroundMesh::SUB], count = 1;
        } else {
            count = 0;
            const int after = i / GroundMesh::SUB;
            if (after > 0) cell[count] = after - 1, at[count] = 1, ++count;
            cell[count] = after, at[count] = 0, ++count;
        }
    }
};

float rise(AreaGrid::RampDir climbs, float x, float y) {
    switch (climbs) {
        case AreaGrid::RAMP_NORTH:
            return 1 - y;
        case AreaGrid::RAMP_EAST:
            return x;
        case AreaGrid::RAMP_SOUTH:
            return y;
        case AreaGrid::RAMP_WEST:
            return 1 - x;
        default:
            return 0;
    }
}

const Colour& colour_of(int kw) {
    static const auto colours = [] {
        std::array<Colour, 65> all;
        all[0] = {0, 0, 0, 0};
        for (int i = 1; i <= 64; ++i)
            all[static_cast<std::size_t>(i)] = Colour::from_hex(GroundTypes::ground_of(i).colour).value_or(NO_COLOUR);
        return all;
    }();
    return colours[static_cast<std::size_t>(kw)];
}

}  // namespace

float GroundMesh::lattice_coord(int i, int count) {
    if (i >= count * SUB) return static_cast<float>(count) - 0.5f;
    return static_cast<float>(i / SUB) - 0.5f + OFFSETS[i % SUB];
}

GroundMesh::Touches GroundMesh::touching_cells(const AreaGrid& grid, int i, int j) {
    const LineTouches across(i, grid.width), down(j, grid.height);
    Touches touches;
    for (int a = 0; a < across.count; ++a)
        for (int d = 0; d < down.count; ++d)
            if (const Cell cell(across.cell[a], down.cell[d]); grid.ground[grid.index_of(cell)] != 0)
                touches.list[touches.count++] = {cell, across.at[a], down.at[d]};
    return touches;
}

AreaGrid::RampDir GroundMesh::corner_dir(const AreaGrid& grid, const Cell& cell, AreaGrid::RampDir climbs) {
    if (climbs == AreaGrid::RAMP_NONE) return AreaGrid::RAMP_NONE;
    const bool upright = climbs == AreaGrid::RAMP_NORTH || climbs == AreaGrid::RAMP_SOUTH;
    const Step first = upright ? Step{1, 0} : Step{0, -1};
    for (const Step& aside : {first, -first}) {
        const Cell next = cell + aside;
        if (grid.has_ground(next) && grid.level_at(next) == grid.level_at(cell) + 1)
            return AreaGrid::dir_of_delta(aside);
    }
    return AreaGrid::RAMP_NONE;
}

float GroundMesh::cell_height_at(const AreaGrid& grid, const Cell& cell, float x, float y) {
    const float height = static_cast<float>(grid.level_at(cell)) * Units::LEVEL_HEIGHT -
                         static_cast<float>(GroundTypes::sink_of(grid.ground_at(cell)));
    const AreaGrid::RampDir climbs = grid.ramp_dir_at(cell);
    if (climbs == AreaGrid::RAMP_NONE) return height;
    return height + std::max(rise(climbs, x, y), rise(corner_dir(grid, cell, climbs), x, y)) * Units::LEVEL_HEIGHT;
}

float GroundMesh::vertex_height(const AreaGrid& grid, int i, int j) {
    const Touches touches = touching_cells(grid, i, j);
    if (touches.count == 0) return 0;
    float highest = std::numeric_limits<float>::lowest();
    for (const Touch& touch : touches) highest = std::max(highest, cell_height_at(grid, touch.cell, touch.x, touch.y));
    return highest;
}

float GroundMesh::floor_height(const AreaGrid& grid, const Landforms& landforms, int i, int j) {
    return vertex_height(grid, i, j) + vertex_lift(grid, landforms, i, j);
}

glm::vec3 GroundMesh::floor_point(const AreaGrid& grid, const Landforms& landforms, int i, int j) {
    return {lattice_coord(i, grid.width), floor_height(grid, landforms, i, j), lattice_coord(j, grid.height)};
}

Colour GroundMesh::cell_colour(const AreaGrid& grid, const Cell& cell) { return colour_of(grid.ground_at(cell)); }

Colour GroundMesh::vertex_colour(const AreaGrid& grid, int i, int j) {
    const Touches touches = touching_cells(grid, i, j);
    if (touches.count == 0) return NO_COLOUR;
    glm::vec4 sum(0);
    for (const Touch& touch : touches) {
        const Colour colour = cell_colour(grid, touch.cell);
        sum += glm::vec4(colour.r, colour.g, colour.b, colour.a);
    }
    sum /= static_cast<float>(touches.count);
    return {sum.r, sum.g, sum.b, sum.a};
}

CellRect GroundMesh::whole(const AreaGrid& grid) { return {0, 0, grid.width, grid.height}; }

CellRect GroundMesh::clipped(const CellRect& rect, const AreaGrid& grid) {
    const int left = std::max(rect.x, 0), top = std::max(rect.y, 0);
    return {left, top, std::max(std::min(rect.x + rect.width, grid.width) - left, 0),
            std::max(std::min(rect.y + rect.height, grid.height) - top, 0)};
}

FloorArrays GroundMesh::build(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect, bool full) {
    const CellRect core = clipped(rect, grid);
    const CellRect span = full ? clipped({core.x - 1, core.y - 1, core.width + 2, core.height + 2}, grid) : core;

    FloorArrays floor;
    floor.columns = span.width * SUB + 1;
    floor.rows = span.height * SUB + 1;
    floor.origin = {span.x * SUB, span.y * SUB};
    const auto count = static_cast<std::size_t>(floor.columns) * static_cast<std::size_t>(floor.rows);
    floor.vertices.reserve(count);
    floor.uvs.reserve(count);
    if (full) floor.colours.reserve(count);
    for (int j = floor.origin.y; j < floor.origin.y + floor.rows; ++j)
        for (int i = floor.origin.x; i < floor.origin.x + floor.columns; ++i) {
            const glm::vec3 point = floor_point(grid, landforms, i, j);
            floor.vertices.push_back(point);
            floor.uvs.emplace_back(point.x, point.z);
            if (full) floor.colours.push_back(vertex_colour(grid, i, j));
        }

    floor.indices = cell_indices(grid, floor.vertices, span, core);
    floor.core_indices = floor.indices.size();
    if (span != core) {
        const auto around = cell_indices(grid, floor.vertices, span, span, core);
        floor.indices.insert(floor.indices.end(), around.begin(), around.end());
    }
    return floor;
}

// Whether the cell may show more of the lattice than its corners. Where it can't be told from the cell itself, it does.
bool GroundMesh::is_shaped(const AreaGrid& grid, const Cell& cell) {
    if (grid.ramp_dir_at(cell) != AreaGrid::RAMP_NONE || is_landform(grid.ground_at(cell))) return true;
    const float height = cell_height_at(grid, cell, 0.5f, 0.5f);
    for (const int j : {cell.y, cell.y + 1})
        for (const int i : {cell.x, cell.x + 1})
            if (std::abs(vertex_height(grid, i * SUB, j * SUB) - height) > FLAT_WITHIN) return true;
    return false;
}

std::vector<std::uint32_t> GroundMesh::cell_indices(const AreaGrid& grid, const std::vector<glm::vec3>& vertices,
                                                    const CellRect& span, const CellRect& cells, const CellRect& skip) {
    std::vector<std::uint32_t> indices;
    const auto columns = static_cast<std::uint32_t>(span.width * SUB + 1);
    const auto add_quad = [&](std::uint32_t a, std::uint32_t across, std::uint32_t down) {
        indices.insert(indices.end(), {a, a + across, a + down, a + across, a + across + down, a + down});
    };
    // A neighbour with more points on the shared edge, or a wall below it, would leave cracks that the sky shines
    // through. So that edge takes them all, as a fan from the cell's middle.
    const auto add_flat = [&](const Cell& cell, std::uint32_t first) {
        const std::array<std::uint32_t, 4> corners = {first, first + SUB, first + SUB + SUB * columns,
                                                      first + SUB * columns};
        const std::array<Step, 4> sides = {Step{0, -1}, Step{1, 0}, Step{0, 1}, Step{-1, 0}};
        std::array<bool, 4> plain;
        std::transform(sides.begin(), sides.end(), plain.begin(), [&](const Step& side) {
            const Cell next = cell + side;
            return grid.has_ground(next) && !is_shaped(grid, next);
        });
        if (std::all_of(plain.begin(), plain.end(), [](bool is) { return is; }))
            return add_quad(first, SUB, SUB * columns);
        const std::uint32_t middle = first + SUB / 2 + SUB / 2 * columns;
        for (std::size_t i = 0; i < sides.size(); ++i) {
            const int from = static_cast<int>(corners[i]), to = static_cast<int>(corners[(i + 1) % sides.size()]);
            const int steps = plain[i] ? 1 : SUB, step = (to - from) / steps;
            for (int k = 0; k < steps; ++k) {
                const auto point = static_cast<std::uint32_t>(from + k * step);
                indices.insert(indices.end(), {middle, point, static_cast<std::uint32_t>(from + (k + 1) * step)});
            }
        }
    };
    const auto is_flat = [&](std::uint32_t first) {
        const float height = vertices[first].y;
        for (std::uint32_t j = 0; j <= SUB; ++j)
            for (std::uint32_t i = 0; i <= SUB; ++i)
                if (std::abs(vertices[first + j * columns + i].y - height) > FLAT_WITHIN) return false;
        return true;
    };
    for (int y = cells.y; y < cells.y + cells.height; ++y)
        for (int x = cells.x; x < cells.x + cells.width; ++x) {
            if (skip.holds({x, y}) || !grid.has_ground({x, y})) continue;
            const std::uint32_t first = static_cast<std::uint32_t>((y - span.y) * SUB) * columns +
                                        static_cast<std::uint32_t>((x - span.x) * SUB);
            if (is_flat(first)) {
                add_flat({x, y}, first);
                continue;
            }
            for (std::uint32_t j = 0; j < SUB; ++j)
                for (std::uint32_t i = 0; i < SUB; ++i) add_quad(first + j * columns + i, 1, columns);
        }
    return indices;
}

int GroundMesh::patch_heights(const AreaGrid& grid, const Landforms& landforms, std::vector<glm::vec3>& vertices,
                              const CellRect& span, const std::vector<Cell>& cells) {
    const int columns = span.width * SUB + 1;
    std::vector<bool> done(vertices.size());
    int count = 0;
    for (const Cell& cell : cells) {
        if (!span.holds(cell)) continue;
        const int first_i = (cell.x - span.x) * SUB, first_j = (cell.y - span.y) * SUB;
        for (int j = first_j; j <= first_j + SUB; ++j)
            for (int i = first_i; i <= first_i + SUB; ++i) {
                const auto at = static_cast<std::size_t>(j * columns + i);
                if (done[at]) continue;
                done[at] = true;
                vertices[at].y = floor_height(grid, landforms, span.x * SUB + i, span.y * SUB + j);
                ++count;
            }
    }
    return count;
}
