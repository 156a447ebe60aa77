/*
 * Controls that fill their room with a picture, a gradient, a shader or a live view. Setters only
 * store what they get and ask for a redraw; sizes and places are worked out in paint() from the
 * pen's size.
 */
#include "ui/images.h"

#include <algorithm>

#include "ui/screen.h"

Image::Image(std::shared_ptr<Texture> texture, Fit fit) : _texture(std::move(texture)), _fit(fit) {}

void Image::set_texture(std::shared_ptr<Texture> texture) {
    if (texture == _texture) return;
    _texture = std::move(texture);
    redraw();
}

void Image::set_shader(std::shared_ptr<ShaderMaterial> material) {
    _material = std::move(material);
    redraw();
}

void Image::paint(Pen& pen) {
    const glm::vec2 room = pen.size();
    // An empty texture has no size to divide by, so it goes to the pen before the scale is taken.
    if (!_texture || _texture->empty()) return pen.picture(_texture, {{0, 0}, room});
    const glm::vec2 whole = _texture->size(), scale = room / whole;
    if (_fit == Fit::COVER) {
        // The larger scale fills the room and the middle of the texture is cut out: a 100 by 100
        // texture in a room of 200 by 100 shows 100 by 50 of itself, starting at 25 down.
        const glm::vec2 seen = room / std::max(scale.x, scale.y);
        return pen.picture(_texture, {{0, 0}, room}, {}, {(whole - seen) * 0.5f, seen});
    }
    // The smaller scale shows the whole texture: in that same room it stays 100 by 100, starting
    // 50 across.
    const glm::vec2 size = whole * std::min(scale.x, scale.y);
    const Rect shown{(room - size) * 0.5f, size};
    _material ? pen.shader(_material, shown, {}, _texture) : pen.picture(_texture, shown);
}

Gradient::Gradient(std::vector<ColourStop> stops, bool upright) : _stops(std::move(stops)), _upright(upright) {}

void Gradient::paint(Pen& pen) {
    const glm::vec2 size = pen.size();
    const auto strip = [&](float from, float to, const Colour& first, const Colour& last) {
        // Two stops at the same place therefore make a hard edge, and a first stop at 0 adds no
        // strip before it.
        if (to <= from) return;
        if (_upright)
            pen.rect({{0, from * size.y}, {size.x, (to - from) * size.y}}, first, first, last, last);
        else
            pen.rect({{from * size.x, 0}, {(to - from) * size.x, size.y}}, first, last, last, first);
    };
    if (_stops.empty()) return;
    // Beyond the outer stops the colour stays even: stops at 0.2 and 0.7 blend only between those
    // two. They must come in rising order, as a strip that runs backwards is left out.
    strip(0, _stops.front().at, _stops.front().colour, _stops.front().colour);
    for (std::size_t i = 1; i < _stops.size(); ++i)
        strip(_stops[i - 1].at, _stops[i].at, _stops[i - 1].colour, _stops[i].colour);
    strip(_stops.back().at, 1, _stops.back().colour, _stops.back().colour);
}

ShaderBox::ShaderBox(std::shared_ptr<ShaderMaterial> material, std::shared_ptr<Texture> texture)
    : _material(std::move(material)), _texture(std::move(texture)) {}

void ShaderBox::paint(Pen& pen) { pen.shader(_material, {{0, 0}, pen.size()}, {}, _texture); }

LiveView::LiveView(std::string name) : Control(std::move(name)), _view(&make<View>("View")) {
    _view->surroundings.background = Surroundings::Background::CLEAR;
    _view->set_drawing(View::Drawing::WHILE_SEEN);
}

void LiveView::set_shader(std::shared_ptr<ShaderMaterial> material) {
    _material = std::move(material);
    redraw();
}

void LiveView::on_resize() {
    _fit(screen() ? screen()->scale() : 1);
    _view->set_screen_size(size());
}

void LiveView::_fit(float scale) {
    // Each side is limited by itself: 1500 by 200 at scale 2 becomes 2048 by 400, and an empty
    // control still gets one pixel.
    const glm::ivec2 pixels = glm::clamp(glm::round(size() * std::min(scale, _finest)), 1.0f, 2048.0f);
    _view->set_size(pixels.x, pixels.y);
}

void LiveView::paint(Pen& pen) {
    _fit(pen.scale());  // it may stand in something larger
    const Rect all{{0, 0}, pen.size()};
    if (_material) {
        pen.shader(_material, all, {}, _view->texture());
        // The shader is handed just a texture, so the pen has to be told separately which view it
        // belongs to.
        pen.keep_drawing(*_view);
    } else {
        pen.view(*_view, all);
    }
}
