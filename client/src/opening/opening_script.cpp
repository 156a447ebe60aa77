#include "client/opening/opening_script.h"

#include <algorithm>
#include <cmath>
#include <glm/glm.hpp>

#include "scene/curve.h"

namespace {

// Faster and faster to the middle of the way, and slower and slower from there.
template <class Point, class Between>
Point on_the_way(double share, const Point& from, const Point& middle, const Point& to, const Between& between) {
    const auto twice = static_cast<float>(2 * std::clamp(share, 0.0, 1.0));
    return twice < 1 ? between(from, middle, eased(Curve::SINE_IN, twice))
                     : between(middle, to, eased(Curve::SINE_OUT, twice - 1));
}

glm::vec3 between_places(const glm::vec3& from, const glm::vec3& to, float share) { return glm::mix(from, to, share); }

// All of them look north, some of them farther down.
CameraPose between_poses(const CameraPose& from, const CameraPose& to, float share) {
    if (share >= 1) return to;
    const auto pitch_of = [](const CameraPose& pose) {
        const glm::vec3 look = pose.focus - pose.place;
        return std::atan2(-look.y, -look.z);
    };
    const float pitch = glm::mix(pitch_of(from), pitch_of(to), share);
    const glm::vec3 place = glm::mix(from.place, to.place, share);
    return {.focus = place - glm::vec3(0, std::sin(pitch), std::cos(pitch)), .place = place};
}

}  // namespace

void OpeningScript::begin() {
    _time = _phase_began = 0;
    _leaves_at.reset();
    _hold_at = OpeningRules::hold_ball(glm::vec3(0), OpeningRules::HOLD_MIN_HEIGHT);
    phase_changed(_phase = Phase::DISSOLVE);
}

void OpeningScript::place_over(const glm::vec3& feet, float height) {
    if (holding() && !_leaves_at) _hold_at = OpeningRules::hold_ball(feet, height);
}

void OpeningScript::descend() {
    if (!holding() || _leaves_at) return;
    _leaves_at = _time + OpeningRules::beat_wait(_time);
    _go_on();
}

void OpeningScript::call_off() { _leaves_at.reset(); }

void OpeningScript::step(double seconds) {
    _time += seconds;
    _go_on();
}

void OpeningScript::_go_on() {
    const Phase next = OpeningRules::step(_phase, _in_phase(), _leaves_at && _time >= *_leaves_at);
    if (next == _phase) return;
    _phase_began = _time;
    phase_changed(_phase = next);
}

glm::vec3 OpeningScript::ball(const glm::vec3& feet) const {
    if (holding()) return _hold_at;
    return on_the_way(_phase == Phase::DESCENT ? _in_phase() / OpeningRules::DESCENT : 1, _hold_at,
                      OpeningRules::descent_mid_ball(_hold_at, feet), feet + glm::vec3(0, OpeningRules::HEAD_Y, 0),
                      between_places);
}

CameraPose OpeningScript::pose(const glm::vec3& feet, float zoom) const {
    if (holding()) return OpeningRules::hold_pose(_hold_at);
    return on_the_way(_phase == Phase::DESCENT ? _in_phase() / OpeningRules::DESCENT : 1,
                      OpeningRules::hold_pose(_hold_at), OpeningRules::descent_mid_pose(_hold_at, feet, zoom),
                      OpeningRules::chase_pose(feet, zoom), between_poses);
}
