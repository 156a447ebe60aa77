#include "client/travel/portal_flight.h"

#include <algorithm>
#include <utility>

using namespace FlightPath;

void PortalFlight::begin(const glm::vec3& from, FlightAim aim) {
    _aim = std::move(aim);
    _leg = {.from = from, .to = _aim.to, .rise = OUTBOUND_RISE, .start = 0, .seconds = MIN_FLIGHT_SEC};
    _ball = from;
    _elapsed = 0;
    _state = State::OUTBOUND;
}

// The answer never moves the ball: it bends the way that is left.
void PortalFlight::arrive_at(const glm::vec3& feet) {
    constexpr float TOO_LITTLE = 0.05f;
    if (!awaits_arrival()) return;
    const glm::vec3 target = feet + glm::vec3(0, HEAD_Y, 0);
    const double flown = outbound_progress(_elapsed, true);
    if (!_aim.is_exact) return _go_down(target, INBOUND_RISE, inbound_seconds(_elapsed));
    if (flown >= 1) return _go_down(target, 0, MIN_BEND_SEC);
    _state = State::INBOUND;
    _leg.nudge = glm::distance(target, _leg.to) > TOO_LITTLE ? target - _leg.to : glm::vec3(0);
    _leg.nudge_from = flown;
}

void PortalFlight::turn_back(const glm::vec3& feet) {
    if (is_flying() && _state != State::BURST) _go_down(feet + glm::vec3(0, HEAD_Y, 0), INBOUND_RISE / 2, MIN_BEND_SEC);
}

void PortalFlight::_go_down(const glm::vec3& to, float rise, double seconds) {
    _state = State::INBOUND;
    _leg = {.from = _ball, .to = to, .rise = rise, .start = _elapsed, .seconds = seconds};
}

void PortalFlight::shift(const glm::vec3& by) {
    for (glm::vec3* const point : {&_ball, &_leg.from, &_leg.to, &_aim.to, &_aim.origin}) *point += by;
}

bool PortalFlight::is_circling() const { return awaits_arrival() && FlightPath::is_circling(_elapsed, _aim.is_exact); }

double PortalFlight::burst_share() const {
    return _state == State::BURST ? std::clamp((_elapsed - _burst_at) / OpeningRules::BURST, 0.0, 1.0) : 0;
}

glm::vec3 PortalFlight::_place() const {
    if (awaits_arrival()) {
        const glm::vec3 place = arc_point(_leg.from, _leg.to, _leg.rise, outbound_progress(_elapsed, _aim.is_exact));
        return place + circle_offset(_elapsed, _aim.is_exact);
    }
    const double share = (_elapsed - _leg.start) / _leg.seconds;
    return arc_point(_leg.from, _leg.to, _leg.rise, share) +
           _leg.nudge * static_cast<float>(nudge_blend(share, _leg.nudge_from));
}

void PortalFlight::seek(double elapsed) {
    if (!is_flying()) return;
    _elapsed = elapsed;
    if (_state == State::BURST) {
        if (burst_share() >= 1) _state = State::IDLE;
        return;
    }
    if (elapsed > MAX_FLIGHT_SEC) {
        _state = State::IDLE;
        return;
    }
    _ball = _place();
    if (_state == State::INBOUND && elapsed >= _leg.start + _leg.seconds) {
        _state = State::BURST;
        _burst_at = elapsed;
    }
}
