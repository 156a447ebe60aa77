// A field for one line of text. It can have the focus without being edited.
#pragma once

#include "scene/platform.h"
#include "ui/control.h"

class Field : public Control {
public:
    explicit Field(std::string placeholder = {}, const TextStyle& style = {});

    Signal<const std::string&> changed;    // by whoever types, never by `set_text`
    Signal<const std::string&> submitted;  // with Enter
    Signal<bool> editing_changed;

    void set_text(std::string text);
    const std::string& text() const { return _text; }
    void set_placeholder(std::string text);
    const std::string& placeholder() const { return _placeholder; }

    void set_secret(bool on, char32_t mask = U'•');
    bool is_secret() const { return _secret; }
    char32_t mask() const { return _mask; }
    void set_longest(std::size_t letters);  // 0: any length
    std::size_t longest() const { return _longest; }
    void set_keyboard(Platform::Keyboard type);
    Platform::Keyboard keyboard() const { return _keyboard; }
    void set_new_login(bool on) { _new_login = on; }  // none that was saved belongs there
    bool is_new_login() const { return _new_login; }
    void set_read_only(bool on);
    bool is_read_only() const { return _read_only; }

    void edit();  // takes the focus, and brings up the keyboard on the screen
    void stop_editing();
    bool is_editing() const { return _editing; }
    void set_stays_editing(bool on) { _stays_editing = on; }  // after Enter

    std::size_t caret() const { return _caret; }    // letters before it
    std::size_t anchor() const { return _anchor; }  // where the selection began
    void set_caret(std::size_t at);
    void select(std::size_t from, std::size_t to);  // the caret stands at `to`
    std::string selected() const;
    void type(std::string_view text);                                       // at the caret, as a player does
    void take_written(std::string text, std::size_t from, std::size_t to);  // as a player wrote it elsewhere

    void set_box(const BoxStyle& box);  // at rest and in focus
    void set_focused_box(const BoxStyle& box);
    void set_style(const TextStyle& style);
    void set_text_align(TextAlign align);  // of what is no longer than the field
    const TextStyle& style() const { return _style; }
    void set_placeholder_colour(const Colour& colour);
    void set_caret_look(const Colour& colour, float width, bool blinks);
    Rect caret_rect() const;  // in the field's own points

protected:
    float measure_height(float width) const override;
    void arrange(const Rect& room) override;
    void on_hear(ScreenEvent& event) override;
    void on_focus(bool focused) override;
    void on_letters() override;

private:
    void _paint(Pen& pen);
    void _redraw() { _window.redraw(); }
    const TextLines& _lines() const;  // of what shows
    std::size_t _length() const;
    std::size_t _letter_at(float x) const;
    void _change_text(std::string text, std::size_t caret);
    void _move_caret(std::size_t to, bool selects);
    void _hear_key(ScreenEvent& event);
    void _compose(std::string_view text);
    std::u32string _fitting(std::string_view text) const;
    void _hear_press(ScreenEvent& event);
    void _show_caret();
    void _tell_caret() const;

    Control& _window;  // on what is written
    std::string _text, _placeholder;
    TextStyle _style;
    TextAlign _align = TextAlign::LEFT;
    BoxStyle _rest_box, _focused_box;
    Colour _placeholder_colour;
    Colour _caret_colour;
    float _caret_width = 1.5f;
    bool _blinks = true;
    bool _blink_on = true;

    mutable TextLines _shown;
    mutable bool _shown_old = true;
    float _scrolled = 0;

    std::size_t _caret = 0, _anchor = 0;  // what is selected lies between them
    std::size_t _longest = 0;
    char32_t _mask = U'•';
    Platform::Keyboard _keyboard = Platform::Keyboard::TEXT;
    int _finger = -2;  // that selects
    bool _secret = false;
    bool _new_login = false;
    bool _read_only = false;
    bool _editing = false;
    bool _composes = false;  // what is selected, by an input method
    bool _stays_editing = false;
};
