/*
 * Builds transforms from position, turn and scale, takes them apart again, and derives what
 * normals, boxes and rays need. placement turns about z first, then x, then y, and Placement::of
 * reads the angles back in that order, so the two have to change together.
 */
#include "scene/space.h"

#include <cmath>

// 0 faces along +z and a quarter turn faces +x: dx 1 and dz 0 give half pi.
float yaw_toward(float dx, float dz) { return std::atan2(dx, dz); }

glm::mat4 placement(const glm::vec3& position, const glm::vec3& turn, const glm::vec3& scale) {
    glm::mat4 m(1);
    if (turn == glm::vec3(0)) {
        m[0][0] = scale.x;
        m[1][1] = scale.y;
        m[2][2] = scale.z;
    } else {
        const float sx = std::sin(turn.x), cx = std::cos(turn.x);
        const float sy = std::sin(turn.y), cy = std::cos(turn.y);
        const float sz = std::sin(turn.z), cz = std::cos(turn.z);
        m[0] = glm::vec4(cy * cz + sy * sx * sz, cx * sz, cy * sx * sz - sy * cz, 0) * scale.x;
        m[1] = glm::vec4(sy * sx * cz - cy * sz, cx * cz, sy * sz + cy * sx * cz, 0) * scale.y;
        m[2] = glm::vec4(sy * cx, -sx, cy * cx, 0) * scale.z;
    }
    m[3] = glm::vec4(position, 1);
    return m;
}

Placement Placement::of(const glm::mat4& matrix) {
    Placement placed;
    placed.position = glm::vec3(matrix[3]);
    glm::vec3 x(matrix[0]), y(matrix[1]), z(matrix[2]);
    placed.scale = {glm::length(x), glm::length(y), glm::length(z)};
    // Negating all three turns a mirrored basis into a plain rotation. A scale of -2, 2, 2 comes
    // back as -2, -2, -2 with a turn that makes up for it.
    if (glm::dot(glm::cross(x, y), z) < 0) placed.scale = -placed.scale;  // a turn can't mirror
    if (placed.scale.x != 0) x /= placed.scale.x;
    if (placed.scale.y != 0) y /= placed.scale.y;
    if (placed.scale.z != 0) z /= placed.scale.z;
    // Here the cosine of the turn about x is nearly 0, so z.x and z.z vanish and tell no angle.
    if (std::abs(z.y) > 0.99999f) {  // straight up or down: the turn about z is told by the one about y
        placed.turn = {z.y > 0 ? -glm::half_pi<float>() : glm::half_pi<float>(), std::atan2(-x.z, x.x), 0};
    } else {
        placed.turn = {std::asin(-z.y), std::atan2(z.x, z.z), std::atan2(x.y, y.y)};
    }
    return placed;
}

glm::mat3 normal_matrix(const glm::mat4& matrix) {
    const glm::vec3 x(matrix[0]), y(matrix[1]), z(matrix[2]);
    // Cofactors are the inverse transpose times the determinant, so a scale of 0 needs no
    // division. The sign of the determinant is taken out below, as a mirror would flip the
    // normals. Their lengths aren't 1.
    const glm::mat3 cofactors(glm::cross(y, z), glm::cross(z, x), glm::cross(x, y));
    return glm::dot(cofactors[0], x) < 0 ? -cofactors : cofactors;
}

Box Box::moved(const glm::mat4& by) const {
    if (empty()) return *this;
    const glm::vec3 half = (high - low) * 0.5f;
    const glm::vec3 middle = glm::vec3(by * glm::vec4((low + high) * 0.5f, 1));
    // Absolute values add up the farthest reach of the turned edges: halves of 1 and 2 in x and y
    // become 2 and 1 after a quarter turn about z.
    const glm::vec3 reach =
        glm::abs(glm::vec3(by[0])) * half.x + glm::abs(glm::vec3(by[1])) * half.y + glm::abs(glm::vec3(by[2])) * half.z;
    return {middle - reach, middle + reach};
}

bool Ray::meets_height(float y, glm::vec3& point) const {
    // A level ray misses even when it lies at that height. `point` is left alone whenever the
    // answer is false.
    if (along.y == 0) return false;
    const float way = (y - from.y) / along.y;
    if (way < 0) return false;
    point = from + along * way;
    return true;
}
