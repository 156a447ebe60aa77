/*
 * Shows a passing message, with an optional smaller detail, in the band above the lower edge.
 * Showing sets the texts, finds the free width between the things that stand in that band, wraps
 * both texts to it and pins the panel as near the middle as it can. A named tween hides it later.
 */
#include "screens/hud/toast.h"

#include <algorithm>

#include "client/theme/tev_ui.h"
#include "ui/screen.h"
#include "wrap_within.h"

using namespace TevUI;

namespace {

constexpr float TALL = 90;  // the band that it may take
constexpr float CLEAR = 8, SIDES = 32, LEAST_ROOM = 120;
constexpr float TITLE = 16, DETAIL = 12, DETAIL_LEAST = 8;

}  // namespace

Toast::Toast()
    : Panel(TevUI::box(PLUM, GOLD, 2, 10, {16, 8})),
      _lines(make<Column>(2)),
      _title(_lines.make<Label>("", label_settings(pixel_font(), TITLE, GOLD_LABEL))),
      _detail(_lines.make<Label>("", label_settings(nullptr, DETAIL, PANEL_TEXT))) {
    set_name("Toast");
    for (Label* const line : {&_title, &_detail}) line->set_text_align(TextAlign::CENTRE);
    set_deaf(true);
    set_visible(false);
}

Toast::Span Toast::free_span(const glm::vec2& view, const std::vector<Rect>& taken, float top, float foot) {
    Span span{CLEAR, view.x - CLEAR};
    for (const Rect& rect : taken) {
        // Only what reaches into the band from top to foot narrows the span.
        if (rect.end().y < top || rect.at.y > foot) continue;
        if (rect.centre().x < view.x / 2)
            span.from = std::max(span.from, rect.end().x + CLEAR);
        else
            span.to = std::min(span.to, rect.at.x - CLEAR);
    }
    // Things from both sides may meet or overlap; the span still keeps a width of 1.
    span.to = std::max(span.to, span.from + 1);
    return span;
}

float Toast::centre_in(float view_width, const Span& span, float width) {
    // Half is at most half the span, so the clamp's lower bound can't pass its upper one. In a
    // view of 1000 with a span from 408 to 992, a width of 400 is centred at 608, not 500.
    const float half = std::min(width, span.to - span.from) / 2;
    return std::clamp(view_width / 2, span.from + half, span.to - half);
}

void Toast::show(const std::string& message, double seconds, const std::string& detail) {
    // Cleared here for each message, so show_unless_busy has to set it after its call to show.
    _is_fleeting = false;
    _title.set_text(message);
    _detail.set_text(detail);
    _detail.set_visible(!detail.empty());
    _place();
    set_visible(true);
    tween("hide")->wait(seconds).then().call([this] { set_visible(false); });
}

void Toast::set_foot(float above_edge) {
    _foot = above_edge;
    if (visible()) later([this] { _place(); });  // once the thumbs' pads have found theirs
}

void Toast::_place() {
    const glm::vec2 view = above() ? above()->size() : Screen::DESIGN_SIZE;
    const Span span = free_span(view, thumbs ? thumbs() : std::vector<Rect>(), view.y - _foot - TALL, view.y - _foot);
    // A narrow span doesn't squeeze the text below LEAST_ROOM: a span of 100 would leave 68, but
    // 120 is used.
    const float room = std::max(LEAST_ROOM, span.to - span.from - SIDES);
    wrap_within(room, _title);
    _fit_detail(room, view);
    // Both labels must be wrapped by now, because least_width depends on them. The pin counts from
    // the middle of the view, hence the half taken off.
    pin({0.5f, 1}, {centre_in(view.x, span, least_width()) - view.x / 2, -_foot});
}

void Toast::show_unless_busy(const std::string& message, double seconds) {
    if (is_busy()) return;
    show(message, seconds);
    _is_fleeting = true;
}

bool Toast::says(const std::string& message) const { return visible() && _title.text() == message; }

void Toast::take_back(const std::string& message) {
    // Hides only its own message; a toast that has replaced it stays up.
    if (says(message)) set_visible(false);
}

// Long lists of what is missing wrap, and get smaller where they would stand too tall.
void Toast::_fit_detail(float room, const glm::vec2& view) {
    const float width = std::min(0.8f * view.x - SIDES, room), height = 0.8f * view.y - 40;
    const std::string& text = _detail.text();
    float size = DETAIL;
    _detail.set_font_size(size);
    // Decided once at the full size, so a text that wraps goes on wrapping to the same width when
    // its letters shrink.
    const bool wraps = TextLines(text, _detail.style().face(), size).width() > width;
    while (wraps && size > DETAIL_LEAST && text_height(text, nullptr, size, width) > height) --size;
    _detail.set_font_size(size);
    _detail.set_wraps(wraps);
    // The least width is what the wrapped lines get to fill; 0 lets a single line set its own.
    _detail.set_least_size({wraps ? width : 0, 0});
}
