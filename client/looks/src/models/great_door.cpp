/*
 * Builds a standing door out of computed geometry and hangs it under one node: a gilt frame with a
 * crest, a thorny ring, a string of pearls and a swirling surface in the opening. Each shape is
 * placed by an angle around one rounded outline plus an offset from it, so changing the outline
 * moves them all together. Metal gathers separately shaded pieces into a single mesh. Meshes and
 * metal paints are made with the first door and shared by later ones; the swirl's material belongs
 * to each door, since it carries how far that door is open.
 */
#include "client/models/great_door.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "client/ground/ground_look.h"
#include "client/theme/tev_ui.h"
#include "scene/mesh_builder.h"
#include "scene/shapes.h"
#include "text/world_text.h"

namespace {

constexpr float HALF_WIDTH = 1, HALF_HEIGHT = 1.6f, POWER = 2.8f;  // of the opening, a rounded box
constexpr int STEPS = 72;                                          // around it
// The pearls fill the gap between the ring, which ends 0.24 out, and the frame, which begins at
// 0.38. With a radius of 0.1 they reach from 0.21 to 0.41 and so touch into both.
constexpr float PEARLS_AT = 0.31f, PEARL_RADIUS = 0.1f;
constexpr float FRAME_OUT = 0.72f, CUSP = 0.4f, FOOT = 0.1f;
constexpr float CORNER = 0.62f, CORNER_REACH = 0.24f;  // where the frame bulges out
// Measured from the door's middle: 1.6 + 0.72 + 1.75 = 4.07, which clears the scrolls of the
// crest.
constexpr float SIGN_Y = HALF_HEIGHT + FRAME_OUT + 1.75f;

constexpr Colour GILT = TevUI::GOLD, GOLD_DEEP{0.62f, 0.42f, 0.1f}, DARK{0.1f, 0.06f, 0.15f}, PEARL{0.82f, 0.92f, 1};

Colour lighter(const Colour& colour, float by) { return colour.mixed({1, 1, 1}, by); }

// A point of the door's upright plane, or beside it: how far outside the opening, and how far to the front.
struct Beside {
    // Negative values of `out` lie inside the opening.
    float out = 0, front = 0;
    float cusp = 0;  // how much of the bulges it follows
};

// The angle is a parameter, not the true direction of the point. An exponent of 2 / 2.8 pushes the
// diagonals outward: at PI / 4 the point is about (0.78, 1.25), where an ellipse has (0.71, 1.13).
// The sign is put back afterwards, because a negative base with a broken exponent gives NaN.
glm::vec2 outline(float angle) {
    const auto part = [](float of) { return std::copysign(std::pow(std::abs(of), 2 / POWER), of); };
    return {HALF_WIDTH * part(std::cos(angle)), HALF_HEIGHT * part(std::sin(angle))};
}

// Takes the direction between two close neighbours on the outline and turns it a quarter
// clockwise. That points outward only because the outline runs counterclockwise.
glm::vec2 outward(float angle) {
    constexpr float NEAR = 0.004f;
    const glm::vec2 along = outline(angle + NEAR) - outline(angle - NEAR);
    return glm::normalize(glm::vec2(along.y, -along.x));
}

float bulge(float angle) {
    float most = 0;
    for (const float corner : {CORNER, PI - CORNER, PI + CORNER, 2 * PI - CORNER}) {
        // The remainder takes the shorter way around, so angles just below 2 * PI and just above 0
        // count as neighbours. Example: at 0.74 the nearest corner is 0.12 away, half its reach,
        // and the bulge is 0.4 * 0.5^1.4, about 0.15.
        const float away = std::abs(std::remainder(angle - corner, 2 * PI));
        most = std::max(most, std::pow(std::max(0.0f, 1 - away / CORNER_REACH), 1.4f));
    }
    return CUSP * most;
}

glm::vec3 at(float angle, const Beside& beside) {
    return {outline(angle) + outward(angle) * (beside.out + bulge(angle) * beside.cusp), beside.front};
}

// Pieces that are each smooth in themselves, as one surface.
class Metal {
public:
    // Indices and UVs are not carried over, so a piece has to list its corners triangle by
    // triangle.
    void add(const Surface& piece) {
        const auto take = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
        take(_all.positions, piece.positions);
        take(_all.normals, piece.normals);
        take(_all.colours, piece.colours);
    }
    // The corners must follow each other around the quad, since it is split along a to c.
    void quad(MeshBuilder& to, const glm::vec3& a, const glm::vec3& b, const glm::vec3& c, const glm::vec3& d) const {
        to.add_triangle(a, b, c);
        to.add_triangle(a, c, d);
    }
    // A loop of points, drawn around the opening; each of its sides has a colour.
    void sweep(const std::vector<Beside>& profile, const std::vector<Colour>& colours) {
        // The last side leads back to the first point, which closes the profile. There must be a
        // colour for each point.
        for (std::size_t side = 0; side < profile.size(); ++side) {
            const Beside &from = profile[side], &to = profile[(side + 1) % profile.size()];
            // With a builder of its own, each side is smoothed alone, and the edges between sides
            // stay crisp.
            MeshBuilder band;
            band.set_colour(colours[side]);
            for (int i = 0; i < STEPS; ++i) {
                const float angle = 2 * PI * static_cast<float>(i) / STEPS,
                            next = 2 * PI * static_cast<float>(i + 1) / STEPS;
                quad(band, at(angle, from), at(angle, to), at(next, to), at(next, from));
            }
            add(band.take_smooth());
        }
    }
    void ball(const glm::vec3& centre, float radius, const Colour& colour, int segments = 8, int rings = 4) {
        const auto sphere = Shapes::sphere(radius, 2 * radius, segments, rings);
        const Surface& round = sphere->surfaces()[0];
        MeshBuilder all;
        all.set_colour(colour);
        // Going through the indices writes shared points out again for each triangle, as `add`
        // needs them. Only positions are taken; the normals are made anew.
        for (std::size_t i = 0; i < round.corner_count(); ++i)
            all.add_corner(centre + round.positions[round.corner(i)]);
        add(all.take_smooth());
    }
    // Needs two points or more, with neighbours apart, and a path at one depth: the cross-section
    // is spanned by the z axis and the path's normal. The ends stay open.
    void tube(const std::vector<glm::vec3>& along, float from, float to, const Colour& colour) {
        constexpr int SIDES = 6;
        const glm::vec3 depth(0, 0, 1);
        const auto corner = [&](std::size_t i, int side) {
            // An inner point takes its direction from both neighbours, so that adjoining segments
            // share their corners; an end has just one to go by.
            const glm::vec3 way = glm::normalize(along[std::min(i + 1, along.size() - 1)] - along[i > 0 ? i - 1 : 0]);
            const float angle = 2 * PI * static_cast<float>(side) / SIDES;
            const float radius = glm::mix(from, to, static_cast<float>(i) / static_cast<float>(along.size() - 1));
            return along[i] + (glm::cross(way, depth) * std::cos(angle) + depth * std::sin(angle)) * radius;
        };
        MeshBuilder all;
        all.set_colour(colour);
        for (std::size_t i = 0; i + 1 < along.size(); ++i)
            for (int side = 0; side < SIDES; ++side)
                quad(all, corner(i, side), corner(i, side + 1), corner(i + 1, side + 1), corner(i + 1, side));
        add(all.take_smooth());
    }
    // Moves the surface out, so it is the last call on a Metal.
    std::shared_ptr<Mesh> finish() { return Mesh::make(std::move(_all)); }

private:
    Surface _all;
};

std::shared_ptr<Mesh> make_frame() {
    Metal frame;
    // The third number grows from 0 at the inner edge to 1 at the outer: the inside follows the
    // opening evenly while the outside swells to 0.72 + 0.4 = 1.12 at the corners.
    frame.sweep({{0.38f, -0.16f, 0},
                 {0.38f, 0.1f, 0},
                 {0.45f, 0.2f, 0},
                 {0.6f, 0.2f, 0.7f},
                 {FRAME_OUT, 0.06f, 1},
                 {FRAME_OUT, -0.16f, 1}},
                {GOLD_DEEP, GILT, lighter(GILT, 0.12f), GILT, GOLD_DEEP, GOLD_DEEP});
    frame.sweep({{0.52f, 0.2f, 0.2f}, {0.56f, 0.27f, 0.3f}, {0.62f, 0.27f, 0.4f}, {0.66f, 0.2f, 0.5f}},
                {lighter(GILT, 0.25f), lighter(GILT, 0.3f), lighter(GILT, 0.1f), GILT});
    // Two scrolls for a crest, and a pearl of gold on each bulge.
    constexpr int TURNS_IN = 40;
    for (const float side : {-1.0f, 1.0f}) {
        std::vector<glm::vec3> scroll;
        for (int i = 0; i <= TURNS_IN; ++i) {
            // Both scrolls start at their lowest point, turn toward the middle first and wind 1.95
            // times. The factor `side` mirrors the winding as well as the place.
            const float way = static_cast<float>(i) / TURNS_IN, angle = -PI / 2 - side * way * 3.9f * PI;
            const float wide = 0.62f + (0.07f - 0.62f) * std::pow(way, 0.75f);
            scroll.emplace_back(0.8f * side + wide * std::cos(angle),
                                HALF_HEIGHT + FRAME_OUT + 0.46f + wide * std::sin(angle), 0);
        }
        frame.tube(scroll, 0.15f, 0.06f, GILT);
        // The balls close the open ends of the tube: the first is as wide as the tube, the last a
        // knob wider than its tip.
        frame.ball(scroll.front(), 0.15f, GILT);
        frame.ball(scroll.back(), 0.11f, lighter(GILT, 0.25f));
    }
    // Placed without a cusp, so the bulge is part of the offset: 0.72 + 0.288 = 1.008, a little
    // within its tip at 1.12.
    for (const float corner : {CORNER, PI - CORNER, PI + CORNER, 2 * PI - CORNER})
        frame.ball(at(corner, {FRAME_OUT + 0.72f * CUSP, 0.03f}), 0.1f, lighter(GILT, 0.25f));
    return frame.finish();
}

struct Thorn {
    float angle, way, length;  // way: 1 points out, −1 into the opening
};
constexpr std::array<Thorn, 12> THORNS = {{{0.35f, -1, 0.34f},
                                           {0.95f, 1, 0.22f},
                                           {1.3f, -1, 0.42f},
                                           {1.95f, -1, 0.26f},
                                           {2.5f, 1, 0.24f},
                                           {2.95f, -1, 0.36f},
                                           {3.5f, -1, 0.24f},
                                           {4.0f, 1, 0.22f},
                                           {4.45f, -1, 0.4f},
                                           {5.0f, -1, 0.26f},
                                           {5.5f, 1, 0.24f},
                                           {5.95f, -1, 0.3f}}};

std::shared_ptr<Mesh> make_thorns() {
    Metal ring;
    // The inner edge lies 0.02 inside the opening, so the ring covers the rim of the swirl.
    ring.sweep({{-0.02f, -0.14f}, {-0.02f, 0.14f}, {0.07f, 0.26f}, {0.17f, 0.26f}, {0.24f, 0.12f}, {0.24f, -0.14f}},
               {DARK, lighter(DARK, 0.08f), lighter(DARK, 0.16f), lighter(DARK, 0.08f), DARK, DARK});
    MeshBuilder thorns;
    thorns.set_colour(lighter(DARK, 0.12f));
    for (const Thorn& thorn : THORNS) {
        // The base shifts toward the side the thorn points to: 0.19 out for an outer one, 0.01 for
        // an inner one. An inner thorn of length 0.42 thus ends 0.41 inside the opening.
        const glm::vec3 base = at(thorn.angle, {0.1f + thorn.way * 0.09f, 0.12f}), out(outward(thorn.angle), 0);
        const glm::vec3 tip = base + out * (thorn.way * thorn.length) + glm::vec3(0, 0, 0.05f);
        const glm::vec3 aside = glm::vec3(-out.y, out.x, 0) * 0.09f, deep(0, 0, 0.1f);
        const std::array<glm::vec3, 4> corners = {base - aside - deep, base + aside - deep, base + aside + deep,
                                                  base - aside + deep};
        // Four sides meeting at the tip; the base, turned to the ring, gets no face.
        for (std::size_t i = 0; i < corners.size(); ++i) thorns.add_triangle(corners[i], corners[(i + 1) % 4], tip);
    }
    // Flat shading keeps the thorns' edges hard, which is why they have a builder apart from the
    // ring's.
    ring.add(thorns.take_flat());
    return ring.finish();
}

std::shared_ptr<Mesh> make_pearls() {
    constexpr int POINTS = 360;
    std::vector<glm::vec3> line;
    for (int i = 0; i <= POINTS; ++i) line.push_back(at(2 * PI * static_cast<float>(i) / POINTS, {PEARLS_AT, 0.14f}));
    float length = 0;
    for (std::size_t i = 1; i < line.size(); ++i) length += glm::distance(line[i], line[i - 1]);
    // Rounding to a whole number lets the spacing come out even all around. A line of length 10
    // would get round(10 / 0.205) = 49 pearls, about 0.204 apart.
    const float count = std::round(length / (2.05f * PEARL_RADIUS));

    Metal pearls;
    float walked = 0, placed = 0;
    for (std::size_t i = 1; i < line.size(); ++i) {
        walked += glm::distance(line[i], line[i - 1]);
        // A pearl goes to the first sampled point at or past its due distance. At most one is
        // placed per step, so the samples must stay closer together than the pearls. The test
        // against `count` keeps another from landing on the first, where the line closes.
        if (placed >= count || walked < placed * length / count) continue;
        pearls.ball(line[i], PEARL_RADIUS, PEARL, 6, 3);
        ++placed;
    }
    return pearls.finish();
}

std::shared_ptr<Mesh> make_opening() {
    MeshBuilder fan;
    const auto add = [&](const glm::vec2& point) {
        // UVs run from -1 to 1 with 0 in the middle, not from 0 to 1.
        fan.set_uv({point.x / HALF_WIDTH, point.y / HALF_HEIGHT});
        fan.add_corner({point, 0});
    };
    for (int i = 0; i < STEPS; ++i) {
        add({0, 0});
        add(outline(2 * PI * static_cast<float>(i + 1) / STEPS));
        add(outline(2 * PI * static_cast<float>(i) / STEPS));
    }
    return fan.finish();
}

// The colours come from the mesh; `glow` is added alike over the whole surface.
std::shared_ptr<PlainMaterial> metal(const Colour& glow, float strength, float roughness = 0.55f) {
    const auto paint = PlainMaterial::vertex_coloured(roughness);
    paint->faces = Faces::BOTH;
    paint->emission = glow;
    paint->emission_strength = strength;
    return paint;
}

}  // namespace

// 1.6 + 0.72 - 0.1 = 2.22, so the frame's lowest point sinks 0.1 below the node's origin.
float GreatDoor::middle_height() { return HALF_HEIGHT + FRAME_OUT - FOOT; }

GreatDoor::GreatDoor(const PortalNode::Look& look) : Node3D("GreatDoor") {
    static const std::shared_ptr<Mesh> frame = make_frame(), thorns = make_thorns(), pearls = make_pearls(),
                                       opening = make_opening();
    static const auto gold = metal(GILT, 0.25f), dark = metal(DARK, 0.05f), pearl = metal(PEARL, 0.7f, 0.3f);
    static const auto shader = Shader::load("shaders/great_door.glsl", Shader::Kind::UNLIT);
    set_visible(look.state != PortalNode::State::HIDDEN);
    // Has to exist before `set_open`, which writes into it.
    _swirl = std::make_shared<ShaderMaterial>(shader);
    _swirl->faces = Faces::BOTH;
    _swirl->next_pass = GroundLook::glow_mask_material();
    set_open(look.state == PortalNode::State::PASSABLE ? 1 : 0);

    Node3D& body = make<Node3D>("body");
    body.set_position({0, middle_height(), 0});
    const auto hang = [&](const char* name, const std::shared_ptr<Mesh>& mesh, const std::shared_ptr<Material>& paint) {
        body.make<MeshNode>(mesh, paint).set_name(name);
    };
    hang("door_frame", frame, gold);
    hang("door_ring", thorns, dark);
    hang("door_pearls", pearls, pearl);
    hang("door_vortex", opening, _swirl);
    // A door without a destination name gets no sign, and `show_name` then does nothing.
    if (look.dest_name.empty()) return;
    _sign = &PortalNode::add_sign(body, look.dest_name, 0.016f);
    _sign->set_position({0, SIGN_Y, 0});
}

void GreatDoor::set_open(float amount) { _swirl->values.set("open", std::clamp(amount, 0.0f, 1.0f)); }

void GreatDoor::show_name(float amount) {
    if (!_sign) return;
    // At 0 or less the sign is hidden altogether, not just drawn with no opacity.
    _sign->set_visible(amount > 0);
    _sign->tint.a = amount;
}
