/*
 * Fills the context that the ground planning reads. place_in comes first, with the ladder and the
 * portals of one layer; add_way_in and add_thing then add to the same context. Doors and ways in
 * protect their surroundings as well as themselves, so that a spell can't reshape the ground right
 * beside them.
 */
#include "rules/world/ground_place.h"

#include "rules/homes/land_rules.h"
#include "rules/spells/spells.h"
#include "rules/things/carry_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/free_cells.h"

namespace {

void keep_around(SpotSet& kept, const Cell& way) {
    kept.insert(way);
    for (const Step& step : FreeCells::NEIGHBOURS) kept.insert(way + step);
}

void add_door(GroundEditRules::Context& place, const Cell& door) {
    place.doors.push_back(door);
    keep_around(place.protected_cells, door);
}

bool walks_about(const ComplexItem& thing) {
    // Anything with an account is a body, whatever its kind; a creature must neither block nor
    // stay put.
    if (!thing.account_id.empty()) return true;
    return thing.is_creature() && !thing.blocks && !Kinds::row(thing.kind).stays_put();
}

}  // namespace

GroundEditRules::Context GroundEditRules::place_in(const AreaGrid& grid, int layer) {
    Context place(grid, layer);
    // An empty ladder is not stored, because stepped would find it by name and have no rung for
    // any ground.
    if (const std::vector<int>& rungs = Spells::ladder_of("height"); !rungs.empty()) place.ladders["height"] = rungs;
    for (const auto& [cell, portal] : grid.portals)
        if (cell.layer == layer) add_door(place, cell);
    return place;
}

void GroundEditRules::add_way_in(Context& place, const Cell& cell) {
    place.ways_in.push_back(cell);
    keep_around(place.protected_cells, cell);
}

void GroundEditRules::add_thing(Context& place, const ComplexItem& thing, bool is_awake) {
    if (thing.grid_position.layer != place.layer) return;
    const bool is_passing = CarryRules::is_passing(thing);
    if (is_passing || CarryRules::is_solid(thing))
        for (const Cell& cell : PlacementRules::cells_under(thing))
            if (is_passing || place.grid.is_walkable(cell)) (is_passing ? place.passing : place.solid).insert(cell);
    if (LandRules::is_portal_kind(thing.kind)) {
        add_door(place, thing.grid_position);
    } else if (walks_about(thing)) {
        // Only the position now is taken, so the context must be built anew once things have
        // moved.
        place.bodies.push_back({thing.id, thing.grid_position, !thing.account_id.empty(), is_awake});
    } else if (thing.id.starts_with(PlacementRules::AUTHORED)) {
        for (const Cell& cell : PlacementRules::cells_under(thing)) place.protected_cells.insert(cell);
    }
}
