// Words on the screen. They are plain, whatever they say.
#pragma once

#include "ui/text_body.h"

class Label : public Control {
public:
    explicit Label(std::string text = {}, const TextStyle& style = {});

    void set_text(std::string text);
    const std::string& text() const { return _body.text; }
    void set_style(const TextStyle& style);
    const TextStyle& style() const { return _body.style; }
    void set_colour(const Colour& colour);
    void set_font_size(float size);

    void set_wraps(bool on = true);     // at its width; else only at line breaks
    void set_ellipsis(bool on = true);  // what is too long for its width ends with "…"
    void set_most_lines(std::size_t count);
    // Where its box is too small for its words, they get smaller, down to this size.
    void set_smallest(float size);
    float shown_size() const;  // in its present box
    void set_text_align(TextAlign across, Align down = Align::BEGIN);
    // Only the first so many letters show. Nothing moves.
    void set_shown(std::size_t letters);
    std::size_t shown() const { return _body.shown; }

    std::size_t length() const { return _body.lines().length(); }
    std::size_t line_count() const { return _body.line_count(size().x - room_around().across()); }

protected:
    float measure_width() const override;
    float measure_height(float width) const override;
    void paint(Pen& pen) override;
    void on_letters() override { _change(); }

    TextBody _body;

private:
    void _change();
    bool _shrinks() const { return _smallest > 0 && _smallest < _body.style.size; }
    TextBody _sized(float size) const;

    float _smallest = 0;
};

// What stands between [b] and [/b] is bold.
class RichLabel : public Label {
public:
    explicit RichLabel(std::string markup = {}, const TextStyle& style = {});
};
