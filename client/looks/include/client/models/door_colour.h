// The colour of a door that somebody set up: its owner's.
#pragma once

#include "core/colour.h"

namespace DoorColour {

inline constexpr Colour ROSE{0.8313726f, 0.3294118f, 0.5490196f};  // without one

// "#" and hex digits; anything else is the rose.
Colour of_wire(std::string_view text);

}  // namespace DoorColour
