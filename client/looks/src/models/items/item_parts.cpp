/*
 * Makes the building blocks that item recipes share. Most draw into a Kit the caller owns; along()
 * returns a matrix, and star(), disc() and heart() return flat outlines for plate(). Pieces that
 * point somewhere, such as crystals and blooms, are first drawn upright along y in a Kit of their
 * own and then added through along(). Others, such as mounds and horns, go straight into the
 * caller's Kit. Nothing is remembered between calls.
 */
#include <cmath>

#include "item_shapes.h"

// Only the direction counts: the matrix turns and moves but doesn't stretch, so callers measure
// the length themselves, as crystal() does. The two places must differ, or normalize() has no
// direction to work with. Straight up leaves the axes unturned.
glm::mat4 ItemShapes::along(const glm::vec3& from, const glm::vec3& to) {
    const glm::vec3 up = glm::normalize(to - from);
    // The helper axis must not be parallel to up, or the cross product vanishes; near z it changes
    // to -y.
    const glm::vec3 other = std::abs(up.z) < 0.9f ? glm::vec3(0, 0, 1) : glm::vec3(0, -1, 0);
    const glm::vec3 side = glm::normalize(glm::cross(up, other));
    return {glm::vec4(side, 0), glm::vec4(up, 0), glm::vec4(glm::cross(side, up), 0), glm::vec4(from, 1)};
}

void ItemShapes::crystal(Kit& on, const glm::vec3& foot, const glm::vec3& tip, float radius, const Colour& colour,
                         int sides) {
    const float tall = glm::distance(foot, tip);
    // Widens to its full radius at 68% of the height, then closes to a point. The profile has no
    // floor, so the foot wants something over it.
    on.add(Kit().cut({{radius * 0.8f, 0}, {radius, tall * 0.68f}, {0, tall}}, colour, sides), along(foot, tip));
}

void ItemShapes::spark(Kit& on, const glm::vec3& at, float size, const Colour& colour) {
    on.add(Kit().plate(star(4, size, size * 0.32f), 0, size * 0.32f, colour),
           placement(at, {1.1f, 0, 0}, glm::vec3(1)));
}

void ItemShapes::berry(Kit& on, const glm::vec3& at, float size, const Colour& colour) {
    on.ball(at, glm::vec3(size), colour, 0, 4, 7);
}

void ItemShapes::crumb(Kit& on, const glm::vec3& at, const glm::vec3& radii, const Colour& colour) {
    on.lump(at, radii, colour, 0, 0, false, 0);
}

void ItemShapes::rock(Kit& on, const glm::vec3& at, const glm::vec3& radii, const Colour& colour, int seed) {
    on.lump(at, radii, colour, 0.16f, seed, true, 1);
}

void ItemShapes::mound(Kit& on, const glm::vec3& foot, const glm::vec3& size, const Colour& colour) {
    // Rings run from a top of zero width down to the foot; aside shifts the upper ones off centre,
    // while the lowest stays on it.
    const auto ring = [&](float up, float out, float aside) -> SoftRing {
        return {foot + size * glm::vec3(aside, up, -aside), out * glm::vec2(size.x, size.z), colour};
    };
    on.skin({ring(1, 0, 0.1f), ring(0.84f, 0.42f, 0.06f), ring(0.45f, 0.8f, -0.05f), ring(0, 1, 0)}, 10);
}

void ItemShapes::cube(Kit& on, const glm::vec3& foot, float size, float yaw, const Colour& colour) {
    // The corners of a square lie 0.7071 of its side from the middle, so a size of 0.15 gets a
    // radius of 0.106.
    const float radius = size * 0.7071f;
    on.add(Kit().cut({{radius, 0}, {radius, size}, {0, size}}, colour, 4, 0.08f),
           placement(foot, {0, yaw, 0}, glm::vec3(1)));
}

void ItemShapes::band(Kit& on, const glm::mat4& placed, float radius, float wide, float thick, const Colour& colour) {
    const float half = wide / 2;
    on.add(Kit().cut({{radius, -half}, {radius + thick, 0}, {radius, half}, {radius, -half}}, colour, 12), placed);
}

void ItemShapes::stalk(Kit& on, const std::vector<glm::vec3>& path, float radius, const Colour& colour) {
    on.tube(path, radius, radius * 0.8f, colour, 0, 4);
}

void ItemShapes::horn(Kit& on, const std::vector<glm::vec3>& path, float from_radius, float to_radius,
                      const Colour& colour, const Colour& ridge) {
    std::vector<SoftRing> rings;
    // The path needs two points or more: with one, last is 0 and the share along the path becomes
    // 0 / 0.
    const std::size_t last = path.size() - 1;
    for (std::size_t i = 0; i <= last; ++i) {
        const glm::vec3 way = path[std::min(i + 1, last)] - path[i > 0 ? i - 1 : 0];
        const float radius =
            glm::mix(from_radius, to_radius, static_cast<float>(i) / static_cast<float>(last)) * (i % 2 ? 0.88f : 1.0f);
        // The ring tilts with the path; one leading straight down gives atan2(0, 1) = 0, no tilt.
        rings.push_back({path[i], glm::vec2(radius), i % 2 ? ridge : colour, 0, 0, std::atan2(-way.z, -way.y)});
    }
    // Rings of zero width close both ends and take the tilt of their neighbours.
    rings.insert(rings.begin(), {path.front(), {0, 0}, ridge, 0, 0, rings.front().tip});
    rings.push_back({path.back(), {0, 0}, colour, 0, 0, rings.back().tip});
    on.skin(rings, 7);
}

void ItemShapes::bloom(Kit& on, const glm::vec3& at, const glm::vec3& towards, const Petals& petals) {
    Kit open;
    // A width of 0.03 at a reach of 0.045 gives 0.106, so the sides lie 0.159 turns from a petal's
    // middle; five petals stand 0.2 apart and overlap.
    const float half = petals.width / petals.reach / 2 / PI;  // in turns, at the tip
    for (int i = 0; i < petals.count; ++i) {
        const float turns = static_cast<float>(i) / static_cast<float>(petals.count);
        open.sheet({0, 0, 0}, around(turns - half * 1.5f, petals.reach * 0.65f, petals.lift * 0.8f),
                   around(turns, petals.reach, petals.lift),
                   around(turns + half * 1.5f, petals.reach * 0.65f, petals.lift * 0.8f),
                   i % 2 ? petals.colour : lit(petals.colour, 0.15f));
    }
    on.add(open, along(at, at + towards));
}

std::vector<glm::vec2> ItemShapes::star(int points, float outer, float inner, float turn) {
    std::vector<glm::vec2> outline;
    for (int i = 0; i < points * 2; ++i) {
        const float angle = turn + PI * static_cast<float>(i) / static_cast<float>(points);
        // Even corners are the tips, the first towards -y; five points give ten corners 36 degrees
        // apart.
        outline.push_back((i % 2 ? inner : outer) * glm::vec2(std::sin(angle), -std::cos(angle)));
    }
    return outline;
}

std::vector<glm::vec2> ItemShapes::disc(float radius, int corners) {
    std::vector<glm::vec2> outline;
    for (int i = 0; i < corners; ++i) {
        const float angle = 2 * PI * static_cast<float>(i) / static_cast<float>(corners);
        outline.emplace_back(std::cos(angle) * radius, std::sin(angle) * radius);
    }
    return outline;
}

// Mirrored about x = 0: 1.1 sizes wide and one size long towards -y, with the notch at -0.8.
std::vector<glm::vec2> ItemShapes::heart(float size) {
    std::vector<glm::vec2> outline;
    for (const glm::vec2& at : {glm::vec2(0, 0),
                                {0.42f, -0.38f},
                                {0.55f, -0.72f},
                                {0.42f, -0.98f},
                                {0.18f, -1.0f},
                                {0, -0.8f},
                                {-0.18f, -1.0f},
                                {-0.42f, -0.98f},
                                {-0.55f, -0.72f},
                                {-0.42f, -0.38f}})
        outline.push_back(at * size);
    return outline;
}
