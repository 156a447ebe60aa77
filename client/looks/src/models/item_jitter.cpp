/*
 * Turns a model to a random yaw and resizes it by up to 7.5% either way, unless marked to hold
 * still.
 */
#include "client/models/item_jitter.h"

#include <numbers>

void ItemJitter::lay(Node3D& model, Random& chance) {
    constexpr double SCALE_JITTER = 0.15;  // from the smallest to the largest
    if (model.marks.has(HOLDS_STILL)) return;
    model.set_yaw(static_cast<float>(chance.real(0, 2 * std::numbers::pi)));
    model.set_scale(static_cast<float>(1 + chance.real(-SCALE_JITTER / 2, SCALE_JITTER / 2)));
}
