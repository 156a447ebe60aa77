#include "flames.h"

#include "scene/shapes.h"

std::unique_ptr<Particles> looping_flames() {
    static const auto tongue = Shapes::sphere(0.5f, 1.7f, 8, 6);
    static const auto glow = PlainMaterial::unlit({}, Blending::ALPHA);
    auto flames = std::make_unique<Particles>(tongue, glow);
    flames->set_name("Flames");
    flames->set_position({0, 0.1f, 0});
    flames->count = 48;
    flames->life = 0.7f;
    flames->box = {0.3f, 0.08f, 0.3f};
    flames->spread = glm::radians(18.0f);
    flames->speed = {1.2f, 1.8f};
    flames->gravity = {0, 0.2f, 0};
    flames->size = {0.16f, 0.32f};
    flames->set_growth({{0, 1}, {1, 0.2f}});
    flames->set_colours({{0, {1, 0.9f, 0.5f}}, {0.5f, {1, 0.48f, 0.1f, 0.9f}}, {1, {0.69f, 0.13f, 0.06f, 0}}});
    return flames;
}
