#include "client/control/overlook.h"

#include <algorithm>
#include <cmath>
#include <glm/glm.hpp>
#include <limits>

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
    const auto surface = [&](const glm::vec2& at) {
        const Cell cell{static_cast<int>(std::round(at.x)), static_cast<int>(std::round(at.y))};
        return grid.has_ground(cell) ? GroundMesh::surface_at(grid, _landforms, at.x, at.y)
                                     : -std::numeric_limits<float>::infinity();
    };
    const glm::vec2 from(feet.x, feet.z), way = glm::vec2(place.x, place.z) - from;
    // Whoever wades in mud shows above it, however deep the feet are.
    const float length = glm::length(way), chest = std::max(feet.y, surface(from)) + CHEST;
    if (length < STEP) return place.y;
    const float own = (place.y - chest) / length;
    float steep = own;
    for (float far = STEP; far < length + STEP && chest + steep * far < _highest + CLEAR; far += STEP)
        steep = std::max(steep, (surface(from + way * (far / length)) + CLEAR - chest) / far);
    return chest + std::min(steep, std::max(own, STEEPEST)) * length;
}
