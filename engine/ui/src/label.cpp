/*
 * Shows text held in _body. Setters that can alter its size go through _change(), which also
 * measures again, while colour, alignment and the count of shown letters only redraw. A label that
 * may shrink asks for room at its smallest size, and paint() then picks the largest size tried
 * that fits.
 */
#include "ui/label.h"

#include <algorithm>

Label::Label(std::string text, const TextStyle& style) {
    _body.text = std::move(text);
    _body.style = style;
}

RichLabel::RichLabel(std::string markup, const TextStyle& style) : Label(std::move(markup), style) {
    _body.has_markup = true;
    set_wraps();
}

void Label::_change() {
    _body.change();
    remeasure();
    redraw();
}

void Label::set_text(std::string text) {
    if (text == _body.text) return;
    _body.text = std::move(text);
    _change();
}

void Label::set_style(const TextStyle& style) {
    if (style == _body.style) return;
    _body.style = style;
    _change();
}

void Label::set_colour(const Colour& colour) {
    if (colour == _body.style.colour) return;
    // paint() passes the colour along separately, so the body need not be told of a change.
    _body.style.colour = colour;
    redraw();
}

void Label::set_font_size(float size) {
    if (size == _body.style.size) return;
    _body.style.size = size;
    _change();
}

void Label::set_wraps(bool on) {
    if (on == _body.wraps) return;
    _body.wraps = on;
    _change();
}

void Label::set_ellipsis(bool on) {
    _body.ellipsis = on;
    _change();
}

void Label::set_most_lines(std::size_t count) {
    _body.most_lines = count;
    _change();
}

void Label::set_smallest(float size) {
    _smallest = size;
    _change();
}

TextBody Label::_sized(float size) const {
    TextBody body = _body;
    body.style.size = size;
    // The copy has a new size, so it needs the same notice that _change() gives _body.
    body.change();
    return body;
}

float Label::measure_width() const { return _shrinks() ? _sized(_smallest).width() : _body.width(); }

float Label::measure_height(float width) const {
    return _shrinks() ? _sized(_smallest).height(width) : _body.height(width);
}

float Label::shown_size() const {
    const glm::vec2 room = Rect{{0, 0}, size()}.without(room_around()).size;
    const auto fits = [&](const TextBody& body) {
        constexpr float NEARLY = 0.5f;
        // Wrapped text is judged by its height alone.
        const float width = body.wraps ? 0 : body.lines().width();
        return width <= room.x + NEARLY && body.height(room.x) <= room.y + NEARLY;
    };
    // From 20 with a smallest of 12.5 it tries 20, 19 and so on to 13, then settles for 12.5 even
    // if that does not fit. Zero turns shrinking off.
    float shown = _body.style.size;
    while (_smallest > 0 && shown > _smallest && !fits(_sized(shown))) shown = std::max(shown - 1, _smallest);
    return shown;
}

void Label::set_text_align(TextAlign across, Align down) {
    _body.align = across;
    _body.down = down;
    redraw();
}

void Label::set_shown(std::size_t letters) {
    if (letters == _body.shown) return;
    // Not measured again, so the layout holds still while letters appear.
    _body.shown = letters;
    redraw();
}

void Label::paint(Pen& pen) {
    const Rect room = Rect{{0, 0}, pen.size()}.without(room_around());
    // At its own size _body paints itself, which spares a copy.
    const float shown = shown_size();
    (shown == _body.style.size ? _body : _sized(shown)).paint(pen, room, _body.style.colour);
}
