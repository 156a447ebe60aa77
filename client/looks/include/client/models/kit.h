// The mesh kit, from which all models are built: soft skins over rings, boxes with cut edges, hewn stones and leaves.
#pragma once

#include <vector>

#include "scene/material.h"
#include "scene/mesh.h"

// Light is warm, and shade is cool.
inline Colour lit(const Colour& colour, float by) { return colour.mixed({1, 0.98f, 0.86f, colour.a}, by); }
inline Colour shaded(const Colour& colour, float by) { return colour.mixed({0.1f, 0.1f, 0.2f, colour.a}, by); }

struct SoftRing {
    glm::vec3 at{0};
    glm::vec2 radii{0};  // across x and z; 0 closes the skin in a point
    Colour colour{};
    float dyed = 0;   // share of the node's tint in the colour
    float folds = 0;  // how deep the cloth falls in folds
    float tip = 0;    // turn about x
};

class Kit {
public:
    // Crowns of leaves have fewer corners, where no graphics card helps. To be set before anything is made.
    static inline bool coarse = false;

    // What is added from here on is moved and turned about the vertical first.
    Kit& at(const glm::vec3& place, float yaw = 0, float tilt = 0);
    // What is added from here on is a marking: where a body has a second dye, it takes that.
    Kit& marks(bool on = true);

    // --- Soft: each piece has normals that run smoothly over it ---
    // From the top ring down to the lowest. Two rings at one place part two colours sharply.
    Kit& skin(const std::vector<SoftRing>& rings, int segments = 12);
    Kit& ball(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, float dyed = 0, int rings = 6,
              int segments = 10);
    Kit& tube(const std::vector<glm::vec3>& along, float from_radius, float to_radius, const Colour& colour,
              float dyed = 0, int segments = 7);
    // Thin as a sail, between two edges; seen from both sides.
    Kit& sail(const std::vector<glm::vec3>& front, const std::vector<glm::vec3>& back, const Colour& colour,
              float dyed = 0);
    // Turned on a lathe: radius and height of each ring, from the ground up.
    Kit& turned(const std::vector<glm::vec2>& rings, const Colour& colour, int sides = 14, const glm::vec3& on = {});
    Kit& ring(const glm::vec3& centre, float inner, float outer, const Colour& colour);  // a torus that lies flat
    // A ball with dents and bulges: cushions, moss, hills of ants.
    Kit& lump(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, float bulge, int seed,
              bool facets = false, int detail = 2);
    // A crown of leaves: a lump in dabs of many greens.
    Kit& leaves(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, int seed);
    // A pointed leaf that arches outward, seen from both sides.
    Kit& blade(const glm::vec3& root, const glm::vec3& tip, float width, float arch, const Colour& colour);

    // --- Hard ---
    Kit& box(const glm::vec3& centre, const glm::vec3& size, const Colour& colour, float edge = 0.03f);
    // A round post, cone or disc between two places.
    Kit& post(const glm::vec3& from, const glm::vec3& to, float radius_from, float radius_to, const Colour& colour,
              int sides = 10);
    // A stone hewn in planes. What lies open to the sky has the colour of what lies on it.
    Kit& stone(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, const Colour& top, int seed);
    // A gem or a crystal: radius and height of each ring, from the ground up. Each face has a light of its own.
    Kit& cut(const std::vector<glm::vec2>& rings, const Colour& colour, int sides = 6, float gleam = 0.12f);
    // A shard, a star or a coin that lies about the middle of its outline; both faces rise towards it.
    Kit& plate(const std::vector<glm::vec2>& outline, float thick, float rise, const Colour& colour,
               float gleam = 0.06f);
    Kit& flat(const std::vector<glm::vec2>& outline, float y, const Colour& colour);  // a thin sheet, from above
    Kit& sheet(const glm::vec3& a, const glm::vec3& b, const glm::vec3& c, const glm::vec3& d, const Colour& colour);

    // --- Whole pieces ---
    Kit& add(const Kit& other, const glm::mat4& placed = glm::mat4(1));
    Kit& blush(const glm::vec3& at, float reach, const Colour& colour);  // over what is there already
    Kit& speckle(const Colour& colour, float share, int seed);           // of the faces that have corners of their own
    Kit& ground_shade();                                                 // which the ground and what hangs over throw
    Kit& leave_out_hidden();                                             // what lies within a crown of leaves

    bool empty() const { return _surface.positions.empty(); }
    const Surface& surface() const { return _surface; }
    // As it looks from afar: corners of one soft piece that lie within a step are one.
    Surface joined(float step) const;
    Surface take();
    std::shared_ptr<Mesh> finish() { return Mesh::make(take()); }

    // For all that is dyed, so that a crowd goes out in a few calls. A node's tint is its dye; the second one, if it
    // has any, stands in its free numbers.
    static const std::shared_ptr<ShaderMaterial>& material();

private:
    void _add(Surface piece, const Colour& colour);
    void _add(Surface piece);  // in its own colours
    void _skin(const std::vector<std::vector<glm::vec3>>& rows, const std::vector<SoftRing>& paint);

    struct Piece {
        std::size_t from, to;    // its corners
        bool soft;               // they belong to several triangles each
        glm::mat4 into_ball{0};  // brings a crown into a ball with the radius 1
    };

    Surface _surface;
    std::vector<Piece> _pieces;
    glm::mat4 _place{1};
    bool _marks = false;
};
