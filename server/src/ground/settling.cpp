#include "server/ground/settling.h"

#include <algorithm>
#include <utility>

#include "core/log.h"
#include "rules/homes/land_rules.h"
#include "rules/things/placement_rules.h"
#include "rules/things/thing_ids.h"
#include "rules/world/ground_settling.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/bodies/arrivals.h"
#include "server/bodies/health.h"
#include "server/bodies/intents.h"
#include "server/bodies/spot.h"
#include "server/creatures/swimmers.h"
#include "server/homes/land_portals.h"
#include "server/things/bag_spills.h"
#include "server/things/carry_requests.h"
#include "server/things/carryables.h"
#include "server/things/floats.h"
#include "server/things/ground_items.h"
#include "server/things/wet_piles.h"

using GroundEditRules::Fate;
using PlacementRules::cells_under;

namespace {

bool stands_on(const ComplexItem& thing, const CellSet& cells) {
    return std::ranges::any_of(cells_under(thing), [&](const Cell& cell) { return cells.contains(cell); });
}

Value news_of(const ComplexItem& thing) {
    Value told = spot_on_layer(thing.grid_position);
    told.set("kind", thing.kind);
    told.set("from", thing.id);
    return told;
}

}  // namespace

void Settling::after(const GroundEditRules::Plan& change) {
    CellSet changed;
    for (const GroundEditRules::Change& each : change.cells) changed.insert(each.cell);
    _settle_bodies(change, changed);
    _settle_things(changed);
}

void Settling::wake(const CellSet& edited) {
    const auto readable = _area.entities.keep_erased();
    for (const auto& [id, thing] : _area.entities)
        if (Carryables::is_standing(thing) && stands_on(thing, edited)) _settle_carryable(thing);
}

void Settling::_settle_bodies(const GroundEditRules::Plan& change, const CellSet& changed) {
    for (const GroundEditRules::Move& move : change.moves) {
        ComplexItem* body = _area.find(move.id);
        if (!body) continue;
        if (!body->account_id.empty() && !_area.doing(move.id).dying) {
            _area.arrivals->put(*body, move.to, Rise::NO);
        } else {
            body->grid_position = move.to;
            _area.intents->forget(move.id);
            _area.swimmers->begin(*body);
        }
    }
    for (auto& [id, body] : _area.entities) {
        if (body.account_id.empty() || _area.doing(id).dying || !changed.contains(body.grid_position)) continue;
        // Whoever is away can't flee, and is brought home on coming back.
        if (AreaServer::is_present(body)) _area.health->touch_ground(body);
        _area.floats->now_swimming(body);
    }
}

void Settling::_settle_things(const CellSet& changed) {
    const auto readable = _area.entities.keep_erased();
    for (const Cell& cell : changed) _settle_pile(cell);
    _area.floats->drift();
    for (auto& [id, thing] : _area.entities) {
        if (!thing.account_id.empty() || _area.floats->holds(id)) continue;
        if (thing.is_creature()) {
            if (changed.contains(thing.grid_position)) _area.swimmers->begin(thing);
            continue;
        }
        if (id.starts_with(PlacementRules::AUTHORED) || id.starts_with(ThingIds::ROAMING)) continue;
        if (stands_on(thing, changed)) _settle_thing(thing);
    }
    _area.land_portals->find_ground();
}

void Settling::_settle_pile(const Cell& cell) {
    const bool burns = _area.grid.is_lava(cell);
    if (!burns && GroundTypes::is_passable(_area.grid.ground_at(cell))) return _area.wet_piles->check(cell);
    const std::vector<GroundItem> lifted = _area.ground_items->lift(cell);
    if (lifted.empty()) return;
    Log::line("[world %s] %d thing(s) lying at %d,%d %s under the new ground", _area.settings.area_id, lifted.size(),
              cell.x, cell.y, burns ? "burned" : "gone");
    if (!burns) return _area.bag_spills->give_back(lifted);
    for (const GroundItem& item : lifted) {
        Value burned = spot_on_layer(cell);
        burned.set("kw", item.kw);
        burned.set("from", spot(cell));
        _area.outbox.to_all("loot_burned", burned);
    }
}

void Settling::_settle_thing(const ComplexItem& thing) {
    if (Carryables::is_standing(thing)) return _settle_carryable(thing);
    const Fate fate = GroundEditRules::thing_fate(_area.grid, cells_under(thing), thing.kind, false);
    if (fate == Fate::STAY) return;
    if (thing.id.starts_with(ThingIds::CAULDRON)) return _area.remove(thing.id);  // its owner puts it away
    Value gone = news_of(thing);
    gone.set("how", fate == Fate::BURN ? "burn" : "apart");
    _area.outbox.to_all("burned", gone);
    Log::line("[world %s] %s at %d,%d is gone with the ground under it", _area.settings.area_id, thing.id,
              thing.grid_position.x, thing.grid_position.y);
    _area.remove(thing.id);
}

void Settling::_settle_carryable(const ComplexItem& thing) {
    const std::vector<Cell> under = cells_under(thing);
    const Fate fate = GroundEditRules::thing_fate(_area.grid, under, thing.kind);
    if (fate == Fate::STAY || LandRules::is_portal_kind(thing.kind)) return;
    const std::string carryable = Carryables::carryable_of(thing.id);
    if (_area.carry_requests->concerns(carryable)) return _held.push_back(thing.id);

    _area.remove(thing.id);
    const std::string& area_id = _area.settings.area_id;
    const Cell& at = thing.grid_position;
    if (fate == Fate::FLOAT) {
        _area.floats->float_thing(thing.kind, {SwimRules::FLOAT, at, thing.facing, under}, carryable);
        return Log::line("[world %s] %s at %d,%d floats with the ground under it", area_id, carryable, at.x, at.y);
    }
    Value gone = news_of(thing);
    if (fate == Fate::SINK) gone.set("atOnce", true);
    if (fate == Fate::APART) gone.set("how", "apart");
    _area.outbox.to_all(fate == Fate::SINK ? "sank" : "burned", gone);
    const std::string_view how = fate == Fate::SINK ? "sink" : fate == Fate::BURN ? "burn" : "apart";
    Log::line("[world %s] %s at %d,%d: %s with the ground under it", area_id, carryable, at.x, at.y, how);
    _area.carryables->destroy(carryable, how);
}

void Settling::tick() {
    for (const EntityId& id : std::exchange(_held, {}))
        if (const ComplexItem* thing = _area.find(id)) _settle_carryable(*thing);
}
