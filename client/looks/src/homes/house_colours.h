// The colours that a lived-in house has outside and inside.
#pragma once

#include "client/theme/tev_ui.h"

namespace HouseColours {

inline constexpr Colour DOOR = TevUI::rgb(0x5a3b22), TRIM = TevUI::rgb(0xf2ead8);
inline constexpr Colour KNOB{0.85f, 0.66f, 0.25f};

}  // namespace HouseColours
