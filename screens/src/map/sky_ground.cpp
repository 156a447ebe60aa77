#include "screens/map/sky_ground.h"

#include <algorithm>

#include "client/sky/sky_painted.h"

SkyGround::SkyGround(std::string_view look)
    : Control("SkyGround"), _look(look), _painted(SkyPainted::has(look) ? SkyPainted::material() : nullptr) {
    fill();
    if (_painted) return;
    _night = Texture::load("sky/sky_gradient_witching_hour.png", Texture::Sampling::LINEAR);
    _stars = Texture::load("sky/stars_tile.png", Texture::Sampling::LINEAR, Texture::Edge::REPEAT);
}

void SkyGround::on_enter() {
    if (!_painted) return;
    _painted->values.set("cam_basis", glm::mat4(SkyPainted::overhead_basis()));
    SkyPainted::request(*this, _look, [this](const std::shared_ptr<Texture>& panorama) {
        _painted->values.set("panorama", panorama);
        redraw();
    });
}

void SkyGround::paint(Pen& pen) {
    constexpr float TILE = 420, STARS = 0.85f;
    const Rect all{{0, 0}, pen.size()};
    if (_painted) {
        const SkyPainted::CornerRays rays = SkyPainted::overhead_rays(all.size.x / std::max(all.size.y, 1.0f));
        _painted->values.set("ray_top_left", rays.top_left);
        _painted->values.set("ray_bottom_right", rays.bottom_right);
        const bool is_here = _painted->values.get<std::shared_ptr<Texture>>("panorama") != nullptr;
        return is_here ? pen.shader(_painted, all) : pen.rect(all, SkyPainted::row_of(_look)->air);
    }
    if (_night) pen.picture(_night, all);
    if (_stars) pen.picture(_stars, all, {1, 1, 1, STARS}, {{0, 0}, all.size * (_stars->size().x / TILE)});
}
