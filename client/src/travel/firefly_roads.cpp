#include "client/travel/firefly_roads.h"

#include <algorithm>

#include "client/sky/fireflies.h"
#include "core/text.h"
#include "scene/shapes.h"

namespace {

constexpr float FIRST = 0.04f, LAST = 0.96f;  // clear of both ends
constexpr float DOT_SIZE = 0.4f;
constexpr double LATER = 0.2, PULSE_SECONDS = 2.4;
constexpr Colour PALE_GREEN{0.78f, 1, 0.82f};
constexpr glm::vec3 NOWHERE{0, -9999, 0};
constexpr float LEAST_GLOW = 0.01f;
constexpr double WAKES_SEC = 1.5;

}  // namespace

FireflyRoads::FireflyRoads() : Node3D("FireflyRoads") {
    static const auto shader = Shader::load("shaders/firefly_roads.glsl", Shader::Kind::UNLIT);
    _paint = std::make_shared<ShaderMaterial>(shader, Blending::ALPHA);
    _paint->facing = Facing::CAMERA;
    _paint->hazed = false;
    _paint->values.set("dot_tex", Fireflies::dot());
    _paint->values.set("dot_colour", PALE_GREEN);
    _paint->values.set("pulse_seconds", PULSE_SECONDS);
    _paint->values.set("ball_pos", NOWHERE);
}

std::vector<glm::vec3> FireflyRoads::road_points(const glm::vec3& from, const glm::vec3& to, int count) {
    std::vector<glm::vec3> points;
    for (int i = 0; i < count; ++i) {
        const float share = static_cast<float>(i) / static_cast<float>(std::max(count - 1, 1));
        points.push_back(FlightPath::arc_point(from, to, FlightPath::OUTBOUND_RISE, FIRST + (LAST - FIRST) * share));
    }
    return points;
}

void FireflyRoads::lay(const std::vector<Door>& doors, const NeighbourIslands& islands) {
    clear();
    std::vector<glm::vec3> dots;
    for (const Door& door : doors) {
        if (door.way.is_room || Text::trim(door.way.name).empty()) continue;
        const glm::vec3 from = door.feet + glm::vec3(0, FlightPath::HEAD_Y, 0);
        const auto road = road_points(from, islands.aim_from(door.feet, door.way).to);
        dots.insert(dots.end(), road.begin(), road.end());
    }
    if (dots.empty()) return;
    _dots = make<MeshSwarm>(Shapes::quad(glm::vec2(DOT_SIZE)), dots.size(), _paint);
    for (std::size_t i = 0; i < dots.size(); ++i) {
        _dots->place(i, dots[i]);
        _dots->set_custom(i, {static_cast<double>(i % DOTS) * LATER, 0, 0, 0});
    }
    _show();
}

void FireflyRoads::clear() {
    if (_dots) _dots->free_now();
    set_position({0, 0, 0});
}

void FireflyRoads::set_glow(float glow) {
    _glow = std::clamp(glow, 0.0f, 1.0f);
    _show();
}

void FireflyRoads::light_up(const std::optional<glm::vec3>& ball) {
    _paint->values.set("ball_pos", ball.value_or(NOWHERE));
    _is_lit = ball.has_value();
    _show();
}

void FireflyRoads::on_shown(bool shown) {
    if (shown)
        tween("waking")
            ->from_to(Drive::value(*this, _awake), 0, 1, WAKES_SEC)
            .run([this](float) { _show(); }, WAKES_SEC);
}

void FireflyRoads::_show() {
    _paint->values.set("glow", _glow * _awake);
    if (_dots) _dots->set_visible(_glow > LEAST_GLOW || _is_lit);
}
