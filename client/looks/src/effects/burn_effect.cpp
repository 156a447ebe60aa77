/*
 * Burns a model away, with or without flames, and then frees itself; a scale under 1 marks loot,
 * which lingers before it starts, and a null model leaves just the fire, if any.
 */
#include "client/effects/burn_effect.h"

#include "client/effects/flames.h"
#include "scene/tween.h"

BurnEffect::BurnEffect(std::unique_ptr<Node3D> burning, bool flames, float model_scale) : Node3D("BurnEffect") {
    const bool is_loot = model_scale < 1;
    if (burning) {
        Node3D& model = add(std::move(burning));
        model.set_scale(glm::vec3(model_scale));
        const double wait = is_loot ? LOOT_LINGER : 0, apart = 0.7 * SECONDS;
        if (flames)
            tween()
                ->to(Drive::position(model, Drive::Axis::Y), -SINK * model_scale, SECONDS, Curve::QUAD_IN, wait)
                .to(Drive::scale(model), glm::vec3(0.6f, 0.3f, 0.6f) * model_scale, SECONDS, Curve::QUAD_IN, wait);
        else
            tween()
                ->to(Drive::scale(model), glm::vec3(1.15f, 0.05f, 1.15f) * model_scale, apart, Curve::BACK_IN, wait)
                .to(Drive::turn(model, Drive::Axis::Y), 0.6f, apart, Curve::LINEAR, wait);
    }
    if (flames) add(burn_flames(model_scale));
    if (flames && is_loot) add(burn_smoke());
    // With flames, a loot model's tween ends LOOT_LINGER + SECONDS after the start, so a linger
    // above 0.6 would be cut off here.
    after(SECONDS + 0.6, [this] { free_later(); });
}
