#include "client/control/overlook.h"

#include <algorithm>
#include <glm/glm.hpp>

#include "client/ground/ground_heights.h"

namespace {

constexpr float STEP = 0.5f, CLEAR = 0.3f;
constexpr float CHEST = 0.8f;
constexpr float STEEPEST = 2.5f;  // that a mountain can make the way up to the camera

}  // namespace

void Overlook::_survey(const AreaGrid& grid) {
    _ground = grid.ground;
    _landforms = GroundMesh::landform_parts(grid);
    _highest = 0;
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x)
            _highest =
                std::max(_highest, GroundMesh::surface_height(grid, {x, y}) + _landforms.lifts[grid.index_of({x, y})]);
}

float Overlook::height_over(const AreaGrid& grid, const glm::vec3& feet, const glm::vec3& place) {
    if (_ground != grid.ground || !_landforms.fit(grid)) _survey(grid);
    const glm::vec2 from(feet.x, feet.z), way = glm::vec2(place.x, place.z) - from;
    const float length = glm::length(way), chest = feet.y + CHEST;
    if (length < STEP) return place.y;
    const float own = (place.y - chest) / length;
    float steep = own;
    for (float far = STEP; far < length + STEP && chest + steep * far < _highest + CLEAR; far += STEP) {
        const glm::vec2 at = from + way * (far / length);
        if (!grid.has_ground({static_cast<int>(std::round(at.x)), static_cast<int>(std::round(at.y))})) continue;
        steep = std::max(steep, (GroundMesh::surface_at(grid, _landforms, at.x, at.y) + CLEAR - chest) / far);
    }
    return chest + std::min(steep, std::max(own, STEEPEST)) * length;
}
