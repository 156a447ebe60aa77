/*
 * Turns a thumb on the stick's side of the screen into a way, a run and sometimes a tap. A press
 * sets the centre wherever the thumb lands, moves are measured from there, and a release sends
 * whatever ends the way and the run. Signals for way and run go out only on a change. The ring is
 * drawn from the same state, which pose can also set without a thumb.
 */
#include "screens/hud/touch_stick.h"

#include <cmath>
#include <utility>

#include "client/control/camera_follow.h"
#include "client/control/gestures.h"
#include "client/control/octants.h"
#include "core/clock.h"
#include "scene/platform.h"
#include "screens/hud/touch_look.h"
#include "ui/screen.h"

using namespace TouchLook;

TouchStick::TouchStick() : Control("TouchStick"), _mode(&ControlMode::named("")) {
    marks.set("census", "stick_catch");
    fill();
    set_stepping(true);
}

void TouchStick::on_enter() {
    // A press is listened for because _press may take it; later events are only watched, so the
    // thumb is followed wherever it goes.
    screen()->listen(*this, [this](ScreenEvent& event) { _press(event); });
    screen()->watched.connect(*this, [this](const ScreenEvent& event) { _watch(event); });
    Platform::current().focused.connect(*this, [this](bool on) {
        if (!on) let_go();
    });
    Platform::current().paused.connect(*this, [this] { let_go(); });
}

void TouchStick::set_mode(const ControlMode& mode) {
    // Only the address is kept, so the mode has to outlive its use here.
    _mode = &mode;
    set_visible(mode.stick);
    if (!mode.stick) let_go();
}

// --- What a push means ---

Way TouchStick::direction_for(const glm::vec2& offset) {
    // Close to the centre there is no way at all, so a thumb at rest doesn't jitter between
    // directions.
    if (glm::length(offset) < DEAD_ZONE_PX) return Way::NONE;
    return Octants::way_at(Octants::nearest(Octants::exact(offset)));
}

bool TouchStick::run_for_push(float distance, bool running) {
    // The bound depends on whether a run is on, so the same distance can mean different things by
    // what went before.
    return distance >= (running ? RUN_EXIT_PX : RUN_ENTER_PX);
}

bool TouchStick::in_stick_area(const glm::vec2& point, const glm::vec2& glass) {
    return point.x >= 0 && CameraFollow::on_stick_side(point.x, glass.x) && point.y >= STICK_TOP_PX &&
           point.y <= glass.y;
}

// --- The thumb ---

void TouchStick::_press(ScreenEvent& event) {
    if (!event.presses() || !shown()) return;
    const glm::vec2 at = from_screen(event.at);
    if (!in_stick_area(at, size())) return;
    event.take();  // a second thumb there is nobody's
    if (_finger) return;
    _finger = finger_of(event);
    _centre = at;
    _offset = {0, 0};
    _down_ms = Clock::now_ms();
    _frames = 0;
    _aimed = aims && aims();
    _pushed = false;
    // On a thing the press may turn out to be a tap, so the ring waits until just past the longest
    // tap. Elsewhere it shows at once.
    if (!on_thing || !on_thing(event.at)) return _show_ring(true);
    tween("ring")->wait((STICK_TAP_MAX_MS + 1) / 1000.0).then().call([this] { _show_ring(_finger.has_value()); });
}

void TouchStick::_watch(const ScreenEvent& event) {
    // Only the finger that began the press counts; others move and lift without effect.
    if (event.echo || event.is_key() || !_finger || finger_of(event) != *_finger) return;
    switch (event.type) {
        case InputEvent::Type::TOUCH_MOVE:
        case InputEvent::Type::POINTER_MOVE:
            return _push(from_screen(event.at) - _centre);
        case InputEvent::Type::POINTER_UP:
            if (event.button != PointerButton::LEFT) return;
            [[fallthrough]];
        case InputEvent::Type::TOUCH_UP:
            return _release(true);
        // A cancelled touch ends the push but never becomes a tap.
        case InputEvent::Type::TOUCH_CANCEL:
            return _release(false);
        default:
            return;
    }
}

void TouchStick::_push(const glm::vec2& offset) {
    _offset = offset;
    const Way way = direction_for(offset);
    if (way != Way::NONE) {
        // Stays set until the next press, so a thumb that went out and came back is no tap.
        _pushed = true;
        _show_ring(true);
    }
    // Turning modes get the raw offset, not the nearest of the eight ways; within the dead zone
    // they get zero.
    if (_mode->turns) stick_moved(way == Way::NONE ? glm::vec2(0) : offset);
    if (std::exchange(_way, way) != way) direction_changed(way);
    // Asks with the old _runs, which is only replaced on the next line.
    const bool runs = way != Way::NONE && run_for_push(glm::length(offset), _runs);
    if (std::exchange(_runs, runs) != runs) run_held(runs);
    redraw();
}

void TouchStick::_release(bool may_be_tap) {
    if (!_finger) return;
    // Either is enough: short by the clock, or accepted by may_last for this finger and its
    // frames.
    const bool was_short =
        Clock::now_ms() - _down_ms <= STICK_TAP_MAX_MS || Gestures::may_last(*_finger, _frames, _aimed);
    // Cleared before any signal goes out, so a listener that calls let_go comes back at once and
    // nothing is sent twice.
    _finger.reset();
    _show_ring(false);
    const bool was_tap = may_be_tap && !_pushed && was_short;
    // Reports where the thumb came down, turned back into screen coordinates.
    if (was_tap && shown()) tapped(to_screen(_centre));
    if (_mode->turns) stick_moved({0, 0});
    if (std::exchange(_way, Way::NONE) != Way::NONE) direction_changed(Way::NONE);
    if (std::exchange(_runs, false)) run_held(false);
}

void TouchStick::let_go() { _release(false); }

void TouchStick::_show_ring(bool on) {
    // Calls off a ring still waiting from _press, so it can't come up late.
    tween("ring")->stop();
    if (std::exchange(_ring, on) != on) redraw();
}

void TouchStick::pose(Way way, bool runs, const glm::vec2& at) {
    _centre = at;
    // Sets the look directly and sends no signal. With no finger held, let_go leaves a pose
    // standing.
    _way = way;
    _runs = runs;
    _offset = toward(way) * KNOB_TRAVEL;
    _show_ring(_mode->stick);
}

// --- Its look ---

void TouchStick::paint(Pen& pen) {
    if (!_ring) return;
    const bool lit = _way != Way::NONE;
    const glm::vec2 way = toward(_way);
    shaded_disc(pen, _centre, RING_RADIUS, FILL, RIM);
    for (const glm::vec2& side : {glm::vec2(1, 0), {0, 1}, {-1, 0}, {0, -1}})
        pen.line(_centre + side * 51.f, _centre + side * 59.f, LIT_RIM.with_alpha(0.7f), 2);

    if (lit) {
        constexpr float ARC_HALF = 0.35f;
        const float angle = std::atan2(way.y, way.x);
        pen.arc(_centre, RING_RADIUS, angle - ARC_HALF, angle + ARC_HALF, LIT_RIM, 6);
    }
    const float distance = glm::length(_offset);
    // The knob stops at KNOB_TRAVEL however far the thumb goes: an offset twice as long is halved,
    // keeping its direction.
    const glm::vec2 knob = _centre + (distance > KNOB_TRAVEL ? _offset * (KNOB_TRAVEL / distance) : _offset);
    if (lit) pen.line(_centre, knob, WHITE.with_alpha(0.25f), 2);
    pen.disc(knob + glm::vec2(0, 2), KNOB_RADIUS, {0, 0, 0, 0.2f});
    pen.disc(knob, KNOB_RADIUS, lit ? LIT : WHITE.with_alpha(0.22f));
    pen.circle(knob, KNOB_RADIUS, lit ? LIT_RIM : RIM, STROKE);

    if (!_runs) return;
    // A quarter turn from the way, for the two back corners of the arrowhead.
    const glm::vec2 across(-way.y, way.x);
    pen.circle(_centre, RING_RADIUS + 9, LIT, 5);
    pen.polygon({_centre + way * 86.f, _centre + way * 75.f + across * 8.f, _centre + way * 75.f - across * 8.f},
                LIT_RIM);
}
