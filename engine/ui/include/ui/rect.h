// Boxes of the 2D screen, in logical pixels, y down.
#pragma once

#include <glm/glm.hpp>

// Lengths at the four sides of a box.
struct Sides {
    float left = 0, top = 0, right = 0, bottom = 0;

    constexpr Sides() = default;
    constexpr Sides(float all) : left(all), top(all), right(all), bottom(all) {}
    constexpr Sides(float across, float down) : left(across), top(down), right(across), bottom(down) {}
    constexpr Sides(float left, float top, float right, float bottom)
        : left(left), top(top), right(right), bottom(bottom) {}

    constexpr float across() const { return left + right; }
    constexpr float down() const { return top + bottom; }
    constexpr Sides operator+(const Sides& more) const {
        return {left + more.left, top + more.top, right + more.right, bottom + more.bottom};
    }
    friend constexpr bool operator==(const Sides&, const Sides&) = default;
};

struct Rect {
    glm::vec2 at{0};
    glm::vec2 size{0};

    glm::vec2 end() const { return at + size; }
    glm::vec2 centre() const { return at + size * 0.5f; }
    bool empty() const { return size.x <= 0 || size.y <= 0; }
    bool holds(const glm::vec2& point) const {
        return point.x >= at.x && point.y >= at.y && point.x < at.x + size.x && point.y < at.y + size.y;
    }
    bool meets(const Rect& other) const {
        return at.x < other.end().x && other.at.x < end().x && at.y < other.end().y && other.at.y < end().y;
    }
    Rect grown(float by) const { return {at - by, size + by * 2}; }
    Rect moved(const glm::vec2& by) const { return {at + by, size}; }
    Rect without(const Sides& sides) const {
        return {at + glm::vec2(sides.left, sides.top), glm::max(size - glm::vec2(sides.across(), sides.down()), 0.0f)};
    }
    friend bool operator==(const Rect& a, const Rect& b) { return a.at == b.at && a.size == b.size; }
};
