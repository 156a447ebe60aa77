// Points, turns and boxes of the 3D world: right-handed, y up, x east, z south, one cell is 1.0.
#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/constants.hpp>
#include <limits>
#include <numbers>

inline constexpr float PI = std::numbers::pi_v<float>;

// The yaw that makes a model, which faces +z, look toward (dx, dz).
float yaw_toward(float dx, float dz);

// Scaled, then turned by Ry · Rx · Rz, then moved.
glm::mat4 placement(const glm::vec3& position, const glm::vec3& turn, const glm::vec3& scale);

// The parts of a placement again. A sheared matrix loses its shear.
struct Placement {
    glm::vec3 position{0};
    glm::vec3 turn{0};
    glm::vec3 scale{1};
    static Placement of(const glm::mat4& matrix);
};

// For normals: the inverse transpose, up to its length.
glm::mat3 normal_matrix(const glm::mat4& matrix);

struct Box {
    glm::vec3 low{std::numeric_limits<float>::max()};
    glm::vec3 high{std::numeric_limits<float>::lowest()};

    static Box around(const glm::vec3& centre, const glm::vec3& size) {
        return {centre - size * 0.5f, centre + size * 0.5f};
    }
    bool empty() const { return low.x > high.x; }
    glm::vec3 size() const { return empty() ? glm::vec3(0) : high - low; }
    glm::vec3 centre() const { return empty() ? glm::vec3(0) : (low + high) * 0.5f; }

    void add(const glm::vec3& point) {
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    void add(const Box& other) {
        if (other.empty()) return;
        low = glm::min(low, other.low);
        high = glm::max(high, other.high);
    }
    Box widened(float by) const { return empty() ? *this : Box{low - by, high + by}; }
    Box moved(const glm::mat4& by) const;  // the box around the moved box
    friend bool operator==(const Box& a, const Box& b) { return a.low == b.low && a.high == b.high; }
};

struct Ray {
    glm::vec3 from{0};
    glm::vec3 along{0, 0, -1};  // of length 1

    // Where it meets the level plane at a height, if it does so ahead.
    bool meets_height(float y, glm::vec3& point) const;
};
