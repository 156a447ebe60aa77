// Who stands with whom, and whom a spell may hurt or help.
#pragma once

#include <cstdint>
#include <optional>

#include "rules/world/cell.h"
#include "server/names.h"
#include "server/spells/side.h"

class AreaServer;
struct ComplexItem;

// Where a spell comes from. The rules are those of the cell where it was asked for, wherever it flies.
struct CastFrom {
    EntityId caster;
    Side side;
    Cell cell;
};

namespace Sides {

enum Relation : std::uint8_t { SELF, SIDE, FRIEND, ENEMY, NONE };

Side of(const ComplexItem& thing);
Relation relation(const AreaServer& area, const CastFrom& from, const ComplexItem& target);
// Where nothing hurts, attacks do nothing at all.
bool harm_at(const AreaServer& area, const Cell& cell);
bool pvp_at(const AreaServer& area, const Cell& cell);
// Whoever wears a creature's shape and the wild ones of its kind leave each other alone.
bool are_kin(const AreaServer& area, const EntityId& attacker, const Side& side, const ComplexItem& target);

enum class Aim : bool { AT_OTHERS, AT_ONESELF };
bool attack_lands_on(const AreaServer& area, const CastFrom& from, const ComplexItem& target, Aim aim);
bool help_reaches(const AreaServer& area, const CastFrom& from, const ComplexItem& target);

}  // namespace Sides
