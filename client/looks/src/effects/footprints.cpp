/*
 * Lays short-lived marks on the ground, either the print of one foot or a dot turned at random.
 * Both kinds end in _leave, which puts them into one swarm of flat squares with a common material,
 * so marks differ only by their matrix, numbers and delay.
 */
#include "client/effects/footprints.h"

#include <algorithm>
#include <cmath>

#include "scene/scene.h"
#include "scene/shapes.h"

namespace {

constexpr std::size_t AT_MOST = 64;
constexpr float LASTS = 6;
constexpr float WIDTH = 0.22f, LENGTH = 0.36f, ASIDE = 0.17f, BACK = 0.18f, DOT = 0.15f;
constexpr float STRONGEST = 0.85f;
constexpr float OVER_GROUND = 0.02f;

std::shared_ptr<ShaderMaterial> print_look() {
    static const auto shader = Shader::load("shaders/footprint.glsl", Shader::Kind::LIT);
    auto look = std::make_shared<ShaderMaterial>(shader, Blending::ALPHA);
    look->faces = Faces::BOTH;  // a left foot is a right one in the mirror
    look->priority = -1;
    look->values.set("life_seconds", LASTS);
    return look;
}

}  // namespace

void Footprints::warm_up(SceneDrawer& drawer) { drawer.warm_up(*print_look()); }

void Footprints::leave(const glm::vec3& at, const glm::vec3& heading, double mud, int foot, double delay) {
    if (mud <= 0) return;
    const glm::vec3 flat(heading.x, 0, heading.z);
    // A heading that is nearly zero or points straight up or down has no direction on the ground,
    // and normalising it would divide by almost nothing, so +z stands in.
    const glm::vec3 ahead = glm::dot(flat, flat) < 1e-4f ? glm::vec3(0, 0, 1) : glm::normalize(flat);
    const auto side = static_cast<float>(foot);
    // The sign of foot picks the side: heading along +z, foot 1 lands 0.17 towards +x, foot -1 as
    // far towards -x, both 0.18 back.
    const glm::vec3 point = at + glm::vec3(ahead.z, 0, -ahead.x) * ASIDE * side - ahead * BACK;
    // Mud above 1 counts as 1, so 0.5 gives a strength of 0.425 and 3 gives 0.85.
    _leave(placement(point, {0, std::atan2(ahead.x, ahead.z), 0}, {foot < 0 ? -WIDTH : WIDTH, 1, LENGTH}),
           static_cast<float>(std::min(mud, 1.0)) * STRONGEST, false, delay);
}

void Footprints::leave_dot(const glm::vec3& at, float strength, double delay) {
    const auto turn = static_cast<float>(_chance.real(0, 2 * PI));
    _leave(placement(at, {0, turn, 0}, {DOT, 1, DOT}), std::clamp(strength, 0.0f, 1.0f), true, delay);
}

void Footprints::_leave(const glm::mat4& place, float strength, bool is_dot, double delay) {
    if (!_prints) _prints = _clock.add_swarm("FootprintMesh", Shapes::plane({1, 1}), AT_MOST, print_look());
    // Multiplied from the left, the lift comes last and stays 0.02 upwards, however the mark
    // itself is turned or scaled.
    _prints->add({.place = placement({0, OVER_GROUND, 0}, glm::vec3(0), glm::vec3(1)) * place,
                  .numbers = {strength, is_dot ? 1 : 0, 0},
                  .seconds = LASTS,
                  .delay = delay});
}
