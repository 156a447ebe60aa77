#include "ui/button.h"

#include <algorithm>

namespace {
std::size_t row(Button::State state) { return static_cast<std::size_t>(state); }
}  // namespace

Button::Button(std::string text, const TextStyle& style) {
    _body.text = std::move(text);
    _body.style = style;
    _body.align = TextAlign::CENTRE;
    _body.down = Align::CENTRE;
    _colours.fill(style.colour);
    _colours[row(State::DISABLED)].a *= 0.5f;
    set_pointer(Pointer::STOPS);
    set_focusable(true);
}

Button::State Button::state() const {
    if (_disabled) return State::DISABLED;
    if (is_down()) return State::DOWN;
    if (has_focus()) return State::FOCUSED;
    return _pointer_rests ? State::OVER : State::NORMAL;
}

void Button::_show_state() {
    const State now = state();
    if (now == _shown_state) return;
    _shown_state = now;
    Panel::set_box(_boxes[row(now)]);
    redraw();
}

void Button::set_disabled(bool on) {
    if (on == _disabled) return;
    _disabled = on;
    if (on && _is_down) _end(false);
    _show_state();
}

// --- Its look ---

void Button::set_box(const BoxStyle& box) {
    _boxes.fill(box);
    Panel::set_box(box);
}

void Button::set_box(State state, const BoxStyle& box) {
    _boxes[row(state)] = box;
    if (state == _shown_state) Panel::set_box(box);
}

const BoxStyle& Button::box_in(State state) const { return _boxes[row(state)]; }

void Button::set_text_colour(const Colour& colour) {
    _colours.fill(colour);
    redraw();
}

void Button::set_text_colour(State state, const Colour& colour) {
    _colours[row(state)] = colour;
    redraw();
}

void Button::set_text(std::string text) {
    if (text == _body.text) return;
    _body.text = std::move(text);
    on_letters();
}

void Button::set_text_style(const TextStyle& style) {
    _body.style = style;
    _colours.fill(style.colour);
    on_letters();
}

void Button::set_text_align(TextAlign align) {
    _body.align = align;
    redraw();
}

void Button::set_wraps(bool on) {
    _body.wraps = on;
    on_letters();
}

void Button::set_ellipsis(bool on) {
    _body.ellipsis = on;
    on_letters();
}

void Button::on_letters() {
    _body.change();
    remeasure();
    redraw();
}

float Button::measure_width() const { return std::max(Panel::measure_width(), _body.text.empty() ? 0 : _body.width()); }

float Button::measure_height(float width) const {
    return std::max(Panel::measure_height(width), _body.text.empty() ? 0 : _body.height(width));
}

void Button::paint(Pen& pen) {
    _body.paint(pen, Rect{{0, 0}, pen.size()}.without(room_around()), _colours[row(_shown_state)]);
}

// --- Pressing it ---

void Button::press() {
    if (!_disabled) pressed();
}

void Button::_begin(int finger) {
    _finger = finger;
    _is_down = _is_over = true;
    _show_state();
    pressed_down();
}

void Button::_move(bool over) {
    if (over == _is_over) return;
    _is_over = over;
    _show_state();
    if (!over) left();
}

void Button::_end(bool counts) {
    const Handle<Button> self(this);
    counts = counts && _is_over && shown();
    _finger = NOBODY;
    _is_down = _is_over = false;
    _show_state();
    let_go();
    if (self && counts) pressed();
}

void Button::on_hear(ScreenEvent& event) {
    using enum InputEvent::Type;
    if (event.is_key()) {
        if (event.key_pressed(Key::ENTER) || event.key_pressed(Key::SPACE)) {
            event.take();
            if (!event.repeat) press();
        }
        return;
    }
    if (event.echo || _disabled) return;  // the finger itself was heard already
    const int finger = event.is_touch() ? event.finger : POINTER;
    switch (event.type) {
        case POINTER_DOWN:
            if (event.button != PointerButton::LEFT) return;
            [[fallthrough]];
        case TOUCH_DOWN:
            if (_finger == NOBODY) _begin(finger);
            return;
        case POINTER_MOVE:
        case TOUCH_MOVE:
            if (finger == _finger) _move(is_hit(event.local));
            return;
        case POINTER_UP:
            if (event.button != PointerButton::LEFT) return;
            [[fallthrough]];
        case TOUCH_UP:
            if (finger != _finger) return;
            _move(is_hit(event.local));
            return _end(true);
        case TOUCH_CANCEL:
            if (finger == _finger) _end(false);
            return;
        default:
            return;
    }
}

void Button::on_pointer_over(bool over) {
    _pointer_rests = over;
    _show_state();
    if (!over && !_is_down) left();
}

void Button::on_focus(bool) { _show_state(); }
