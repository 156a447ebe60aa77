#include "client/control/chase_view.h"

#include <algorithm>
#include <cmath>

#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/camera_follow.h"
#include "client/control/chase_camera.h"
#include "client/ground/ground_surface.h"
#include "client/units.h"
#include "core/files.h"
#include "core/text.h"

namespace {

constexpr double FOLLOW_SPEED = 6;  // share of the way that is left, for each second
constexpr double HELD_FOLLOW_SPEED = 18;
constexpr double HOME_RATE = 4;  // radians a second, back to the north
constexpr std::int64_t MOVING_MS = 400;

double damping(double speed, double seconds) { return 1 - std::exp(-speed * std::max(seconds, 0.0)); }

double toward_zero(double value, double most) {
    return std::abs(value) <= most ? 0 : value - std::copysign(most, value);
}

std::optional<glm::vec2> meet(const Ray& ray, float y) {
    glm::vec3 point;
    return ray.meets_height(y, point) ? std::optional(glm::vec2(point.x, point.z)) : std::nullopt;
}

}  // namespace

ChaseView::ChaseView(ClientMain& client) : _client(client) {
    client.body->moved.connect([this](Way way) {
        _travel = Octants::octant_of(way);
        _travel_ms = Clock::now_ms();
    });
#ifdef QUILLHAVEN_DEV
    const auto zoom = Text::to_real(Text::trim(PlayerFiles::read("camera_zoom.txt").content)).value_or(0);
    if (zoom > 0) zoom_by(static_cast<float>(zoom));
#endif
}

double ChaseView::drawn_yaw() const {
    return turns ? CameraFollow::yaw_of(glm::mat3(_client.scene->camera().world_transform())) : 0;
}

void ChaseView::turn_by(const glm::vec2& drag) {
    if (!turns) return;
    _yaw = CameraFollow::yaw_after_pan(_yaw, drag.x);
    _tilt = CameraFollow::tilt_after_pan(_tilt, drag.y);
    _yaw_rate = 0;
    _turned_ms = Clock::now_ms();
}

void ChaseView::zoom_by(float factor) {
    _zoom = std::clamp(_zoom * factor, ChaseCamera::ZOOM_MIN, ChaseCamera::ZOOM_MAX);
}

void ChaseView::face_north() { _yaw = _tilt = _yaw_rate = 0; }

void ChaseView::recentre() {
    Camera& camera = _client.scene->camera();
    const PersonNode* const body = _client.body->node();
    const glm::vec3 at = body ? body->position() : _client.footing->place_of(_client.me.cell);
    const glm::vec3 focus = at + ChaseCamera::focus_lift(_zoom);
    camera.set_position(focus + ChaseCamera::offset(_zoom, static_cast<float>(_yaw), tilt()));
    camera.look_at(focus);
}

void ChaseView::frame(double seconds) {
    _swing(seconds);
    const PersonNode* const body = _client.body->node();
    if (!body || !_client.scene->shows_area()) return;
    Camera& camera = _client.scene->camera();
    const glm::vec3 focus = body->position() + ChaseCamera::focus_lift(_zoom);
    const glm::vec3 wanted = focus + ChaseCamera::offset(_zoom, static_cast<float>(_yaw), tilt());
    const double share = damping(is_held ? HELD_FOLLOW_SPEED : FOLLOW_SPEED, seconds);
    camera.set_position(glm::mix(camera.position(), wanted, static_cast<float>(share)));
    camera.look_at(focus);
}

void ChaseView::_swing(double seconds) {
    if (!turns) {
        _yaw_rate = 0;
        _yaw = toward_zero(_yaw, HOME_RATE * seconds);
        _tilt = toward_zero(_tilt, HOME_RATE * seconds);
        return;
    }
    const std::int64_t now_ms = Clock::now_ms();
    const bool walks = !is_held && now_ms - _travel_ms <= MOVING_MS;
    const double since_turned =
        _turned_ms == 0 ? CameraFollow::FOREVER : static_cast<double>(now_ms - _turned_ms) / 1000;
    const double wanted = walks ? CameraFollow::auto_turn(_travel, _yaw, since_turned) : 0;
    _yaw_rate += (wanted - _yaw_rate) * damping(CameraFollow::SWING_EASE, seconds);
    if (_yaw_rate != 0) _yaw = CameraFollow::wrap_yaw(_yaw + _yaw_rate * seconds);
}

std::optional<glm::vec2> ChaseView::point_under(const glm::vec2& at) const {
    return meet(_client.scene->camera().ray(at), _client.footing->standing_y(_client.me.cell));
}

std::optional<Cell> ChaseView::ground_under(const glm::vec2& at) const {
    constexpr int TRIES = 3;
    const AreaGrid& grid = *_client.area.grid;
    const auto cell_at = [](const glm::vec2& point) { return Units::cell_of({point.x, 0, point.y}); };
    const auto first = point_under(at);
    if (!first || !grid.in_bounds(cell_at(*first))) return std::nullopt;
    Cell cell = cell_at(*first);
    const Ray ray = _client.scene->camera().ray(at);
    for (int i = 0; i < TRIES; ++i) {
        const auto hit = meet(ray, GroundMesh::surface_height(grid, cell));
        if (!hit || cell_at(*hit) == cell || !grid.in_bounds(cell_at(*hit))) break;
        cell = cell_at(*hit);
    }
    return cell;
}
