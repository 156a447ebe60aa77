// What the creatures that the game builds are put together from.
#pragma once

#include <memory>
#include <vector>

#include "client/models/kit.h"
#include "scene/visual.h"

namespace CreatureParts {

inline constexpr Colour INK{0.17f, 0.13f, 0.2f}, WHITE{1, 1, 0.98f}, BONE{0.93f, 0.88f, 0.76f};
inline constexpr Colour ROSE{0.92f, 0.56f, 0.52f}, EMBERS{1, 0.62f, 0.16f}, HORN_GOLD{0.95f, 0.74f, 0.3f};

inline constexpr const char* FIRE = "fire";  // the part that burns

constexpr Colour fur(float shade) { return {shade, shade, shade}; }  // in the creature's own colour

// Built once, about its own middle, and then hung into every such creature.
struct Part {
    const char* name;
    std::shared_ptr<Mesh> mesh;
    glm::vec3 at;
};
using Parts = std::vector<Part>;

Part part(const char* name, const Kit& shape);
std::unique_ptr<Node3D> assemble(const Parts& parts, const Colour& skin);

void eyes(Kit& on, const glm::vec3& right, float size, const Colour& iris = INK);
Kit cone(const glm::vec3& from, const glm::vec3& to, float radius, const Colour& colour, float dyed = 0);
// Two that beat, from the right one, which is drawn about its joint.
void add_wings(Parts& to, const Kit& right, const glm::vec3& joint);
Kit leather_wing(float span, float depth);

}  // namespace CreatureParts
