// What flies when a spell is cast, and what it leaves behind: the rows of spell_looks.cpp choose from these.
#pragma once

#include "client/spells/spell_looks.h"

namespace ShotHeads {
SpellLook::Head fire, ice, goo, narwhal, rock, wind, jet;
SpellLook::Head bubble;  // with a picture in it: of what helps
}  // namespace ShotHeads

namespace ShotTrails {
SpellLook::Trail fire, flakes, drops, dust, curls;
SpellLook::Trail tokens;  // what the spell scatters, too
}  // namespace ShotTrails
