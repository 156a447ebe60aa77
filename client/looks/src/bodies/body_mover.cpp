/*
 * Brings a body's position and yaw to its target, frame by frame. step() chooses between flying
 * while a jump is on, snapping when the target is too far off, and walking; jump() and play_jump()
 * set the start, length and ends that _fly() reads. The swim share is blended in the same step,
 * but waits while a jump lasts.
 */
#include "client/bodies/body_mover.h"

#include <algorithm>
#include <cmath>

#include "client/units.h"
#include "core/clock.h"
#include "rules/bodies/stamina_rules.h"
#include "rules/bodies/swim_rules.h"

namespace {

constexpr float BEHIND_RATE = 4, SLOWEST = 0.6f;

}  // namespace

void BodyMover::jump() {
    _jump_at_ms = Clock::now_ms();
    _jump_seconds = StaminaRules::JUMP_SECONDS;
    _jump_lifts = true;
    _jump_from = position;
    _jump_to = target;
}

// Both ends are the same place, so _fly() keeps the body where it is, and jump_rise() gives 0. The
// least length keeps _fly() from dividing by zero.
void BodyMover::play_jump(double seconds) {
    _jump_at_ms = Clock::now_ms();
    _jump_seconds = std::max(seconds, 0.05);
    _jump_lifts = false;
    _jump_from = _jump_to = position;
}

bool BodyMover::in_flight() const {
    return _jump_at_ms >= 0 && static_cast<double>(Clock::now_ms() - _jump_at_ms) < _jump_seconds * 1000;
}

// A parabola over the share of the jump: 0.25 gives 0.75 of the peak, 0.5 the whole peak, 1 the
// ground again.
float BodyMover::jump_rise() const {
    return _jump_share < 0 || !_jump_lifts ? 0 : 4 * _jump_share * (1 - _jump_share) * _numbers.jump_peak;
}

bool BodyMover::set_swimming(bool on, float surface, SwimLook::Way way) {
    if (on == _swimming) return false;
    _swimming = on;
    if (on) _surface = surface;
    _swim_arc = on ? 0 : SwimLook::CLIMB;
    if (way == SwimLook::AT_ONCE) _swim_share = on ? 1 : 0;
    return true;
}

void BodyMover::slide(double seconds) {
    const glm::vec3 way = target - position;
    const float distance = glm::length(way), step = Bodies::MOVE_SPEED * Units::CELL_3D * static_cast<float>(seconds);
    // At distance 0 the first test already holds, so nothing is divided by zero.
    position = step >= distance || distance > _numbers.snap_cells * Units::CELL_3D ? target
                                                                                   : position + way * (step / distance);
}

void BodyMover::step(double seconds) {
    const glm::vec3 way = target - position;
    const float distance = glm::length(way);
    _moved = distance > 0.01f;
    // Smooths the lag: a frame of 0.1 s closes 40% of the gap, and the cap keeps long frames from
    // overshooting.
    _behind += (distance / Units::CELL_3D - _behind) * std::min(1.0f, BEHIND_RATE * static_cast<float>(seconds));
    if (_jump_at_ms >= 0)
        _fly(seconds);
    else if (distance > _numbers.snap_cells * Units::CELL_3D) {
        snap();
        _moved = false;
    } else if (_moved)
        _walk(way, distance, seconds);
    if (!_moved && faces) turn_toward(*faces, seconds);

    if (_jump_at_ms >= 0) return;  // in the air nobody goes into the water
    // Dividing by a negative time makes the share fall once it has left the water.
    const float change = static_cast<float>(seconds) / (_swimming ? SwimLook::IN_SECONDS : -SwimLook::OUT_SECONDS);
    _swim_share = std::clamp(_swim_share + change, 0.0f, 1.0f);
}

void BodyMover::_fly(double seconds) {
    // Measured by the clock, not by adding up frames, so slow frames don't lengthen a jump.
    const double passed = static_cast<double>(Clock::now_ms() - _jump_at_ms) / 1000 / _jump_seconds;
    const auto share = static_cast<float>(std::min(passed, 1.0));
    const glm::vec3 way = _jump_to - _jump_from;
    position = _jump_from + way * share;
    _moved = true;
    if (glm::dot(way, way) > 1e-4f) turn_toward(yaw_toward(way.x, way.z), seconds);
    _jump_share = share;
    if (share >= 1) end_jump();
}

void BodyMover::_walk(const glm::vec3& way, float distance, double seconds) {
    const float lag = distance / Units::CELL_3D;
    double pace = speed * status_pace;
    if (_swimming && !wades)
        pace *= SwimRules::PACE;
    else if (running)
        pace *= StaminaRules::RUN_FACTOR;
    // The mix isn't capped: half a cell behind gives 0.8 of the pace, two cells give 1.4.
    if (follows)
        pace *= glm::mix(SLOWEST, 1.0f, _behind);  // as fast as it is, when it is one cell behind
    else if (lag > Bodies::CATCH_UP_CELLS)
        pace *= lag / Bodies::CATCH_UP_CELLS;
    const auto step = static_cast<float>(pace * seconds) * Units::CELL_3D;
    position = step >= distance ? target : position + way * (step / distance);
    if (way.x != 0 || way.z != 0) turn_toward(yaw_toward(way.x, way.z), seconds);
}

void BodyMover::turn_toward(float to, double seconds, float rate) {
    // The remainder picks the shorter way round: from 3 to -3 radians it turns by about 0.28, not
    // by -6.
    const float around = std::remainder(to - yaw, 2 * PI);
    yaw += around * std::min(1.0f, rate * static_cast<float>(seconds));
}
