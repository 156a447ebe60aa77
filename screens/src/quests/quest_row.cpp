#include "quest_row.h"

#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "quest_parts.h"
#include "rules/wire/quests.h"
#include "ui/label.h"

using namespace TevUI;

namespace {

constexpr float BESIDE_DETAILS = 140, BESIDE_GOAL = 130;  // of the card's width

void paint_chevron(Pen& pen, bool is_open) {
    const glm::vec2 at(pen.size().x / 2, 13);
    const Pen::Points down = {at + glm::vec2(-5, -3), at + glm::vec2(0, 3), at + glm::vec2(5, -3)};
    const Pen::Points right = {at + glm::vec2(-3, -5), at + glm::vec2(3, 0), at + glm::vec2(-3, 5)};
    pen.polyline(is_open ? down : right, INK_SOFT, 2.2f);
}

}  // namespace

QuestRow::QuestRow(const HeldQuest& held, float card_width) : quest(held.id), _width(card_width - BESIDE_DETAILS) {
    marks.set("census", Text::format("quest:%s", quest));
    set_focusable(false);
    set_pointer(Pointer::PASSES);
    set_margins({0, 0, 10, 0});

    constexpr float FADED = 0.55f;
    const bool is_done = held.state == "done";
    Row& parts = make<Row>(12);
    QuestParts::add_tick_box(parts, 26, is_done).set_align(Align::BEGIN, Align::BEGIN);
    Column& words = parts.make<Column>(2);
    words.set_stretch(1);
    Label& title = words.make<Label>(Quests::title_of(quest), label_settings(pixel_font(), 19, INK));
    title.set_wraps();
    title.set_opacity(is_done ? FADED : 1);
    if (const std::string& goal = Quests::goal_of(quest); !goal.empty()) {
        Label& line = words.make<Label>(goal, label_settings(nullptr, 15, INK));
        line.set_wraps();
        line.set_least_size({card_width - BESIDE_GOAL, 0});
        line.set_opacity(is_done ? FADED : 1);
    }

    _fold = &words.make<Control>("fold");
    _fold->marks.set("census", Text::format("quest-fold:%s", quest));
    _fold->set_clips(true);
    _details = &_fold->make<Column>(10);
    QuestParts::add_details(*_details, held, _width);
    _details->set_opacity(is_done ? 0.8f : 1);
    _details->set_rect({{0, 0}, {_width, _details->least_height(_width)}});

    _chevron = &parts.make<Control>();
    _chevron->set_least_size({16, 26});
    _chevron->set_align(Align::BEGIN, Align::BEGIN);
    _chevron->set_drawing([this](Pen& pen) { paint_chevron(pen, _is_open); });
    _chevron->set_visible(folds());
}

void QuestRow::set_open(bool on, bool at_once) {
    constexpr double SLIDE_SEC = 0.18;
    constexpr float FOOT = 6;
    _is_open = on;
    _chevron->redraw();
    const float from = _height, to = on ? _details->least_height(_width) + FOOT : 0;
    const auto show = [this, from, to](float share) {
        _height = from + (to - from) * share;
        _fold->set_least_size({0, _height});
    };
    const std::shared_ptr<Tween> slide = tween("slide");
    if (at_once)
        show(1);
    else
        slide->run(show, SLIDE_SEC, Curve::CUBIC_OUT);
}
