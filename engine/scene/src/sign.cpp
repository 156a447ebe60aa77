/*
 * Keeps flat pictures in the world in step with their look and content. A changed look or texture
 * asks for a redraw at once, while settle catches what has grown old meanwhile. WorldPicture's
 * _draw builds one quad and an unlit material from the current look and returns the texture's
 * size.
 */
#include "scene/sign.h"

#include "scene/shapes.h"

void Sign::set_look(const SignLook& look) {
    if (look == _look) return;
    _look = look;
    _redraw();
}

void Sign::_scene_changed(Scene* was) {
    if (was) was->remove(*this);
    if (scene()) scene()->add(*this);
}

void Sign::settle(double /*seconds*/) {
    if (_is_old()) _redraw();
}

WorldPicture::WorldPicture(std::shared_ptr<Texture> texture, const SignLook& look) : Sign(look) {
    set_texture(std::move(texture));
}

void WorldPicture::set_texture(std::shared_ptr<Texture> texture) {
    _texture = std::move(texture);
    _redraw();
}

glm::vec2 WorldPicture::_draw() {
    _drawn = _texture ? _texture->size() : glm::vec2(0);
    if (_drawn.x <= 0) {
        set_mesh(nullptr);
        return {};
    }
    Surface card = Shapes::quad(_drawn * look().pixel)->surfaces()[0];
    // The offset counts in pixels of the picture: 10 at a pixel of 0.01 moves the corners by 0.1.
    for (glm::vec3& at : card.positions) at += glm::vec3(look().offset * look().pixel, 0);
    set_mesh(Mesh::make(std::move(card)));
    auto material = PlainMaterial::unlit({}, Blending::ALPHA);
    material->texture = _texture;
    material->facing = look().facing;
    material->constant_size = look().constant_size;
    material->priority = look().priority;
    material->hazed = !look().over_all;
    if (look().over_all) material->depth_test = DepthTest::OFF;
    set_material(material);
    return _drawn;
}
