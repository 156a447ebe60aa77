#include "form_view.h"

#include <algorithm>

FormView::FormView() : form(make<Column>(8)), aside(make<Column>(12)) {}

void FormView::arrange(const Rect& room) {
    constexpr float WIDTH = 300, ASIDE = 240;
    constexpr float LEFT_ROOM = 32, RIGHT_ROOM = 28, GAP = 20;
    constexpr float USUAL = 260, ABOVE = 0.2f;  // of the height that such a form leaves; a keyboard may come up below
    const auto& others = aside.inside();
    const bool alone = std::none_of(others.begin(), others.end(), [](const Control* one) { return one->visible(); });
    const float width = std::min(WIDTH, room.size.x), height = form.least_height(width);
    const float middle = room.at.x + (room.size.x - width) / 2;
    const float top = room.at.y + std::clamp((room.size.y - USUAL) * ABOVE, 0.0f, std::max(room.size.y - height, 0.0f));
    if (room.size.x >= LEFT_ROOM + WIDTH + GAP + ASIDE + RIGHT_ROOM) {
        place_exactly(form, {{alone ? middle : room.at.x + LEFT_ROOM, top}, {width, height}});
        place_exactly(aside, {{room.end().x - RIGHT_ROOM - ASIDE, top}, {ASIDE, room.end().y - top}});
        return;
    }
    place_exactly(form, {{middle, top}, {width, height}});
    const float below = top + height + GAP;
    place_exactly(aside, {{middle, below}, {width, std::max(room.end().y - below, 0.0f)}});
}
