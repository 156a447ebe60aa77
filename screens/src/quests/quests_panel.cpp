#include "screens/quests/quests_panel.h"

#include <algorithm>
#include <set>

#include "client/theme/tev_ui.h"
#include "quest_parts.h"
#include "quest_row.h"
#include "rules/wire/quests.h"
#include "screens/player_state.h"

using namespace TevUI;

namespace {

constexpr const char* NOTHING_YET = "No quests yet. Esmeralda in the Village might have something for you.";
constexpr float WIDTH = 460, ONE_WIDTH = 580, TOP = 36, ONE_TOP = 14;
constexpr float BOTTOM_ROOM = 24, HEAD_ROOM = 92, LEAST_ROOM = 80;  // below the card, in its head, for the list
constexpr float SIDE_MARGIN = 20;

BoxStyle card() {
    BoxStyle paper = TevUI::box(CARD_BG, GOLD_OUTLINE, 3, 14, {SIDE_MARGIN, 14});
    return drop_shadow(paper, {0, 0, 0, 0.35f}, 4);
}

// They stay open until the program ends.
std::set<std::string>& unfolded() {
    static std::set<std::string> quests;
    return quests;
}

}  // namespace

QuestsPanel::QuestsPanel(PlayerState& state, std::string only)
    : CardPanel("QuestsPanel", card(), {10, 8}),
      _state(state),
      _only(std::move(only)),
      _list(_parts.make<DragScroll>(CARD_BG)) {
    Label& heading = _head.make<Label>(_only.empty() ? "Quests" : Quests::title_of(_only),
                                       label_settings(pixel_font(), _only.empty() ? 26.0f : 22.0f, INK));
    heading.set_wraps();
    heading.set_stretch(1);
    heading.set_align(Align::FILL, Align::CENTRE);
    add_way_out(_head, "quests_close", true).set_align(Align::FILL, Align::BEGIN);
    Control& rule = _parts.add_at(1, std::make_unique<Control>());
    rule.set_box(TevUI::box(LINE));
    rule.set_least_size({0, 2});
    set_box(TevUI::box(SCRIM));
    heard().connect([this](const ScreenEvent& event) {
        if (event.presses()) closed();
    });
    _card.set_pointer(Pointer::STOPS);
    _list.scroller.set_bar(6, TevUI::box(LINE.with_alpha(0.35f), {}, 0, 3), TevUI::box(LINE, {}, 0, 3));
    state.quests_changed.connect(*this, [this] {
        if (_state.quests() != _shown) _fill();  // else a press on a row would come to nothing
    });
    _list.content.resized().connect(*this, [this] { _fit(); });
}

void QuestsPanel::lay_out(const Rect& clear, float scale) {
    const float width = std::min(_only.empty() ? WIDTH : ONE_WIDTH, clear.size.x / scale - 2 * ONE_TOP);
    _height = clear.size.y / scale;
    _card.set_pivot({0.5f, 0});
    _card.set_scale(scale);
    _card.pin({0.5f, 0}, {clear.centre().x - size().x / 2, clear.at.y + (_only.empty() ? TOP : ONE_TOP) * scale});
    _card.set_least_size({width, 0});
    if (_width != width) {
        _width = width;
        _fill();
    }
    _fit();
}

void QuestsPanel::_fit() {
    if (!_rows) return;
    const float room = std::max(LEAST_ROOM, _height - (_only.empty() ? TOP : ONE_TOP) - BOTTOM_ROOM - HEAD_ROOM);
    _list.set_least_size({0, std::min(_rows->least_height(_width - 2 * SIDE_MARGIN), room)});
}

void QuestsPanel::_fill() {
    _shown = _state.quests();
    if (_rows) _rows->free_now();
    _rows = &_list.content.make<Column>(_only.empty() ? 12.0f : 10.0f);
    if (_only.empty()) {
        _fill_list();
    } else {
        const auto& quests = _state.quests();
        const auto held =
            std::find_if(quests.begin(), quests.end(), [this](const auto& one) { return one.id == _only; });
        const HeldQuest quest = held == quests.end() ? HeldQuest{.id = _only} : *held;
        const float width = _width - 2 * SIDE_MARGIN;
        _rows->marks.set("census", "quest:" + _only);
        if (const std::string& goal = Quests::goal_of(_only); !goal.empty())
            QuestParts::add_paragraph(*_rows, goal, width, INK);
        QuestParts::add_details(*_rows, quest, width);
    }
    _fit();
}

// Those that are done come last.
void QuestsPanel::_fill_list() {
    if (_state.quests().empty()) {
        Label& words = QuestParts::add_paragraph(*_rows, NOTHING_YET, 0, INK_SOFT);
        return words.set_font_size(15);
    }
    for (const bool done : {false, true})
        for (const HeldQuest& quest : _state.quests()) {
            if ((quest.state == "done") != done) continue;
            QuestRow& row = _rows->make<QuestRow>(quest, _width);
            if (row.folds() && unfolded().contains(quest.id)) row.set_open(true, true);
            row.pressed.connect([this, &row] {
                if (!row.folds() || _list.dragged()) return;
                row.set_open(!row.is_open());
                if (row.is_open())
                    unfolded().insert(row.quest);
                else
                    unfolded().erase(row.quest);
            });
        }
}
