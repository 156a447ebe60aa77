/*
 * Hangs the lid's model on a node of its own at HINGE, so that turning this node swings the lid
 * about the hinge.
 */
#include "chest_model.h"

#include "scene/tween.h"
#include "thing_model.h"

namespace {

constexpr glm::vec3 HINGE{0, 0.36f, -0.26f};
constexpr float OPEN = -1.9f;
constexpr double SWING_SECONDS = 0.35;

}  // namespace

ChestModel::ChestModel(const Colour& colour) : Node3D("chest"), _hinge(make<Node3D>("lid")) {
    make<ThingModel>(*ThingModel::shape_of("objects/chest"), colour);
    _hinge.set_position(HINGE);
    _hinge.make<ThingModel>(*ThingModel::shape_of("objects/chest_lid"), colour);
}

void ChestModel::set_open(bool on) {
    // A repeated call with the same state must not start the swing again.
    if (on == _is_open) return;
    _is_open = on;
    tween("lid")->to(Drive::turn(_hinge, Drive::Axis::X), on ? OPEN : 0, SWING_SECONDS,
                     on ? Curve::BACK_OUT : Curve::QUAD_IN);
}
