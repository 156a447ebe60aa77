// Plain pieces, triangle by triangle, for models of which every measure is told.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "scene/mesh_builder.h"

// The front of each triangle lies where its normals point, in whatever order the corners come. What is to be seen from
// both sides is added twice.
namespace MeshKit {

struct Corner {
    glm::vec3 at;
    glm::vec3 normal;
    glm::vec2 uv{0};
    Colour colour{};
};

constexpr Colour lighter(const Colour& colour, float by) { return colour.mixed({1, 1, 1, colour.a}, by); }
constexpr Colour darker(const Colour& colour, float by) { return colour.mixed({0, 0, 0, colour.a}, by); }
constexpr float turns(int part, int of) { return 2 * PI * static_cast<float>(part) / static_cast<float>(of); }
glm::vec3 turned(const glm::vec3& v, float yaw);

void tri(MeshBuilder& on, const Corner& a, const Corner& b, const Corner& c);
void quad(MeshBuilder& on, const Corner& a, const Corner& b, const Corner& c, const Corner& d);

void box(MeshBuilder& on, const glm::vec3& centre, const glm::vec3& size, const Colour& colour, float yaw = 0);
// From one end to the other. With `stripes` every second segment has that colour.
void cyl(MeshBuilder& on, const glm::vec3& a, const glm::vec3& b, float radius_a, float radius_b, int segments,
         const Colour& colour, const Colour& stripes = {0, 0, 0, 0}, bool caps = true);
inline void open_cyl(MeshBuilder& on, const glm::vec3& a, const glm::vec3& b, float radius_a, float radius_b,
                     int segments, const Colour& colour) {
    cyl(on, a, b, radius_a, radius_b, segments, colour, {0, 0, 0, 0}, false);
}
void tube(MeshBuilder& on, const std::vector<glm::vec3>& points, float radius, int segments, const Colour& colour);
void sphere(MeshBuilder& on, const glm::vec3& centre, float radius, int rings, int segments, const Colour& colour);
void pyramid(MeshBuilder& on, const glm::vec3& base, const glm::vec3& size, const Colour& colour);

// A net over a ball: `corner` tells where its points lie, from the top ring down and around each. Poles that are no
// single points want all of their triangles.
using NetCorner = std::function<Corner(int ring, int segment)>;
void net(MeshBuilder& on, int rings, int segments, const NetCorner& corner, bool whole_poles = false);
glm::vec3 out_of_ball(int ring, int rings, float around);  // the way there from its middle

std::shared_ptr<Mesh> finish(MeshBuilder& on);  // equal corners become one

}  // namespace MeshKit
