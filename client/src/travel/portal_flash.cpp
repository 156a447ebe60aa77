#include "client/travel/portal_flash.h"

#include <algorithm>

#include "client/travel/flight_path.h"
#include "ui/images.h"

namespace {

constexpr double FADES_OVER = 0.3;  // the last share of the opening
constexpr float SOFT_EDGE = 26;     // beyond the farthest corner; the shader's, too

}  // namespace

float PortalFlash::circle(Way way, bool opens, double share) {
    const auto done = static_cast<float>(std::clamp(share, 0.0, 1.0));
    return (way == Way::IN) != opens ? done : 1 - done;
}

float PortalFlash::whiteness(bool opens, double share) {
    return opens ? static_cast<float>(std::clamp((1 - share) / FADES_OVER, 0.0, 1.0)) : 1;
}

float PortalFlash::reach(const glm::vec2& centre, const glm::vec2& screen) {
    return glm::length(glm::max(glm::abs(centre), glm::abs(screen - centre)));
}

PortalFlash::PortalFlash() : Layer(LAYER, "PortalFlash") {
    set_deaf(true);
    set_visible(false);
    _mask =
        &make<ShaderBox>(std::make_shared<ShaderMaterial>(Shader::load("shaders/flash_mask.glsl", Shader::Kind::FLAT)));
    _mask->fill();
}

void PortalFlash::begin(Way way, const glm::vec3& door) {
    _way = way;
    _at = door;
    _opens_at.reset();
    _state = CLOSING;
    _seconds = _elapsed = 0;
}

void PortalFlash::open(const glm::vec3& at) {
    if (awaits_arrival()) _opens_at = at;
}

void PortalFlash::end() {
    _state = NONE;
    set_visible(false);
}

void PortalFlash::step(double seconds, const Camera& camera) {
    if (_state == NONE) return;
    _seconds += seconds;
    _elapsed += seconds;
    if (_elapsed > FlightPath::MAX_FLIGHT_SEC || (_state == OPENING && _seconds >= SECONDS)) return end();
    if (_state == CLOSING && _seconds >= SECONDS) _state = CLOSED;
    if (_state == CLOSED && _opens_at) {
        _state = OPENING;
        _at = *_opens_at;
        _seconds = 0;
    }
    _draw(camera);
}

void PortalFlash::_draw(const Camera& camera) {
    const bool opens = _state == OPENING;
    const double share = _state == CLOSED ? 1 : _seconds / SECONDS;
    const glm::vec2 screen = size();
    const glm::vec2 centre = camera.in_scene() && !camera.behind(_at) ? camera.to_screen(_at) : screen / 2.0f;
    ShaderValues& values = _mask->material()->values;
    values.set("centre", centre);
    values.set("radius", circle(_way, opens, share) * (reach(centre, screen) + SOFT_EDGE));
    values.set("white_inside", _way == Way::IN ? 1 : 0);
    values.set("strength", whiteness(opens, share));
    set_visible(true);
}
