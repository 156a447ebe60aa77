#include "screens/forms/form_field.h"

#include <algorithm>
#include <cmath>

#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/forms/keyboard.h"
#include "screens/forms/text_entry_sheet.h"
#include "screens/forms/web_keyboard.h"
#include "ui/scroller.h"

FormField::FormField() {
    editing_changed.connect([this](bool editing) {
        if (!editing) entered(text());
    });
}

FormField* FormField::next() const {
    if (!group) return nullptr;
    const auto& fields = group->fields;
    const auto here = std::find(fields.begin(), fields.end(), this);
    FormField* const found = here == fields.end() || here + 1 == fields.end() ? nullptr : (here + 1)->get();
    return found && found->shown() ? found : nullptr;
}

Keyboard::Mode FormField::follow_mode() {
    const Keyboard::Mode mode = Keyboard::mode();
    set_focusable(mode == Keyboard::INLINE);
    return mode;
}

void FormField::on_enter() {
    follow_mode();
    WebKeyboard::attach(*this);
}

void FormField::on_hear(ScreenEvent& event) {
    const Keyboard::Mode mode = follow_mode();
    if (mode == Keyboard::INLINE) return Field::on_hear(event);
    if (mode == Keyboard::WEB_TOUCH || !event.presses()) return;
    event.take();
    open_sheet();
}

void FormField::focus_for_entry() {
    if (follow_mode() == Keyboard::SHEET)
        open_sheet();
    else
        edit();
}

void FormField::begin_typing() {
    if (follow_mode() != Keyboard::INLINE) return;
    later([this] {
        if (shown()) edit();
    });
}

void FormField::open_sheet() {
    if (!scene()) return;
    TextEntrySheet& sheet = TextEntrySheet::for_root(*this);
    if (group)
        sheet.open(group->fields, *this, group->submit);
    else
        sheet.open({*this}, *this, nullptr);
}

// --- Edited elsewhere ---

void FormField::set_entry_active(bool active) {
    if (active == _entry_active) return;
    _entry_active = active;
    _is_entered = !active;
    _blink = 0;
    if (active) Scroller::reveal(*this);
    if (!_caret) {
        _caret = &make<Control>("caret");
        _caret->set_box(TevUI::box(TevUI::GOLD));
    }
    set_stepping(active);
    _caret->set_visible(active);
    set_caret(std::string::npos);
    _place_caret();
}

void FormField::set_entry_caret(std::size_t letters_before) {
    if (std::min(letters_before, Text::length(text())) == caret()) return;
    set_caret(letters_before);
    _blink = 0;
}

void FormField::on_step(double seconds) {
    constexpr double ROUND = 1, LIT = 0.6;
    _blink += seconds;
    _caret->set_visible(std::fmod(_blink, ROUND) < LIT);
    _place_caret();
}

void FormField::_place_caret() {
    const Rect at = caret_rect();
    _caret->set_rect(at.moved({1, 0}));
}

void FormField::take_entry(std::string typed) {
    if (longest() > 0) typed = Text::part(typed, 0, longest());
    if (typed == text()) return;
    _is_entered = false;
    set_text(std::move(typed));
    set_caret(std::string::npos);
    const std::string told = text();
    changed(told);
}

void FormField::end_entry() {
    if (std::exchange(_is_entered, true)) return;
    const std::string told = text();
    entered(told);
}
