/*
 * Holds what the touch controls share: telling fingers from the pointer, the unit vector of a way,
 * and the shaded disc that they are drawn on.
 */
#include "screens/hud/touch_look.h"

int TouchLook::finger_of(const ScreenEvent& event) {
    constexpr int POINTER = -1;
    return event.is_touch() ? event.finger : POINTER;
}

glm::vec2 TouchLook::toward(Way way) {
    if (way == Way::NONE) return {0, 0};
    const Step step = step_of(way);
    // Diagonals come out no longer than straight ways: (1, 1) becomes about (0.71, 0.71).
    return glm::normalize(glm::vec2(step.dx, step.dy));
}

void TouchLook::shaded_disc(Pen& pen, const glm::vec2& middle, float radius, const Colour& fill, const Colour& rim,
                            float line) {
    pen.disc(middle, radius + SHADE_GROW, SHADE);
    pen.circle(middle + glm::vec2(0, 2), radius, {0, 0, 0, 0.25f}, line);
    pen.disc(middle, radius, fill);
    pen.circle(middle, radius, rim, line);
}
