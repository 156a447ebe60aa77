#include "screens/forms/question_card.h"

#include <utility>

#include "client/theme/tev_ui.h"
#include "ui/screen.h"

namespace {

constexpr double SETTLES_SEC = 0.3;  // the second click of two that brought it up is no answer

}  // namespace

QuestionCard::QuestionCard(const Colour& scrim, const BoxStyle& look) : Control("question"), card(make<Panel>(look)) {
    fill();
    set_box(TevUI::box(scrim));
    set_pointer(Pointer::STOPS);
    card.pin({0.5f, 0.5f});
}

void QuestionCard::answer(Button& with, std::function<void()> then, Key key) {
    with.pressed.connect([this, then = std::move(then)] {
        if (going()) return;
        const std::function<void()> next = then;  // this handler goes with the question
        set_visible(false);
        free_later();
        if (next) next();
    });
    _answers.push_back({&with, key});
}

void QuestionCard::on_enter() {
    card.set_deaf(true);
    after(SETTLES_SEC, [this] { card.set_deaf(false); });
    screen()->listen(*this, [this](ScreenEvent& event) { _hear(event); });
}

void QuestionCard::_hear(ScreenEvent& event) const {
    if (going() || !shown() || is_covered()) return;
    for (const auto& [button, key] : _answers) {
        if (key == Key::NONE || !event.key_pressed(key)) continue;
        event.take();
        if (!event.repeat) button->press();
        return;
    }
    if (!event.key_pressed(Key::TAB)) return;
    event.take();
    _answers.back().button->focus();
}
