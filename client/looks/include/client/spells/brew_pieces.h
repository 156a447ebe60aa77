// What rises from cauldrons, and off ground that a spell has changed: pieces about the rim, the feet or the middle.
#pragma once

#include <string_view>

#include "client/effects/pieces.h"

namespace BrewPieces {

inline constexpr float RIM_Y = 0.72f;  // over the feet

Colour vivid(const Colour& colour);  // bright, and neither grey nor garish
Colour puff_colour(int kw);

PieceList plop(const Colour& colour);  // of what is tossed in
PieceList fizzle();                    // a brew that comes to nothing

// In the outline of its spell's category, and in the colours of two elements. One that nobody knows drifts off.
inline constexpr float PUFF_SECONDS = 0.85f;
PieceList puff(std::string_view form, const Colour& a, const Colour& b);
PieceList dust(int radius, const Colour& earth, const Colour& ground);

// --- Accidents, from the cauldron's feet, that reach so many cells ---
float reach_of(int cells);  // in the world
PieceList burst(std::string_view shape, const Colour& colour, int cells);
PieceList smoke(const Colour& colour, int cells);

}  // namespace BrewPieces
