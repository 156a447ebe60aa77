/*
 * Edits a single line of text. Keys, composed writing and presses come in through on_hear() and
 * end either in _change_text(), which replaces the text and tells listeners, or in select(), which
 * moves _caret and _anchor. Both of these count code points, not bytes, and what lies between them
 * is selected. _paint() settles _scrolled, which caret_rect() and _letter_at() then use to turn
 * letters into places and back. Keys count only while _editing is set, and edit() sets it only
 * with focus and outside read-only.
 */
#include "ui/field.h"

#include <algorithm>
#include <optional>

#include "core/text.h"
#include "ui/screen.h"

namespace {

bool is_command(const ScreenEvent& event) { return event.control || event.meta; }  // or means a whole word

// Where the letter or the word beside the caret ends, to the left or to the right.
std::size_t place_beside(const Field& field, int step, bool by_word) {
    const std::u32string letters = Text::to_code_points(field.text());
    const auto is_gap = [&](std::size_t i) { return Text::is_space(letters[i]); };
    std::size_t at = field.caret();
    // By word, the way left skips gaps and then letters, the way right letters and then gaps: in
    // "ab cd" both 5 to the left and 0 to the right give 3.
    if (step < 0) {
        if (!by_word) return at > 0 ? at - 1 : 0;
        while (at > 0 && is_gap(at - 1)) --at;
        while (at > 0 && !is_gap(at - 1)) --at;
    } else {
        if (!by_word) return std::min(at + 1, letters.size());
        while (at < letters.size() && !is_gap(at)) ++at;
        while (at < letters.size() && is_gap(at)) ++at;
    }
    return at;
}

// Where a key takes the caret; nothing when it does something else.
std::optional<std::size_t> place_by(const Field& field, const ScreenEvent& event) {
    const auto [low, high] = std::minmax({field.caret(), field.anchor()});
    // Without shift an arrow only drops the selection and goes to its end on that side: with 2 to
    // 5 selected, left gives 2 and right gives 5.
    const bool leaves_selection = low != high && !event.shift;
    switch (event.key) {
        case Key::LEFT:
            return leaves_selection ? low : place_beside(field, -1, is_command(event));
        case Key::RIGHT:
            return leaves_selection ? high : place_beside(field, 1, is_command(event));
        case Key::HOME:
        case Key::UP:
            return 0;
        case Key::END:
        case Key::DOWN:
            return Text::length(field.text());
        default:
            return std::nullopt;
    }
}

}  // namespace

Field::Field(std::string placeholder, const TextStyle& style)
    : _window(make<Control>()),
      _placeholder(std::move(placeholder)),
      _style(style),
      _placeholder_colour(style.colour.with_alpha(0.6f)),
      _caret_colour(style.colour) {
    set_pointer(Pointer::STOPS);
    set_focusable(true);
    _window.set_clips(true);
    _window.set_drawing([this](Pen& pen) { _paint(pen); });
}

// --- Its look ---

void Field::set_box(const BoxStyle& box) {
    // This overwrites the focused look as well, so set_focused_box() has to come after it.
    _rest_box = _focused_box = box;
    Control::set_box(box);
}

void Field::set_focused_box(const BoxStyle& box) {
    _focused_box = box;
    if (has_focus()) Control::set_box(box);
}

void Field::set_style(const TextStyle& style) {
    _style = style;
    on_letters();
}

void Field::set_text_align(TextAlign align) {
    _align = align;
    _redraw();
}

// Style and mask both decide how the letters look, so the kept lines are marked old. The height is
// measured anew because it comes from the style; a mere change of text needs no remeasuring.
void Field::on_letters() {
    _shown_old = true;
    remeasure();
    _redraw();
}

void Field::set_placeholder(std::string text) {
    _placeholder = std::move(text);
    _redraw();
}

void Field::set_placeholder_colour(const Colour& colour) {
    _placeholder_colour = colour;
    _redraw();
}

void Field::set_caret_look(const Colour& colour, float width, bool blinks) {
    _caret_colour = colour;
    _caret_width = width;
    _blinks = blinks;
    _redraw();
}

float Field::measure_height(float) const { return _style.line_height(); }

void Field::arrange(const Rect& room) {
    Control::arrange(room);
    place_exactly(_window, room);
}

const TextLines& Field::_lines() const {
    if (!_shown_old) return _shown;
    _shown_old = false;
    // One mask letter stands for each code point, so _caret and _anchor mean the same place in the
    // masked line as in _text.
    const std::string masked = _secret ? Text::from_code_points(std::u32string(_length(), _mask)) : std::string();
    _shown = TextLines(_secret ? masked : _text, _style.face(), _style.size);
    return _shown;
}

Rect Field::caret_rect() const {
    const Rect room = Rect{{0, 0}, size()}.without(room_around());
    const TextLines& lines = _lines();
    const float height = lines.line_height();
    // _paint() works in the coordinates of _window, this in those of the field, hence the added
    // room.at.x.
    const float x = room.at.x - _scrolled + lines.x_of(lines.lines().front(), _caret);
    return {{x, room.at.y + (room.size.y - height) / 2}, {_caret_width, height}};
}

void Field::_paint(Pen& pen) {
    const glm::vec2 room = pen.size();
    const TextLines& lines = _lines();
    const TextLines::Line& line = lines.lines().front();

    // The caret stays in sight.
    const float x = lines.x_of(line, _caret);
    // The lower bound keeps the caret's right edge in the room, the upper its left edge. With a
    // room of 100 and a caret 2 wide at 150, a scroll of 0 becomes 52.
    _scrolled = std::clamp(_scrolled, x + _caret_width - room.x, x);
    const float spare = room.x - line.width - _caret_width;
    _scrolled = std::clamp(_scrolled, 0.0f, std::max(-spare, 0.0f));
    if (spare > 0) _scrolled = _align == TextAlign::LEFT ? 0 : _align == TextAlign::CENTRE ? -spare / 2 : -spare;

    const glm::vec2 at(-_scrolled, (room.y - lines.line_height()) / 2);
    // Drawn before the letters so that it lies beneath them. The selection outlasts editing but
    // shows only during it.
    if (_editing && _anchor != _caret) {
        const auto [from, to] = std::minmax({x, lines.x_of(line, _anchor)});
        pen.rect({{at.x + from, at.y}, {to - from, lines.line_height()}}, _caret_colour.with_alpha(0.25f));
    }
    if (_text.empty()) {
        TextStyle pale = _style;
        pale.colour = _placeholder_colour;
        Pen::Lines how;
        how.width = room.x;
        how.align = _align;
        how.ellipsis = true;
        pen.text({0, at.y}, TextLines(_placeholder, _style.face(), _style.size), pale, how);
    } else {
        pen.text(at, lines, _style, {});
    }
    if (!_editing) return;
    if (_blink_on) pen.rect({{at.x + x, at.y}, {_caret_width, lines.line_height()}}, _caret_colour);
    // Told last, since caret_rect() needs the scroll settled above.
    _tell_caret();
}

void Field::_tell_caret() const {
    const Rect caret = caret_rect();
    const float scale = screen()->scale();
    // Both corners are cut to whole pixels before the size is taken from them, so 10.6 to 12.6
    // becomes 10 to 12.
    const glm::ivec2 from(to_screen(caret.at) * scale), to(to_screen(caret.end()) * scale);
    Platform::current().write_at({from.x, from.y, to.x - from.x, to.y - from.y});
}

// Starts the blinking over with the caret visible, so it never vanishes just after a move. Callers
// set or clear _editing first, because that decides whether a new blink begins.
void Field::_show_caret() {
    _blink_on = true;
    tween("blink")->stop();
    if (_editing && _blinks) {
        const auto blink = tween("blink");
        blink->wait(0.55).then().call([this] {
            _blink_on = !_blink_on;
            _redraw();
        });
        blink->loop();
    }
    _redraw();
}

// --- What stands in it ---

std::size_t Field::_length() const { return Text::length(_text); }

void Field::set_text(std::string text) {
    // Only the first line is measured and drawn, so a line break must become a space.
    text = Text::replace(text, "\n", " ");
    if (text == _text) return;
    _text = std::move(text);
    // The selection goes and the caret stays where it can: from 5 it falls to 3 in a text of three
    // letters. Unlike typing, this works when read-only, ignores _longest and does not raise
    // changed.
    _caret = _anchor = std::min(_caret, _length());
    _shown_old = true;
    _redraw();
}

void Field::_change_text(std::string text, std::size_t caret) {
    if (_read_only) return;
    _text = std::move(text);
    _caret = _anchor = caret;
    _shown_old = true;
    _show_caret();
    // A listener may set other text or destroy the field, so it gets a copy and nothing here
    // touches the field afterwards.
    const std::string told = _text;
    changed(told);
}

// What can be typed of it in place of what is selected.
std::u32string Field::_fitting(std::string_view text) const {
    const auto [from, to] = std::minmax(_caret, _anchor);
    std::u32string typed = Text::to_code_points(text);
    std::erase_if(typed, [](char32_t letter) { return letter < 0x20 || letter == 0x7f; });
    const std::size_t kept = _length() - (to - from);
    // Zero means no limit. With a limit of 10 and 8 letters of which 3 are selected, 5 stay and 5
    // more fit. The inner min keeps the unsigned subtraction from wrapping when set_text() has put
    // in more than the limit.
    if (_longest > 0) typed.resize(std::min(typed.size(), _longest - std::min(_longest, kept)));
    return typed;
}

void Field::type(std::string_view text) {
    // These are references to _caret and _anchor, so they must be read before either changes.
    const auto [from, to] = std::minmax(_caret, _anchor);
    const std::u32string typed = _fitting(text);
    // When nothing fits or only control characters came, the selection is left as it is. Otherwise
    // "XY" over letters 1 to 3 of "hello" gives "hXYlo" with the caret at 3.
    if (typed.empty()) return;
    _change_text(Text::part(_text, 0, from) + Text::from_code_points(typed) + Text::part(_text, to),
                 from + typed.size());
}

void Field::take_written(std::string text, std::size_t from, std::size_t to) {
    if (!_editing) return;
    if (_longest > 0) text = Text::part(text, 0, _longest);
    // A listener of changed may destroy the field, so the handle is asked before going on.
    // select() also brings both ends back within a text that was shortened.
    const Handle<Field> self(this);
    if (text != _text) _change_text(std::move(text), to);
    if (self) select(from, to);
}

// What is composed stays selected, so that whatever comes next takes its place.
void Field::_compose(std::string_view text) {
    // An empty text ends a composition by removing what was composed; with none under way it would
    // delete an ordinary selection. After "ab", composing "n" and then "ni" gives "abn" and then
    // "abni", with the composed part selected.
    if (text.empty() && !_composes) return;
    _composes = !text.empty();
    const auto [from, to] = std::minmax(_caret, _anchor);
    const std::u32string written = _fitting(text);
    take_written(Text::part(_text, 0, from) + Text::from_code_points(written) + Text::part(_text, to), from,
                 from + written.size());
}

void Field::set_secret(bool on, char32_t mask) {
    _secret = on;
    _mask = mask;
    on_letters();
}

// Text already there is not shortened; the limit counts from the next input on.
void Field::set_longest(std::size_t letters) { _longest = letters; }
void Field::set_keyboard(Platform::Keyboard type) { _keyboard = type; }

void Field::set_read_only(bool on) {
    _read_only = on;
    if (on) stop_editing();
}

// --- Focus and editing ---

void Field::edit() {
    focus();
    // focus() may lead through on_focus() into edit() again, in which case _editing is already set
    // and the outer call ends here. It also ends if focus was not gained.
    if (_editing || _read_only || !has_focus()) return;
    _editing = true;
    Platform::current().show_keyboard(_keyboard);
    _show_caret();
    editing_changed(true);
}

void Field::stop_editing() {
    if (!_editing) return;
    // Cleared first, so that _show_caret() stops the blinking and a nested call returns at once.
    // Focus is kept.
    _editing = _composes = false;
    Platform::current().hide_keyboard();
    _show_caret();
    editing_changed(false);
}

void Field::on_focus(bool focused) {
    Control::set_box(focused ? _focused_box : _rest_box);
    if (focused)
        edit();
    else
        stop_editing();
}

void Field::set_caret(std::size_t at) { select(at, at); }

void Field::select(std::size_t from, std::size_t to) {
    // The anchor is the fixed end and may lie after the caret; both are held within the text.
    _anchor = std::min(from, _length());
    _caret = std::min(to, _length());
    _show_caret();
}

std::string Field::selected() const {
    const auto [from, to] = std::minmax(_caret, _anchor);
    return Text::part(_text, from, to - from);
}

void Field::_move_caret(std::size_t to, bool selects) { select(selects ? _anchor : to, to); }

// --- Keys, fingers and the pointer ---

void Field::on_hear(ScreenEvent& event) {
    if (event.is_key())
        _hear_key(event);
    else if (!event.echo)
        _hear_press(event);
}

void Field::_hear_key(ScreenEvent& event) {
    if (!_editing) return;
    if (event.type == InputEvent::Type::TEXT) {
        event.take();
        _composes = false;
        return type(event.text);
    }
    if (event.type == InputEvent::Type::COMPOSED) {
        event.take();
        return _compose(event.text);
    }
    const bool is_for_others = event.key == Key::TAB || event.key == Key::ESCAPE || event.key == Key::BACK;
    if (event.type != InputEvent::Type::KEY_DOWN || is_for_others) return;
    event.take();  // while somebody types, no key means anything else
    if (const auto place = place_by(*this, event)) return _move_caret(*place, event.shift);

    const bool has_selection = _caret != _anchor, commands = is_command(event);
    const auto cut = [&](int step) {  // what is selected, else the letter or the word on that side
        const std::size_t other = has_selection ? _anchor : place_beside(*this, step, commands);
        const auto [from, to] = std::minmax({_caret, other});
        // At either end of the text there may be nothing to remove, and then changed is not
        // raised.
        if (from != to) _change_text(Text::part(_text, 0, from) + Text::part(_text, to), from);
    };
    if (event.key == Key::BACKSPACE) return cut(-1);
    if (event.key == Key::DELETE) return cut(1);
    if (event.key == Key::ENTER) {
        // Listeners of editing_changed may alter the text or destroy the field, so the text is
        // copied and the field watched before editing stops.
        const Handle<Field> self(this);
        const std::string text = _text;
        if (!_stays_editing) stop_editing();
        if (self) submitted(text);
        return;
    }
    if (!commands) return;
    const Key letter = Platform::current().letter_on(event.key);
    if (letter == Key::A) return select(0, _length());
    if (letter == Key::V) return type(Platform::current().clipboard());
    // Secret text never reaches the clipboard from here.
    if ((letter != Key::C && letter != Key::X) || !has_selection || _secret) return;
    Platform::current().set_clipboard(selected());
    // This follows the copy because cutting collapses the selection; with one present, the step
    // does not matter.
    if (letter == Key::X) cut(1);
}

std::size_t Field::_letter_at(float x) const {
    const TextLines& lines = _lines();
    return lines.letter_at(lines.lines().front(), x - room_around().left + _scrolled);
}

void Field::_hear_press(ScreenEvent& event) {
    using enum InputEvent::Type;
    // The pointer counts as -1, and -2 in _finger means that no press is being followed.
    const int finger = event.is_touch() ? event.finger : -1;
    if (event.presses()) {
        if (_composes) return;  // what is composed would be written at both places
        _finger = finger;
        edit();
        _move_caret(_letter_at(event.local.x), event.shift && _editing);
    } else if (finger == _finger && (event.type == TOUCH_MOVE || event.type == POINTER_MOVE)) {
        // Keeping the anchor where the press began makes a drag select.
        _move_caret(_letter_at(event.local.x), true);
    } else if (finger == _finger && event.type != WHEEL) {
        // Turning the wheel must not end a drag of the pointer, which shares its -1.
        _finger = -2;
    }
}
