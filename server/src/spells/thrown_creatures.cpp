#include "server/spells/thrown_creatures.h"

#include <optional>

#include "rules/bodies/swim_rules.h"
#include "rules/things/kinds.h"
#include "rules/world/free_cells.h"
#include "server/area_server.h"
#include "server/creatures/beginnings.h"
#include "server/creatures/belonging.h"
#include "server/homes/land_casts.h"
#include "server/rounds/made_in_rings.h"

namespace {

// It comes down on whoever is there, but neither in a wall nor where it would drown.
std::optional<Cell> landing_for(AreaServer& area, const std::string& kind, const Cell& cell) {
    const bool drowns = area.grid.is_swim(cell) && !SwimRules::creature_may_enter(kind);
    if (area.grid.is_walkable(cell) && !drowns) return cell;
    return FreeCells::free_neighbour(area.grid, cell, area.occupied_cells());
}

}  // namespace

EntityId ThrownCreatures::land(AreaServer& area, const std::string& kind, const AccountId& thrower, const Cell& cell) {
    if (!Kinds::has_kind(kind) || LandCasts::is_full_for(area, thrower)) return {};
    const std::optional<Cell> landing = landing_for(area, kind, cell);
    if (!landing) return {};
    ComplexItem thrown = ComplexItem::creature(area.free_id(kind), *landing, kind);
    thrown.owner_account_id = thrower;
    thrown.blocks = false;
    ComplexItem& creature = area.add(std::move(thrown));
    area.beginnings->belong(creature);
    area.made_in_rings->note(creature);
    Belonging::make_room(area);
    return creature.id;
}
