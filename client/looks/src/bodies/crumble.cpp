/*
 * Plays a tower's collapse: a stack of chunks falls outward and shrinks away while puffs of dust
 * spread and fade, and then the given callback runs. The constructor sets up everything on a
 * single tween, so no step per frame is needed. Its random numbers are seeded with the id, so they
 * don't differ from one playing to the next.
 */
#include "crumble.h"

#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <utility>

#include "client/world_look.h"
#include "core/random.h"
#include "scene/shapes.h"

namespace {

constexpr int CHUNKS = 8, PUFFS = 4;
constexpr double CRUMBLE_SEC = 0.8, FALL_SEC = 0.42;
constexpr Colour DUST{0.82f, 0.76f, 0.64f, 0.6f};

// One material for each colour, kept as long as the program runs; a change to it would show on all
// chunks of that colour.
std::shared_ptr<Material> stone(const Colour& colour) {
    static std::map<std::string, std::shared_ptr<Material>> made;
    std::shared_ptr<Material>& material = made[colour.to_hex()];
    if (!material) material = PlainMaterial::lit(colour, 0.9f);
    return material;
}

glm::vec3 around(float turns) {
    const float angle = turns * 2 * PI;
    return {std::cos(angle), 0, std::sin(angle)};
}

}  // namespace

Crumble::Crumble(std::string_view id, const TowerMaterial& material, float height, std::function<void()> done)
    : Node3D("Crumble") {
    static const auto cube = Shapes::box(glm::vec3(1));
    static const auto ball = Shapes::sphere(0.5f, 1, 10, 5);
    Random chance = Random::from_text(id);
    const auto between = [&](double low, double high) { return static_cast<float>(chance.real(low, high)); };
    const float width = 0.42f * material.width * material.scale;
    height = std::max(0.6f, height);
    Tween& all = *tween();

    const std::array colours = {material.body, material.base, material.cap};
    for (int i = 0; i < CHUNKS; ++i) {
        const auto place = static_cast<float>(i);
        MeshNode& chunk = make<MeshNode>(cube, stone(colours[static_cast<std::size_t>(i) % colours.size()]));
        const float side = width * between(0.5, 0.8);
        chunk.set_scale({side, side * between(0.6, 1), side});
        // Each chunk gets its own eighth of the circle and a random place in it: chunk 2 goes
        // between 0.25 and 0.375 of a turn.
        const glm::vec3 out = around((place + between(0, 1)) / CHUNKS);
        chunk.set_position(out * width * 0.15f + glm::vec3(0, height * (place + 0.5f) / CHUNKS, 0));
        const glm::vec3 turn(between(0, 0.4), between(0, 2 * std::numbers::pi), between(0, 0.4));
        chunk.set_turn(turn);
        // The whole-number division makes layers: chunks 0 to 2 rest at 0.35 of their side, 3 to 5
        // at 0.8, 6 and 7 at 1.25.
        const glm::vec3 rest =
            out * width * between(0.2, 0.55) + glm::vec3(0, side * (0.35f + 0.45f * static_cast<float>(i / 3)), 0);
        const glm::vec3 rolled = turn + glm::vec3(between(0.3, 0.8), 0, between(-0.6, 0.6));
        // Higher chunks take longer, from 0.29 s to 0.40 s, so all lie still before the shrinking
        // starts at 0.52 s.
        const double fall = FALL_SEC * (0.7 + 0.3 * i / CHUNKS);
        all.to(Drive::position(chunk), rest, fall, Curve::QUAD_IN)
            .to(Drive::turn(chunk), rolled, fall)
            .to(Drive::scale(chunk), glm::vec3(0), CRUMBLE_SEC - FALL_SEC - 0.1, Curve::QUAD_IN, FALL_SEC + 0.1);
    }

    const double delay = FALL_SEC * 0.6, left = CRUMBLE_SEC - delay;
    for (int i = 0; i < PUFFS; ++i) {
        // Each puff needs a material of its own, because its alpha is driven below.
        const auto dust = PlainMaterial::unlit(DUST, Blending::ALPHA);
        dust->priority = WorldLook::BEFORE_THE_HOUR;
        MeshNode& puff = make<MeshNode>(ball, dust);
        const glm::vec3 out = around(static_cast<float>(i) / PUFFS + 0.4f / (2 * PI));
        puff.set_position(out * width * 0.3f + glm::vec3(0, 0.12f, 0));
        puff.set_scale(glm::vec3(0.5f, 0.25f, 0.5f) * width);
        // The dust starts at about 0.25 s, while chunks still fall; its fading begins at 0.42 s
        // and ends with the rest at 0.8 s.
        all.to(Drive::scale(puff), glm::vec3(1.9f, 0.6f, 1.9f) * width, left, Curve::QUAD_OUT, delay)
            .to(Drive::position(puff), out * width * 1.1f + glm::vec3(0, 0.2f, 0), left, Curve::QUAD_OUT, delay)
            .to(Drive::alpha(dust), 0.0f, left * 0.7, Curve::LINEAR, delay + left * 0.3);
    }
    all.at_end(std::move(done));
}
