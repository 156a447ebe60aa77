/*
 * Builds the stones, logs and embers of a fire as two meshes, and puts flames above them. The
 * meshes are made once, at the first call of Objects::campfire, and shared, while each Campfire
 * adds particles of its own. The embers are a separate piece because they take the shining
 * material and the stones and logs the matt one.
 */
#include "campfire.h"

#include <algorithm>
#include <cmath>

#include "client/effects/flames.h"
#include "client/models/mesh_kit.h"
#include "objects.h"

namespace {

using MeshKit::Corner;

std::shared_ptr<Mesh> build_ring() {
    constexpr int STONES = 8, RINGS = 4, SEGMENTS = 7, LOGS = 4;
    constexpr float REACH = 0.34f;
    constexpr Colour STONE{0.46f, 0.44f, 0.41f}, DARK{0.36f, 0.34f, 0.32f}, BARK{0.33f, 0.22f, 0.13f},
        CHAR{0.13f, 0.1f, 0.08f};
    MeshBuilder on;
    for (int i = 0; i < STONES; ++i) {
        // Sizes run from 0.055 to 0.095 by a sine of the number, so the ring looks uneven but
        // comes out the same each time.
        const float angle = MeshKit::turns(i, STONES) + 0.2f,
                    size = 0.075f + 0.02f * std::sin(2.3f * static_cast<float>(i));
        // The stone is flattened to 0.55 of its size and its middle is 0.45 of it up, so about a
        // tenth sinks into the ground.
        const glm::vec3 centre(REACH * std::cos(angle), 0.45f * size, REACH * std::sin(angle));
        const auto corner = [&](int ring, int k) {
            const glm::vec3 out = MeshKit::out_of_ball(ring, RINGS, MeshKit::turns(k, SEGMENTS));
            const float lump = 1 + 0.12f * std::sin(static_cast<float>(3 * k + 5 * ring + 7 * i));
            return Corner{centre + size * lump * out * glm::vec3(1, 0.55f, 1),
                          out,
                          {},
                          MeshKit::darker(i % 2 ? DARK : STONE, 0.3f * std::max(-out.y, 0.0f))};
        };
        MeshKit::net(on, RINGS, SEGMENTS, corner, true);
    }
    for (int i = 0; i < LOGS; ++i) {
        const float angle = MeshKit::turns(i, LOGS) + PI / 4;
        // Each log leans inward, from 0.24 out at the foot to 0.04 at the top. The charred part
        // starts at 0.6 of the way, which is 0.12 out and 0.156 high.
        const glm::vec3 out(std::cos(angle), 0, std::sin(angle)), foot = 0.24f * out + glm::vec3(0, 0.03f, 0),
                                                                  top = 0.04f * out + glm::vec3(0, 0.24f, 0),
                                                                  burnt = glm::mix(foot, top, 0.6f);
        // Both cylinders are 0.035 thick where they meet, so the log has no step there.
        MeshKit::cyl(on, foot, burnt, 0.04f, 0.035f, 6, BARK);
        MeshKit::cyl(on, burnt, top, 0.035f, 0.025f, 6, CHAR);
    }
    return MeshKit::finish(on);
}

std::shared_ptr<Mesh> build_embers() {
    constexpr int SIDES = 10;
    constexpr Colour HOT{1, 0.55f, 0.15f}, COOL{0.35f, 0.1f, 0.04f};
    constexpr glm::vec3 UP(0, 1, 0);
    MeshBuilder on;
    const auto rim = [&](int i) {
        const float angle = MeshKit::turns(i, SIDES);
        return Corner{{0.26f * std::cos(angle), 0.012f, 0.26f * std::sin(angle)}, UP, {}, COOL};
    };
    // A very flat cone, hot in the middle and cool at the rim. Its normals all point up, so it has
    // no visible edges.
    for (int i = 0; i < SIDES; ++i) MeshKit::tri(on, {{0, 0.025f, 0}, UP, {}, HOT}, rim(i), rim((i + 1) % SIDES));
    return MeshKit::finish(on);
}

}  // namespace

const Objects::Pieces& Objects::campfire() {
    static const Pieces pieces = {{"Ring", build_ring(), matt()}, {"Embers", build_embers(), shining()}};
    return pieces;
}

Campfire::Campfire() : Node3D("campfire") {
    Objects::add(Objects::campfire(), *this);
    Particles& flames = add(looping_flames());
    flames.count = 20;
    flames.life = 0.6f;
    // Must come after life is set, as it copies that value.
    flames.head_start = flames.life;  // it burnt before anybody looked
    flames.box = {0.12f, 0.03f, 0.12f};
    flames.speed = {0.6f, 1};
    flames.size = {0.12f, 0.24f};
    flames.with_node = true;
    flames.set_position({0, 0.12f, 0});
}
