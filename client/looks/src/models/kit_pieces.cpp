// What grows and what is hewn.
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <span>

#include "client/models/kit.h"
#include "core/random.h"
#include "scene/mesh_builder.h"

namespace {

// A ball of even triangles.
Surface round_ball(int detail) {
    const float t = (1 + std::sqrt(5.0f)) / 2;
    Surface ball;
    for (const glm::vec3& at : {glm::vec3(-1, t, 0),
                                {1, t, 0},
                                {-1, -t, 0},
                                {1, -t, 0},
                                {0, -1, t},
                                {0, 1, t},
                                {0, -1, -t},
                                {0, 1, -t},
                                {t, 0, -1},
                                {t, 0, 1},
                                {-t, 0, -1},
                                {-t, 0, 1}})
        ball.positions.push_back(glm::normalize(at));
    ball.indices = {0, 11, 5, 0, 5, 1, 0, 1, 7, 0, 7, 10, 0, 10, 11, 1, 5, 9, 5, 11, 4,  11, 10, 2,  10, 7, 6, 7, 1, 8,
                    3, 9,  4, 3, 4, 2, 3, 2, 6, 3, 6, 8,  3, 8,  9,  4, 9, 5, 2, 4,  11, 6,  2,  10, 8,  6, 7, 9, 8, 1};
    for (int i = 0; i < detail; ++i) {
        // An edge belongs to two triangles. Its sorted ends find the middle that the first of them
        // made, so both share it and the ball stays closed when corners are moved.
        std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> middles;
        const auto middle = [&](std::uint32_t a, std::uint32_t b) {
            const auto [entry, is_new] =
                middles.try_emplace(std::minmax(a, b), static_cast<std::uint32_t>(ball.positions.size()));
            if (is_new) ball.positions.push_back(glm::normalize(ball.positions[a] + ball.positions[b]));
            return entry->second;
        };
        std::vector<std::uint32_t> finer;
        for (std::size_t k = 0; k < ball.indices.size(); k += 3) {
            const std::uint32_t a = ball.indices[k], b = ball.indices[k + 1], c = ball.indices[k + 2];
            const std::uint32_t ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
            finer.insert(finer.end(), {a, ab, ca, b, bc, ab, c, ca, bc, ab, bc, ca});
        }
        ball.indices = std::move(finer);
    }
    // The table winds the other way: on a front face the cross product of the edges has to point
    // inward.
    turn_over(ball);
    return ball;
}

// Turns the triangles over that face away from their normals.
void face_outward(Surface& piece) {
    for (std::size_t i = 0; i < piece.indices.size(); i += 3) {
        std::uint32_t* const corner = &piece.indices[i];
        const glm::vec3 &a = piece.positions[corner[0]], &b = piece.positions[corner[1]],
                        &c = piece.positions[corner[2]];
        if (glm::dot(glm::cross(b - a, c - a), piece.normals[corner[0]] + piece.normals[corner[1]]) > 0)
            std::swap(corner[1], corner[2]);
    }
}

// Smooth noise on a ball: the sum of a few waves.
class Bulges {
public:
    explicit Bulges(int seed) {
        Random chance(static_cast<std::uint64_t>(seed) + 1);
        for (Wave& wave : _waves) {
            const auto between = [&] { return static_cast<float>(chance.real(-1, 1)); };
            // The 0.001 is for a draw of zeros, which has no direction. The length of way is how
            // many radians the wave runs over a distance of 1.
            wave = {glm::normalize(glm::vec3(between(), between(), between()) + 0.001f) *
                        static_cast<float>(chance.real(2.2, 5.5)),
                    static_cast<float>(chance.real(0, 2 * std::numbers::pi))};
        }
    }
    // Six waves of at most 1, divided by 3, so the result lies between -2 and 2.
    float at(const glm::vec3& on) const {
        float sum = 0;
        for (const Wave& wave : _waves) sum += std::sin(glm::dot(on, wave.way) + wave.phase);
        return sum / 3;
    }

private:
    struct Wave {
        glm::vec3 way;
        float phase;
    };
    std::array<Wave, 6> _waves;
};

// Faces of one stone differ, as if each looked at another piece of the sky.
Colour face_colour(const Colour& colour, float gleam, std::size_t face) {
    const float light = gleam * std::sin(static_cast<float>(face) * 2.4f + 0.6f);
    return light > 0 ? lit(colour, light) : shaded(colour, -light);
}

}  // namespace

// The noise is read on the unit ball, before stretching, so its pattern doesn't depend on the
// size. As it can reach 2, a bulge of 0.13 moves a corner by up to 26 percent, and from 0.5 on one
// could end up at the centre or past it. Normals come last because they follow the moved corners.
Kit& Kit::lump(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, float bulge, int seed,
               bool facets, int detail) {
    Surface ball = round_ball(detail);
    const Bulges bulges(seed);
    for (glm::vec3& at : ball.positions) at = centre + at * radii * (1 + bulge * bulges.at(at));
    if (facets)
        flat_normals(ball);
    else
        smooth_normals(ball);
    _add(std::move(ball), colour);
    return *this;
}

Kit& Kit::leaves(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, int seed) {
    Surface crown = round_ball(radii.x > 0.4f && !coarse ? 3 : 2);
    Random chance(static_cast<std::uint64_t>(seed) + 100);
    const Bulges bulges(seed);
    for (glm::vec3& at : crown.positions) {
        // What stands out catches the light, and it is cool and dark between the tufts.
        const auto tuft = static_cast<float>(chance.real(-1, 1));
        // The same tuft colours a corner and moves it, so what is light also stands out. Both are
        // worked out while the corner is still on the unit ball, where the noise is read. A dab
        // goes up to 0.26, and to 0.42 on the dark side.
        const float dab = 0.14f * tuft + 0.06f * bulges.at(at);
        crown.colours.push_back(dab > 0 ? colour.mixed({0.95f, 1.0f, 0.6f}, dab)
                                        : colour.mixed({0.08f, 0.2f, 0.2f}, -1.6f * dab));
        at = centre + at * radii * (1 + 0.1f * bulges.at(at) + 0.06f * tuft);
    }
    smooth_normals(crown);
    _add(std::move(crown));
    // Takes a placed corner back to the unit ball, for leave_out_hidden(). It has to follow
    // _add(), which makes the piece, and includes _place because the corners went through it. A
    // radius of 0 would have no inverse.
    _pieces.back().into_ball = glm::inverse(_place * placement(centre, {}, radii));
    return *this;
}

Kit& Kit::blade(const glm::vec3& root, const glm::vec3& tip, float width, float arch, const Colour& colour) {
    const glm::vec3 way = tip - root;
    // A blade that stands straight up has no cross product with y; the tiny addend then gives it a
    // side along x.
    const glm::vec3 side = glm::normalize(glm::cross(way, glm::vec3(0, 1, 0)) + glm::vec3(1e-4f, 0, 0));
    constexpr int STEPS = 4;
    Surface piece;
    for (int i = 0; i <= STEPS; ++i) {
        const float share = static_cast<float>(i) / STEPS;
        // A parabola, 0 at both ends and arch in the middle; at a share of 0.25 it has 0.75 of
        // that.
        const glm::vec3 middle = root + way * share + glm::vec3(0, arch * 4 * share * (1 - share), 0);
        // Starts with 0.54 of the width at the root, has all of it about two fifths along and
        // comes to a point at the tip.
        const glm::vec3 half = side * width * 0.5f * std::sin(PI * (0.18f + 0.82f * share));
        piece.positions.insert(piece.positions.end(), {middle - half, middle + half});
    }
    for (std::uint32_t i = 0; i < STEPS; ++i) {
        const std::uint32_t a = i * 2;
        piece.indices.insert(piece.indices.end(), {a, a + 2, a + 1, a + 1, a + 2, a + 3});
    }
    Surface back = piece;
    turn_over(back);
    for (Surface* half : {&piece, &back}) {
        // Lit from above on both sides: a thin leaf lets the light through.
        half->normals.assign(half->positions.size(), glm::normalize(glm::vec3(0, 1, 0) + 0.35f * glm::normalize(way)));
        _add(*half, colour);
    }
    return *this;
}

namespace {

// What lies further than reach along way is cut off. The way must have a length of 1, since
// distances are measured with it.
struct Cut {
    glm::vec3 way;
    float reach;
};

// What is left of a cut's plane behind all other cuts.
std::vector<glm::vec3> face_of(const Cut& cut, std::span<const Cut> all) {
    constexpr float FAR = 4;
    const glm::vec3 side = glm::normalize(
                        glm::cross(cut.way, std::abs(cut.way.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0))),
                    up = glm::cross(side, cut.way), middle = cut.way * cut.reach;
    std::vector<glm::vec3> face = {middle + FAR * (side + up), middle + FAR * (side - up), middle - FAR * (side + up),
                                   middle - FAR * (side - up)};
    for (const Cut& other : all) {
        if (&other == &cut) continue;
        std::vector<glm::vec3> left;
        for (std::size_t i = 0; i < face.size(); ++i) {
            const glm::vec3 &from = face[i], &to = face[(i + 1) % face.size()];
            const float before = glm::dot(from, other.way) - other.reach, after = glm::dot(to, other.way) - other.reach;
            if (before <= 0) left.push_back(from);
            // The edge crosses the plane, so a corner goes where it does: from -1 to 3 that is a
            // quarter of the way. An end right on the plane is already kept and makes no crossing.
            if ((before < 0 && after > 0) || (before > 0 && after < 0))
                left.push_back(glm::mix(from, to, before / (before - after)));
        }
        face = std::move(left);
    }
    return face;
}

}  // namespace

// A few planes around it, evenly and a little off.
Kit& Kit::stone(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, const Colour& top, int seed) {
    constexpr int CUTS = 15;
    constexpr float OPEN = 0.62f;  // how level a plane is that something lies on
    Random chance(static_cast<std::uint64_t>(seed) + 300);
    const auto between = [&](double low, double high) { return static_cast<float>(chance.real(low, high)); };
    // The first cut is the level foot. The list has to be complete before a face is taken from it,
    // as each face is bounded by the others.
    std::vector<Cut> cuts{{{0, -1, 0}, 0.8f}};
    for (int i = 0; i < CUTS; ++i) {
        // y falls in even steps from 0.94 to -0.64 while the angle turns by 2.4, so the planes
        // wind down around the stone and leave the underside to the foot.
        const float y = 1 - 1.7f * (static_cast<float>(i) + 0.5f) / CUTS, angle = static_cast<float>(i) * 2.4f;
        const float out = std::sqrt(std::max(0.0f, 1 - y * y));
        const glm::vec3 off(between(-0.3, 0.3), between(-0.2, 0.2), between(-0.3, 0.3));
        cuts.push_back({glm::normalize(glm::vec3(out * std::cos(angle), y, out * std::sin(angle)) + off), 0});
        cuts.back().reach = between(0.66, 0.86);
    }
    MeshBuilder on;
    for (const Cut& cut : cuts) {
        std::vector<glm::vec3> face = face_of(cut, cuts);
        // Done before stretching, so the stone stays within radii of its centre.
        for (glm::vec3& at : face) at = centre + at / std::max(glm::length(at), 1.0f) * radii;  // no corner is a thorn
        // Dividing by radii gives the way the plane faces once it is stretched. Above 0.62, which
        // is within some 52 degrees of straight up, it takes the top colour.
        const float up = glm::normalize(cut.way / radii).y;
        on.set_colour(
            up > OPEN ? top : colour.mixed({1, 1, 1}, 0.1f * std::max(up, 0.0f)).mixed({0, 0, 0}, 0.1f * (1 - up) / 2));
        // Seen from outside the outline runs counter-clockwise, so the fan takes it backwards to
        // show its front. An empty face adds nothing.
        for (std::size_t i = 2; i < face.size(); ++i) on.add_triangle(face[0], face[i], face[i - 1]);
    }
    _add(on.take_flat());
    return *this;
}

Kit& Kit::box(const glm::vec3& centre, const glm::vec3& size, const Colour& colour, float edge) {
    // Eight corners, each with a point on its three sides: their hull is a box whose edges are cut.
    const glm::vec3 half = size * 0.5f;
    // Less than the shortest half, or the points of opposite corners would meet and pass each
    // other.
    edge = std::min({edge, half.x * 0.6f, half.y * 0.6f, half.z * 0.6f});
    // A corner is three bits with x the lowest, so 5 is +x, -y, +z. The point is full out on the
    // axis side and an edge inward on the others: with halves of 0.1 and an edge of 0.02, point(7,
    // 0) is 0.1, 0.08, 0.08 from the centre.
    const auto point = [&](int corner, int side) {
        glm::vec3 at;
        for (int axis = 0; axis < 3; ++axis)
            at[axis] = (corner >> axis & 1 ? 1.0f : -1.0f) * (half[axis] - (axis == side ? 0 : edge));
        return centre + at;
    };
    MeshBuilder on;
    // Turns a triangle to face away from the centre. That works because the box has no hollows,
    // and it frees the calls below from minding the order of their corners.
    const auto face = [&](const glm::vec3& a, const glm::vec3& b, const glm::vec3& c) {
        const glm::vec3 out = (a + b + c) / 3.0f - centre;
        if (glm::dot(glm::cross(b - a, c - a), out) > 0)
            on.add_triangle(a, c, b);
        else
            on.add_triangle(a, b, c);
    };
    for (int axis = 0; axis < 3; ++axis) {
        // The bits of the other two axes, 2 and 4 for axis 0. Adding u, then v, then dropping u
        // walks once round the face.
        const int u = 1 << (axis + 1) % 3, v = 1 << (axis + 2) % 3;
        for (const int side : {0, 1 << axis}) {
            face(point(side, axis), point(side | u, axis), point(side | u | v, axis));
            face(point(side, axis), point(side | u | v, axis), point(side | v, axis));
        }
        // The edges that run along this axis.
        const int along = 1 << axis, first = (axis + 1) % 3, second = (axis + 2) % 3;
        for (const int corner : {0, u, v, u | v}) {
            face(point(corner, first), point(corner | along, first), point(corner | along, second));
            face(point(corner, first), point(corner | along, second), point(corner, second));
        }
    }
    for (int corner = 0; corner < 8; ++corner) face(point(corner, 0), point(corner, 1), point(corner, 2));
    _add(on.take_flat(), colour);
    return *this;
}

// The ends must be apart, as the axis comes from their difference. Wall and ends are separate
// pieces because a corner on the rim needs two normals, one outward and one along the axis;
// sharing it would round the rim off.
Kit& Kit::post(const glm::vec3& from, const glm::vec3& to, float radius_from, float radius_to, const Colour& colour,
               int sides) {
    const glm::vec3 axis = glm::normalize(to - from);
    const glm::vec3 side =
        glm::normalize(glm::cross(axis, std::abs(axis.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0)));
    const glm::vec3 up = glm::cross(side, axis);
    Surface wall, ends;
    ends.positions = {from, to};
    ends.normals = {-axis, axis};
    // A wall that narrows looks a little towards its thin end: radii of 0.012 and 0.002 over a
    // length of 0.1 tilt the normal by 0.1.
    const float lean = (radius_from - radius_to) / glm::length(to - from);
    for (int i = 0; i <= sides; ++i) {
        const float angle = 2 * PI * static_cast<float>(i) / static_cast<float>(sides);
        const glm::vec3 out = side * std::cos(angle) + up * std::sin(angle);
        const glm::vec3 normal = glm::normalize(out + axis * lean);
        for (Surface* piece : {&wall, &ends})
            piece->positions.insert(piece->positions.end(), {from + out * radius_from, to + out * radius_to});
        wall.normals.insert(wall.normals.end(), {normal, normal});
        ends.normals.insert(ends.normals.end(), {-axis, axis});
        if (i == sides) continue;
        // Corners come in pairs, one at each end of the post. In ends the two middles stand before
        // them, so there the same pair starts at k + 2.
        const auto k = static_cast<std::uint32_t>(i) * 2;
        wall.indices.insert(wall.indices.end(), {k, k + 2, k + 1, k + 1, k + 2, k + 3});
        ends.indices.insert(ends.indices.end(), {0, k + 2, k + 4, 1, k + 3, k + 5});
    }
    for (Surface* piece : {&wall, &ends}) {
        face_outward(*piece);
        _add(std::move(*piece), colour);
    }
    return *this;
}

// Takes rings from bottom to top as turned() does, but gives each triangle corners of its own, so
// the sides stay flat and can differ in tone.
Kit& Kit::cut(const std::vector<glm::vec2>& rings, const Colour& colour, int sides, float gleam) {
    const auto at = [&](std::size_t ring, int side) {
        const float angle = 2 * PI * static_cast<float>(side % sides) / static_cast<float>(sides);
        return glm::vec3(std::cos(angle) * rings[ring].x, rings[ring].y, std::sin(angle) * rings[ring].x);
    };
    MeshBuilder on;
    for (std::size_t ring = 0; ring + 1 < rings.size(); ++ring)
        for (int i = 0; i < sides; ++i) {
            on.set_colour(face_colour(colour, gleam, ring * 3 + static_cast<std::size_t>(i)));
            // A ring of radius 0 is a point, and the triangle with two corners on it would have no
            // area.
            if (rings[ring].x > 0) on.add_triangle(at(ring, i), at(ring, i + 1), at(ring + 1, i));
            if (rings[ring + 1].x > 0) on.add_triangle(at(ring, i + 1), at(ring + 1, i + 1), at(ring + 1, i));
        }
    _add(on.take_flat());
    return *this;
}

// Both faces are fans around the mean of the corners, so the whole outline must be in sight of it.
// At a thickness of 0 there is no rim and the faces meet at the outline, while rise still lifts
// the middle away on both sides.
Kit& Kit::plate(const std::vector<glm::vec2>& outline, float thick, float rise, const Colour& colour, float gleam) {
    glm::vec2 middle(0);
    float turns = 0;  // above 0 where the outline runs from x to z
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const glm::vec2 &from = outline[i], &to = outline[(i + 1) % outline.size()];
        middle += from / static_cast<float>(outline.size());
        // Adds up to twice the area, and its sign tells the direction, so the outline may go
        // either way round.
        turns += from.x * to.y - from.y * to.x;
    }
    const auto at = [&](const glm::vec2& on, float y) { return glm::vec3(on.x, y, on.y); };
    const float edge = thick / 2, top = edge + rise;
    MeshBuilder on;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const glm::vec2 *from = &outline[i], *to = &outline[(i + 1) % outline.size()];
        if (turns < 0) std::swap(from, to);
        on.set_colour(face_colour(colour, gleam, i));
        on.add_triangle(at(middle, top), at(*from, edge), at(*to, edge));
        on.add_triangle(at(middle, -top), at(*to, -edge), at(*from, -edge));
        if (thick <= 0) continue;
        on.set_colour(shaded(colour, 0.16f));
        on.add_triangle(at(*from, edge), at(*from, -edge), at(*to, -edge));
        on.add_triangle(at(*from, edge), at(*to, -edge), at(*to, edge));
    }
    _add(on.take_flat());
    return *this;
}

// Needs at least three corners and an outline that the first one sees whole, since the fan starts
// there. It shows from above only.
Kit& Kit::flat(const std::vector<glm::vec2>& outline, float y, const Colour& colour) {
    Surface piece;
    for (const glm::vec2& at : outline) piece.positions.emplace_back(at.x, y, at.y);
    piece.normals.assign(outline.size(), {0, 1, 0});
    for (std::uint32_t i = 2; i < outline.size(); ++i) piece.indices.insert(piece.indices.end(), {0, i - 1, i});
    const glm::vec3* at = piece.positions.data();
    // The first triangle speaks for the rest, as the fan turns one way throughout.
    if (glm::cross(at[1] - at[0], at[2] - at[0]).y > 0) turn_over(piece);
    _add(std::move(piece), colour);
    return *this;
}

// The corners go round the edge in order, and the fold runs from a to c. The second half is the
// same turned over, so that it shows from both sides.
Kit& Kit::sheet(const glm::vec3& a, const glm::vec3& b, const glm::vec3& c, const glm::vec3& d, const Colour& colour) {
    MeshBuilder front, back;
    front.add_triangle(a, b, c), front.add_triangle(a, c, d);
    back.add_triangle(a, c, b), back.add_triangle(a, d, c);
    _add(front.take_flat(), colour);
    _add(back.take_flat(), colour);
    return *this;
}
