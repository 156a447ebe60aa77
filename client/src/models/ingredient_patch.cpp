/*
 * Draws a bed and, on top of it, an enlarged model of the element it sheds.
 */
#include "ingredient_patch.h"

#include "client/models/models.h"
#include "thing_model.h"

IngredientPatch::IngredientPatch(const Colour& colour) : Node3D("IngredientPatch") {
    make<ThingModel>(*ThingModel::shape_of("objects/ingredient_patch"), colour).set_name("Bed");
}

void IngredientPatch::set_sheds(int kw) {
    constexpr float SHOWN_SCALE = 2.4f;
    auto model = Models::of_element(kw);
    // An element without a model leaves no empty node behind.
    if (!model) return;
    Node3D& shown = make<Node3D>("Shown");
    shown.set_position({0, ThingShapes::PATCH_HEIGHT, 0});
    shown.set_scale(SHOWN_SCALE);
    shown.add(std::move(model));
}
