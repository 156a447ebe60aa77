/*
 * Puts a chest together from a body and a lid hung on a hinge node, which set_open turns about the
 * X axis.
 */
#include "chest.h"

#include "../thing_model.h"
#include "scene/tween.h"

namespace {

constexpr glm::vec3 HINGE{0, 0.36f, -0.26f};
constexpr float OPEN_DEG = -115;
constexpr double SWING_SEC = 0.25;

}  // namespace

Chest::Chest(const Colour& colour) : Node3D("chest"), _lid(make<Node3D>("Lid")) {
    make<ThingModel>(*ThingModel::shape_of("objects/chest"), colour);
    _lid.set_position(HINGE);
    _lid.make<ThingModel>(*ThingModel::shape_of("objects/chest_lid"), colour);
}

void Chest::set_open(bool on) {
    // A repeated call must not start the swing anew.
    if (on == _is_open) return;
    _is_open = on;
    tween("lid")->to(Drive::turn(_lid, Drive::Axis::X), on ? glm::radians(OPEN_DEG) : 0, SWING_SEC, Curve::QUAD_OUT);
}
