#include "server/things/putting_down.h"

#include <algorithm>

#include "core/log.h"
#include "rules/bodies/swim_rules.h"
#include "rules/homes/house_rules.h"
#include "rules/homes/land_rules.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/spot.h"
#include "server/homes/houses.h"
#include "server/homes/land_portals.h"
#include "server/realm/control_link.h"
#include "server/spells/making_room.h"
#include "server/spells/scrolls.h"
#include "server/things/arms.h"
#include "server/things/carry_requests.h"
#include "server/things/carry_result.h"
#include "server/things/carryables.h"
#include "server/things/covered_cells.h"
#include "server/things/floats.h"
#include "server/things/held_creatures.h"

using CarryRules::Drop;

namespace {

constexpr std::string_view PUT_DOWN = "put_down";

}  // namespace

PuttingDown::PuttingDown(AreaServer& area) : _area(area) {
    area.from_players.on("put_down_intent", [this](Peer& peer, const Value&) { _handle_put_down(peer); });
    area.director->on_answer("carry_put_down_result", "carry_put_down",
                             [this](const Question* question, const Value& payload) { _finish(question, payload); });
    area.director->on_answer("carry_burn_result", "carry_burn", [this](const Question* question, const Value&) {
        _area.carry_requests->settle(question);
    });
}

CarryRules::Around PuttingDown::_around(const Occupancy& occupied, int layer) const {
    return {.grid = _area.grid,
            .occupied = occupied,
            .ways_in = _area.ways_in(layer),
            .solid = CoveredCells::solid(_area, layer),
            .flat = CoveredCells::flat(_area, layer),
            .doors = _area.land_portals->spots_on(layer),
            .passing = CoveredCells::passing(_area, layer),
            .kept_free = CoveredCells::kept_free(_area)};
}

std::string_view PuttingDown::_portal_refusal(const ComplexItem& body, const Carried& thing) const {
    const AreaConfig& config = _area.config;
    return LandRules::portal_area_refusal(thing.kind,
                                          {text_of(config.told, "areaType"), config.home_of, config.land_of},
                                          body.account_id, _area.carryables->maker_of(thing.id));
}

void PuttingDown::_handle_put_down(Peer& peer) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    const auto refuse = [&](std::string_view reason, std::string_view message) {
        CarryResult::refuse(_area, body->id, PUT_DOWN, reason, message);
    };

    if (_area.held_creatures->held_by(body->account_id)) return _area.held_creatures->put_down(*body);
    const Carried* held = _area.arms->held_by(body->account_id);
    if (!held) return refuse("NOTHING", "You're not carrying anything");
    if (HouseRules::is_visitor(_area.config.home_of, body->account_id))
        return refuse("VISITOR", HouseRules::VISITOR_MESSAGE);
    if (_area.carry_requests->is_waiting(body->account_id)) return refuse("BUSY", CarryResult::BUSY_MESSAGE);
    if (_area.config.mini_game || _area.settings.standalone())
        return refuse("NOT_HERE", "Nothing can be put down here");
    if (const auto reason = _portal_refusal(*body, *held); !reason.empty())
        return refuse(reason, LandRules::refusal_message(reason));

    const Way facing = _area.doing(body->id).facing;
    const SwimRules::CarriedFate fate = _area.floats->fate_in_front(*body, facing);
    if (fate.fate == SwimRules::REFUSED) return refuse("NO_WATER_ROOM", Floats::NO_ROOM_MESSAGE);
    if (fate.fate == SwimRules::FLOAT || fate.fate == SwimRules::SINK) return _area.floats->into_water(*body, fate);

    const Occupancy occupied = _area.occupied_cells();
    const CarryRules::PutDown where =
        CarryRules::put_down(_around(occupied, body->grid_position.layer), body->grid_position, facing, held->kind);
    const auto is_on_site = [&](const Cell& cell) { return _area.houses->is_reserved(cell); };
    if (where.reason == "KEPT_FREE" && std::ranges::any_of(where.cells, is_on_site))
        return refuse("HOUSE_SITE", "Not there — that's where a house stands");
    if (where.reason == "KEPT_FREE") return refuse("SCROLL", Scrolls::IN_THE_WAY);
    if (where.result == Drop::NONE) return refuse(where.reason, CarryRules::refusal_message(where.reason));
    if (_shuts_in(*body, held->kind, where)) return refuse("WALLS_OFF", CarryRules::refusal_message("WALLS_OFF"));

    const Carried thing = *_area.arms->empty(body->account_id);
    const std::string& area_id = _area.settings.area_id;
    const Cell& cell = where.cell;
    if (where.result == Drop::BURN) {
        Log::line("[world %s] %s dropped %s into the lava at %d,%d", area_id, body->account_id, thing.id, cell.x,
                  cell.y);
        CarryResult::tell(_area, body->id, "burn", thing.kind);
        return _lose(*body, thing, cell);
    }
    Log::line("[world %s] %s put %s down at %d,%d %s", area_id, body->account_id, thing.id, cell.x, cell.y,
              word_of(where.facing));
    _stand(*body, thing, where);
    CarryResult::tell(_area, body->id, PUT_DOWN, thing.kind, spot(cell));
}

// A chair can't be lifted while somebody sits on it. Nor does anybody but its maker lift a portal again, and whoever
// steps onto it to read a sign, or to open a chest, is gone.
bool PuttingDown::_shuts_in(const ComplexItem& body, std::string_view kind, const CarryRules::PutDown& where) const {
    if (where.result != Drop::STAND || Kinds::row(kind).flat) return false;
    const MakingRules::Place place = MakingRoom::around(_area, where.cell.layer, body.account_id);
    return MakingRules::bars_a_door(place, where.cells) ||
           (LandRules::is_portal_kind(kind) && !MakingRules::shut_in(place, where.cells).empty());
}

// The players see it at once; the director hears of it until it has answered.
void PuttingDown::_stand(const ComplexItem& body, const Carried& thing, const CarryRules::PutDown& where) {
    _area.carryables->note_put_down(thing.id, body.account_id);
    _area.carryables->stand(thing.id, thing.kind, where.cell, where.facing);
    _area.carry_requests->put_down(body, thing.id, where.cell, where.facing);
}

void PuttingDown::_lose(const ComplexItem& body, const Carried& thing, const Cell& cell, std::string_view how) {
    Value burned =
        Value::object({{"x", cell.x}, {"y", cell.y}, {"layer", cell.layer}, {"kind", thing.kind}, {"from", body.id}});
    if (!how.empty()) burned.set("how", how);
    _area.outbox.to_all("burned", burned);
    _area.carry_requests->burn(body, thing.id);
}

void PuttingDown::_finish(const Question* question, const Value& payload) {
    if (!_area.carry_requests->settle(question) || flag_of(payload, "ok")) return;
    const std::string& carryable = text_of(payload, "carryableId");
    const EntityId thing = Carryables::thing_of(carryable);
    Log::warning("[world %s] the director refused the put-down of %s (%s) — taking it back", _area.settings.area_id,
                 thing, text_of(payload, "refusal"));
    _area.floats->disown(_area.floats->float_of(carryable));
    _area.remove(thing);
}

void PuttingDown::drop_at_death(const ComplexItem& body) {
    _area.held_creatures->let_go(body, body.grid_position);
    const Carried* held = _area.arms->held_by(body.account_id);
    if (!held || _area.carry_requests->is_waiting(body.account_id)) return;
    const std::string& area_id = _area.settings.area_id;
    const Way facing = _area.doing(body.id).facing;
    const bool is_portal = LandRules::is_portal_kind(held->kind);
    const bool falls_apart = _area.config.mini_game || _area.settings.standalone();
    if (is_portal && (falls_apart || !_portal_refusal(body, *held).empty())) return;

    const SwimRules::CarriedFate fate = _area.floats->fate_in_front(body, facing);
    if (fate.fate == SwimRules::FLOAT || fate.fate == SwimRules::SINK) {
        Log::line("[world %s] %s's %s went into the water as they died", area_id, body.account_id, held->id);
        return _area.floats->into_water(body, fate);
    }
    CarryRules::PutDown where{Drop::NONE, body.grid_position, {}, Way::NONE, {}};
    if (!falls_apart) {
        const Occupancy occupied = _area.occupied_cells();
        where =
            CarryRules::death_drop(_around(occupied, body.grid_position.layer), body.grid_position, facing, held->kind);
    }
    if (is_portal && (where.result != Drop::STAND || _shuts_in(body, held->kind, where))) return;  // it is never lost
    if (is_portal) where.facing = {};

    const Carried thing = *_area.arms->empty(body.account_id);
    if (where.result == Drop::STAND) {
        Log::line("[world %s] %s dropped %s at %d,%d as they died", area_id, body.account_id, thing.id, where.cell.x,
                  where.cell.y);
        return _stand(body, thing, where);
    }
    const bool burns = where.result == Drop::BURN;
    Log::line("[world %s] %s's %s %s as they died", area_id, body.account_id, thing.id,
              burns ? "burned in the lava" : "fell apart");
    _lose(body, thing, where.cell, burns ? "burn" : "apart");
}
