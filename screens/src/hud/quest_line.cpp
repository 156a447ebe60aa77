/*
 * Shows the main quest's words in a pill and keeps it within the width that the screen and a
 * neighbour leave. New words go to _next first and reach the label through _show_words, at once or
 * when hold_words lets go. A resize of the parent or the neighbour fits the pill again.
 */
#include "screens/hud/quest_line.h"

#include <algorithm>
#include <cmath>

#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "rules/wire/quests.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr float TEXT_PX = 15, MAX_SHARE = 0.5f, MAX_SHARE_UPRIGHT = 0.9f;
constexpr Sides TAP_PAD(14, 10);  // around the pill, for the finger
constexpr Sides PILL_PAD(16, 7);

}  // namespace

QuestLine::QuestLine()
    : _pill(make<Panel>(TevUI::box(PLUM, GOLD, 2, 10, PILL_PAD))),
      _words(_pill.make<Label>("", label_settings(pixel_font(), TEXT_PX, GOLD_LABEL))) {
    set_name("QuestLine");
    set_margins(TAP_PAD);
    _words.set_ellipsis();
    _words.set_text_align(TextAlign::CENTRE);
    set_visible(false);
    pressed_down.connect([this] { _pill.set_scale(0.95f); });
    let_go.connect([this] { _pill.set_scale(1); });
}

void QuestLine::on_enter() {
    above()->resized().connect(*this, [this] { _fit(); });
}

std::string QuestLine::words_of(const Value& record) {
    const std::string line = Text::trim(text_of(record, "line")), &id = text_of(record, "id");
    // The quest's title stands in only when the trimmed line is empty and there is an id to look
    // up.
    return line.empty() && !id.empty() ? Quests::title_of(id) : line;
}

void QuestLine::set_main_quest(const Value& record, bool pops) {
    _id = text_of(record, "id");
    _next = words_of(record);
    if (!_held) _show_words(pops);
}

void QuestLine::hold_words(bool on) {
    _held = on;
    if (!on) _show_words(true);
}

void QuestLine::set_covered(bool on) {
    _covered = on;
    set_visible(!_words.text().empty() && !_covered);
}

void QuestLine::set_neighbour(Control& left) {
    _left = &left;
    left.resized().connect(*this, [this] { _fit(); });
}

void QuestLine::_show_words(bool pops) {
    // Compared before set_text overwrites the old words. A release that brings nothing new
    // therefore doesn't pop.
    const bool changed = _next != _words.text();
    _words.set_text(_next);
    _fit();
    set_covered(_covered);
    if (!changed || !pops || !visible()) return;
    _pill.set_scale(1.14f);
    _pill.tween("pop")->to(Drive::scale(_pill), glm::vec2(1), 0.25, Curve::BACK_OUT);
}

// Half of the screen, or what its neighbour leaves of that. Upright it has most of a row for itself.
void QuestLine::_fit() {
    constexpr float LEAST = 120, APART = 6;
    const glm::vec2 view = above() ? above()->size() : Screen::DESIGN_SIZE;
    const bool upright = view.y > view.x;
    float room = view.x * (upright ? MAX_SHARE_UPRIGHT : MAX_SHARE) - 28;
    if (_left && !upright && _left->screen()) {
        // The pill is centred, so what the neighbour takes on the left is kept free on the right
        // too. In a view 800 wide with a neighbour ending at 250, taken is 272 and the room
        // shrinks from 372 to 256.
        const float taken = above()->from_screen(_left->screen_rect().end()).x + APART + PILL_PAD.left;
        room = std::min(room, view.x - 2 * taken);
    }
    // Short words keep their own width; longer ones are cut to the room, which counts as at least
    // LEAST.
    _words.set_least_size({std::min(std::ceil(_words.style().width(_words.text())) + 2, std::max(room, LEAST)), 0});
}

glm::vec2 QuestLine::centre() const {
    // A hidden line still answers, with a point in the middle of its parent near where the pill
    // would be.
    if (shown()) return _pill.screen_rect().centre();
    return above()->to_screen({above()->size().x / 2, position().y + TAP_PAD.top + 13});
}
