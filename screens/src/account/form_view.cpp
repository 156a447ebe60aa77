#include "form_view.h"

#include <algorithm>

namespace {
constexpr float WIDTH = 300, ASIDE = 240;
constexpr Sides AROUND{32, 16, 28, 0};
constexpr float GAP = 20;
}  // namespace

FormView::FormView() : form(make<Column>(8)), aside(make<Column>(12)) {}

void FormView::arrange(const Rect& room) {
    const auto& others = aside.inside();
    const bool alone = std::none_of(others.begin(), others.end(), [](const Control* one) { return one->visible(); });
    const float width = std::min(WIDTH, room.size.x), height = form.least_height(width);
    const float middle = room.at.x + (room.size.x - width) / 2;
    if (room.size.x >= AROUND.across() + WIDTH + GAP + ASIDE) {
        place_exactly(form, {{alone ? middle : room.at.x + AROUND.left, room.at.y + AROUND.top}, {width, height}});
        place_exactly(aside, {{room.end().x - AROUND.right - ASIDE, room.at.y}, {ASIDE, room.size.y}});
        return;
    }
    place_exactly(form, {{middle, room.at.y + AROUND.top}, {width, height}});
    const float below = form.rect().end().y + GAP;
    place_exactly(aside, {{middle, below}, {width, std::max(room.end().y - below, 0.0f)}});
}
