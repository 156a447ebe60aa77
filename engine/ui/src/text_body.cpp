#include "ui/text_body.h"

#include <algorithm>

namespace {

// "[b]" and "[/b]" make bold what stands between them; any other bracket is just that.
std::vector<TextLines::Span> spans_of(std::string_view text) {
    std::vector<TextLines::Span> spans;
    bool bold = false;
    while (!text.empty()) {
        const std::string_view mark = bold ? "[/b]" : "[b]";
        const std::size_t at = text.find(mark);
        spans.push_back({text.substr(0, at), bold});
        if (at == std::string_view::npos) break;
        text.remove_prefix(at + mark.size());
        bold = !bold;
    }
    return spans;
}

}  // namespace

void TextBody::change() { _old = true; }

const TextLines& TextBody::lines() const {
    if (!_old) return _lines;
    _old = false;
    _lines =
        has_markup ? TextLines(spans_of(text), style.face(), style.size) : TextLines(text, style.face(), style.size);
    return _lines;
}

float TextBody::height(float width) const {
    const std::size_t count = std::min(line_count(width), most_lines);
    return static_cast<float>(count) * (lines().line_height() + style.line_spacing) - style.line_spacing;
}

void TextBody::paint(Pen& pen, const Rect& room, const Colour& colour) const {
    if (text.empty() || shown == 0) return;
    const float spare = room.size.y - height(room.size.x);
    const float y = down == Align::CENTRE ? spare / 2 : down == Align::END ? spare : 0;
    TextStyle coloured = style;
    coloured.colour = colour;
    Pen::Lines how;
    how.width = room.size.x;
    how.align = align;
    how.shown = shown;
    how.most_lines = most_lines;
    how.break_at = wraps ? room.size.x : TextLines::UNBROKEN;
    how.ellipsis = ellipsis || most_lines != std::string::npos;
    pen.text(room.at + glm::vec2(0, y), lines(), coloured, how);
}
