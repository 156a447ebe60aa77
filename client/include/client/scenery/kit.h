// The mesh kit: lit, coloured pieces that are added to a surface under construction.
#pragma once

#include <vector>

#include "scene/mesh_builder.h"

// The front of each triangle lies where its normals point, in whatever order the corners come.
namespace Kit {

struct Corner {
    glm::vec3 at;
    glm::vec3 normal;
    glm::vec2 uv{0};
    Colour colour{};
};

Colour lighter(const Colour& colour, float by);
Colour darker(const Colour& colour, float by);

void tri(MeshBuilder& on, const Corner& a, const Corner& b, const Corner& c);
void quad(MeshBuilder& on, const Corner& a, const Corner& b, const Corner& c, const Corner& d);

void box(MeshBuilder& on, const glm::vec3& centre, const glm::vec3& size, const Colour& colour, float yaw = 0);
// From one end to the other. With `stripes` every second segment has that colour.
void cyl(MeshBuilder& on, const glm::vec3& a, const glm::vec3& b, float radius_a, float radius_b, int segments,
         const Colour& colour, const Colour& stripes = {0, 0, 0, 0}, bool caps = true);
void tube(MeshBuilder& on, const std::vector<glm::vec3>& points, float radius, int segments, const Colour& colour);
void sphere(MeshBuilder& on, const glm::vec3& centre, float radius, int rings, int segments, const Colour& colour);
void pyramid(MeshBuilder& on, const glm::vec3& base, const glm::vec3& size, const Colour& colour);

}  // namespace Kit
