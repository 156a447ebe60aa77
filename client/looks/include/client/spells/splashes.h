// Puffs in which bodies change: leaves of a disguise, and the colours of an element.
#pragma once

#include "client/spells/spell_air.h"
#include "client/spells/spell_pieces.h"

namespace Splashes {

SpellPieces::Colours colours_of(int kw);
float size_on(const EntityNode& body);

void splash(SpellAir& air, EntityNode& body, int kw, bool with_word = true);
void poof(SpellAir& air, EntityNode& body, const Value& hit, bool with_word);

}  // namespace Splashes
