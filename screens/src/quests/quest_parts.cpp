#include "quest_parts.h"

#include "client/theme/tev_ui.h"
#include "rules/wire/quests.h"

using namespace TevUI;

namespace {

constexpr float STEP_PX = 15, TEXT_PX = 14;

void paint_tick_box(Pen& pen, bool is_done) {
    const Rect square = Rect{{0, 0}, pen.size()}.grown(-2);
    const float line = pen.size().x >= 24 ? 2.5f : 2;
    pen.rect(square, CREAM);
    pen.frame(square, GOLD_OUTLINE, line);
    if (!is_done) return;
    const auto at = [&square](float x, float y) { return square.at + square.size * glm::vec2(x, y); };
    pen.polyline({at(0.2f, 0.52f), at(0.42f, 0.76f), at(0.84f, 0.22f)}, LEAF_DEEP, line + 1);
}

}  // namespace

Control& QuestParts::add_tick_box(Panel& row, float side, bool is_done) {
    Control& box = row.make<Control>();
    box.set_least_size(glm::vec2(side));
    box.set_drawing([is_done](Pen& pen) { paint_tick_box(pen, is_done); });
    return box;
}

Label& QuestParts::add_paragraph(Panel& column, const std::string& words, float width, const Colour& colour) {
    Label& text = column.make<Label>(words, label_settings(nullptr, TEXT_PX, colour));
    text.set_wraps();
    text.set_least_size({width, 0});
    return text;
}

void QuestParts::add_details(Column& column, const HeldQuest& quest, float width) {
    const std::vector<std::string>& titles = Quests::step_titles_of(quest.id);
    if (!titles.empty()) {
        Column& steps = column.make<Column>(3);
        for (std::size_t i = 0; i < titles.size(); ++i) {
            constexpr float SIDE = 19, GAP = 8;
            Row& step = steps.make<Row>(GAP);
            const bool is_ticked = quest.state == "done" || (i < quest.steps.size() && quest.steps[i].as_bool());
            add_tick_box(step, SIDE, is_ticked).set_align(Align::BEGIN, Align::CENTRE);
            Label& title = step.make<Label>(titles[i], label_settings(nullptr, STEP_PX, INK));
            title.set_wraps();
            title.set_least_size({width - SIDE - GAP, 0});
        }
    }
    if (const std::string& story = Quests::detail_of(quest.id); !story.empty())
        add_paragraph(column, story, width, INK_SOFT);
    if (const std::string& hint = Quests::hint_of(quest.id); !hint.empty())
        add_paragraph(column, hint, width, LEAF_DEEP);
}
