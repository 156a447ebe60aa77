/*
 * Decides who may remove things on an account's land and where a portal may be set. The two portal
 * refusals give a reason word, empty when nothing stands in the way: one judges the area as a
 * whole, the other a single cell. refusal_message turns a reason into text for a player.
 */
#include "rules/homes/land_rules.h"

#include <algorithm>

#include "core/lists.h"
#include "rules/things/kinds.h"
#include "rules/things/thing_ids.h"
#include "rules/world/free_cells.h"
#include "rules/world/ground_types.h"

bool LandRules::is_resident(const AccountId& land_of, const ComplexItem& creature) {
    return is_owner(land_of, creature.owner_account_id) && creature.is_creature() && !creature.is_pet;
}

bool LandRules::may_remove(const AccountId& land_of, const AccountId& account, const MadeThing& thing) {
    return is_owner(land_of, account) && !thing.made_by.empty() && !thing.is_pet && !ThingIds::is_brought(thing.id);
}

bool LandRules::is_portal_kind(std::string_view kind) { return !Kinds::row(kind).door.empty(); }
bool LandRules::is_inside(std::string_view kind) { return Kinds::row(kind).door == "land_out"; }

std::string_view LandRules::portal_area_refusal(std::string_view kind, const Place& place, const AccountId& carrier,
                                                const AccountId& made_by) {
    if (!is_portal_kind(kind)) return "";
    // With no maker recorded, the carrier's account is held against the land instead.
    const bool in_its_land = is_owner(place.land_of, made_by.empty() ? carrier : made_by);
    if (is_inside(kind)) return in_its_land ? "" : "INSIDE_ONLY";
    const bool is_for_games = place.area_type == "mini_game" || place.area_type == "battle_arena";
    const bool is_anothers_home = !place.home_of.empty() && place.home_of != carrier;
    // The three tests join before the ?: applies. Being in its own land refuses an outer portal,
    // the reverse of the rule for inside ones above.
    return is_for_games || is_anothers_home || in_its_land ? "NOT_HERE" : "";
}

std::string_view LandRules::portal_cell_refusal(const AreaGrid& grid, const Cell& cell,
                                                const std::vector<Cell>& ways_in) {
    if (!grid.in_bounds(cell)) return "NO_ROOM";
    if (grid.is_portal(cell) || holds(ways_in, cell)) return "DOORWAY";
    const bool is_fit = grid.has_ground(cell) && !grid.is_hole(cell) && !grid.is_liquid(cell) && !grid.is_swim(cell) &&
                        grid.ramp_dir_at(cell) == AreaGrid::RAMP_NONE;
    // One neighbour is enough, if it is passable, free of lava and its level meets the cell's;
    // otherwise nobody could step onto the portal.
    const bool can_be_reached = std::any_of(WAYS.begin(), WAYS.end(), [&](Way way) {
        const Cell beside = cell + step_of(way);
        return GroundTypes::is_passable(grid.ground_at(beside)) && !grid.is_lava(beside) &&
               grid.step_levels_meet(cell, step_of(way));
    });
    return is_fit && can_be_reached ? "" : "GROUND";
}

Cell LandRules::beside_cell(const AreaGrid& grid, const Cell& portal, const SpotSet& portals) {
    const auto will_do = [&](const Cell& cell) {
        return grid.is_walkable(cell) && !grid.is_portal(cell) && !grid.is_lava(cell) && !grid.is_swim(cell) &&
               !portals.contains(cell);
    };
    // With no fitting cell found, the portal's own cell comes back, so callers get a cell either
    // way.
    return FreeCells::nearest(grid, portal, will_do).value_or(portal);
}

std::string_view LandRules::refusal_message(std::string_view reason) {
    if (reason == "NOT_HERE") return "The portal can't go here";
    if (reason == "GROUND") return "The portal needs flat, dry ground";
    if (reason == "INSIDE_ONLY") return "This portal stays in your land";
    return reason == "NOT_YOURS" ? NOT_YOURS_MESSAGE : "";
}
