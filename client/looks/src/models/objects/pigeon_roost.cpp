/*
 * Builds a bird house on a post as one mesh, and tells pigeons where on its ledge to land and
 * which way to face there. The mesh is made in small units and just its Wood node is scaled by
 * SIZE, so height() and perch_for() multiply by SIZE themselves. outward_yaw() takes a place in
 * the world, such as perch_for() returns. The constants of ledge and roof are used for mesh and
 * perches alike, so they must agree.
 */
#include "pigeon_roost.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "client/models/mesh_kit.h"
#include "core/numbers.h"
#include "objects.h"
#include "scene/scene.h"

namespace {

constexpr float SIZE = 1.9f;
// The top of the ledge that add_house() builds: 1.29 and half of 0.06.
constexpr float LEDGE_Y = 1.32f;
// The ledge reaches 0.46 from the axis, so a bird at 0.4 still stands on it.
constexpr float PERCH_OUT = 0.4f, PERCH_ALONG = 0.1f;  // from the axis, and from one bird to the next
constexpr float HOUSE = 0.31f, EAVE_Y = 1.74f, RIDGE_Y = 2.04f, ROOF_REACH = HOUSE + 0.09f;

constexpr Colour POST{0.42f, 0.31f, 0.21f}, POST_DARK{0.33f, 0.24f, 0.16f}, WALL{0.9f, 0.87f, 0.8f};
constexpr Colour TRIM{0.55f, 0.4f, 0.26f}, ROOF{0.46f, 0.3f, 0.24f}, ROOF_DARK{0.36f, 0.23f, 0.18f};
constexpr Colour HOLE{0.07f, 0.06f, 0.06f}, SPLASH{0.97f, 0.97f, 0.95f};

// A box that leans to one side.
void add_slab(MeshBuilder& on, const glm::vec3& centre, const glm::vec3& size, float lean, const Colour& colour) {
    const glm::vec3 half = size / 2.0f;
    const std::array axes = {glm::vec3(std::cos(lean), std::sin(lean), 0),
                             glm::vec3(-std::sin(lean), std::cos(lean), 0), glm::vec3(0, 0, 1)};
    for (std::size_t i = 0; i < 3; ++i)
        for (const float side : {1.0f, -1.0f}) {
            // The face's own axis and the two that span it, taken in a circle so that one formula
            // serves all three pairs of faces.
            const auto at = static_cast<int>(i), next = (at + 1) % 3, last = (at + 2) % 3;
            const glm::vec3 normal = side * axes[i], out = centre + normal * half[at];
            const glm::vec3 u = axes[(i + 1) % 3] * half[next], w = axes[(i + 2) % 3] * half[last];
            // Shaded by where the face ends up after leaning. The roof rises 0.3 over 0.4, so its
            // upper faces have a normal.y of 0.8 and count as tops.
            const Colour paint = normal.y > 0.5f    ? MeshKit::lighter(colour, 0.06f)
                                 : normal.y < -0.5f ? MeshKit::darker(colour, 0.3f)
                                                    : colour;
            const auto corner = [&](const glm::vec3& place) { return MeshKit::Corner{place, normal, {}, paint}; };
            MeshKit::quad(on, corner(out - u - w), corner(out + u - w), corner(out + u + w), corner(out - u + w));
        }
}

void add_post(MeshBuilder& on) {
    MeshKit::cyl(on, {0, 0, 0}, {0, 1.28f, 0}, 0.085f, 0.07f, 8, POST);
    MeshKit::box(on, {0, 0.04f, 0}, {0.3f, 0.08f, 0.3f}, POST_DARK, 0.3f);
    for (int side = 0; side < 4; ++side) {
        const glm::vec3 out = MeshKit::turned({0, 0, 1}, MeshKit::turns(side, 4));
        // Braces that end at 1.26, the underside of the ledge.
        MeshKit::cyl(on, glm::vec3(0, 0.9f, 0) + 0.05f * out, glm::vec3(0, 1.26f, 0) + 0.3f * out, 0.025f, 0.025f, 5,
                     POST_DARK);
    }
    MeshKit::box(on, {0.075f, 1.07f, 0.06f}, {0.03f, 0.12f, 0.02f}, SPLASH);
}

void add_house(MeshBuilder& on) {
    MeshKit::box(on, {0, 1.29f, 0}, {0.92f, 0.06f, 0.92f}, TRIM);
    MeshKit::box(on, {0, 1.53f, 0}, {2 * HOUSE, 0.42f, 2 * HOUSE}, WALL);
    for (int side = 0; side < 4; ++side) {
        const float yaw = MeshKit::turns(side, 4);
        const auto at = [&](float x, float y, float out) { return MeshKit::turned({x, y, out}, yaw); };
        for (const float x : {-0.19f, 0.0f, 0.19f}) {
            MeshKit::box(on, at(x, 1.51f, 0.312f), {0.1f, 0.13f, 0.012f}, HOLE, yaw);
            // Rounds off the hole: its centre is at the upper edge of the box, 1.51 + 0.065, and
            // its radius is half the box's width.
            MeshKit::cyl(on, at(x, 1.575f, 0.312f), at(x, 1.575f, 0.318f), 0.05f, 0.05f, 6, HOLE);
        }
        MeshKit::box(on, at(0.12f, 1.323f, 0.39f), {0.07f, 0.006f, 0.05f}, SPLASH, yaw + 0.4f);
        MeshKit::box(on, at(-0.2f, 1.323f, 0.42f), {0.05f, 0.006f, 0.04f}, SPLASH, yaw - 0.3f);
    }
}

void add_roof(MeshBuilder& on) {
    const float rise = RIDGE_Y - EAVE_Y, slope = std::atan2(rise, ROOF_REACH), length = std::hypot(rise, ROOF_REACH);
    for (const float side : {-1.0f, 1.0f}) {
        // Centred halfway between ridge and eave. The lean has the opposite sign of the side, so
        // both halves fall outwards.
        add_slab(on, {0.2f * side, (EAVE_Y + RIDGE_Y) / 2, 0}, {length + 0.02f, 0.04f, 0.84f}, -side * slope, ROOF);
        for (int i = 0; i < 3; ++i) {
            // The middle of each third of the slope: 1/6, 1/2 and 5/6 of the way from ridge to
            // eave.
            const float down = (static_cast<float>(i) + 0.5f) / 3;
            add_slab(on, {ROOF_REACH * side * down, RIDGE_Y - rise * down + 0.022f, 0}, {0.03f, 0.012f, 0.85f},
                     -side * slope, ROOF_DARK);
        }
        const glm::vec3 normal(0, 0, side);
        const auto corner = [&](float x, float y) { return MeshKit::Corner{{x, y, 0.305f * side}, normal, {}, WALL}; };
        MeshKit::tri(on, corner(-HOUSE, EAVE_Y), corner(HOUSE, EAVE_Y), corner(0, RIDGE_Y));
    }
    MeshKit::cyl(on, {0, 2.06f, -0.42f}, {0, 2.06f, 0.42f}, 0.025f, 0.025f, 6, ROOF_DARK);
}

}  // namespace

const Objects::Pieces& Objects::pigeon_roost() {
    static const Pieces pieces = [] {
        MeshBuilder on;
        add_post(on);
        add_house(on);
        add_roof(on);
        return Pieces{{"Wood", MeshKit::finish(on), matt()}};
    }();
    return pieces;
}

Roost::Roost() : Node3D("pigeon_roost") {
    Objects::add(Objects::pigeon_roost(), *this);
    // The name must be that of the piece in pigeon_roost(). The cast is to a reference, so a child
    // of another type would throw.
    dynamic_cast<Node3D&>(*child("Wood")).set_scale(SIZE);
}

// In the player's own world alone: nobody lands in a picture.
void Roost::on_enter() {
    if (view() == &scene()->root()) join(GROUP);
}

float Roost::height() const { return 2.15f * SIZE; }

// Works on a square around the axis, seen from above. A bird from (3, -1.5) gets the way (1, -0.5)
// and the perch (0.4, -0.2); salt 5 moves it by 0.1 to (0.4, -0.1), and SIZE makes that (0.76,
// -0.19).
glm::vec3 Roost::perch_for(const glm::vec3& from, std::int64_t salt) const {
    const glm::vec3 roost = world_position();
    glm::vec2 way(from.x - roost.x, from.z - roost.z);
    // Right above the axis there is no side to choose and nothing to divide by, so +z is taken.
    if (glm::dot(way, way) < 1e-4f) way = {0, 1};
    // Dividing by the larger part, not by the length, puts the perch on the edge of a square
    // instead of a circle.
    way /= std::max(std::abs(way.x), std::abs(way.y));
    const float along = static_cast<float>(Numbers::positive_modulo(salt, 3) - 1) * PERCH_ALONG;
    glm::vec2 perch = way * PERCH_OUT;
    float& beside = std::abs(way.x) >= std::abs(way.y) ? perch.y : perch.x;
    // Near a corner the step along the edge could lead past the ledge.
    beside = std::clamp(beside + along, -PERCH_OUT, PERCH_OUT);
    return roost + glm::vec3(perch.x, LEDGE_Y, perch.y) * SIZE;
}

float Roost::outward_yaw(const glm::vec3& perch) const {
    const glm::vec3 out = perch - world_position();
    // Yaw 0 looks along +z; the height of the perch plays no part.
    return std::atan2(out.x, out.z);
}
