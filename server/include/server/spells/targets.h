// Whom a spell finds. Ties go to the smaller id.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "rules/spells/delivery.h"
#include "rules/world/cell.h"
#include "server/names.h"
#include "server/spells/sides.h"

class AreaServer;
struct ComplexItem;

namespace Targets {

// Whether anything is ever meant for it: a creature or a player who is here, alive, and no passer-by.
bool is_one(const AreaServer& area, const ComplexItem& thing);

std::vector<ComplexItem*> within(AreaServer& area, const Cell& centre, int radius);  // by id
// The nearest body that it may hurt, or the nearest player whom it helps: a healing only the hurt. Nothing when nobody
// is in reach.
ComplexItem* for_homing(AreaServer& area, const CastFrom& from, std::string_view spell, const Cell& at);
// Of a disguise: whoever is nearest, or all around, whatever their side.
std::vector<ComplexItem*> for_disguise(AreaServer& area, ComplexItem& caster, Delivery delivery,
                                       const std::function<bool(const ComplexItem&)>& may_be = {});

// In a duel: those of a side that can be seen, and whom a player's creature goes for.
std::vector<ComplexItem*> seen_of(AreaServer& area, const Side& side);
ComplexItem* duel_quarry(AreaServer& area, const ComplexItem& creature);

}  // namespace Targets
