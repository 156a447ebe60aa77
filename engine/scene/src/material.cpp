/*
 * Builds shared plain materials from a few presets, and wraps a material's colour or its alpha as
 * a getter and setter pair that can be driven from outside.
 */
#include "scene/material.h"

std::shared_ptr<PlainMaterial> PlainMaterial::lit(const Colour& colour, float roughness) {
    auto material = std::make_shared<PlainMaterial>(colour);
    material->roughness = roughness;
    return material;
}

std::shared_ptr<PlainMaterial> PlainMaterial::unlit(const Colour& colour, Blending blending) {
    auto material = std::make_shared<PlainMaterial>(colour);
    material->is_lit = false;
    material->blending = blending;
    return material;
}

std::shared_ptr<PlainMaterial> PlainMaterial::vertex_coloured(float roughness) {
    // Starts from the default colour, which lit passes on to the constructor.
    auto material = lit({}, roughness);
    material->vertex_colours = true;
    return material;
}

namespace Drive {

Driven<Colour> colour(const std::shared_ptr<PlainMaterial>& material) {
    // Both lambdas hold the shared pointer, so the material lives at least as long as they do.
    return {[material] { return material->colour; }, [material](const Colour& to) { material->colour = to; }};
}

Driven<float> alpha(const std::shared_ptr<PlainMaterial>& material) {
    return {[material] { return material->colour.a; }, [material](float to) { material->colour.a = to; }};
}

}  // namespace Drive
