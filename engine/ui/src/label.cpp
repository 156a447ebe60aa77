#include "ui/label.h"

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
    _body.style.colour = colour;
    redraw();
}

void Label::set_font_size(float size) {
    if (size == _body.style.size) return;
    _body.style.size = size;
    _change();
}

void Label::set_wraps(bool on) {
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

void Label::set_text_align(TextAlign across, Align down) {
    _body.align = across;
    _body.down = down;
    redraw();
}

void Label::set_shown(std::size_t letters) {
    if (letters == _body.shown) return;
    _body.shown = letters;
    redraw();
}

void Label::paint(Pen& pen) { _body.paint(pen, Rect{{0, 0}, pen.size()}.without(room_around()), _body.style.colour); }
