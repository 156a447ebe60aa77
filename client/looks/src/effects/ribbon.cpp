/*
 * Builds strips along a path for a piece to be drawn with. run sweeps two strips that cross at
 * right angles, so the ribbon has width from more sides, and adds them to those of earlier runs.
 * piece then makes one mesh of all that has been gathered.
 */
#include "client/effects/ribbon.h"

#include <algorithm>

namespace {

// Across the way, and as little turned as can be, or the strip would be twisted at sharp corners.
glm::vec3 carried_along(const glm::vec3& side, const glm::vec3& way) {
    const glm::vec3 across = side - way * glm::dot(side, way);
    return glm::length(across) > 0.01f ? glm::normalize(across) : side;
}

}  // namespace

// Needs at least two points, since the share of the way is divided by the number of stretches.
Ribbon& Ribbon::run(const std::vector<glm::vec3>& through, float width, End end) {
    const std::size_t last = through.size() - 1;
    const auto way_at = [&](std::size_t i) {
        // A middle point takes the direction from its neighbour before to the one after, which
        // softens corners; the ends have just one neighbour.
        const glm::vec3 way = through[std::min(i + 1, last)] - through[i > 0 ? i - 1 : 0];
        return glm::length(way) > 1e-4f ? glm::normalize(way) : glm::vec3(0, 1, 0);
    };
    const glm::vec3 begins = way_at(0), flat = glm::cross(begins, glm::vec3(0, 1, 0));
    glm::vec3 side = glm::length(flat) > 0.01f ? glm::normalize(flat) : glm::vec3(1, 0, 0);
    for (std::size_t i = 0; i <= last; ++i) {
        const glm::vec3 way = way_at(i);
        side = carried_along(side, way);
        const float along = static_cast<float>(i) / static_cast<float>(last);
        // Tapers slowly at first: a pointed ribbon has three quarters of its width half way along
        // and none at the end.
        const float half = width / 2 * (end == End::POINTED ? 1 - along * along : 1);
        const auto corner = static_cast<std::uint32_t>(_strips.positions.size());
        for (const glm::vec3& off : {side, glm::cross(side, way)})
            for (const float edge : {0.0f, 1.0f}) {
                _strips.positions.push_back(through[i] + off * (half * (2 * edge - 1)));
                _strips.uvs.emplace_back(along, edge);
            }
        if (i == last) break;
        // Each point adds four corners, two per strip, so the same corner of the next point lies 4
        // further on, and 0, 1, 5 and 0, 5, 4 fill the stretch between.
        for (const std::uint32_t from : {corner, corner + 2})
            for (const std::uint32_t next : {0, 1, 5, 0, 5, 4}) _strips.indices.push_back(from + next);
    }
    return *this;
}

Piece Ribbon::piece(const Colour& colour) const {
    Piece made(Piece::RIBBON, colour, {}, 1);
    made.ribbon = Mesh::make(_strips);
    return made;
}
