/*
 * Asks for an age on a keypad, has it confirmed, and hands on only whether it is under 13. Of its
 * two steps one is visible at a time, and _ask() switches between them. Digits gather as text in
 * _entered, _next() turns them into _age, and _confirm() uses that up and raises answered. The
 * keys on the screen and those of a keyboard end in the same methods, so the limits on what can be
 * entered are kept there.
 */
#include "screens/account/age_question.h"

#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/forms/tev_forms.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

std::unique_ptr<Button> key(const std::string& text) {
    auto made = TevForms::action_button(text);
    made->set_text_align(TextAlign::CENTRE);
    made->set_least_size({AgeQuestion::KEY_WIDTH, AgeQuestion::KEY_HEIGHT});
    TextStyle style = made->text_style();
    style.size = 18;
    made->set_text_style(style);
    made->set_focusable(false);
    return made;
}

// The key that takes a letter back: a plate with a point to the left, and an X on it.
void paint_delete(Pen& pen) {
    constexpr float HALF_WIDTH = 11, HALF = 7, ARM = 3;
    const glm::vec2 middle = pen.size() / 2.0f;
    // The point is at the left and the plate proper begins 7 further in. With the middle at 30 the
    // three are 19, 26 and 41.
    const float left = middle.x - HALF_WIDTH, base = left + HALF, right = middle.x + HALF_WIDTH;
    pen.polyline({{left, middle.y},
                  {base, middle.y - HALF},
                  {right, middle.y - HALF},
                  {right, middle.y + HALF},
                  {base, middle.y + HALF}},
                 PANEL_TEXT, 2, true);
    // The X is centred on the plate without its point, and 1 further right: (26 + 41) / 2 + 1 is
    // 34.5 for a middle of 30.
    const glm::vec2 at((base + right) / 2 + 1, middle.y);
    pen.line(at - ARM, at + ARM, PANEL_TEXT, 2);
    pen.line(at + glm::vec2(ARM, -ARM), at + glm::vec2(-ARM, ARM), PANEL_TEXT, 2);
}

}  // namespace

AgeQuestion::AgeQuestion() : Column(8), _ask_step(make<Column>(8)), _confirm_step(make<Column>(10)) {
    _ask_step.add(TevForms::heading("How old are you?"));
    _build_keys();
    _error = &_ask_step.add(TevForms::error_label());

    _repeated = &_confirm_step.make<Label>("", label_settings(nullptr, 15, PANEL_TEXT));
    _repeated->set_wraps();
    Row& answers = _confirm_step.make<Row>(10);
    Button& yes = answers.make<Button>("Yes");
    TevForms::style_choice(yes, true);
    yes.set_least_size({110, KEY_HEIGHT});
    yes.pressed.connect([this] { _confirm(); });
    Button& change = answers.add(TevForms::action_button("Change"));
    // Goes back with the digits still entered, so they can be mended. The old _age does no harm,
    // as the next _next() writes over it.
    change.pressed.connect([this] { _ask(true); });

    // This also brings up the first step and hides the second, since show_error() ends in
    // _ask(true).
    show_error("");
    _show_entered();
}

void AgeQuestion::_build_keys() {
    Row& entry = _ask_step.make<Row>(KEY_GAP);
    Panel& box = entry.make<Panel>(TevUI::box(CARD_BG, LINE, 2, 8, {12, 8}));
    box.set_least_size({0, KEY_HEIGHT});
    box.set_stretch(1);
    _number = &box.make<Label>("", label_settings(nullptr, 18, INK));
    _number->marks.set("census", "age");
    _number->set_text_align(TextAlign::LEFT, Align::CENTRE);
    Button& back = entry.add(key(""));
    back.marks.set("census", "age-delete");
    back.set_tip("Delete");
    back.set_drawing(paint_delete);
    back.pressed.connect([this] { press_back(); });

    Grid& keys = _ask_step.make<Grid>(5, glm::vec2(KEY_GAP));
    // The 0 comes last, so with five to a row the keys read 1 to 5 and 6 to 0.
    for (const int digit : {1, 2, 3, 4, 5, 6, 7, 8, 9, 0}) {
        Button& made = keys.add(key(std::to_string(digit)));
        made.set_stretch(1);
        made.pressed.connect([this, digit] { press_digit(digit); });
    }
    _next_button = &_ask_step.add(TevForms::action_button("Next"));
    _next_button->set_text_align(TextAlign::CENTRE);
    _next_button->set_focusable(false);
    _next_button->pressed.connect([this] { _next(); });
}

// Listens on the screen as a whole, because none of the keypad's buttons can take the focus.
void AgeQuestion::on_enter() {
    if (Screen* const on = screen()) on->listen(*this, [this](ScreenEvent& event) { _hear_key(event); });
}

void AgeQuestion::_hear_key(ScreenEvent& event) {
    // While the age is being confirmed the keyboard is left alone, so Enter does not answer Yes.
    if (event.type != InputEvent::Type::KEY_DOWN || !_ask_step.shown()) return;
    // Relies on the ten digit keys and the ten of the keypad following each other without a gap.
    // The keypad's 7 is then 17 past DIGIT_0, and 17 % 10 is 7.
    if (event.key >= Key::DIGIT_0 && event.key <= Key::KEYPAD_9)
        press_digit((static_cast<int>(event.key) - static_cast<int>(Key::DIGIT_0)) % 10);  // of either row
    else if (event.key == Key::BACKSPACE || event.key == Key::DELETE)
        press_back();
    else if (event.key == Key::ENTER)
        _next();
    else
        return;
    // Only a key that was used is taken. The others have returned above and stay free for other
    // listeners.
    event.take();
}

// Ignores what does not fit: anything but 0 to 9, a digit beyond MAX_DIGITS, and a nought in
// front. So "07" cannot come about, while 1 and then 0 gives "10". A digit that is accepted also
// clears the error.
void AgeQuestion::press_digit(int digit) {
    const bool is_nought_ahead = digit == 0 && _entered.empty();
    if (digit < 0 || digit > 9 || _entered.size() >= MAX_DIGITS || is_nought_ahead) return;
    _entered += std::to_string(digit);
    TevForms::say(*_error, "");
    _show_entered();
}

void AgeQuestion::press_back() {
    if (_entered.empty()) return;
    _entered.pop_back();
    _show_entered();
}

// The error's label stands in the first step, so that step has to be brought up for the words to
// be seen.
void AgeQuestion::show_error(const std::string& words) {
    TevForms::say(*_error, words);
    _ask(true);
}

void AgeQuestion::_ask(bool again) {
    _ask_step.set_visible(again);
    _confirm_step.set_visible(!again);
}

// To be called after each change of _entered. While it is empty the box reads "age" in the softer
// colour and Next is not filled with gold, though it can still be pressed and then gives the
// error.
void AgeQuestion::_show_entered() {
    const bool any = !_entered.empty();
    _number->set_text(any ? _entered : "age");
    _number->set_colour(any ? INK : INK_SOFT);
    style_button(*_next_button, TevUI::box(any ? GOLD : PLUM_VEIL, GOLD, 2, 12, {16, 10}), nullptr, 15,
                 any ? INK : PANEL_TEXT);
}

// Gives the age, or -1 for whatever is not a whole number from AGE_MIN to AGE_MAX. Spaces around
// it are allowed. A sign is refused before the number is read, so "+12" gives -1 and not 12. The
// range is checked on the wide number, before it is narrowed to int.
int AgeQuestion::parse_age(std::string_view text) {
    const std::string bare = Text::trim(text);
    if (bare.empty() || bare.front() == '-' || bare.front() == '+') return -1;
    const std::int64_t age = Text::to_int(bare).value_or(-1);
    return age >= AGE_MIN && age <= AGE_MAX ? static_cast<int>(age) : -1;
}

void AgeQuestion::_next() {
    _age = parse_age(_entered);
    if (_age < 0) return TevForms::say(*_error, "Please tap your age in years");
    TevForms::say(*_error, "");
    _repeated->set_text(Text::format("You are %d, is that right?", _age));
    _ask(false);
}

void AgeQuestion::_confirm() {
    // Takes the age out as it reads it, so a second Yes finds -1 and answers nothing.
    const int age = std::exchange(_age, -1);
    _ask(true);
    if (age < 0) return;
    // Emptied before the signal is raised. If a listener then calls show_error(), the player
    // starts from a blank box.
    _entered.clear();
    _show_entered();
    answered(under_13(age));
}
