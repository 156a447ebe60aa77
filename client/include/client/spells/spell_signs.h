// The colours by which kinds of spells are known.
#pragma once

#include <string_view>

#include "core/colour.h"

namespace SpellSigns {

Colour key_colour(std::string_view cast_key);
Colour colour_of(std::string_view spell);  // of its cast key

}  // namespace SpellSigns
