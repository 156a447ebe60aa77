#include "server/rounds/rounds.h"

#include <algorithm>

#include "core/lists.h"

bool Rounds::holds_still(const EntityId& fighter) const {
    for (const auto& [region, arena] : arenas)
        if (arena.state == INTRO && holds(arena.fighters, fighter)) return true;
    return false;
}

std::optional<Rounds::Duel> Rounds::duel_of(const Side& side) const {
    for (const auto& [region, arena] : arenas) {
        if (arena.state != FIGHTING || !holds(arena.sides, side)) continue;
        const auto foe = std::ranges::find_if(arena.sides, [&](const Side& other) { return other != side; });
        if (foe != arena.sides.end()) return Duel{region, *foe};
    }
    return std::nullopt;
}

bool Rounds::any_duel() const {
    for (const auto& [region, arena] : arenas)
        if (arena.state == FIGHTING) return true;
    return false;
}
