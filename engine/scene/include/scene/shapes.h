// Primitive shapes, centred on their origin, with normals, UVs and their fronts outside.
#pragma once

#include "scene/mesh.h"

namespace Shapes {

std::shared_ptr<Mesh> box(const glm::vec3& size);
std::shared_ptr<Mesh> sphere(float radius, float height, int segments = 32, int rings = 16);
std::shared_ptr<Mesh> cylinder(float top_radius, float bottom_radius, float height, int segments = 32, int rings = 1);
std::shared_ptr<Mesh> tube(float top_radius, float bottom_radius, float height, int segments = 32, int rings = 1);
std::shared_ptr<Mesh> torus(float inner_radius, float outer_radius, int rings = 32, int ring_segments = 16);
std::shared_ptr<Mesh> disc(float radius, int segments = 32);                        // facing up
std::shared_ptr<Mesh> quad(const glm::vec2& size);                                  // facing +z
std::shared_ptr<Mesh> plane(const glm::vec2& size, int columns = 1, int rows = 1);  // facing up
std::shared_ptr<Mesh> pyramid(const glm::vec3& size);

}  // namespace Shapes
