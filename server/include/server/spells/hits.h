// What a spell, a tower or a breath does to one body.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"
#include "rules/spells/spell_effect.h"
#include "rules/spells/spells.h"
#include "server/names.h"

class AreaServer;
struct ComplexItem;

// As everybody is told of it.
struct Hit {
    EntityId body;
    std::optional<int> damage;  // off its health
    int soaked = 0;             // by its shield
    std::optional<int> healed;
    std::string status;
    double seconds = 0;  // of a status that has data
    Value data;
    bool died = false;
    Spells::Matchup matchup = Spells::Matchup::NONE;
    bool rebound = false;  // it went back to where it came from

    Value wire() const;
};

namespace Hits {

// The damage is what defence has left of the effect's, and natures change it. Whoever has no health after it is dead or
// gone.
struct Blow {
    int damage = 0;
    std::string_view nature;
    std::string_view cause;
    EntityId by;
};
Hit hit(AreaServer& area, ComplexItem& body, const SpellEffect& effect, const Blow& blow);

}  // namespace Hits
