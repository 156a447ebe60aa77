/*
 * Does the sums for a camera that follows a walker: which of eight directions the stick means once
 * the yaw is counted in, how fast the view swings round behind the walk, and what a pan does to
 * yaw and tilt. Nothing is remembered here; the caller keeps the yaw, the previous octant and the
 * time since the last pan. Angles are in radians, save for sticky_deg.
 */
#include "client/control/camera_follow.h"

#include <algorithm>
#include <cmath>
#include <glm/glm.hpp>
#include <numbers>

#include "core/numbers.h"

namespace {

constexpr double HALF_TURN = std::numbers::pi;
constexpr double OCTANT = HALF_TURN / 4;

constexpr float STICK_WIDTH = 1.0f / 3;  // of the view
constexpr float PAN_START_PX = 12;
constexpr double PAN_YAW_PER_PX = 0.0075;
constexpr double PAN_TILT_PER_PX = 0.004;
constexpr double TILT_MIN = -24 * HALF_TURN / 180;
constexpr double TILT_MAX = 30 * HALF_TURN / 180;

constexpr double AHEAD_QUIET = 3 * HALF_TURN / 180;  // a walk within this of straight away turns nothing
constexpr double REAR_QUIET = 135 * HALF_TURN / 180;
constexpr double PAN_REST_SEC = 1.5;  // after a pan the camera stays
constexpr double PAN_RAMP_SEC = 0.8;

bool is_still(const glm::vec2& stick) { return std::abs(stick.x) < 1e-5f && std::abs(stick.y) < 1e-5f; }

}  // namespace

int CameraFollow::octant(const glm::vec2& stick, double yaw, int previous, double sticky_deg) {
    if (is_still(stick)) return Octants::NONE;
    const double exact = Octants::exact(stick) + yaw / OCTANT;
    // An octant reaches half its width to each side. With sticky_deg at 9 the previous one holds
    // up to 0.7, so a stick near a border doesn't flicker between two.
    if (previous != Octants::NONE && std::abs(Octants::apart(exact, previous)) <= 0.5 + sticky_deg / 45)
        return previous;
    return Octants::nearest(exact);
}

int CameraFollow::turned(int screen_octant, double yaw) {
    return screen_octant == Octants::NONE ? screen_octant
                                          : Octants::wrapped(screen_octant + Octants::nearest(yaw / OCTANT));
}

int CameraFollow::lean(const glm::vec2& stick, double yaw, int held) {
    return held == Octants::NONE || is_still(stick) ? 1 : Octants::lean(Octants::exact(stick) + yaw / OCTANT, held);
}

double CameraFollow::auto_turn(int travel, double yaw, double since_pan_sec, bool swings) {
    return swings ? swing_rate(travel, yaw, since_pan_sec) : 0;
}

// Octant 0 at yaw 0 gives 90 degrees, straight across the view; octant 6 gives 360, which wraps to
// 0, straight away.
double CameraFollow::travel_across(int travel, double yaw) { return wrap_yaw(travel * OCTANT + HALF_TURN / 2 - yaw); }

double CameraFollow::swing_rate(int travel, double yaw, double since_pan_sec) {
    if (travel == Octants::NONE) return 0;
    const double across = travel_across(travel, yaw), size = std::abs(across);
    if (size <= AHEAD_QUIET || size >= REAR_QUIET) return 0;
    // Both halves give 1 at 90 degrees, so the rate doesn't jump there: 30 degrees give 0.5, and
    // so do 112.5 on the way down to 0 at 135.
    const double gain = size <= HALF_TURN / 2 ? std::sin(size) : (REAR_QUIET - size) / (REAR_QUIET - HALF_TURN / 2);
    const double eased = Numbers::smooth_step(PAN_REST_SEC, PAN_REST_SEC + PAN_RAMP_SEC, since_pan_sec);
    return std::copysign(SWING_RATE * gain * eased, across);
}

bool CameraFollow::on_stick_side(float x, float view_width) { return x < view_width * STICK_WIDTH; }

bool CameraFollow::in_pan_area(const glm::vec2& at, const glm::vec2& view) {
    return !on_stick_side(at.x, view.x) && at.x <= view.x && at.y >= 0 && at.y <= view.y;
}

bool CameraFollow::is_pan(const glm::vec2& from, const glm::vec2& at) { return glm::distance(from, at) > PAN_START_PX; }

double CameraFollow::yaw_after_pan(double yaw, float dx) { return wrap_yaw(yaw + dx * PAN_YAW_PER_PX); }

double CameraFollow::tilt_after_pan(double tilt, float dy) {
    return std::clamp(tilt + dy * PAN_TILT_PER_PX, TILT_MIN, TILT_MAX);
}

double CameraFollow::wrap_yaw(double yaw) {
    // The result runs from -180 degrees up to but not including 180: 190 becomes -170.
    return Numbers::positive_modulo(yaw + HALF_TURN, 2 * HALF_TURN) - HALF_TURN;
}

double CameraFollow::yaw_of(const glm::mat3& orientation) {
    const glm::vec3 forward = -orientation[2];
    // A view straight up or down has no bearing over the ground, so 0 stands in for one.
    if (std::abs(forward.x) < 1e-4f && std::abs(forward.z) < 1e-4f) return 0;
    return std::atan2(forward.x, -forward.z);
}
