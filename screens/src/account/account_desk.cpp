/*
 * Carries the account screen's questions to the realm and to the player, and builds the labels,
 * buttons and boxes that its views share. A question to the realm runs as a task: the desk is
 * marked busy, waits for the answer, clears the mark and only then hands the answer on. The
 * builders return parts that belong to nobody yet, and the caller adds them to its own rows.
 */
#include "account_desk.h"

#include <algorithm>

#include "screens/forms/tev_forms.h"

using namespace TevUI;

// Nothing here refuses a second question, so callers look at is_busy() first. The mark is cleared
// before the answer is handed on, so that its handler may ask again at once.
void AccountDesk::ask(const Question& question, std::function<void(const DirectorAnswer&)> then) {
    _busy = true;
    _tasks.start([this, question, then = std::move(then)]() -> Task<> {
        const DirectorAnswer answer = co_await question();
        _busy = false;
        then(answer);
    });
}

void AccountDesk::confirm(std::string text, std::string yes, std::function<void()> on_yes, std::string no) {
    // A card that still stands gives way to the new question.
    if (_card) _card->free_later();
    _card = TevForms::confirm_loss(_host, std::move(text), std::move(yes), std::move(no), std::move(on_yes));
}

// --- Parts ---

std::string AccountParts::provider_words(std::string_view provider) {
    constexpr std::pair<std::string_view, const char*> WORDS[] = {
        {"email", "Email"}, {"google_play", "Google Play Games"}, {"game_center", "Game Center"}, {"steam", "Steam"}};
    const auto* const found =
        std::find_if(std::begin(WORDS), std::end(WORDS), [&](const auto& row) { return row.first == provider; });
    // A provider that isn't in the table, the empty one too, becomes "Account".
    return found == std::end(WORDS) ? "Account" : found->second;
}

TextStyle AccountParts::plain(float size, const Colour& colour) { return label_settings(nullptr, size, colour); }

TextStyle AccountParts::name_style(std::string_view name, float room) {
    constexpr float LARGEST = 18, LEAST = 9;
    // Goes down from 18 one step at a time: a name that first fits at 14 takes four steps. At 9 it
    // stops, even if the name is still wider than the room.
    TextStyle style = label_settings(pixel_font(), LARGEST, GOLD);
    while (style.size > LEAST && style.width(name) > room) --style.size;
    return style;
}

std::unique_ptr<Label> AccountParts::paragraph(std::string text, float size, const Colour& colour) {
    auto label = std::make_unique<Label>(std::move(text), plain(size, colour));
    label->set_wraps();
    return label;
}

std::unique_ptr<Button> AccountParts::ghost_button(std::string text) {
    auto button = std::make_unique<Button>(std::move(text));
    style_button(*button, box({0, 0, 0, 0}, PANEL_RULE, 1, 8, {14, 0}), nullptr, 13, TAB_INACTIVE);
    return button;
}

std::unique_ptr<Button> AccountParts::text_link(std::string text, float size, const Sides& margins) {
    auto button = std::make_unique<Button>(std::move(text));
    style_button(*button, box({0, 0, 0, 0}, {}, 0, 8, margins), nullptr, size, TAB_INACTIVE);
    button->set_text_align(TextAlign::LEFT);
    button->set_align(Align::BEGIN, Align::BEGIN);
    return button;
}

BoxStyle AccountParts::setting_look() { return box(PLUM.with_alpha(0.4f), PANEL_RULE, 1, 8, 10); }

std::unique_ptr<Button> AccountParts::gold_button(std::string text) {
    auto button = std::make_unique<Button>(std::move(text));
    style_button(*button, box(PLUM.with_alpha(0.6f), GOLD, 2, 10, {14, 0}), nullptr, 13, PANEL_TEXT);
    button->set_least_size({0, 48});
    return button;
}

std::unique_ptr<Panel> AccountParts::platform_box(const AccountDesk& desk, std::function<void()> on_press) {
    const SignIn& sign_in = *desk.session.sign_in;
    auto made = std::make_unique<Panel>(box(PLUM.with_alpha(0.6f), GOLD_OUTLINE, 2, 10, 10));
    Column& rows = made->make<Column>(6);
    if (sign_in.platform_available()) {
        Button& button =
            rows.add(TevForms::action_button("Sign in with " + provider_words(sign_in.platform_provider())));
        button.set_wraps();
        button.pressed.connect(std::move(on_press));
    }
    const std::string hint = sign_in.platform_signin_hint();
    if (!hint.empty()) rows.add(TevForms::hint_label()).set_text(hint);
    // Without a platform the box may still show a hint alone; with neither button nor hint it
    // hides, so that no empty frame is left.
    made->set_visible(!rows.inside().empty());
    return made;
}
