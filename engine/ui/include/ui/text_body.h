// The words of a label or a button: measured and drawn by one and the same hand.
#pragma once

#include <string>

#include "text/text_lines.h"
#include "ui/control.h"

class TextBody {
public:
    std::string text;
    TextStyle style;
    bool wraps = false;
    bool ellipsis = false;  // it may be narrower than its words, which then end with "…"
    bool has_markup = false;
    TextAlign align = TextAlign::LEFT;
    Align down = Align::BEGIN;
    std::size_t shown = std::string::npos;       // of its letters; those that don't show keep their places
    std::size_t most_lines = std::string::npos;  // with a "…" at the end of the last

    void change();  // after any of the above
    const TextLines& lines() const;
    float width() const { return wraps || ellipsis ? 0 : lines().width(); }
    float height(float width) const;
    std::size_t line_count(float width) const { return lines().lines(wraps ? width : TextLines::UNBROKEN).size(); }
    void paint(Pen& pen, const Rect& room, const Colour& colour) const;

private:
    mutable TextLines _lines;
    mutable bool _old = true;
};
