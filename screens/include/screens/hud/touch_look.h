// How the controls under a thumb look: white lines on the world, and gold where they are held.
#pragma once

#include "rules/world/cell.h"
#include "ui/pen.h"
#include "ui/screen_event.h"

namespace TouchLook {

inline constexpr float RING_RADIUS = 64, KNOB_RADIUS = 21;
inline constexpr float KNOB_TRAVEL = RING_RADIUS - KNOB_RADIUS;  // the knob never leaves the ring
inline constexpr float STROKE = 3;
inline constexpr float SHADE_GROW = 7;  // of the dark disc behind each, beyond its circle

inline constexpr Colour WHITE{1, 1, 1, 1};
inline constexpr Colour FILL = WHITE.with_alpha(0.11f), RIM = WHITE.with_alpha(0.72f);
inline constexpr Colour LIT{0.941f, 0.706f, 0.161f, 0.42f}, LIT_RIM{1, 0.91f, 0.72f, 1};
inline constexpr Colour SHADE{0.08f, 0.05f, 0.12f, 0.22f};

int finger_of(const ScreenEvent& event);  // the pointer is one more

glm::vec2 toward(Way way);  // of length 1; nowhere for no way
void shaded_disc(Pen& pen, const glm::vec2& middle, float radius, const Colour& fill, const Colour& rim,
                 float line = STROKE);

}  // namespace TouchLook
