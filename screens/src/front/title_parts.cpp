/*
 * Draws three controls of the title and runs the sharing. The two rules only paint: one a tapered
 * stroke over its own shadow, the other a bar filled up to a stored fraction. The button starts a
 * task on each press, and a timer later puts its first label back.
 */
#include "title_parts.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "client/site/share.h"
#include "client/theme/icons.h"
#include "client/theme/tev_ui.h"

using namespace TevUI;

void WordmarkRule::paint(Pen& pen) {
    constexpr float SHADOW_DOWN = 1.5f;
    const glm::vec2 size = pen.size();
    if (size.x <= 8 || size.y <= 2) return;
    const float thickest = std::max(0.42f * size.y, 1.6f);
    const auto stroke = [&](const Colour& colour, float down) {
        std::array<std::vector<glm::vec2>, 2> edges;
        for (int i = 0; i <= SAMPLES; ++i) {
            const float share = static_cast<float>(i) / SAMPLES;
            // The square root of the sine rounds off both ends: with a height of 5, thickest is
            // 2.1, so half is 2.1 in the middle and 0 at the ends. The sine of PI may round to
            // just below zero, and its root would be NaN without the inner max.
            const float half = thickest * std::sqrt(std::max(std::sin(PI * share), 0.0f));
            edges[0].emplace_back(share * size.x, size.y / 2 + down - half);
            edges[1].emplace_back(share * size.x, size.y / 2 + down + half);
        }
        // The lower edge is added backwards to close one loop, without its two end points, which
        // fall on those of the upper edge: 25 + 23 = 48 points.
        edges[0].insert(edges[0].end(), edges[1].rbegin() + 1, edges[1].rend() - 1);
        pen.polygon(edges[0], colour);
    };
    stroke(SCRIM.with_alpha(0.45f), SHADOW_DOWN);
    stroke(GOLD, 0);
}

void ProgressRule::set_fraction(float fraction) {
    _fraction = std::clamp(fraction, 0.0f, 1.0f);
    redraw();
}

void ProgressRule::paint(Pen& pen) {
    constexpr Colour TRACK{0.11f, 0.08f, 0.15f, 0.55f};
    pen.rect({{0, 0}, pen.size()}, TRACK);
    if (_fraction > 0) pen.rect({{0, 0}, {pen.size().x * _fraction, pen.size().y}}, GOLD);
}

ShareButton::ShareButton()
    : Button(SHARE_LABEL), _icon(add(share_icon(GOLD_LABEL))), _said(timer([this] { set_text(SHARE_LABEL); })) {
    style_button(*this, TevUI::box(PLUM.with_alpha(0.88f), GOLD, 2, 999, {44, 0, 18, 0}), nullptr, 15, GOLD_LABEL);
    set_least_size({0, 48});
    _sink(0);
    pressed_down.connect([this] { _sink(3); });  // with the word
    left.connect([this] { _sink(0); });
    let_go.connect([this] { _sink(0); });
    pressed.connect([this] { _sharing.start(_share()); });
}

void ShareButton::_sink(float by) { _icon.pin({0, 0.5f}, {16, by}); }

Task<> ShareButton::_share() {
    if (co_await Share::share_app() != Share::COPIED) co_return;
    set_text(SHARE_COPIED_LABEL);
    _said->start(SHARE_COPIED_SEC);
}
