/*
 * Shows a column of controls through a window that is moved by whole units. arrange() measures the
 * content, makes room for the bar and shifts everything up by _offset, which stays between 0 and
 * farthest(). Wheel, finger, grip and throw all end in set_offset(), which keeps that range and
 * tells of changes. A press is followed from on_hear() through _drag() to _throw(), with _finger
 * naming who holds it.
 */
#include "ui/scroller.h"

#include <algorithm>
#include <cmath>

#include "core/clock.h"
#include "ui/screen.h"

Scroller::Scroller() {
    set_clips(true);
    set_pointer(Pointer::PASSES);
    _track.fill = {1, 1, 1, 0.12f};
    _grip_box.fill = {1, 1, 1, 0.45f};
    // Far more than needed; round_box() cuts the radius to half of the shorter side, which gives
    // round ends at any width.
    _track.radius = _grip_box.radius = 999;
}

void Scroller::set_bar(float width, const BoxStyle& track, const BoxStyle& grip) {
    _bar_width = width;
    _track = track;
    _grip_box = grip;
    remeasure();
    redraw();
}

// --- Layout ---

float Scroller::measure_height(float) const { return 0; }

Rect Scroller::_window() const { return Rect{{0, 0}, size()}.without(room_around()); }

// The bar takes width from the content, which can make it higher, so it is measured twice. With a
// room of 200 by 100, a height of 300 and a bar of 10, it is measured again at 190; if that gives
// 320, the offset may reach 220.
void Scroller::arrange(const Rect& room) {
    _height = Panel::measure_height(room.size.x);
    Rect content = room;
    if (_height > room.size.y + 0.5f) {
        content.size.x = std::max(room.size.x - _bar_width, 0.0f);
        _height = Panel::measure_height(content.size.x);
    }
    _offset = std::clamp(_offset, 0, std::max(static_cast<int>(std::ceil(_height - room.size.y)), 0));
    content.size.y = std::max(_height, room.size.y);
    content.at.y -= static_cast<float>(_offset);
    Panel::arrange(content);
    redraw();
}

int Scroller::farthest() const {
    const Rect window = _window();
    arrange_now();
    return std::max(static_cast<int>(std::ceil(_height - window.size.y)), 0);
}

float Scroller::bar_width() const { return farthest() > 0 ? _bar_width : 0; }

int Scroller::offset() const {
    farthest();
    return _offset;
}

void Scroller::set_offset(int offset) {
    offset = std::clamp(offset, 0, farthest());
    if (offset == _offset) return;
    _offset = offset;
    rearrange();
    scrolled(_offset);
}

void Scroller::bring_into_view(const Control& control) {
    if (!control.is_under(*this)) return;
    const Rect window = _window();
    // Positions already contain the shift by the offset, so adding it gives a place within the
    // content: at offset 50, a control seen at -20 has its top at 30.
    float top = static_cast<float>(offset()) - window.at.y;
    for (const Control* at = &control; at && at != this; at = at->above()) top += at->position().y;
    const float bottom = top + control.size().y;
    const auto from = static_cast<float>(_offset);
    if (top < from)
        set_offset(static_cast<int>(std::floor(top)));
    else if (bottom > from + window.size.y)
        set_offset(static_cast<int>(std::ceil(std::min(bottom - window.size.y, top))));
}

void Scroller::reveal(const Control& control) {
    // The innermost scroller goes first, so that the outer ones work with the place it has given
    // the control.
    for (Control* above = control.above(); above; above = above->above())
        if (auto* const scroller = dynamic_cast<Scroller*>(above)) scroller->bring_into_view(control);
}

// --- The bar ---

Rect Scroller::_grip() const {
    const Rect window = _window();
    // The grip is to the track as the window to the content: a window of 200 over a height of 800
    // gives 50. Halfway down, its top is at (200 - 50) * 0.5 = 75.
    const float length = std::max(window.size.y * window.size.y / std::max(_height, 1.0f), 24.0f);
    const float share = static_cast<float>(_offset) / static_cast<float>(std::max(farthest(), 1));
    return {{window.end().x - _bar_width, window.at.y + (window.size.y - length) * share}, {_bar_width, length}};
}

void Scroller::paint(Pen& pen) {
    if (bar_width() <= 0) return;
    const Rect window = _window();
    pen.box({{window.end().x - _bar_width, window.at.y}, {_bar_width, window.size.y}}, _track);
    pen.box(_grip(), _grip_box);
}

// --- Fingers, pointer and wheel ---

void Scroller::on_hear(ScreenEvent& event) {
    using enum InputEvent::Type;
    constexpr float NOTCH = 40;
    if (event.type == WHEEL) {
        const int before = offset();
        // At its end the scroller leaves the wheel untaken, so that one around it can go on.
        if (event.by.y > 0 ? before == 0 : event.by.y == 0 || before == farthest()) return;
        event.take();
        _turned += event.by.y * NOTCH;  // trackpads send a notch in many small parts
        const float whole = std::round(_turned);
        _turned -= whole;
        return set_offset(before - static_cast<int>(whole));
    }
    // The touch itself has been heard already; its echo would scroll twice.
    if (event.echo) return;
    const int finger = event.is_touch() ? event.finger : POINTER;
    if (event.presses()) {
        _by_grip = bar_width() > 0 && event.local.x >= _window().end().x - std::max(_bar_width, 12.0f);
        // The pointer scrolls only by the bar, while a finger may push the content anywhere.
        if (_finger != NOBODY || (finger == POINTER && !_by_grip)) return;
        tween("throw")->stop();
        _finger = finger;
        _is_dragged = _by_grip;
        _from = event.at;
        _from_offset = offset();
        _speed = 0;
        if (_by_grip) event.take();
        return;
    }
    if (finger != _finger) return;
    if (event.type == TOUCH_MOVE || event.type == POINTER_MOVE) return _drag(event);
    if (_is_dragged) {
        event.take();
        if (!_by_grip && event.type != TOUCH_CANCEL) _throw(static_cast<double>(Clock::now_ms() - _moved_ms) / 1000);
    }
    _finger = NOBODY;
}

void Scroller::_drag(ScreenEvent& event) {
    constexpr float SLOP = 10;
    const float shown_at = std::max(screen_rect().size.y / std::max(size().y, 1.0f), 0.01f);  // it may be scaled
    const float by = (event.at.y - _from.y) / shown_at;
    if (!_is_dragged) {
        // What goes sideways may carry something away.
        if (std::abs(by) <= SLOP || std::abs(by) <= std::abs(event.at.x - _from.x) / shown_at || farthest() == 0)
            return;
        _is_dragged = true;
        // From here on the others in the chain hear a cancel, so a button under the finger doesn't
        // fire.
        if (Screen* const on = screen()) on->take_over(event, *this);
    }
    event.take();
    const std::int64_t now = Clock::now_ms();
    const auto seconds = static_cast<float>(std::max<std::int64_t>(now - _moved_ms, 1)) / 1000;
    // Smoothed, so that one uneven move doesn't decide the throw: from rest, 8 units upwards in 16
    // ms are 500 a second, of which 300 count.
    _speed = _speed * 0.4f - event.by.y / shown_at / seconds * 0.6f;
    _moved_ms = now;
    const Rect window = _window();
    // The grip has less way to go than the content: 600 to scroll over 150 of free track moves 4
    // for each unit. A finger moves the content with it, hence -1.
    const float way = _by_grip ? static_cast<float>(farthest()) / std::max(window.size.y - _grip().size.y, 1.0f) : -1;
    set_offset(_from_offset + static_cast<int>(by * way));
}

// It runs on a little after a quick push.
void Scroller::_throw(double seconds_since_move) {
    // A finger that paused before it was lifted, or moved slowly, throws nothing. Otherwise a
    // speed of 1000 runs on for 300, and at most 1200; set_offset() stops it at the ends.
    if (seconds_since_move > 0.08 || std::abs(_speed) < 60) return;
    const auto from = static_cast<float>(_offset);
    const float way = std::clamp(_speed, -4000.0f, 4000.0f) * 0.3f;
    tween("throw")->run([this, from, way](float share) { set_offset(static_cast<int>(from + way * share)); }, 0.8,
                        Curve::EXPO_OUT);
}
