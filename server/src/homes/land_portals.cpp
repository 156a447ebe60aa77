/*
 * Remembers where portals stand and finds them a new cell when they must move. note fills
 * _standing, from which the look-ups and find_ground work. A portal moves in two cases: its
 * carrier leaves the land, or the ground under it fails. Both go through _place_near.
 */
#include "server/homes/land_portals.h"

#include <algorithm>
#include <vector>

#include "core/log.h"
#include "rules/homes/land_rules.h"
#include "rules/world/free_cells.h"
#include "server/area_server.h"
#include "server/spells/making_room.h"
#include "server/things/arms.h"
#include "server/things/carry_requests.h"
#include "server/things/carryables.h"

// Other kinds are ignored, so this can be called with any thing.
void LandPortals::note(const ComplexItem& thing) {
    if (LandRules::is_portal_kind(thing.kind)) _standing.set(thing.id, thing.grid_position);
}

const ComplexItem* LandPortals::at(const Cell& cell) const {
    for (const auto& [id, place] : _standing)
        if (place == cell) return _area.find(id);
    return nullptr;
}

SpotSet LandPortals::spots_on(int layer) const {
    SpotSet spots;
    for (const auto& [id, place] : _standing)
        if (place.layer == layer) spots.insert(place);
    return spots;
}

std::optional<Cell> LandPortals::_place_near(const Cell& from) const {
    const AreaGrid& grid = _area.grid;
    const MakingRules::Place place = MakingRoom::around(_area, from.layer);
    // The search starts at distance 0, so from itself may be chosen, and goes out to the grid's
    // longer side: 40 in a grid of 40 by 30.
    return FreeCells::nearest_within(from, 0, std::max(grid.width, grid.height), [&](const Cell& cell) {
        return LandRules::portal_cell_refusal(grid, cell, place.ways_in).empty() &&
               MakingRules::will_do(place, "", cell) && !MakingRules::shuts_a_way(place, {cell});
    });
}

void LandPortals::stay_behind(const ComplexItem& carrier) {
    const AccountId& account = carrier.account_id;
    const Carried* held = _area.arms->held_by(account);
    if (_area.config.land_of.empty() || !held || !LandRules::is_inside(held->kind)) return;
    const std::string& area_id = _area.settings.area_id;
    // The cell is sought before the hands are emptied, so without one the portal simply remains
    // held.
    const auto cell = _place_near(carrier.grid_position);
    if (!cell)
        return Log::warning("[world %s] %s leaves with the inside portal and there is nowhere to stand it", area_id,
                            account);
    // A copy is used from here on, because held points at what empty takes away.
    const Carried portal = *_area.arms->empty(account);
    _area.carryables->note_put_down(portal.id, account);
    _area.carryables->stand(portal.id, portal.kind, *cell, Way::NONE);
    _area.carry_requests->put_down(carrier, portal.id, *cell, Way::NONE);
    Log::line("[world %s] %s left; the inside portal %s stays, at %d,%d", area_id, account, portal.id, cell->x,
              cell->y);
}

void LandPortals::peer_gone(const Peer& peer) {
    // The body must still be found for the peer, so this has to run before the body is taken away.
    if (const ComplexItem* body = _area.body_of(peer)) stay_behind(*body);
}

void LandPortals::find_ground() {
    // The ids are gathered first, so that _standing isn't being walked while portals are removed
    // and stood up again.
    std::vector<EntityId> stranded;
    for (const auto& [id, cell] : _standing)
        if (!_area.grid.is_walkable(cell) || LandRules::portal_cell_refusal(_area.grid, cell, {}) == "GROUND")
            stranded.push_back(id);
    for (const EntityId& id : stranded) {
        // Copied because the entity is removed before its kind, facing and cell are last read.
        const ComplexItem portal = *_area.find(id);
        const Cell& from = portal.grid_position;
        _area.remove(id);
        // The portal is already gone from the area here, so it can't block its own search. If no
        // cell will do, it goes back where it was.
        const Cell to = _place_near(from).value_or(from);
        Log::line("[world %s] %s can't be reached at %d,%d any more — it stands at %d,%d", _area.settings.area_id, id,
                  from.x, from.y, to.x, to.y);
        _area.carryables->stand(Carryables::carryable_of(id), portal.kind, to, portal.facing);
    }
}
