/*
 * Builds a yes-or-no card over a host control, with the words that the arena rules give for a
 * region, and hands the player's choice to a callback. The card is enlarged on views taller than
 * wide and measured again whenever the question changes size. Its two buttons answer to Enter and
 * Escape as well.
 */
#include "screens/arena/arena_question.h"

#include <algorithm>

#include "client/theme/tev_ui.h"
#include "screens/forms/question_card.h"
#include "ui/label.h"
#include "ui/layouts.h"

using namespace TevUI;

float ArenaQuestion::upright_scale(const glm::vec2& view) {
    if (view.x <= 0 || view.y <= view.x) return 1;
    // A view of 400 by 800 gives 2 * 0.88 = 1.76. Below a ratio of about 1.14 the scale stays 1,
    // and from 2.5 on it stays 2.2.
    return std::clamp(view.y / view.x * 0.88f, 1.0f, 2.2f);
}

Control& ArenaQuestion::ask(Control& host, const Region& region, std::function<void(bool yes)> answered) {
    static constexpr float WIDTH = 360, MOST_SHARE = 0.85f, MARGIN = 18;
    constexpr glm::vec2 BUTTON{104, 48};
    const ArenaRules::Prompt words = ArenaRules::prompt_parts(region);
    QuestionCard& question = host.make<QuestionCard>(SCRIM, box(PLUM, GOLD, 2, 12, MARGIN));
    question.set_name("ArenaQuestion");
    Column& rows = question.card.make<Column>(10);
    TextStyle gold = label_settings(pixel_font(), 22, GOLD);
    gold.outline = 4;
    gold.outline_colour = GOLD_OUTLINE;
    TextStyle plain = label_settings(nullptr, 14, PANEL_TEXT);
    plain.line_spacing = 2;
    for (const auto& [text, style] : {std::pair(words.title, gold), std::pair(words.body, plain)}) {
        Label& line = rows.make<Label>(text, style);
        line.set_wraps();
        line.set_text_align(TextAlign::CENTRE);
    }
    const auto fit = [&question] {
        const float scale = upright_scale(question.size());
        question.card.set_scale(scale);
        // The least width is counted before scaling, so the share of the view is divided by the
        // scale: 400 wide at 1.76 gives 193, which shows as 340, or 85%.
        question.card.set_least_size({std::min(WIDTH, MOST_SHARE * question.size().x / scale), 0});
    };
    question.resized().connect(question.card, fit);
    fit();

    Row& answers = rows.make<Row>(14);
    answers.set_packed(Align::CENTRE);
    const auto add = [&](const char* label, bool yes, const Colour& ground, Key key) {
        Button& button = answers.make<Button>(label);
        button.set_least_size(BUTTON);
        style_button(button, box(ground, GOLD, 2, 12), pixel_font(), 18, GOLD_LABEL);
        question.answer(button, [yes, answered] { answered(yes); }, key);
    };
    add("Yes", true, PLUM.mixed(GOLD, 0.12f), Key::ENTER);
    add("No", false, PLUM.with_alpha(0.9f), Key::ESCAPE);
    return question;
}
