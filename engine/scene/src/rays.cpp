/*
 * Finds how far along a ray it first meets a box or a surface, in multiples of the length of
 * ray.along.
 */
#include "scene/rays.h"

#include <algorithm>
#include <cmath>
#include <limits>

// Narrows the stretch of the ray that lies between each pair of sides. From x = -2 along (1, 0,
// 0), a box from -1 to 1 gives 1 to 3, so the answer is 1. A start inside the box gives 0.
std::optional<float> meets(const Ray& ray, const Box& box) {
    constexpr float ALONG = 1e-6f;
    float near = 0, far = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < 3; ++axis) {
        if (std::abs(ray.along[axis]) < ALONG) {
            if (ray.from[axis] < box.low[axis] || ray.from[axis] > box.high[axis]) return std::nullopt;
            continue;
        }
        const float a = (box.low[axis] - ray.from[axis]) / ray.along[axis],
                    b = (box.high[axis] - ray.from[axis]) / ray.along[axis];
        near = std::max(near, std::min(a, b));
        far = std::min(far, std::max(a, b));
    }
    return near <= far ? std::optional(near) : std::nullopt;
}

std::optional<float> meets(const Ray& ray, const Surface& surface) {
    std::optional<float> nearest;
    for (std::size_t i = 0; i + 2 < surface.corner_count(); i += 3) {
        const glm::vec3& a = surface.positions[surface.corner(i)];
        const glm::vec3 ab = surface.positions[surface.corner(i + 1)] - a,
                        ac = surface.positions[surface.corner(i + 2)] - a, across = glm::cross(ray.along, ac);
        const float volume = glm::dot(ab, across);
        // The ray runs along the triangle's plane, or the triangle has no area. Either sign
        // passes, so both sides can be hit.
        if (volume == 0) continue;
        const glm::vec3 off = ray.from - a, over = glm::cross(off, ab);
        const float u = glm::dot(off, across) / volume, v = glm::dot(ray.along, over) / volume,
                    ahead = glm::dot(ac, over) / volume;
        if (u >= 0 && v >= 0 && u + v <= 1 && ahead >= 0 && (!nearest || ahead < *nearest)) nearest = ahead;
    }
    return nearest;
}
