// Buttons: pressed by any finger, by the pointer, or by Enter and Space while they have the focus.
#pragma once

#include <array>

#include "ui/layouts.h"
#include "ui/text_body.h"

class Button : public Panel {
public:
    explicit Button(std::string text = {}, const TextStyle& style = {});

    Signal<> pressed;       // let go over it
    Signal<> pressed_down;  // a press begins
    Signal<> let_go;        // it ends, wherever that is
    Signal<> left;          // the finger or the pointer goes off it

    enum class State : unsigned char { NORMAL, OVER, DOWN, FOCUSED, DISABLED };
    State state() const;
    bool is_down() const { return _is_down && _is_over; }
    void set_disabled(bool on);
    bool is_disabled() const { return _disabled; }

    void set_box(const BoxStyle& box);  // in every state
    void set_box(State state, const BoxStyle& box);
    const BoxStyle& box_in(State state) const;
    void set_text_colour(const Colour& colour);
    void set_text_colour(State state, const Colour& colour);

    void set_text(std::string text);
    const std::string& text() const { return _body.text; }
    void set_text_style(const TextStyle& style);  // with its colour in every state
    const TextStyle& text_style() const { return _body.style; }
    void set_text_align(TextAlign align);  // in the middle unless told
    void set_wraps(bool on = true);
    void set_ellipsis(bool on = true);

    void press();  // as if somebody did

protected:
    float measure_width() const override;
    float measure_height(float width) const override;
    void paint(Pen& pen) override;
    void on_hear(ScreenEvent& event) override;
    void on_pointer_over(bool over) override;
    void on_focus(bool focused) override;
    void on_letters() override;

private:
    static constexpr int NOBODY = -2, POINTER = -1;
    static constexpr std::size_t STATES = 5;

    void _begin(int finger);
    void _move(bool over);
    void _end(bool counts);
    void _show_state();

    TextBody _body;
    std::array<BoxStyle, STATES> _boxes;
    std::array<Colour, STATES> _colours;
    State _shown_state = State::NORMAL;
    int _finger = NOBODY;  // that holds it
    bool _is_down = false;
    bool _is_over = false;
    bool _pointer_rests = false;
    bool _disabled = false;
};
