#include "client/control/chase_view.h"

#include <algorithm>
#include <cmath>

#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/camera_follow.h"
#include "client/control/chase_camera.h"
#include "client/control/control_mode.h"
#include "client/control/viewpoint.h"
#include "core/files.h"
#include "core/text.h"

namespace {

constexpr double DRAGGED_HASTE = 18;
constexpr std::int64_t MOVING_MS = 400;

}  // namespace

ChaseView::ChaseView(ClientMain& client, const ControlMode& mode, Viewpoint& viewpoint)
    : _client(client), _mode(mode), _viewpoint(viewpoint) {
    viewpoint.take(Viewpoint::PLAYER, _life, [this] { return _pose(); });
    client.body->moved.connect([this](Way way) {
        _travel = Octants::octant_of(way);
        _travel_ms = Clock::now_ms();
    });
#ifdef QUILLHAVEN_DEV
    const auto zoom = Text::to_real(Text::trim(PlayerFiles::read("camera_zoom.txt").content)).value_or(0);
    if (zoom > 0) zoom_by(static_cast<float>(zoom));
#endif
}

double ChaseView::yaw() const { return _mode.turns ? _yaw : 0; }

double ChaseView::drawn_yaw() const {
    return _mode.turns ? CameraFollow::yaw_of(glm::mat3(_client.scene->camera().world_transform())) : 0;
}

glm::vec3 ChaseView::offset() const { return ChaseCamera::offset(_zoom, static_cast<float>(_yaw), tilt()); }

void ChaseView::turn_by(const glm::vec2& drag) {
    if (!_mode.turns || !_viewpoint.is_players()) return;
    _yaw = CameraFollow::yaw_after_pan(_yaw, drag.x);
    _tilt = CameraFollow::tilt_after_pan(_tilt, drag.y);
    _yaw_rate = 0;
    _turned_ms = Clock::now_ms();
}

void ChaseView::zoom_by(float factor) {
    if (!_viewpoint.has(Viewpoint::CAULDRON))
        _zoom = std::clamp(_zoom * factor, ChaseCamera::ZOOM_MIN, ChaseCamera::ZOOM_MAX);
}

void ChaseView::face_north() { _yaw = _tilt = _yaw_rate = 0; }

std::optional<CameraPose> ChaseView::_pose() {
    const PersonNode* const body = _client.body->node();
    if (!body || !_client.scene->shows_area()) return std::nullopt;
    CameraPose pose;
    pose.focus = body->position() + ChaseCamera::focus_lift(_zoom);
    pose.place = pose.focus + offset();
    if (_client.area.grid) pose.place.y = _overlook.height_over(*_client.area.grid, body->position(), pose.place);
    if (_mode.turns && is_dragged) pose.haste = DRAGGED_HASTE;
    return pose;
}

void ChaseView::frame(double seconds) {
    if (!_mode.turns) return;
    const std::int64_t now_ms = Clock::now_ms();
    const bool walks = !is_dragged && _viewpoint.is_players() && now_ms - _travel_ms <= MOVING_MS;
    const double since_turned =
        _turned_ms == 0 ? CameraFollow::FOREVER : static_cast<double>(now_ms - _turned_ms) / 1000;
    const double wanted = walks ? CameraFollow::auto_turn(_travel, _yaw, since_turned) : 0;
    _yaw_rate += (wanted - _yaw_rate) * (1 - std::exp(-CameraFollow::SWING_EASE * std::max(seconds, 0.0)));
    if (_yaw_rate != 0) _yaw = CameraFollow::wrap_yaw(_yaw + _yaw_rate * seconds);
}
