/*
 * Manages a picture that is drawn into a texture: its size, its camera and when it is due. The
 * drawing side asks due first and reports back through drawn, which counts the drawing and clears
 * the wish for it. Until that first report, read returns an empty picture.
 */
#include "scene/view.h"

#include <algorithm>

#include "scene/scene.h"

View::View(std::string name, int width, int height)
    : Node(Kind::VIEW, std::move(name)), _width(width), _height(height) {
    draw_to(std::make_shared<Texture>());
}

// Children leave while the view's lists still stand, since a Visual takes itself out of _visuals
// when it is destroyed.
View::~View() { _drop_children(); }

void View::draw_to(std::shared_ptr<Texture> texture) {
    _texture = std::move(texture);
    _texture->premultiplied = _texture->drawn = true;
    _texture->set_drawn_size(_width, _height);
    device.held.reset();
}

void View::set_size(int width, int height) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    if (width == _width && height == _height) return;
    _width = width;
    _height = height;
    _texture->set_drawn_size(width, height);
    size_changed();
}

Camera* View::camera() const {
    // A camera that was set goes before the first one listed.
    if (_camera) return _camera.get();
    return _cameras.empty() ? nullptr : _cameras.front();
}

void View::set_camera(Camera& camera) { _camera = &camera; }

void View::_remove(Camera& camera) {
    std::erase(_cameras, &camera);
    if (_camera == &camera) _camera = nullptr;
}

Picture View::read() const {
    SceneDrawer* const drawer = scene() ? scene()->drawer() : nullptr;
    return drawer && _drawn_count > 0 ? drawer->read(*this) : Picture();
}

bool View::due() const {
    switch (_drawing) {
        case Drawing::NEVER:
            return false;
        case Drawing::ONCE:
        case Drawing::ALWAYS:
            return true;
        case Drawing::WHILE_SEEN:
            return _seen;
    }
    return false;
}

void View::drawn() {
    ++_drawn_count;
    // A view drawn while seen has to be seen again before it is due again.
    _seen = false;
    if (_drawing == Drawing::ONCE) _drawing = Drawing::NEVER;
}
