#include "client/ground/ground_heights.h"

#include <algorithm>
#include <cmath>

#include "rules/world/ground_types.h"

namespace {

// The lattice lines on both sides of a place along one axis of so many cells.
struct Between {
    int line;
    float share;

    Between(float at, int cells) {
        const int cell = std::clamp(static_cast<int>(std::floor(at + 0.5f)), 0, cells - 1);
        const float steps = std::clamp(at + 0.5f - static_cast<float>(cell), 0.0f, 1.0f) * GroundMesh::SUB;
        const int step = std::min(static_cast<int>(steps), GroundMesh::SUB - 1);
        line = cell * GroundMesh::SUB + step;
        share = steps - static_cast<float>(step);
    }
};

}  // namespace

float GroundMesh::surface_height(const AreaGrid& grid, const Cell& cell) {
    return cell_height_at(grid, cell, 0.5f, 0.5f);
}

float GroundMesh::standing_height(const AreaGrid& grid, const Cell& cell) {
    const Ground& ground = GroundTypes::ground_of(grid.ground_at(cell));
    const float surface = surface_height(grid, cell);
    return ground.kind == Ground::Kind::LIQUID ? surface + static_cast<float>(ground.sink - ground.wade) : surface;
}

float GroundMesh::surface_at(const AreaGrid& grid, const Landforms& landforms, float x, float z) {
    const Between across(x, grid.width), down(z, grid.height);
    const auto along_x = [&](int j) {
        const float west = floor_height(grid, landforms, across.line, j);
        return west + (floor_height(grid, landforms, across.line + 1, j) - west) * across.share;
    };
    const float north = along_x(down.line);
    return north + (along_x(down.line + 1) - north) * down.share;
}

float GroundMesh::lake_edge(const AreaGrid& grid, const Landforms& landforms, const CellSet& own,
                            const glm::vec2& origin, const glm::vec2& dir, float level, float step, float max_r) {
    float edge = 0.1f;
    for (float r = step; r <= max_r; r += step) {
        const glm::vec2 at = origin + dir * r;
        if (!own.contains({static_cast<int>(std::round(at.x)), static_cast<int>(std::round(at.y))})) break;
        if (surface_at(grid, landforms, at.x, at.y) >= level - 0.01f) break;
        edge = r;
    }
    return edge;
}
