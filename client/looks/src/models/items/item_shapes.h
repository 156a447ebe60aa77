// The shapes of items, by family. They stand on the origin, fit into a good third of a cell, and are read from above as
// well as from the front.
#pragma once

#include "../thing_shapes.h"

namespace ItemShapes {

using namespace ThingShapes;

std::span<const Shape> gems();
std::span<const Shape> rocks();
std::span<const Shape> flowers();
std::span<const Shape> fruits();
std::span<const Shape> waters();
std::span<const Shape> finds();

// --- What several of them are made of ---

// Takes what is drawn along y from one place towards another.
glm::mat4 along(const glm::vec3& from, const glm::vec3& to);

// Grown between two places, with a point at its end.
void crystal(Kit& on, const glm::vec3& foot, const glm::vec3& tip, float radius, const Colour& colour, int sides = 6);
void spark(Kit& on, const glm::vec3& at, float size, const Colour& colour);  // a small star of light
void berry(Kit& on, const glm::vec3& at, float size, const Colour& colour);
void crumb(Kit& on, const glm::vec3& at, const glm::vec3& radii, const Colour& colour);
void rock(Kit& on, const glm::vec3& at, const glm::vec3& radii, const Colour& colour, int seed);
// A heap with a flat foot.
void mound(Kit& on, const glm::vec3& foot, const glm::vec3& size, const Colour& colour);
void cube(Kit& on, const glm::vec3& foot, float size, float yaw, const Colour& colour);
void band(Kit& on, const glm::mat4& placed, float radius, float wide, float thick, const Colour& colour);
void stalk(Kit& on, const std::vector<glm::vec3>& path, float radius, const Colour& colour);
// Wound in the plane of y and z, from its thick end on, with ridges.
void horn(Kit& on, const std::vector<glm::vec3>& path, float from_radius, float to_radius, const Colour& colour,
          const Colour& ridge);

struct Petals {
    int count = 5;
    float reach = 0.1f, width = 0.06f;
    float lift = 0.02f;  // of their tips
    Colour colour{};
};
void bloom(Kit& on, const glm::vec3& at, const glm::vec3& towards, const Petals& petals);

std::vector<glm::vec2> star(int points, float outer, float inner, float turn = 0);
std::vector<glm::vec2> disc(float radius, int corners);
std::vector<glm::vec2> heart(float size);  // its point lies in the origin

inline constexpr Colour SNOW{0.95f, 0.97f, 1.0f}, INK{0.16f, 0.13f, 0.2f}, SUNSHINE{1, 0.9f, 0.45f};
inline constexpr Colour STALK{0.42f, 0.62f, 0.3f}, CLAY{0.72f, 0.46f, 0.33f};

}  // namespace ItemShapes
