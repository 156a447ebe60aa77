// The pieces from which simple models are put together: soft edges, painted by hand, with the shade already in them.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "core/random.h"
#include "scene/mesh.h"

class Pieces {
public:
    // What is added from here on is moved and turned about the vertical first.
    Pieces& at(const glm::vec3& place, float yaw = 0, float tilt = 0);

    Pieces& box(const glm::vec3& centre, const glm::vec3& size, const Colour& colour, float edge = 0.03f);
    // A round post, cone or disc between two places.
    Pieces& post(const glm::vec3& from, const glm::vec3& to, float radius_from, float radius_to, const Colour& colour,
                 int sides = 10);
    Pieces& ball(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, int detail = 2);
    // A ball with dents and bulges: leaves, stones, cushions. With `facets` it is hewn, not grown.
    Pieces& lump(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, float bulge, int seed,
                 bool facets = false, int detail = 2);
    // A crown of leaves: a lump in dabs of many greens.
    Pieces& leaves(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, int seed);
    // Turned on a lathe: radius and height of each ring, from the ground up.
    Pieces& turned(const std::vector<glm::vec2>& rings, const Colour& colour, int sides = 14, const glm::vec3& on = {});
    Pieces& ring(const glm::vec3& centre, float inner, float outer, const Colour& colour);  // a torus that lies flat
    // A pointed leaf that arches outward, seen from both sides.
    Pieces& blade(const glm::vec3& root, const glm::vec3& tip, float width, float arch, const Colour& colour);
    Pieces& flat(const std::vector<glm::vec2>& outline, float y, const Colour& colour);  // a thin sheet, from above
    Pieces& sheet(const glm::vec3& a, const glm::vec3& b, const glm::vec3& c, const glm::vec3& d, const Colour& colour);

    bool empty() const { return _surface.positions.empty(); }
    // The shade of the ground and of what hangs over it is painted in; lights have none.
    Surface take(bool shaded = true);

private:
    void _add(Surface piece, const Colour& colour);
    void _add(Surface piece);  // in its own colours

    Surface _surface;
    glm::mat4 _place{1};
};
