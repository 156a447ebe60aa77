/*
 * Shows quest cards one after another: each pops up, holds so it can be read, then shrinks away
 * towards the quest line or the top right corner. The public calls only queue a card; go_on starts
 * the front one, _play builds and animates it, and _land clears it away and starts the next. While
 * a main card waits or flies, the quest line is told to hold its words, so its text changes when
 * no main card is pending any more.
 */
#include "screens/hud/quest_cards.h"

#include <algorithm>

#include "client/theme/tev_ui.h"
#include "screens/hud/quest_line.h"
#include "ui/label.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr double NEW_HOLD_SEC = 1.8, DONE_HOLD_SEC = 1.5, TICK_SEC = 0.45, FLY_SEC = 0.55;
constexpr float BOX = 22;

}  // namespace

QuestCards::QuestCards(QuestLine& line) : Control("QuestCards"), _line(line) {
    fill();
    set_deaf(true);
}

void QuestCards::show_new_quest(const std::string& title, bool main_card) {
    _queue_up({.title = title, .steps = {}, .main = main_card});
}

void QuestCards::show_quest_complete(const std::string& title, std::vector<std::string> steps, bool main_card) {
    // One empty step still gets a tick box, only without a label, so a finished quest with no
    // steps has something to tick.
    if (steps.empty()) steps.emplace_back();
    _queue_up({.title = title, .steps = std::move(steps), .done = true, .main = main_card});
}

void QuestCards::_queue_up(Card card) {
    _queue.push_back(std::move(card));
    // Asked after the push, so a main card holds the line from the moment it is queued, even
    // behind other cards.
    _line.hold_words(_main_is_pending());
    if (!_busy) go_on();
}

bool QuestCards::_main_is_pending() const {
    // The card in play has already left the queue, so _main_flies stands in for it.
    return _main_flies || std::any_of(_queue.begin(), _queue.end(), [](const Card& card) { return card.main; });
}

void QuestCards::go_on() {
    // Nothing is dropped here: cards queued while this is hidden stay until go_on is called again.
    if (_busy || _queue.empty() || !shown()) return;
    // This card dies when go_on returns, long before the animation ends, so callbacks in _play
    // must not capture it.
    const Card card = std::move(_queue.front());
    _queue.pop_front();
    _busy = true;
    _main_flies = card.main;
    _play(card);
}

// Returns the box of the last step, or null for a card without steps; _play animates a tick only
// when it gets one.
Control* QuestCards::_build(const Card& card) {
    BoxStyle look = TevUI::box(PLUM, GOLD, 3, 14, {25, 15});
    drop_shadow(look, {0, 0, 0, 0.4f}, 4);
    _card = &make<Panel>(look);
    Column& rows = _card->make<Column>(6);
    const auto line = [&rows](const std::string& words, float size, const Colour& colour) {
        rows.make<Label>(words, label_settings(pixel_font(), size, colour)).set_text_align(TextAlign::CENTRE);
    };
    line(card.done ? "Quest complete" : "New quest", 16, card.done ? LEAF_BRIGHT : PINK.mixed({1, 1, 1}, 0.25f));
    line(card.title, 24, GOLD);

    Control* last = nullptr;
    for (const std::string& step : card.steps) {
        Row& row = rows.make<Row>(10);
        row.set_align(Align::CENTRE, Align::BEGIN);
        Control& box = row.make<Control>();
        box.set_least_size(glm::vec2(BOX));
        // Compares addresses, not words, so two steps with the same text don't both count as last.
        // Earlier boxes are drawn fully ticked and the last one follows _tick.
        const bool is_last = &step == &card.steps.back();
        box.set_drawing([this, is_last](Pen& pen) { paint_tick_box(pen, {{0, 0}, pen.size()}, is_last ? _tick : 1); });
        if (!step.empty())
            row.make<Label>(step, label_settings(nullptr, 16, CREAM)).set_align(Align::BEGIN, Align::CENTRE);
        last = &box;
    }
    return last;
}

void QuestCards::_play(const Card& card) {
    constexpr float HEIGHT = 0.38f, LEAST_TOP = 56, FROM_EDGES = 10;
    _tick = 0;
    Control* const ticked = _build(card);
    const glm::vec2 view = size(), own = _card->least_size();
    // Shrinks a card that is too wide and never enlarges one: a card 400 wide in a view of 300
    // gets (300 - 20) / 400 = 0.7.
    const float full = std::min(1.0f, (view.x - 2 * FROM_EDGES) / own.x);
    // Keeps the top edge at 56 or lower. A card 200 high at full size in a view 300 high is
    // centred at 156, not at 114.
    const glm::vec2 centre{view.x / 2, std::max(LEAST_TOP + own.y * full / 2, view.y * HEIGHT)};
    _card->set_position(centre - own / 2.0f);
    _card->set_opacity(0);
    _card->set_scale(0.85f * full);
    // Worked out before the hold, so a line that moves or gets covered meanwhile doesn't change
    // the flight.
    const glm::vec2 goal = card.main && !_line.is_covered_now()
                               ? from_screen(_line.centre())
                               : from_screen({screen()->size().x, 0}) + glm::vec2(-40, 6);  // the player's menu

    Tween& play = *_card->tween("card");
    // What stands between two then() calls runs together, so the card fades in and grows at once.
    play.to(Drive::opacity(*_card), 1.f, 0.22).to(Drive::scale(*_card), glm::vec2(full), 0.22, Curve::BACK_OUT).then();
    if (ticked) {
        play.wait(0.3)
            .then()
            .run(
                [this, ticked](float share) {
                    _tick = share;
                    ticked->redraw();
                },
                TICK_SEC, Curve::QUAD_OUT)
            .then()
            .to(Drive::scale(*ticked), glm::vec2(1.3f), 0.12, Curve::BACK_OUT)
            .then()
            .to(Drive::scale(*ticked), glm::vec2(1), 0.14)
            .then();
    }
    play.wait(ticked ? DONE_HOLD_SEC : NEW_HOLD_SEC)
        .then()
        .to(Drive::position(*_card), goal - own / 2.0f, FLY_SEC, Curve::CUBIC_IN)
        .to(Drive::scale(*_card), glm::vec2(0.25f), FLY_SEC, Curve::CUBIC_IN)
        .to(Drive::opacity(*_card), 0.f, FLY_SEC, Curve::QUAD_IN)
        .then()
        .call([this] { _land(); });
}

void QuestCards::_land() {
    _card->free_later();
    _card = nullptr;
    // Cleared before the next two lines, because _main_is_pending reads _main_flies and go_on
    // gives up while _busy is set.
    _busy = _main_flies = false;
    _line.hold_words(_main_is_pending());
    _queue.empty() ? all_landed() : go_on();
}

void QuestCards::paint_tick_box(Pen& pen, const Rect& room, float progress) {
    const Rect square = room.grown(-2);
    pen.rect(square, CREAM);
    pen.frame(square, GOLD_OUTLINE, 2);
    if (progress <= 0) return;
    const auto at = [&square](float x, float y) { return square.at + square.size * glm::vec2(x, y); };
    const glm::vec2 start = at(0.2f, 0.52f), bend = at(0.42f, 0.76f), end = at(0.84f, 0.22f);
    const float first = glm::distance(start, bend), second = glm::distance(bend, end);
    // The tick grows by length over both strokes. On a square they measure about 0.33 and 0.68 of
    // its side, so at progress 0.5 the first is whole and about a quarter of the second is drawn.
    const float drawn = std::min(progress, 1.0f) * (first + second);
    Pen::Points points = {start, drawn < first ? glm::mix(start, bend, drawn / first) : bend};
    if (drawn > first) points.push_back(glm::mix(bend, end, (drawn - first) / second));
    pen.polyline(points, LEAF_DEEP, 3);
}
