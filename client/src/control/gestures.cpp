#include "client/control/gestures.h"

#include <algorithm>
#include <glm/glm.hpp>

#include "client/control/camera_follow.h"

bool Gestures::was_a_tap(std::int64_t down_ms, std::int64_t up_ms, const glm::vec2& down_at, const glm::vec2& up_at,
                         std::int64_t max_ms, float slop) {
    return down_ms > 0 && up_ms - down_ms <= max_ms && glm::distance(down_at, up_at) <= slop;
}

bool Gestures::is_double_tap(std::int64_t now_ms, std::int64_t last_up_ms, const glm::vec2& at,
                             const glm::vec2& last_up_at, std::int64_t gap_ms, float slop) {
    return was_a_tap(last_up_ms, now_ms, last_up_at, at, gap_ms, slop);
}

glm::vec2* Gestures::_finger(int pointer) {
    const auto found =
        std::find_if(_fingers.begin(), _fingers.end(), [&](const auto& f) { return f.first == pointer; });
    return found == _fingers.end() ? nullptr : &found->second;
}

void Gestures::press(int pointer, const glm::vec2& at, std::int64_t now_ms) {
    if (pointer == RIGHT_BUTTON) {
        if (!_drag) _drag = Drag{pointer, at};
        return;
    }
    if (pointer >= 0) {
        if (!_finger(pointer)) _fingers.emplace_back(pointer, at);
        if (_fingers.size() > 1) return _drop_one_finger_gestures();
    }
    const bool aiming = aims && aims();
    if (pointer >= 0 && _mode.ground == Ground::HOLD && !aiming && _last_tap &&
        is_double_tap(now_ms, _last_tap->ms, at, _last_tap->at)) {
        _runner = pointer;
        run_wished(true);
    }
    _last_tap.reset();
    if (!aiming) _last_press = Press{pointer, at, now_ms};

    if (!_drag && may_drag && may_drag(at)) _drag = Drag{pointer, at};
    if (_mode.ground == Ground::TAP || aiming || (answers_taps && answers_taps(at)))
        _may_be_tap = Press{pointer, at, now_ms};
    else
        _press_ground(pointer, at);
}

void Gestures::move(int pointer, const glm::vec2& at, const glm::vec2& by) {
    if (glm::vec2* finger = _finger(pointer)) *finger = at;
    if (_fingers.size() > 1) return _pinch();
    if (_held && _holder == pointer) _held = at;
    if (!_drag || _drag->pointer != pointer) return;
    if (!_drag->moves) {
        if (!CameraFollow::is_pan(_drag->from, at)) return;
        _drag->moves = true;
        _may_be_tap.reset();
    }
    dragged(by);
}

void Gestures::release(int pointer, const glm::vec2& at, std::int64_t now_ms) {
    std::erase_if(_fingers, [&](const auto& finger) { return finger.first == pointer; });
    _pinch_distance = 0;
    if (_held && _holder == pointer) _held.reset();
    if (_drag && _drag->pointer == pointer) _drag.reset();

    if (_runner == pointer) {
        _end_run();
    } else if (_last_press && _last_press->pointer == pointer) {
        _last_tap.reset();
        if (was_a_tap(_last_press->ms, now_ms, _last_press->at, at)) _last_tap = Press{pointer, at, now_ms};
        _last_press.reset();
    }
    if (!_may_be_tap || _may_be_tap->pointer != pointer) return;
    const Press press = *std::exchange(_may_be_tap, std::nullopt);
    if (was_a_tap(press.ms, now_ms, press.at, at, _patience_ms(press, now_ms)))
        tapped(press.at);
    else
        missed_tap();
}

bool Gestures::may_last(int pointer, int frames, bool aims) {
    constexpr int FRAMES = 3;
    return pointer < 0 || frames < FRAMES || aims;
}

std::int64_t Gestures::_patience_ms(const Press& press, std::int64_t now_ms) const {
    return may_last(press.pointer, press.frames, aims && aims()) ? now_ms - press.ms : TAP_MS;
}

void Gestures::frame(std::int64_t now_ms) {
    if (!_may_be_tap || _may_be_tap->pointer < 0) return;
    ++_may_be_tap->frames;
    const glm::vec2* const finger = _finger(_may_be_tap->pointer);
    const std::int64_t most_ms = _patience_ms(*_may_be_tap, now_ms);
    if (finger && was_a_tap(_may_be_tap->ms, now_ms, _may_be_tap->at, *finger, most_ms)) return;
    const int pointer = std::exchange(_may_be_tap, std::nullopt)->pointer;
    if (finger) _press_ground(pointer, *finger);
}

void Gestures::let_go() {
    _fingers.clear();
    _last_press.reset();
    _drop_one_finger_gestures();
}

// Only a finger leads the body along: a mouse has keys beside it.
void Gestures::_press_ground(int pointer, glm::vec2 at) {
    pressed_ground(at);
    if (pointer < 0 || _mode.ground != Ground::HOLD) return;
    _held = at;
    _holder = pointer;
    hold_began(at);
}

void Gestures::_end_run() {
    _last_press.reset();
    _last_tap.reset();
    if (std::exchange(_runner, std::nullopt)) run_wished(false);
}

void Gestures::_drop_one_finger_gestures() {
    _held.reset();
    _may_be_tap.reset();
    _drag.reset();
    _pinch_distance = 0;
    _end_run();
}

void Gestures::_pinch() {
    const float distance = glm::distance(_fingers[0].second, _fingers[1].second);
    if (distance < 1) return;
    const float before = std::exchange(_pinch_distance, distance);
    if (before > 0) pinched(distance / before);
}
