#include "screens/forms/text_entry_sheet.h"

#include "client/theme/icons.h"
#include "client/theme/tev_ui.h"
#include "core/clock.h"
#include "core/log.h"
#include "screens/forms/keyboard.h"
#include "screens/forms/tev_forms.h"

using namespace TevUI;

TextEntrySheet& TextEntrySheet::for_root(const Node& anchor) {
    View& root = anchor.scene()->root();
    auto* const sheet = root.child<TextEntrySheet>(META_KEY);
    return sheet ? *sheet : root.make<TextEntrySheet>();
}

TextEntrySheet::TextEntrySheet()
    : Layer(SHEET_LAYER, META_KEY),
      _scrim(make<Control>()),
      _bar(make<Panel>(TevUI::box(PLUM, GOLD, 2, 14, {14, 12, 12, 12}))),
      _row(_bar.make<Row>(10)),
      _title(_row.make<Label>("", label_settings(pixel_font(), 14, GOLD_LABEL))),
      _editor(_row.make<Field>("", label_settings(nullptr, 16, INK))),
      _action(_row.make<Button>()) {
    set_visible(false);
    _scrim.fill();
    _scrim.set_box(TevUI::box(SCRIM));
    _scrim.set_pointer(Pointer::STOPS);
    _scrim.heard().connect([this](ScreenEvent& event) {
        const bool pressed = event.type == InputEvent::Type::TOUCH_DOWN || event.type == InputEvent::Type::POINTER_DOWN;
        if (!pressed || !is_open() || Clock::now_ms() - _opened_ms < SCRIM_GRACE_MS) return;
        _commit();
        _hide("scrim");
    });
    _scrim.set_keeps_focus(true);  // while its presses don't count

    _bar.set_pointer(Pointer::STOPS);
    _bar.set_keeps_focus(true);
    _bar.set_pivot({0, 0});
    resized().connect(*this, [this] { _place_bar(); });
    _title.set_ellipsis();
    _title.set_align(Align::FILL, Align::CENTRE);

    _editor.set_box(TevUI::box(CARD_BG, LINE, 2, 8, {12, 6}));
    _editor.set_focused_box(TevUI::box(CARD_BG, GOLD, 2, 8, {12, 6}));
    _editor.set_placeholder_colour(INK_SOFT);
    _editor.set_least_size({0, 44});
    _editor.set_stretch(1);
    _editor.set_stays_editing(true);
    caret(_editor);
    _editor.submitted.connect([this](const std::string&) { _next(); });
    _editor.heard().connect([this](ScreenEvent& event) {
        if (!event.key_pressed(Key::ESCAPE)) return;
        event.take();
        _cancel();
    });

    style_button(_action, TevUI::box(PLUM_VEIL, GOLD, 2, 10, {18, 8}), nullptr, 15, GOLD_LABEL);
    _action.pressed.connect([this] { _next(); });

    Button& cancel = _row.make<Button>();
    cancel.set_least_size({38, 38});
    cancel.set_align(Align::FILL, Align::CENTRE);
    cancel.set_box(TevUI::box({0, 0, 0, 0}, PANEL_RULE, 1, 10));
    cancel.add(x_icon(PANEL_TEXT));
    cancel.pressed.connect([this] { _cancel(); });
}

void TextEntrySheet::open(const std::vector<Handle<FormField>>& fields, FormField& start,
                          std::function<void()> submit) {
    if (names_steps) Log::line("[tev-e2e] sheet open start=%s was_open=%s", start.placeholder(), is_open());
    for (const Handle<FormField>& field : _fields)
        if (field) field->set_entry_active(false);
    _fields = fields;
    std::erase_if(_fields, [](const Handle<FormField>& field) { return !field; });
    if (_fields.empty()) _fields.emplace_back(start);
    const auto found = std::find(_fields.begin(), _fields.end(), &start);
    _submit = std::move(submit);
    _opened_ms = Clock::now_ms();
    _keyboard_was_up = false;
    _keyboard_gone = 0;
    set_visible(true);
    set_stepping(true);
    _place_bar();
    _go_to(found == _fields.end() ? 0 : static_cast<std::size_t>(found - _fields.begin()));
}

void TextEntrySheet::_place_bar() {
    const float scale = TevForms::upright_scale(size());
    const glm::vec2 at(BAR_INSET, Keyboard::safe_top_logical(*screen()) + BAR_INSET);
    _bar.set_rect({at, {(size().x - BAR_INSET * 2) / scale, 0}});
    _bar.set_scale(scale);
}

void TextEntrySheet::_go_to(std::size_t at) {
    constexpr float WIDEST_TITLE = 240;
    _at = at;
    const FormField* const field = _current();
    if (!field) return _cancel();
    for (const Handle<FormField>& other : _fields)
        if (other) other->set_entry_active(other == field);

    _title.set_text(field->title());
    _title.set_least_size({std::min(_title.style().width(field->title()) + 1, WIDEST_TITLE), 0});
    _editor.stop_editing();  // the keyboard that comes may be another
    _editor.set_text(field->text());
    _editor.set_placeholder(field->placeholder());
    _editor.set_secret(field->is_secret(), field->mask());
    _editor.set_keyboard(field->keyboard());
    _editor.set_longest(field->longest());
    _action.set_text(at + 1 == _fields.size() ? "Done" : "Next");
    _editor.edit();
    _editor.set_caret(std::string::npos);
    _keyboard_gone = 0;
    if (names_steps) Log::line("[tev-e2e] sheet target=%s editing=%s", title(), _editor.is_editing());
}

void TextEntrySheet::_next() {
    if (!is_open()) return;
    if (!_current()) return _cancel();
    const std::size_t next = _at + 1;
    _commit();
    if (!is_open() || next != _at + 1) return;  // whoever heard of the text has gone elsewhere
    if (next < _fields.size()) return _go_to(next);
    const std::function<void()> submit = std::move(_submit);
    _hide("done");
    completed();
    if (submit) submit();
}

void TextEntrySheet::_commit() {
    const Handle<FormField> field = _current();
    if (!field) return;
    field->take_entry(_editor.text());
    if (field) field->end_entry();
    if (field) field_committed(*field, field->text());
}

void TextEntrySheet::_cancel() {
    if (!is_open()) return;
    _hide("cancel");
    cancelled();
}

void TextEntrySheet::_hide(const char* reason) {
    if (names_steps) Log::line("[tev-e2e] sheet hide reason=%s", reason);
    set_visible(false);
    set_stepping(false);
    _editor.unfocus();
    for (const Handle<FormField>& field : std::exchange(_fields, {}))
        if (field) field->set_entry_active(false);
    _submit = nullptr;
}

void TextEntrySheet::on_step(double seconds) {
    FormField* const field = _current();
    if (!field) return _cancel();
    field->set_entry_caret(_editor.caret());
    if (Keyboard::height_logical(*screen()) > 0) {
        _keyboard_was_up = true;
        _keyboard_gone = 0;
    } else if (_keyboard_was_up) {
        _keyboard_gone += seconds;
        if (_keyboard_gone < DISMISS_DEBOUNCE_S) return;
        _commit();
        _hide("?");
    }
}
