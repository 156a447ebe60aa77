#include "client/travel/island_layout.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace {

constexpr float PUSH = 2;
constexpr int MOST_PUSHES = 60;
constexpr float NO_WAY = 0.0001f;

// From one area toward the other. What has the same place on the map goes east.
struct Bearing {
    glm::vec2 direction{1, 0};
    float far = 0;  // on the map
};

Bearing way_to(const IslandLayout::Plot& here, const IslandLayout::Plot& other) {
    const glm::vec2 by = other.map - here.map;
    const float far = glm::length(by);
    return far > NO_WAY ? Bearing{by / far, far} : Bearing{};
}

glm::vec3 origin_at(const IslandLayout::Plot& here, const IslandLayout::Plot& other, const Bearing& way,
                    float distance) {
    const glm::vec2 corner = glm::vec2(here.size - other.size) * 0.5f + way.direction * distance;
    return {corner.x, 0, corner.y};
}

float distance_to(const IslandLayout::Plot& here, const IslandLayout::Plot& other, const Bearing& way) {
    return std::max(way.far * IslandLayout::MAP_SCALE, IslandLayout::clearance(here.size, other.size, way.direction));
}

}  // namespace

float IslandLayout::clearance(const glm::ivec2& size, const glm::ivec2& other, const glm::vec2& direction) {
    float least = std::numeric_limits<float>::max();
    for (int axis = 0; axis < 2; ++axis)
        if (std::abs(direction[axis]) > NO_WAY)
            least =
                std::min(least, (static_cast<float>(size[axis] + other[axis]) / 2 + GAP) / std::abs(direction[axis]));
    return least;
}

bool IslandLayout::overlap(const glm::vec3& origin, const glm::ivec2& size, const glm::vec3& other_origin,
                           const glm::ivec2& other_size, float margin) {
    const auto meet = [margin](float from, int length, float other, int other_length) {
        return from - margin < other + static_cast<float>(other_length) &&
               other < from + static_cast<float>(length) + margin;
    };
    return meet(origin.x, size.x, other_origin.x, other_size.x) && meet(origin.z, size.y, other_origin.z, other_size.y);
}

std::vector<glm::vec3> IslandLayout::origins(const Plot& here, const std::vector<Plot>& others) {
    std::vector<std::pair<long, std::size_t>> nearest;  // how far, and which
    for (std::size_t i = 0; i < others.size(); ++i)
        nearest.emplace_back(std::lround(way_to(here, others[i]).far / NO_WAY), i);
    std::sort(nearest.begin(), nearest.end());

    std::vector<glm::vec3> origins(others.size());
    for (auto turn = nearest.begin(); turn != nearest.end(); ++turn) {
        const Plot& plot = others[turn->second];
        const Bearing way = way_to(here, plot);
        float distance = distance_to(here, plot, way);
        glm::vec3& origin = origins[turn->second];
        origin = origin_at(here, plot, way, distance);
        const auto is_crowded = [&] {
            return std::any_of(nearest.begin(), turn, [&](const auto& one) {
                return overlap(origin, plot.size, origins[one.second], others[one.second].size, GAP);
            });
        };
        for (int push = 0; push < MOST_PUSHES && is_crowded(); ++push)
            origin = origin_at(here, plot, way, distance += PUSH);
    }
    return origins;
}
