#include "screens/panels/cauldron_ask.h"

#include <algorithm>
#include <cmath>

#include "screens/forms/question_card.h"
#include "screens/forms/tev_forms.h"

using namespace TevUI;

std::unique_ptr<Button> CauldronAsk::button(std::string text, bool filled) {
    auto made = std::make_unique<Button>(std::move(text));
    const BoxStyle look = filled ? box(GOLD, GOLD_OUTLINE, 2, 12, {18, 8}) : box({0, 0, 0, 0}, GOLD, 2, 12, {18, 8});
    style_button(*made, look, nullptr, 16, filled ? INK : PANEL_TEXT);
    made->set_least_size(BUTTON_MIN);
    return made;
}

Control& CauldronAsk::ask(Control& host, Question question) {
    constexpr float FROM_EDGES = 12;
    QuestionCard& asked = host.make<QuestionCard>(SCRIM, box(PLUM, GOLD, 2, 14, {PAD, PAD - 4}));
    asked.marks.set("census", question.name);
    Panel& card = asked.card;
    Column& rows = card.make<Column>(12);
    Label* headline = nullptr;
    if (!question.headline.empty()) {
        headline = &rows.make<Label>(question.headline, label_settings(pixel_font(), 20, GOLD_LABEL));
        headline->set_wraps();
        headline->set_text_align(TextAlign::CENTRE);
    }
    const auto fit = [&card, headline](const glm::vec2& room) {
        const float scale = TevForms::upright_scale(room);
        card.set_scale(scale);
        if (!headline) return;
        const float width = std::ceil(headline->style().width(headline->text())) + 1;
        headline->set_least_size({std::min(width, room.x / scale - 2 * (PAD + FROM_EDGES)), 0});
    };
    fit(host.size());
    asked.resized().connect(card, [&asked, fit] { fit(asked.size()); });
    if (question.top) rows.add(std::move(question.top)).set_align(Align::CENTRE, Align::BEGIN);
    if (!question.text.empty()) {
        Label& words = rows.make<Label>(question.text, label_settings(nullptr, 16, PANEL_TEXT));
        words.set_wraps();
        words.set_text_align(TextAlign::CENTRE);
        words.set_least_size({TEXT_W, 0});
    }

    Row& answers = rows.make<Row>(BUTTON_GAP);
    answers.set_align(Align::CENTRE, Align::BEGIN);
    const auto add = [&](Answer& answer, bool filled, Key key) {
        Button& made = answers.add(button(std::move(answer.words), filled));
        made.marks.set("census", filled ? "ask:filled" : "ask:plain");
        asked.answer(made, std::move(answer.then), key);
    };
    add(question.filled, true, Key::ENTER);
    add(question.plain, false, question.plain_key);
    return asked;
}

Button* CauldronAsk::answer(Control& asked, std::string_view which) {
    Button* found = nullptr;
    asked.walk([&](Node& node) {
        if (node.marks["census"].as_text() == which) found = dynamic_cast<Button*>(&node);
        return !found;
    });
    return found;
}
