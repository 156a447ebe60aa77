/*
 * Builds cloth, planks and trimmings as triangles in one mesh builder, with sunlight worked into
 * their colours. Larger shapes are split into quads, and a normal and a colour are set on the
 * builder before the corners that use them. finish turns what has gathered into a mesh, to be
 * drawn with one of the shared paints. The Timber functions make the nodes and materials for
 * canvas, poles, caps and finials, sharing shapes and materials between calls.
 */
#include "boards.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "client/models/mesh_kit.h"
#include "scene/shapes.h"

namespace {

constexpr float PLANK = 0.3f, SEAM = 0.02f;
constexpr float PENNANT = 0.35f, CORD = 0.08f, PENNANT_DROP = 0.22f;
constexpr float POLE_RADIUS = 0.05f;
// Of unit length, so that its dot product with a unit normal is the cosine of the angle between
// them.
constexpr glm::vec3 TOWARD_SUN(-0.329f, 0.8192f, 0.4698f);
constexpr float IN_SHADE = 0.74f;
constexpr glm::vec3 UPWARD(0, 1, 0);

constexpr Colour times(const Colour& colour, float light) {
    return {colour.r * light, colour.g * light, colour.b * light, colour.a};
}

// Cloth is a single sheet without thickness; with its back faces left out it would disappear from
// one side.
std::shared_ptr<Material> both_sides(std::shared_ptr<Shader> shader) {
    auto paint = std::make_shared<ShaderMaterial>(std::move(shader));
    paint->faces = Faces::BOTH;
    return paint;
}

std::shared_ptr<Material> painted(const Colour& colour, float roughness, float metallic = 0) {
    static std::map<std::string, std::shared_ptr<PlainMaterial>> known;
    // The key holds the colour and whether there is metal, but not the roughness: the first call
    // for a key settles both values. Here plain paint goes with 0.9 and metal with 0.5 and 0.3.
    // The material is shared, so changing it changes whatever has that colour.
    std::shared_ptr<PlainMaterial>& paint = known[colour.to_hex() + (metallic > 0 ? "m" : "")];
    if (!paint) {
        paint = PlainMaterial::lit(colour, roughness);
        paint->metallic = metallic;
    }
    return paint;
}

}  // namespace

// Both sides of a sheet are as bright.
Colour Boards::lit(const Colour& colour, const glm::vec3& normal) {
    // The light runs from 0.74 edge-on to 1 facing the sun. A flat roof has a facing of 0.8192 and
    // gets 0.74 + 0.26 * 0.8192, about 0.95, and so does a floor seen from below. The normal may
    // have any length except zero; min takes off what rounding adds above 1.
    const float facing = std::min(std::abs(glm::dot(glm::normalize(normal), TOWARD_SUN)), 1.0f);
    return times(colour, IN_SHADE + (1 - IN_SHADE) * facing).with_alpha(1);
}

void Boards::tri(const Point& a, const Point& b, const Point& c, const Colour& colour, const glm::vec3& normal) {
    _on.set_normal(normal);
    _on.set_colour(lit(colour, normal));
    _on.add_triangle(a, b, c);
}

void Boards::quad(const Point& a, const Point& b, const Point& c, const Point& d, const Colour& colour,
                  const glm::vec3& normal) {
    quad_flat(a, b, c, d, lit(colour, normal), normal);
}

void Boards::quad_flat(const Point& a, const Point& b, const Point& c, const Point& d, const Colour& colour,
                       const glm::vec3& normal) {
    _on.set_normal(normal);
    _on.set_colour(colour);
    // Split along the line from a to c, so the four corners have to follow one another around the
    // outline.
    _on.add_triangle(a, b, c);
    _on.add_triangle(a, c, d);
}

void Boards::box(const Point& centre, const glm::vec3& size, const Colour& colour) {
    const glm::vec3 half = size / 2.0f;
    for (const glm::vec3& normal : {glm::vec3(0, 0, 1), glm::vec3(0, 0, -1), glm::vec3(-1, 0, 0), glm::vec3(1, 0, 0),
                                    glm::vec3(0, 1, 0), glm::vec3(0, -1, 0)}) {
        // Shifting the normal's parts round gives the two other axes. For a size of (2, 4, 6) and
        // the normal (0, 0, 1), across is (0, 2, 0), along is (1, 0, 0) and the middle lies 3 in
        // front of the centre. Opposite faces are wound opposite ways as seen from outside, so a
        // box needs a material that draws both.
        const glm::vec3 across = glm::vec3(normal.y, normal.z, normal.x) * half,
                        along = glm::vec3(normal.z, normal.x, normal.y) * half, middle = centre + normal * half;
        quad(middle - across - along, middle + across - along, middle + across + along, middle - across + along, colour,
             normal);
    }
}

void Boards::panel(const WallSpot& on, const WallRect& which, float off, const Colour& colour) {
    panel_flat(on, which, off, lit(colour, on.out), lit(colour, on.out));
}

void Boards::panel_flat(const WallSpot& on, const WallRect& which, float off, const Colour& low, const Colour& high) {
    const auto corner = [&](float x, bool is_high) {
        // Set before each corner, so that the colour blends from low at the foot to high at the
        // upper edge.
        _on.set_colour(is_high ? high : low);
        _on.add_corner(on.point(x, is_high ? which.high : which.low, off));
    };
    _on.set_normal(on.out);
    corner(which.left, false), corner(which.right, false), corner(which.right, true);
    corner(which.left, false), corner(which.right, true), corner(which.left, true);
}

// The line from a to b is the upper edge. There are two faces, the front and an underside reaching
// out along the normal; top, back and ends are left open.
void Boards::beam(const Colour& colour, const Point& a, const Point& b, const glm::vec3& normal, float depth) {
    constexpr float THICK = 0.12f;
    const glm::vec3 down = UPWARD * depth, out = normal * THICK;
    quad(a, b, b - down, a - down, colour, normal);
    // Darkened by hand, because lit makes a face that looks down as bright as one that looks up.
    quad(a - down, b - down, b - down + out, a - down + out, MeshKit::darker(colour, 0.15f), -UPWARD);
}

void Boards::wall(const EnclosureStyle& style, const Point& a, const Point& b, const glm::vec3& up, float stripe_width,
                  const glm::vec3& normal, float mitre) {
    constexpr float REST = 0.001f;
    const float run = glm::distance(a, b), height = glm::length(up);
    // Without length or height there is nothing to draw, and the divisions below would be by zero.
    if (run <= 0 || height <= 0) return;
    const glm::vec3 way = (b - a) / run;
    const auto at = [&](float along, float high) {
        // The cut grows with height: with a mitre of 0.5 and a height of 2 it is 0.25 halfway up
        // and 0.5 at the top, so a run of 4 goes from 0.5 to 3.5 there. Held to half the run, the
        // ends meet in a point at most, and clamp keeps its lower bound below its upper.
        const float cut = std::min(mitre, run / 2) * high / height;
        return a + way * std::clamp(along, cut, run - cut) + up * (high / height);
    };
    if (style.planks) {
        const glm::vec3 rise = up / height;
        int plank = 0;
        // A height of 0.7 gives planks from 0, 0.3 and 0.6, the last one only 0.1 high. REST stops
        // a sliver that rounding would leave at the end.
        for (float low = 0; low < height - REST; ++plank) {
            const float high = std::min(low + PLANK, height);
            quad(at(0, low), at(run, low), at(run, high), at(0, high), times(style.canvas, plank % 2 ? 1 : 0.92f),
                 normal);
            // The seam covers the top 0.02 of its plank and stands 0.005 off it, since two faces
            // in one plane would flicker.
            const glm::vec3 left = at(0, high) + normal * 0.005f, right = at(run, high) + normal * 0.005f;
            quad(left - rise * SEAM, right - rise * SEAM, right, left, style.canvas2, normal);
            low = high;
        }
        return;
    }
    int stripe = 0;
    // A run of 2.5 with stripes of 1 gives 1, 1 and 0.5. stripe_width must be above zero, or from
    // would never move on. Under a mitre the stripes at the ends narrow upward, down to a triangle
    // if they lie wholly within the cut.
    for (float from = 0; from < run - REST; ++stripe) {
        const float to = std::min(from + stripe_width, run);
        quad(at(from, 0), at(to, 0), at(to, height), at(from, height), stripe % 2 ? style.canvas2 : style.canvas,
             normal);
        from = to;
    }
}

void Boards::bunting(const Colour& colour, const Point& a, const Point& b, const glm::vec3& normal) {
    // The height of b is left out, so the cord hangs level at the height of a.
    const glm::vec3 way(b.x - a.x, 0, b.z - a.z);
    const float run = glm::length(way);
    if (run <= 0) return;
    quad(a, a + way, a + way - UPWARD * CORD, a - UPWARD * CORD, colour, normal);
    // The width gives way so that whole pennants fill the run: 2 / 0.35 is rounded to 6, each a
    // third wide. A very short run still gets one.
    const int count = std::max(1, static_cast<int>(std::round(run / PENNANT)));
    const auto at = [&](float pennant, float drop) {
        return a + way * (pennant / static_cast<float>(count)) - UPWARD * drop;
    };
    for (int i = 0; i < count; ++i) {
        const auto place = static_cast<float>(i);
        tri(at(place, CORD), at(place + 1, CORD), at(place + 0.5f, PENNANT_DROP), colour, normal);
    }
}

std::shared_ptr<Mesh> Boards::finish() { return MeshKit::finish(_on); }

const std::shared_ptr<Material>& Boards::paint() {
    // Loaded at the first call and shared from then on, so a change to it shows on whatever uses
    // it.
    static const auto paint = both_sides(Shader::load("shaders/canvas.glsl", Shader::Kind::UNLIT));
    return paint;
}

const std::shared_ptr<Material>& Boards::tiled_paint() {
    static const auto paint = both_sides(Shader::load("shaders/canvas.glsl", Shader::Kind::UNLIT, {"TILED"}));
    return paint;
}

// --- What carries them ---

std::unique_ptr<MeshNode> Timber::canvas(std::shared_ptr<Mesh> mesh) {
    auto node = std::make_unique<MeshNode>(std::move(mesh), Boards::paint());
    node->set_name("canvas");
    return node;
}

std::unique_ptr<MeshSwarm> Timber::poles(const std::vector<Pole>& all, const Colour& colour) {
    // One thin pole of height 1 serves them all; each place stretches it to its own height and
    // thickness.
    static const auto pole = Shapes::cylinder(POLE_RADIUS, POLE_RADIUS, 1, 6);
    auto swarm = std::make_unique<MeshSwarm>(pole, all.size(), wood(colour));
    swarm->set_name("poles");
    for (std::size_t i = 0; i < all.size(); ++i)
        swarm->place(i, placement(all[i].middle, glm::vec3(0), {all[i].thick, all[i].height, all[i].thick}));
    return swarm;
}

// The same measures as in poles, but written into a single mesh that can be set down repeatedly.
// The corners get the default colour, so the wood's colour has to come from the material.
std::shared_ptr<Mesh> Timber::joined_poles(const std::vector<Pole>& all) {
    MeshBuilder on;
    for (const Pole& pole : all) {
        const glm::vec3 half(0, pole.height / 2, 0);
        const float radius = POLE_RADIUS * pole.thick;
        MeshKit::cyl(on, pole.middle - half, pole.middle + half, radius, radius, 6, Colour());
    }
    return MeshKit::finish(on);
}

std::shared_ptr<Material> Timber::wood(const Colour& colour) { return painted(colour, 0.9f); }

std::unique_ptr<MeshSwarm> Timber::caps(const std::vector<glm::vec3>& all, float scale, const Colour& colour) {
    static const auto cap = Shapes::sphere(0.11f, 0.22f, 8, 4);
    // The same roughness and metal as in finial, as both share one material for a colour.
    auto swarm = std::make_unique<MeshSwarm>(cap, all.size(), painted(colour, 0.5f, 0.3f));
    swarm->set_name("caps");
    for (std::size_t i = 0; i < all.size(); ++i) swarm->place(i, all[i], scale);
    return swarm;
}

std::unique_ptr<MeshNode> Timber::finial(const Colour& colour, const glm::vec3& at) {
    static const auto ball = Shapes::sphere(0.12f, 0.24f, 10, 5);
    auto node = std::make_unique<MeshNode>(ball, painted(colour, 0.5f, 0.3f));
    node->set_name("finial");
    node->set_position(at);
    return node;
}
