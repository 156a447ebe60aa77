// Bushes of round heads, with their fruit on the outside, most of it toward the front.
#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "client/models/mesh_kit.h"
#include "objects.h"

namespace {

using MeshKit::Corner;

// In radians, about 137.5 degrees. Turning by it from one point to the next keeps the points of a
// spiral from lining up in columns.
constexpr float GOLDEN_ANGLE = 2.39996f;

struct Ball {
    glm::vec3 centre;
    float radius;
};

// Gives 0 for a normal that points sideways or down and 1 for one that points straight up.
float upward(const glm::vec3& normal) { return std::clamp(normal.y, 0.0f, 1.0f); }
// The normal is turned round first, so only the underside darkens, by 0.35 where it faces straight
// down.
Colour shade_below(const Colour& colour, const glm::vec3& normal) {
    return MeshKit::darker(colour, 0.35f * upward(-normal));
}

// Where the ray leaves the crown for good. It starts in the middle of the first ball.
glm::vec3 skin(std::span<const Ball> balls, const glm::vec3& way) {
    // Needs at least one ball, and a way of length one, since the dot products below are taken as
    // distances.
    const glm::vec3 from = balls.front().centre;
    float farthest = 0;
    for (const Ball& ball : balls) {
        const glm::vec3 to = ball.centre - from;
        // Along is how far down the ray it comes nearest to the ball's centre, and aside is the
        // square of the distance left between them there.
        const float along = glm::dot(to, way), aside = glm::dot(to, to) - along * along;
        const float left = ball.radius * ball.radius - aside;
        // Below zero the ray misses the ball. Otherwise the root is half the stretch inside it,
        // and the far end counts. Straight up in the berry crown the first ball ends at 0.33, but
        // the last one has along 0.14 and left 0.0471, so it ends at about 0.357 and wins.
        if (left >= 0) farthest = std::max(farthest, along + std::sqrt(left));
    }
    return from + way * farthest;
}

// Along a spiral from top to bottom; three of four turn to the front.
glm::vec3 spiral(int i, int count, float top, float bottom) {
    // The half keeps the points off both ends: with 12 points from 0.9 to -0.15 the first lies at
    // 0.856.
    const float y = glm::mix(top, bottom, (static_cast<float>(i) + 0.5f) / static_cast<float>(count));
    const float angle = GOLDEN_ANGLE * static_cast<float>(i), ring = std::sqrt(std::max(0.0f, 1 - y * y));
    glm::vec3 way(ring * std::cos(angle), y, ring * std::sin(angle));
    // A z of -0.6 becomes 0.51 - 0.09 = 0.42, while 0.6 stays 0.6. Points from the back thus land
    // in front, but not on top of their mirror images. The length changes with it, hence the
    // normalize below.
    if (i % 4 != 0) way.z = 0.85f * std::abs(way.z) + 0.15f * way.z;
    return glm::normalize(way);
}

// The sine moves a corner in or out by at most the share given as lumps. It depends on ring,
// segment and the ball's number, so balls of one crown differ while each build gives the same
// shape. The normal stays that of a smooth ball, which keeps the shading soft.
template <class Paint>
void add_ball(MeshBuilder& on, const Ball& ball, int rings, int segments, float lumps, int number, const Paint& paint,
              bool whole_poles = false) {
    MeshKit::net(
        on, rings, segments,
        [&](int ring, int i) {
            const glm::vec3 out = MeshKit::out_of_ball(ring, rings, MeshKit::turns(i, segments));
            const float lump = 1 + lumps * std::sin(static_cast<float>(3 * i + 5 * ring + 7 * number));
            return Corner{ball.centre + ball.radius * lump * out, out, {}, paint(out)};
        },
        whole_poles);
}

// --- Bushberries ---

constexpr std::array BERRY_CROWN = {Ball{{0, 0.36f, 0}, 0.33f}, Ball{{-0.2f, 0.26f, 0.1f}, 0.23f},
                                    Ball{{0.2f, 0.27f, 0.08f}, 0.23f}, Ball{{0, 0.27f, -0.18f}, 0.24f},
                                    Ball{{0.03f, 0.5f, 0.02f}, 0.22f}};

// The green goes over to TOP the more a corner faces up, and shade_below then darkens the
// underside. The index serves as the ball's number, so that the lumps differ.
std::shared_ptr<Mesh> build_berry_crown() {
    constexpr Colour GREEN{0.18f, 0.35f, 0.18f}, TOP{0.24f, 0.43f, 0.2f};
    MeshBuilder on;
    for (std::size_t i = 0; i < BERRY_CROWN.size(); ++i)
        add_ball(on, BERRY_CROWN[i], 5, 7, 0.09f, static_cast<int>(i),
                 [&](const glm::vec3& out) { return shade_below(GREEN.mixed(TOP, upward(out)), out); });
    return MeshKit::finish(on);
}

// Sets clusters of three berries on the crown's skin. The skin is reckoned from the smooth balls,
// without their lumps, so it must use the same BERRY_CROWN as the crown's mesh.
std::shared_ptr<Mesh> build_berries() {
    constexpr int CLUSTERS = 12;
    constexpr float RADIUS = 0.055f;
    constexpr Colour DARK{0.2f, 0.15f, 0.42f}, BERRY{0.32f, 0.2f, 0.52f}, SHINE{0.46f, 0.36f, 0.66f};
    MeshBuilder on;
    for (int cluster = 0; cluster < CLUSTERS; ++cluster) {
        const glm::vec3 way = spiral(cluster, CLUSTERS, 0.9f, -0.15f), centre = skin(BERRY_CROWN, way);
        const glm::vec3 across = glm::cross(glm::vec3(0, 1, 0), way);
        // Where the way is nearly vertical the cross product shrinks to nothing and has no
        // direction to normalize, so a fixed side steps in.
        const glm::vec3 side = glm::length(across) < 0.01f ? glm::vec3(1, 0, 0) : glm::normalize(across);
        const glm::vec3 up = glm::normalize(glm::cross(way, side));
        for (int i = 0; i < 3; ++i) {
            // The three berries stand a third of a turn apart, and each cluster is turned 1.3
            // radians further than the one before.
            const float angle = 1.3f * static_cast<float>(cluster) + MeshKit::turns(i, 3);
            // At 1.05 radii from the middle, neighbours are about 0.1 apart, a little less than
            // two mean radii of 0.055, so they touch.
            const Ball berry{centre + (side * std::cos(angle) + up * std::sin(angle)) * 1.05f * RADIUS,
                             RADIUS * (1 + 0.12f * std::sin(static_cast<float>(3 * cluster + i)))};
            // Exactly one berry in each cluster is dark, and its place in the cluster shifts from
            // one cluster to the next.
            const Colour& colour = (cluster + i) % 3 == 0 ? DARK : BERRY;
            add_ball(on, berry, 3, 6, 0, 0,
                     [&](const glm::vec3& out) { return shade_below(colour.mixed(SHINE, upward(out)), out); });
        }
    }
    return MeshKit::finish(on);
}

// --- Heart-shaped leaves ---

constexpr std::array LEAF_CROWN = {Ball{{0, 1.45f, 0}, 0.78f},           Ball{{-0.46f, 1.12f, 0.22f}, 0.5f},
                                   Ball{{0.46f, 1.15f, 0.26f}, 0.5f},    Ball{{0.05f, 1.05f, 0.55f}, 0.46f},
                                   Ball{{-0.32f, 1.25f, -0.48f}, 0.48f}, Ball{{0.4f, 1.3f, -0.42f}, 0.46f},
                                   Ball{{0.02f, 1.98f, 0.08f}, 0.47f}};

std::shared_ptr<Mesh> build_leaf_crown() {
    constexpr Colour BARK{0.4f, 0.27f, 0.16f}, GREEN{0.22f, 0.37f, 0.15f};
    MeshBuilder on;
    // The trunk ends at 0.45. The branches begin inside it at 0.42, and their far ends lie inside
    // balls of the crown, so open cylinders are enough for them.
    MeshKit::cyl(on, {0, 0, 0}, {0, 0.45f, 0}, 0.17f, 0.13f, 7, BARK);
    for (const glm::vec3& end : {glm::vec3(-0.3f, 0.75f, 0.1f), {0.28f, 0.8f, 0.12f}, {0.02f, 0.85f, -0.25f}})
        MeshKit::open_cyl(on, {0, 0.42f, 0}, end, 0.1f, 0.06f, 6, BARK);
    for (std::size_t i = 0; i < LEAF_CROWN.size(); ++i) {
        // Three shades take turns, lighter by 0, 0.04 and 0.08, so that the balls stand out from
        // one another.
        const Colour green = MeshKit::lighter(GREEN, 0.04f * static_cast<float>(i % 3));
        add_ball(
            on, LEAF_CROWN[i], 7, 10, 0.07f, static_cast<int>(i),
            [&](const glm::vec3& out) { return shade_below(green, out); }, true);
    }
    return MeshKit::finish(on);
}

// Lays a flat heart square to the normal, as a fan of triangles from its centre. The vein colour
// in the middle runs out into the leaf's colour at the edge. The normal must have length one.
void add_heart(MeshBuilder& on, const glm::vec3& centre, const glm::vec3& normal, float spin, float size,
               const Colour& colour, const Colour& vein) {
    constexpr int STEPS = 20;
    // For a normal close to vertical the cross product with the y axis would vanish, so the z axis
    // takes its place.
    const glm::vec3 up = std::abs(normal.y) >= 0.95f ? glm::vec3(0, 0, 1) : glm::vec3(0, 1, 0);
    const glm::vec3 level = glm::normalize(glm::cross(up, normal)), rise = glm::cross(normal, level);
    const glm::vec3 side = level * std::cos(spin) + rise * std::sin(spin),
                    tip = rise * std::cos(spin) - level * std::sin(spin);
    const auto edge = [&](int i) {
        const float a = MeshKit::turns(i, STEPS), across = 16 * std::pow(std::sin(a), 3.0f);
        // The heart's point is at half a turn, where along is -17, so it hangs down against tip.
        // Across runs from -16 to 16, so dividing by 32 makes size the width of the leaf. The
        // added 2 shifts the curve about the centre of the fan.
        const float along = 13 * std::cos(a) - 5 * std::cos(2 * a) - 2 * std::cos(3 * a) - std::cos(4 * a);
        return Corner{centre + (side * across + tip * (along + 2)) * (size / 32), normal, {}, colour};
    };
    // The remainder brings the last triangle back to the very first edge point, so the outline
    // closes.
    for (int i = 0; i < STEPS; ++i) MeshKit::tri(on, {centre, normal, {}, vein}, edge(i), edge((i + 1) % STEPS));
}

std::shared_ptr<Mesh> build_hearts() {
    constexpr int LEAVES = 15;
    constexpr float SIZE = 0.36f;
    constexpr Colour GREEN{0.56f, 0.68f, 0.27f}, GREEN_VEIN{0.38f, 0.48f, 0.17f};
    constexpr Colour ORANGE{0.93f, 0.48f, 0.12f}, ORANGE_VEIN{0.72f, 0.3f, 0.07f};
    MeshBuilder on;
    for (int i = 0; i < LEAVES; ++i) {
        const auto number = static_cast<float>(i);
        const glm::vec3 way = spiral(i, LEAVES, 0.92f, -0.35f);
        // Lifted 0.03 off the skin, as a flat leaf laid right on the round crown would sink into
        // it in the middle.
        glm::vec3 centre = skin(LEAF_CROWN, way) + 0.03f * way;
        const bool is_orange = i == 3 || i == 12;
        if (i == 12) centre += glm::vec3(0, -0.12f, 0.06f);
        add_heart(on, centre, way, 0.5f * std::sin(2.3f * number),
                  SIZE * (is_orange ? 1.15f : 1 + 0.12f * std::sin(1.7f * number)), is_orange ? ORANGE : GREEN,
                  is_orange ? ORANGE_VEIN : GREEN_VEIN);
    }
    return MeshKit::finish(on);
}

// The shader is loaded once and shared, but each call makes a material of its own, so one value of
// ahead does not overwrite another.
std::shared_ptr<Material> foliage(float ahead = 0) {
    static const auto shader = Shader::load("shaders/foliage.glsl", Shader::Kind::LIT);
    auto paint = std::make_shared<ShaderMaterial>(shader);
    paint->values.set("ahead", ahead);
    return paint;
}

}  // namespace

const Objects::Pieces& Objects::bushberry_bush() {
    // Built at the first call and kept until the program ends, so bushes share the meshes and the
    // returned reference stays valid.
    static const Pieces pieces = {{"Crown", build_berry_crown(), foliage()},
                                  {"Berries", build_berries(), painted(0.4f)}};
    return pieces;
}

const Objects::Pieces& Objects::heart_leaf_bush() {
    static const Pieces pieces = {{"Crown", build_leaf_crown(), foliage()}, {"Leaves", build_hearts(), foliage(0.16f)}};
    return pieces;
}
