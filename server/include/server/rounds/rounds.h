// The duels in their arenas: who fights, and when, is told to it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/ordered_map.h"
#include "server/names.h"
#include "server/spells/side.h"

class AreaServer;

class Rounds {
public:
    enum State : std::uint8_t { WAITING, INTRO, FIGHTING, OVER };
    struct Arena {
        State state = WAITING;
        std::vector<EntityId> fighters;
        std::vector<Side> sides;  // theirs, in the same order
    };

    explicit Rounds(AreaServer& /*area*/) {}

    OrderedMap<std::string, Arena> arenas;  // by region, as long as somebody is in one

    bool holds_still(const EntityId& fighter) const;  // until the duel begins
    struct Duel {
        std::string region;
        Side foe;
    };
    std::optional<Duel> duel_of(const Side& side) const;  // while they fight
    bool any_duel() const;
};
