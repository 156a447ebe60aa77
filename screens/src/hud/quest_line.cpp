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

}  // namespace

QuestLine::QuestLine()
    : _pill(make<Panel>(TevUI::box(PLUM, GOLD, 2, 10, {16, 7}))),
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

void QuestLine::_show_words(bool pops) {
    const bool changed = _next != _words.text();
    _words.set_text(_next);
    _fit();
    set_covered(_covered);
    if (!changed || !pops || !visible()) return;
    _pill.set_scale(1.14f);
    _pill.tween("pop")->to(Drive::scale(_pill), glm::vec2(1), 0.25, Curve::BACK_OUT);
}

// Half of the screen, or most of it where nothing else stands in that row.
void QuestLine::_fit() {
    const glm::vec2 view = above() ? above()->size() : Screen::DESIGN_SIZE;
    const float room = std::max(120.0f, view.x * (view.y > view.x ? MAX_SHARE_UPRIGHT : MAX_SHARE) - 28);
    _words.set_least_size({std::min(std::ceil(_words.style().width(_words.text())) + 2, room), 0});
}

glm::vec2 QuestLine::centre() const {
    if (shown()) return _pill.screen_rect().centre();
    return above()->to_screen({above()->size().x / 2, position().y + TAP_PAD.top + 13});
}
