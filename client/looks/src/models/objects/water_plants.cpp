/*
 * Builds lily pads with a flower, and a clump of frogspawn, and sets them at the height of shallow
 * water. Each mesh is made around y = 0 as the water's surface; the constructors then lift the
 * pieces by what surface_lift() works out from the ground's numbers. A lily pad also takes its
 * turn, and whether it flowers, from its place in the world, so it looks the same each time it is
 * built there.
 */
#include "water_plants.h"

#include <algorithm>
#include <cmath>

#include "client/models/mesh_kit.h"
#include "core/random.h"
#include "objects.h"
#include "rules/world/ground_types.h"

namespace {

using MeshKit::Corner;

constexpr float CLEAR = 0.012f;  // of the water
constexpr glm::vec3 UP(0, 1, 0);

glm::vec3 around(float angle) { return {std::cos(angle), 0, std::sin(angle)}; }

// --- Pads ---

struct Pad {
    glm::vec3 centre;
    // The notch is the angle at which the middle of the cut lies, in radians.
    float radius, notch;
};
constexpr Pad PADS[] = {
    {{-0.06f, 0, 0.04f}, 0.3f, 0.6f}, {{0.27f, 0, -0.2f}, 0.16f, 2.7f}, {{0.24f, 0, 0.27f}, 0.12f, 4.4f}};

void add_pad(MeshBuilder& on, const Pad& pad) {
    constexpr int SEGMENTS = 18;
    constexpr float NOTCH = 0.5f, RIM = 0.025f, FLARE = 0.012f;
    constexpr Colour LEAF{0.29f, 0.52f, 0.2f}, MIDDLE{0.4f, 0.62f, 0.25f}, EDGE{0.18f, 0.36f, 0.14f},
        VEIN{0.22f, 0.42f, 0.16f};
    constexpr Colour UNDER = MeshKit::darker(EDGE, 0.3f);
    // The leaf starts half a cut past the notch and goes round to half a cut before it: for the
    // first pad from 0.85 to about 6.63.
    const float from = pad.notch + NOTCH / 2, span = 2 * PI - NOTCH;
    const auto out = [&](int i) { return around(from + span * static_cast<float>(i) / SEGMENTS); };
    for (int i = 0; i < SEGMENTS; ++i) {
        const glm::vec3 a = out(i), b = out(i + 1), at_a = pad.centre + pad.radius * a,
                        at_b = pad.centre + pad.radius * b;
        const Colour green = LEAF.mixed(EDGE, 0.35f + 0.25f * std::sin(1.7f * static_cast<float>(i)));
        // A fan around the centre. The first and last wedge, beside the cut, have a darker middle.
        MeshKit::tri(on, {pad.centre, UP, {}, i == 0 || i == SEGMENTS - 1 ? VEIN : MIDDLE}, {at_a, UP, {}, green},
                     {at_b, UP, {}, green});
        // The rim drops by 0.025 and spreads by 0.012, which gives the flat leaf an edge.
        const auto low = [&](const glm::vec3& at, const glm::vec3& way) { return at + FLARE * way - RIM * UP; };
        MeshKit::quad(on, {at_a, a, {}, EDGE}, {at_b, b, {}, EDGE}, {low(at_b, b), b, {}, UNDER},
                      {low(at_a, a), a, {}, UNDER});
    }
    // Closes the two sides of the cut, which the rim leaves open.
    for (const float angle : {from, from + span}) {
        const glm::vec3 normal(-std::sin(angle), 0, std::cos(angle)), edge = pad.centre + pad.radius * around(angle);
        MeshKit::quad(on, {pad.centre, normal, {}, EDGE}, {edge, normal, {}, EDGE},
                      {edge - RIM * UP, normal, {}, UNDER}, {pad.centre - RIM * UP, normal, {}, UNDER});
    }
}

std::shared_ptr<Mesh> build_pads() {
    MeshBuilder on;
    for (const Pad& pad : PADS) add_pad(on, pad);
    return MeshKit::finish(on);
}

// --- The flower ---

void add_petal(MeshBuilder& on, const glm::vec3& base, float angle, float length, float raised) {
    constexpr Colour PETAL{0.97f, 0.95f, 0.93f}, PINK{0.95f, 0.66f, 0.78f};
    const glm::vec3 out = around(angle), side(-std::sin(angle), 0, std::cos(angle));
    const glm::vec3 way = glm::normalize(out * std::cos(raised) + UP * std::sin(raised));
    const glm::vec3 root = base + 0.012f * out, tip = root + length * way, middle = root + 0.45f * length * way;
    glm::vec3 normal = glm::normalize(glm::cross(way, side));
    if (normal.y < 0) normal = -normal;
    // Drawn once for each side, as the petal has no thickness and is lit from above and below.
    for (const glm::vec3& toward : {normal, -normal})
        for (const float half : {0.3f * length, -0.3f * length})
            MeshKit::tri(on, {root, toward, {}, PETAL}, {middle + half * side, toward, {}, PETAL},
                         {tip, toward, {}, PINK});
}

std::shared_ptr<Mesh> build_flower() {
    constexpr int PETALS = 8, HEART_SIDES = 6;
    constexpr glm::vec3 BASE(-0.1f, 0.01f, 0.06f);
    constexpr Colour HEART{0.98f, 0.8f, 0.22f};
    MeshBuilder on;
    for (int i = 0; i < PETALS; ++i) add_petal(on, BASE, MeshKit::turns(i, PETALS), 0.13f, 0.35f);
    // The inner ring is shorter and steeper, and its odd sixteenths of a circle fall between the
    // petals of the outer one.
    for (int i = 0; i < PETALS; ++i) add_petal(on, BASE, MeshKit::turns(2 * i + 1, 2 * PETALS), 0.1f, 0.85f);
    for (int i = 0; i < HEART_SIDES; ++i) {
        const glm::vec3 middle = around(MeshKit::turns(2 * i + 1, 2 * HEART_SIDES));
        // One normal for the whole facet, so the heart looks cut rather than round.
        const glm::vec3 normal = glm::normalize(middle + 0.8f * UP);
        const auto rim = [&](int k) {
            return Corner{BASE + 0.03f * around(MeshKit::turns(k, HEART_SIDES)), normal, {}, HEART};
        };
        MeshKit::tri(on, rim(i), rim(i + 1), {BASE + 0.045f * UP, normal, {}, HEART});
    }
    return MeshKit::finish(on);
}

// --- Frogspawn ---

std::shared_ptr<Mesh> build_spawn() {
    constexpr int BEADS = 54, STRAYS = 6, RINGS = 5, SEGMENTS = 8;
    constexpr float RADIUS = 0.052f, GOLDEN_ANGLE = 2.39996f;
    constexpr Colour JELLY{0.74f, 0.8f, 0.74f}, SHINE{0.95f, 0.97f, 0.94f}, EGG{0.08f, 0.09f, 0.07f};
    MeshBuilder on;
    for (int i = 0; i < BEADS; ++i) {
        const auto number = static_cast<float>(i);
        const bool is_stray = i >= BEADS - STRAYS;
        // The root gives each bead an equal share of the area, and the golden angle keeps them
        // from lining up in spokes. out runs from about 0.1 for the first bead to almost 1 for the
        // last.
        const float out = std::sqrt((number + 0.5f) / BEADS), angle = GOLDEN_ANGLE * number;
        // The last six beads, already the outermost, are pushed a quarter further out and, below,
        // 0.03 deeper.
        const float spread = out * (is_stray ? 1.25f : 1);
        // A low dome: the middle bead lies about 0.056 above the surface, those at the rim 0.016
        // below it. The sines and cosines break up the regular pattern.
        const glm::vec3 centre(0.34f * spread * std::cos(angle) + 0.03f * std::sin(1.9f * number),
                               1.4f * RADIUS * (1 - out * out) - 0.3f * RADIUS - (is_stray ? 0.03f : 0),
                               0.26f * spread * std::sin(angle) + 0.025f * std::cos(2.3f * number));
        const float radius = RADIUS * (1 + 0.15f * std::sin(3.1f * number));
        MeshKit::net(on, RINGS, SEGMENTS, [&](int ring, int k) {
            const glm::vec3 way = MeshKit::out_of_ball(ring, RINGS, MeshKit::turns(k, SEGMENTS) + angle);
            // Corners that look almost straight up are dark, so the egg shows through the top of
            // each bead.
            return Corner{
                centre + radius * way, way, {}, way.y > 0.9f ? EGG : JELLY.mixed(SHINE, std::clamp(way.y, 0.0f, 1.0f))};
        });
    }
    return MeshKit::finish(on);
}

void lift(Node3D& model, float by) {
    // Replaces the whole position, so it suits just models whose pieces have no place of their
    // own, as here.
    for (const auto& piece : model.children()) dynamic_cast<Node3D&>(*piece).set_position({0, by, 0});
}

}  // namespace

const Objects::Pieces& Objects::lily_pad() {
    static const auto paint = PlainMaterial::vertex_coloured(0.7f);  // no ground throws its shade on them
    static const Pieces pieces = {{"Pads", build_pads(), paint}, {"Flower", build_flower(), paint}};
    return pieces;
}

const Objects::Pieces& Objects::frogspawn() {
    static const Pieces pieces = [] {
        const auto jelly = PlainMaterial::vertex_coloured(0.25f);
        jelly->colour = {0.72f, 0.8f, 0.74f};  // the water is seen through it
        return Pieces{{"Jelly", build_spawn(), jelly}};
    }();
    return pieces;
}

// The water's height from its ground's wade and sink, and a little more so that the leaves don't
// flicker against the surface.
float LilyPad::surface_lift() {
    constexpr int SHALLOWS = 7;
    const Ground& water = GroundTypes::ground_of(SHALLOWS);
    return static_cast<float>(water.wade - water.sink) + CLEAR;
}

LilyPad::LilyPad() : Node3D("lily_pad") {
    Objects::add(Objects::lily_pad(), *this);
    lift(*this, surface_lift());
}

// At the frame's end it has been put where it stays.
void LilyPad::on_enter() {
    later([this] { _settle(); });
}

// Needs the final place in the world, since all chance here comes from it.
void LilyPad::_settle() {
    // Rounded to quarters, so tiny differences in a place don't change the plant: 2.3 becomes 9.
    // Negative numbers wrap round in the cast, which is well defined.
    const auto place = [](float at) { return static_cast<std::uint32_t>(std::lround(4 * at)); };
    const glm::vec3 at = world_position();
    // x fills the upper half of the seed and z the lower, so two different places don't share one.
    const std::uint64_t mixed = Random(std::uint64_t{place(at.x)} << 32 | place(at.z)).next() >> 1;
    const float yaw = glm::radians(static_cast<float>(mixed % 360));
    // Pads and flower turn alike about the same axis, so the flower stays on its pad.
    for (const auto& piece : children()) dynamic_cast<Node3D&>(*piece).set_yaw(yaw);
    // Uses what the yaw left over, so the two don't go together. 1085 gives a yaw of 5 degrees and
    // 1085 / 360 = 3, which divides by 3, so it flowers; about one plant in three does.
    child("Flower")->set_visible(mixed / 360 % 3 == 0);
}

Frogspawn::Frogspawn() : Node3D("frogspawn") {
    Objects::add(Objects::frogspawn(), *this);
    // Takes CLEAR off again: the spawn lies in the water, not on it.
    lift(*this, LilyPad::surface_lift() - CLEAR);
}
