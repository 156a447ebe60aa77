// Soft, round pieces of bodies: a skin drawn over rings, with normals that run smoothly over it.
#pragma once

#include <vector>

#include "scene/material.h"
#include "scene/mesh.h"

struct SoftRing {
    glm::vec3 at{0};
    glm::vec2 radii{0};  // across x and z; 0 closes the skin in a point
    Colour colour{};
    float dyed = 0;   // share of the body's own dye in the colour
    float folds = 0;  // how deep the cloth falls in folds
    float tip = 0;    // turn about x
};

class SoftShape {
public:
    // From the top ring down to the lowest. Two rings at one place part two colours sharply.
    SoftShape& skin(const std::vector<SoftRing>& rings, int segments = 12);
    SoftShape& ball(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, float dyed = 0,
                    int rings = 6, int segments = 10);
    SoftShape& tube(const std::vector<glm::vec3>& along, float from_radius, float to_radius, const Colour& colour,
                    float dyed = 0, int segments = 7);
    // Thin as a sail, between two edges; seen from both sides.
    SoftShape& sheet(const std::vector<glm::vec3>& front, const std::vector<glm::vec3>& back, const Colour& colour,
                     float dyed = 0);
    SoftShape& add(const SoftShape& other, const glm::mat4& placed = glm::mat4(1));
    SoftShape& add_wings(const SoftShape& wing);  // the right one, and its like on the left: they beat

    SoftShape& blush(const glm::vec3& at, float reach, const Colour& colour);  // what is there already

    const Surface& surface() const { return _surface; }

    std::shared_ptr<Mesh> finish();
    // For all of them, so that a crowd goes out in a few calls. A node's tint is its dye.
    static const std::shared_ptr<ShaderMaterial>& material();

private:
    void _sheet(const std::vector<std::vector<glm::vec3>>& rows, const std::vector<SoftRing>& paint);

    Surface _surface;
};
