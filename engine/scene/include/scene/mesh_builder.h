// Builds a surface corner by corner. Free of the renderer, so it runs on worker threads too.
#pragma once

#include "scene/mesh.h"

// What is set last holds for the corners that follow.
class MeshBuilder {
public:
    void set_colour(const Colour& colour) { _colour = colour; }
    void set_normal(const glm::vec3& normal) { _normal = normal; }
    void set_uv(const glm::vec2& uv) { _uv = uv; }
    void add_corner(const glm::vec3& at);  // every three are a triangle, its front where they run clockwise
    void add_triangle(const glm::vec3& a, const glm::vec3& b, const glm::vec3& c);

    std::size_t corner_count() const { return _surface.positions.size(); }

    Surface take();         // with the normals that were set
    Surface take_flat();    // with the normal of each triangle
    Surface take_smooth();  // with normals that run smoothly over equal positions
    std::shared_ptr<Mesh> finish() { return Mesh::make(take()); }

private:
    Surface _surface;
    Colour _colour;
    glm::vec3 _normal{0, 1, 0};
    glm::vec2 _uv{0};
};

// Normals from the triangles, averaged by their area over equal positions.
void smooth_normals(Surface& surface);
void flat_normals(Surface& surface);  // gives each triangle corners of its own
// Equal corners become one, with indices.
void merge_corners(Surface& surface);
// Turns every triangle's front to the other side.
void turn_over(Surface& surface);
