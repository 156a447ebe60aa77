#include "client/area/ground_under.h"

#include "client/area/footing.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/ground/lattice.h"
#include "client/units.h"

std::optional<glm::vec2> GroundUnder::point(const glm::vec2& at) const {
    glm::vec3 point;
    const float height = _client.footing->standing_y(_client.me.cell);
    if (!_client.scene->camera().ray(at).meets_height(height, point)) return std::nullopt;
    return glm::vec2(point.x, point.z);
}

// Along the line of sight, to where it enters the ground from above.
std::optional<Cell> GroundUnder::cell(const glm::vec2& at) const {
    constexpr float STEP = 0.05f, FARTHEST = 100;
    const AreaGrid& grid = *_client.area.grid;
    const Ray ray = _client.scene->camera().ray(at);
    bool was_above = false;
    for (float far = 0; far < FARTHEST; far += STEP) {
        const glm::vec3 eye = ray.from + ray.along * far;
        const Cell cell = Units::cell_of(eye);
        if (!grid.in_bounds(cell)) continue;
        const glm::vec2 in_cell(eye.x - static_cast<float>(cell.x) + 0.5f, eye.z - static_cast<float>(cell.y) + 0.5f);
        const bool is_above = eye.y > GroundMesh::cell_height_at(grid, cell, in_cell.x, in_cell.y);
        if (was_above && !is_above) return cell;
        was_above = is_above;
    }
    return std::nullopt;
}
