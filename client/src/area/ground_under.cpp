#include "client/area/ground_under.h"

#include "client/area/footing.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/ground/ground_heights.h"
#include "client/units.h"

namespace {

std::optional<glm::vec2> meet(const Ray& ray, float y) {
    glm::vec3 point;
    return ray.meets_height(y, point) ? std::optional(glm::vec2(point.x, point.z)) : std::nullopt;
}

}  // namespace

std::optional<glm::vec2> GroundUnder::point(const glm::vec2& at) const {
    return meet(_client.scene->camera().ray(at), _client.footing->standing_y(_client.me.cell));
}

std::optional<Cell> GroundUnder::cell(const glm::vec2& at) const {
    constexpr int TRIES = 3;
    const AreaGrid& grid = *_client.area.grid;
    const auto cell_at = [](const glm::vec2& place) { return Units::cell_of({place.x, 0, place.y}); };
    const auto first = point(at);
    if (!first || !grid.in_bounds(cell_at(*first))) return std::nullopt;
    Cell cell = cell_at(*first);
    const Ray ray = _client.scene->camera().ray(at);
    for (int i = 0; i < TRIES; ++i) {
        const auto hit = meet(ray, GroundMesh::surface_height(grid, cell));
        if (!hit || cell_at(*hit) == cell || !grid.in_bounds(cell_at(*hit))) break;
        cell = cell_at(*hit);
    }
    return cell;
}
