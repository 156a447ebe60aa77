// What lies in a cauldron, and ends with it.
#pragma once

#include <cstdint>
#include <vector>

#include "core/value.h"
#include "rules/spells/brew_rules.h"
#include "server/names.h"

struct Brew {
    BrewRules::Tosses tosses;
    std::vector<Value> receipts = {};  // villagers toss in what nobody has paid for
    EntityId brewer;                   // who tossed last
    std::int64_t settles_ms = 0;       // 0: it takes more

    // Of a cauldron that a player has put up: it is put away with its brew.
    EntityId owner;
    PeerId opener = 0;
};
