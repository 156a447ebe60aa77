/*
 * Builds the water, the crescent on top and the windlass with its bucket, and joins them with the
 * stonework from MoonWell::build_stone into the pieces of the moon well. Each piece has a material
 * of its own, which is why they are separate meshes. The measures in MoonWell make them fit, so a
 * change there moves stone, water and wood together. The pieces are made once and shared; the glow
 * over the water is added to a node by a call of its own.
 */
#include "moon_well.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "client/ground/ground_look.h"
#include "client/sky/atmosphere.h"
#include "objects.h"

namespace {

using MeshKit::Corner;

std::shared_ptr<Mesh> build_water() {
    constexpr int SIDES = 32;
    // A little wider than the shaft, so no gap shows at the wall. The shaft is turned in 32
    // segments too, so the corners of both lie at the same angles.
    constexpr float REACH = MoonWell::SHAFT + 0.005f;
    constexpr glm::vec3 UP(0, 1, 0);
    MeshBuilder on;
    const auto rim = [&](int i) {
        const glm::vec3 at = MoonWell::ring(MeshKit::turns(i, SIDES), REACH, MoonWell::WATER_Y);
        // Maps the disc onto the whole picture: x from -0.38 to 0.38 becomes 0 to 1, and the
        // middle of the gradient falls on the middle of the water.
        return Corner{at, UP, glm::vec2(at.x, at.z) / (2 * REACH) + 0.5f, {}};
    };
    for (int i = 0; i < SIDES; ++i)
        MeshKit::tri(on, {{0, MoonWell::WATER_Y, 0}, UP, glm::vec2(0.5f), {}}, rim(i), rim(i + 1));
    return MeshKit::finish(on);
}

// --- The moon: a disc with a bite taken out ---

struct Circle {
    glm::vec2 middle;
    float radius;
};
// The bite reaches past the disc's edge on the left, so the two circles cross and leave two horns.
constexpr Circle DISC{{0, 0}, 0.25f}, BITE{{-0.112f, 0.04f}, 0.215f};

// Brings an angle into one turn from 0 up. The remainder keeps the sign of the angle, so -PI / 2
// has to be lifted to 3 * PI / 2.
float wrapped(float angle) {
    const float rest = std::fmod(angle, 2 * PI);
    return rest < 0 ? rest + 2 * PI : rest;
}

// From one horn to the other, on the side that lies `through` there.
std::vector<glm::vec2> arc(const Circle& on, const glm::vec2& from, const glm::vec2& to, const glm::vec2& through) {
    constexpr int STEPS = 20;
    const auto angle_of = [&](const glm::vec2& at) { return std::atan2(at.y - on.middle.y, at.x - on.middle.x); };
    // Two sweeps join the same ends: left goes anticlockwise, and right is the rest of the circle,
    // as a negative angle.
    const float start = angle_of(from), left = wrapped(angle_of(to) - start), right = left - 2 * PI;
    const auto away = [&](float sweep) {
        // How far the middle of a sweep points away from through, which is a direction and not a
        // point. The remainder folds the difference to at most half a turn, so angles on both
        // sides of the jump at PI compare rightly.
        return std::abs(std::remainder(start + sweep / 2 - std::atan2(through.y, through.x), 2 * PI));
    };
    const float sweep = away(left) <= away(right) ? left : right;
    std::vector<glm::vec2> points;
    for (int i = 0; i <= STEPS; ++i) {
        const float angle = start + sweep * static_cast<float>(i) / STEPS;
        points.push_back(on.middle + on.radius * glm::vec2(std::cos(angle), std::sin(angle)));
    }
    return points;
}

std::shared_ptr<Mesh> build_crescent() {
    constexpr float HALF = 0.03f, TILT = -28.0f / 180 * PI;
    constexpr Colour FACE{1, 0.98f, 0.88f}, RIM{0.86f, 0.8f, 0.6f};
    const float between = glm::length(BITE.middle);
    const glm::vec2 toward = BITE.middle / between;
    // The line through both horns crosses the line between the middles at this distance from the
    // disc's middle. Here the middles are 0.119 apart, which gives (0.0625 - 0.0462 + 0.0141) /
    // 0.238, or about 0.128, and the horns lie 0.215 to either side.
    const float along = (DISC.radius * DISC.radius - BITE.radius * BITE.radius + between * between) / (2 * between);
    const glm::vec2 aside =
        glm::vec2(-toward.y, toward.x) * std::sqrt(std::max(DISC.radius * DISC.radius - along * along, 0.0f));
    const glm::vec2 horns[] = {toward * along + aside, toward * along - aside};
    // Both arcs run from the same horn to the other by the side away from the bite, in the same
    // number of steps. So point i of one lies across from point i of the other, and the faces
    // below can be filled with quads between them.
    std::vector<glm::vec2> outer = arc(DISC, horns[0], horns[1], -toward),
                           inner = arc(BITE, horns[0], horns[1], -toward);
    const auto tilted = [&](const glm::vec2& at) {
        return glm::vec2(at.x * std::cos(TILT) - at.y * std::sin(TILT), at.x * std::sin(TILT) + at.y * std::cos(TILT));
    };
    float low = 0;
    for (std::vector<glm::vec2>* points : {&outer, &inner})
        for (glm::vec2& at : *points) {
            at = tilted(at);
            // Taken after the tilt, since that decides which point is lowest.
            low = std::min(low, at.y);
        }
    // The inner points are tilted already, so the middle that their normals are reckoned from must
    // be tilted too. The disc's middle is the origin and does not move.
    const glm::vec2 bite = tilted(BITE.middle);
    // Raises the moon until its lowest point is 0.01 below CAP_Y, sunk a little into the stone
    // that carries it.
    const glm::vec3 base(0.02f, MoonWell::CAP_Y - 0.01f - low, 0);
    const auto place = [&](const glm::vec2& at, float z) { return base + glm::vec3(at, z); };

    MeshBuilder on;
    for (const float side : {1.0f, -1.0f})
        for (std::size_t i = 0; i + 1 < outer.size(); ++i) {
            const auto corner = [&](const glm::vec2& at) {
                return Corner{place(at, side * HALF), {0, 0, side}, {}, FACE};
            };
            MeshKit::quad(on, corner(outer[i]), corner(outer[i + 1]), corner(inner[i + 1]), corner(inner[i]));
        }
    // Walls the edge between both faces. The way is -1 for the inner arc, because the moon lies
    // outside the bite's circle and its wall there faces the bite's middle.
    const auto add_rim = [&](const std::vector<glm::vec2>& points, const glm::vec2& middle, float way) {
        for (std::size_t i = 0; i + 1 < points.size(); ++i) {
            const auto corner = [&](const glm::vec2& at, float z) {
                return Corner{place(at, z), glm::vec3(way * glm::normalize(at - middle), 0), {}, RIM};
            };
            MeshKit::quad(on, corner(points[i], HALF), corner(points[i + 1], HALF), corner(points[i + 1], -HALF),
                          corner(points[i], -HALF));
        }
    };
    add_rim(outer, glm::vec2(0), 1);
    add_rim(inner, bite, -1);
    return MeshKit::finish(on);
}

// --- Windlass, rope and bucket ---

std::shared_ptr<Mesh> build_wood() {
    constexpr Colour OAK{0.36f, 0.24f, 0.14f}, DARK_OAK{0.27f, 0.18f, 0.1f}, ROPE{0.78f, 0.66f, 0.44f},
        DARK_ROPE{0.6f, 0.5f, 0.32f}, IRON{0.2f, 0.2f, 0.22f}, NONE{0, 0, 0, 0};
    constexpr Colour STAVE{0.5f, 0.34f, 0.2f}, DARK_STAVE{0.42f, 0.28f, 0.16f}, WATER{0.35f, 0.62f, 0.95f};
    constexpr float AXLE = MoonWell::AXLE_Y, X = 0.2f, Z = 0.062f;  // where the rope hangs
    constexpr int TURNS = 9;
    MeshBuilder on;
    MeshKit::cyl(on, {-0.52f, AXLE, 0}, {0.65f, AXLE, 0}, 0.034f, 0.034f, 8, OAK);
    for (int i = 0; i < TURNS; ++i) {
        // Nine turns of 1 / 30 each cover -0.03 to 0.27, so the rope hanging at 0.2 comes off the
        // coil. Its Z of 0.062 is just within the coil's radius of 0.064.
        const float from = -0.03f + static_cast<float>(i) / 30, to = -0.03f + static_cast<float>(i + 1) / 30;
        MeshKit::cyl(on, {from, AXLE, 0}, {to, AXLE, 0}, 0.064f, 0.064f, 10, i % 2 ? DARK_ROPE : ROPE, NONE,
                     i == 0 || i == TURNS - 1);
    }
    MeshKit::cyl(on, {0.64f, AXLE, 0}, {0.64f, 1.15f, 0.05f}, 0.016f, 0.016f, 6, IRON);
    MeshKit::cyl(on, {0.64f, 1.15f, 0.05f}, {0.75f, 1.15f, 0.05f}, 0.022f, 0.022f, 6, DARK_OAK);
    // Ends at 1.135, which is the top of the bail: 1.06 + 0.075.
    MeshKit::open_cyl(on, {X, 1.29f, Z}, {X, 1.135f, Z}, 0.011f, 0.011f, 5, ROPE);
    const auto at = [&](float y) { return glm::vec3(X, y, Z); };
    MeshKit::cyl(on, at(0.93f), at(1.06f), 0.068f, 0.082f, 12, STAVE, DARK_STAVE, false);
    MeshKit::cyl(on, at(0.93f), at(0.931f), 0.068f, 0.068f, 12, DARK_STAVE);
    // The wall is about 0.079 wide at this height, so the water stays inside it.
    MeshKit::cyl(on, at(1.03f), at(1.031f), 0.074f, 0.074f, 12, WATER);
    // Each hoop is 0.006 wider than the wall at the hoop's middle. Here that is 0.0708 + 0.006, so
    // a change to the bucket's shape needs new radii for both hoops.
    MeshKit::open_cyl(on, at(0.945f), at(0.967f), 0.0768f, 0.0768f, 12, IRON);
    MeshKit::open_cyl(on, at(1.0204f), at(1.0424f), 0.08492f, 0.08492f, 12, IRON);
    std::vector<glm::vec3> bail;
    for (int i = 0; i <= 6; ++i) {
        const float angle = PI * static_cast<float>(i) / 6;
        // Half a round from one side of the bucket's rim to the other. The 0.082 is the radius of
        // the rim.
        bail.emplace_back(X + 0.082f * std::cos(angle), 1.06f + 0.075f * std::sin(angle), Z);
    }
    MeshKit::tube(on, bail, 0.008f, 4, IRON);
    return MeshKit::finish(on);
}

std::shared_ptr<Material> stone_paint() {
    auto paint = PlainMaterial::vertex_coloured(0.9f);
    // The stones' texture coordinates run past 1, as on the drum, which takes the picture three
    // times round, so it has to repeat.
    paint->texture = Texture::load("models/moon_well.png", Texture::Sampling::MIPMAPPED, Texture::Edge::REPEAT);
    return paint;
}

// Deep in the middle, with the moon in it.
std::shared_ptr<Material> water_paint() {
    auto paint = PlainMaterial::unlit();
    paint->vertex_colours = true;
    paint->texture = Texture::make(radial_gradient(
        64, 64,
        {{0, {0.86f, 0.95f, 1}}, {0.22f, {0.62f, 0.84f, 1}}, {0.6f, {0.24f, 0.5f, 0.86f}}, {1, {0.12f, 0.26f, 0.6f}}}));
    paint->next_pass = GroundLook::glow_mask_material();
    return paint;
}

}  // namespace

const Objects::Pieces& Objects::moon_well() {
    static const Pieces pieces = {{"Stone", MoonWell::build_stone(), stone_paint()},
                                  {"Water", build_water(), water_paint()},
                                  {"Crescent", build_crescent(), shining()},
                                  {"Wood", build_wood(), matt()}};
    return pieces;
}

void Objects::add_water_glow(Node3D& well) {
    // One halo material, made at the first call, serves later wells too.
    static const auto paint = Atmosphere::halo_material({0.5f, 0.78f, 1});
    add_glow(well, "WaterGlow", paint, {1.1f, 0.9f}, {0, 0.92f, 0});
}
