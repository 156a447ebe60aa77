#include "client/travel/gathering.h"

#include <algorithm>

#include "client/hidden_by.h"
#include "client/models/portal_node.h"
#include "core/numbers.h"

namespace {

constexpr float CHEST_Y = 1, GATHERED_Y = PortalNode::RING_RADIUS;  // the middle of the door's ring
constexpr double RISES_FROM = 0.45;
constexpr float LEAST_SCALE = 0.001f;
constexpr float PUT_ELSEWHERE = 0.5f;  // a step goes less far between two frames

}  // namespace

float Gathering::body_scale(double share) {
    return std::max(static_cast<float>(1 - Numbers::smooth_step(0, 1, share)), LEAST_SCALE);
}

float Gathering::ball_scale(double share) {
    const auto left = static_cast<float>(1 - std::clamp(share, 0.0, 1.0));
    return 1 - left * left;
}

// It sinks with the chest of the shrinking body, and then rises.
float Gathering::ball_height(double share) {
    const auto chest = CHEST_Y * static_cast<float>(1 - Numbers::smooth_step(0, 1, share));
    return chest + (GATHERED_Y - chest) * static_cast<float>(Numbers::smooth_step(RISES_FROM, 1, share));
}

void Gathering::gather(Node3D& body) {
    if (_state == OUT && _body == &body) {
        _slip = _slip_now();
        _slip_at = 1;
        _state = IN;
        return;
    }
    if (holds_body() && _body == &body) return;
    drop();
    _body = body;
    _body_at = body.position();
    _state = IN;
    _share = 0;
    _slip = glm::vec3(0);
    _ball.show(_body_at);
    _draw();
}

void Gathering::give_back() {
    if (!holds_body()) return;
    if (!_body) return drop();
    if (_state == HELD) {
        _ball.end_beat();
        _body->set_hidden(HiddenBy::FLIGHT, false);
        _body_at = _body->position();
        _slip = _ball.at() - _body_at - glm::vec3(0, ball_height(_share), 0);
    } else {
        _slip = _slip_now();
    }
    _slip_at = std::max(_share, 0.001);
    _state = OUT;
    _draw();
}

void Gathering::drop() {
    if (_state == NONE) return;
    if (_state != TAKEN) _ball.hide();
    _end();
}

void Gathering::_end() {
    _state = NONE;
    if (!_body) return;
    _body->set_scale(1);
    _body->set_hidden(HiddenBy::FLIGHT, false);
    _body = {};
}

bool Gathering::take_off() {
    if (_state == NONE || _state == TAKEN) return false;
    _ball.end_beat();
    if (_state == HELD) _body = {};  // hidden, and whole
    _state = _state == HELD ? NONE : TAKEN;
    return true;
}

glm::vec3 Gathering::_slip_now() const {
    return _state == OUT ? _slip * static_cast<float>(Numbers::smooth_step(0, 1, _share / _slip_at)) : _slip;
}

void Gathering::_draw() {
    const glm::vec3& at = _body->position();
    if (_state == OUT && glm::distance(at, _body_at) > PUT_ELSEWHERE) {
        _slip = _slip_now() + _body_at - at;
        _slip_at = std::max(_share, 0.001);
    }
    _body_at = at;
    _body->set_scale(body_scale(_share));
    _ball.move_to(at + glm::vec3(0, ball_height(_share), 0) + _slip_now());
    _ball.grow(ball_scale(_share));
}

void Gathering::step(double seconds) {
    constexpr float SLIP_FADES = 15;
    if (_state == NONE) return;
    if (_state != TAKEN && !_body) return drop();
    switch (_state) {
        case IN:
            _share = std::min(_share + seconds / GATHER_SEC, 1.0);
            _slip *= 1 - std::min(SLIP_FADES * static_cast<float>(seconds), 1.0f);
            _draw();
            if (_share < 1) return;
            _state = HELD;
            _held = 0;
            _body->set_hidden(HiddenBy::FLIGHT, true);
            _body->set_scale(1);
            return _ball.beat();
        case HELD:
            _held += seconds;
            return _held > MAX_HOLD_SEC ? give_back() : void();
        case OUT:
            _share = std::max(_share - seconds / UNGATHER_SEC, 0.0);
            _draw();
            return _share <= 0 ? drop() : void();
        case TAKEN:
            _share = std::min(_share + seconds / GATHER_SEC, 1.0);
            _ball.grow(ball_scale(_share));
            if (_body) _body->set_scale(body_scale(_share));
            if (_share < 1) return;
            if (_body) _body->set_hidden(HiddenBy::FLIGHT, true);
            _body = {};
            _state = NONE;
            return;
        case NONE:
            return;
    }
}
