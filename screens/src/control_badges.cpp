/*
 * Makes small pictures of the touch controls: a stick pushed one way, a tap, a cell to walk to and
 * the camera's turn. Each is a control whose drawing is worked out from its size at the time of
 * painting, so the shapes follow when a layout makes it larger. The radii come from the touch
 * controls' own look and are scaled down together.
 */
#include "screens/control_badges.h"

#include <algorithm>
#include <cmath>

#include "screens/hud/touch_look.h"

using namespace TouchLook;

namespace {

// The ring's width with 4 to spare on each side for the line around it.
constexpr float BADGE_WIDTH = 2 * RING_RADIUS + 8;

// Its own measures, as large as the badge needs them.
struct Measures {
    float scale;
    // Thin lines would vanish on a small badge: at a scale of 0.4 the line would be 1.2, and 1.5
    // is used.
    float line() const { return std::max(1.5f, 3 * scale); }
};

std::unique_ptr<Control> painted(float px, std::function<void(Pen&, const glm::vec2&, const Measures&)> paint) {
    auto badge = std::make_unique<Control>();
    badge->set_least_size(glm::vec2(px));
    badge->set_drawing([paint = std::move(paint)](Pen& pen) {
        // The shorter side decides, so a badge stretched one way keeps its round shapes, centred.
        const float size = std::min(pen.size().x, pen.size().y);
        paint(pen, pen.size() / 2.0f, {size / BADGE_WIDTH});
    });
    return badge;
}

void paint_stick(Pen& pen, const glm::vec2& middle, const Measures& by, Way way) {
    // Takes the knob to the end of its travel, as though the stick were pushed fully over.
    const glm::vec2 knob = middle + toward(way) * KNOB_TRAVEL * by.scale;
    pen.disc(middle, RING_RADIUS * by.scale, FILL);
    pen.circle(middle, RING_RADIUS * by.scale, RIM, by.line());
    pen.disc(knob, KNOB_RADIUS * by.scale, LIT);
    pen.circle(knob, KNOB_RADIUS * by.scale, LIT_RIM, by.line());
}

void paint_dot(Pen& pen, const glm::vec2& middle, const Measures& by) {
    pen.disc(middle, 0.8f * KNOB_RADIUS * by.scale, WHITE.with_alpha(0.85f));
}

}  // namespace

std::unique_ptr<Control> ControlBadges::badge(float px, Way way) {
    return painted(px,
                   [way](Pen& pen, const glm::vec2& middle, const Measures& by) { paint_stick(pen, middle, by, way); });
}

std::unique_ptr<Control> ControlBadges::tap_badge(float px) {
    return painted(px, [](Pen& pen, const glm::vec2& middle, const Measures& by) {
        pen.circle(middle, RING_RADIUS * by.scale, WHITE.with_alpha(0.28f), by.line());
        pen.circle(middle, 0.62f * RING_RADIUS * by.scale, WHITE.with_alpha(0.5f), by.line());
        paint_dot(pen, middle, by);
    });
}

std::unique_ptr<Control> ControlBadges::go_badge(float px) {
    return painted(px, [](Pen& pen, const glm::vec2& middle, const Measures& by) {
        const float half = 0.8f * RING_RADIUS * by.scale;
        const Rect cell{middle - half, glm::vec2(2 * half)};
        pen.rect(cell, WHITE.with_alpha(0.1f));
        pen.frame(cell, WHITE.with_alpha(0.55f), by.line());
        paint_dot(pen, middle, by);
    });
}

std::unique_ptr<Control> ControlBadges::camera_badge(float px) {
    return painted(px, [](Pen& pen, const glm::vec2& middle, const Measures& by) {
        constexpr float SMALLER = 0.66f, LOWER = 0.22f, REACH = 1.06f, SPAN = 1, HEAD = 13;
        // The stick is made smaller and set lower, which leaves room for the arc above it. The arc
        // shares this centre, but keeps the full scale.
        const glm::vec2 centre = middle + glm::vec2(0, LOWER * RING_RADIUS * by.scale);
        paint_stick(pen, centre, {by.scale * SMALLER}, Way::NORTH);
        // With y growing downwards, straight up is minus a quarter turn; the arc reaches one
        // radian to either side of it.
        const float radius = REACH * RING_RADIUS * by.scale, up = -std::acos(-1.0f) / 2;
        pen.arc(centre, radius, up - SPAN, up + SPAN, LIT_RIM, by.line());
        for (const float side : {-1.0f, 1.0f}) {
            const float angle = up + side * SPAN;
            // One vector points out from the centre, the other along the arc and away from its
            // middle. The sign of side turns the second round, so both arrowheads point onwards
            // from their own end.
            const glm::vec2 out(std::cos(angle), std::sin(angle)), on = side * glm::vec2(-out.y, out.x);
            const glm::vec2 end = centre + out * radius;
            const float head = HEAD * by.scale;
            pen.polygon({end + on * head, end + out * head, end - out * head}, LIT_RIM);
        }
    });
}
