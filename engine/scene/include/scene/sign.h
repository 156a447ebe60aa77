// Signs: flat texts and pictures that stand in the 3D world.
#pragma once

#include "scene/scene.h"
#include "scene/visual.h"

// How a sign stands. Others can hang beside it by taking the same look.
struct SignLook {
    float pixel = 0.005f;  // the width of one of its own pixels
    glm::vec2 offset{0};   // of its middle from the node, in its pixels: to the right and up
    Facing facing = Facing::CAMERA;
    bool constant_size = false;  // on the screen, as if one unit away
    bool over_all = false;       // also over what stands before it
    int priority = 0;
    friend bool operator==(const SignLook&, const SignLook&) = default;
};

// Its `tint` colours and fades all of it.
class Sign : public Visual, private Animated {
public:
    const SignLook& look() const { return _look; }
    void set_look(const SignLook& look);
    glm::vec2 size() const { return _size * _look.pixel; }  // without an outline

protected:
    explicit Sign(const SignLook& look) : _look(look) {}
    virtual bool _is_old() const = 0;  // what it shows has changed of itself
    virtual glm::vec2 _draw() = 0;     // its mesh and material; returns its size in its pixels
    void _redraw() { _size = _draw(); }

private:
    void _scene_changed(Scene* was) override;
    void settle(double seconds) override;

    SignLook _look;
    glm::vec2 _size{0};
};

// A picture of one unit for each pixel of its look. It may come later: until then nothing is drawn.
class WorldPicture final : public Sign {
public:
    explicit WorldPicture(std::shared_ptr<Texture> texture = nullptr, const SignLook& look = {});

    const std::shared_ptr<Texture>& texture() const { return _texture; }
    void set_texture(std::shared_ptr<Texture> texture);

private:
    bool _is_old() const override { return _texture && _texture->size() != _drawn; }
    glm::vec2 _draw() override;

    std::shared_ptr<Texture> _texture;
    glm::vec2 _drawn{0};
};
