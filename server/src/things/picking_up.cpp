#include "server/things/picking_up.h"

#include "core/log.h"
#include "rules/bodies/rest_rules.h"
#include "rules/homes/house_rules.h"
#include "rules/homes/land_rules.h"
#include "server/area_server.h"
#include "server/bodies/resting.h"
#include "server/creatures/swimmers.h"
#include "server/homes/land_portals.h"
#include "server/realm/control_link.h"
#include "server/spells/arms_casts.h"
#include "server/things/arms.h"
#include "server/things/carry_requests.h"
#include "server/things/carry_result.h"
#include "server/things/carryables.h"
#include "server/things/floats.h"
#include "server/things/held_creatures.h"

namespace {

constexpr std::string_view PICK_UP = "pick_up";
constexpr std::string_view NOT_A_THING_MESSAGE = "That can't be picked up";
constexpr std::string_view HANDS_FULL_MESSAGE = "Your hands are full — put that down first";

std::string_view words_for(std::string_view refusal) {
    if (refusal == "HANDS_FULL") return HANDS_FULL_MESSAGE;
    return refusal == "NOT_YOURS" ? LandRules::NOT_YOURS_MESSAGE : "Not just now — try again";
}

}  // namespace

PickingUp::PickingUp(AreaServer& area) : _area(area) {
    area.from_players.on("pick_up_intent", [this](Peer& peer, const Value& payload) {
        _handle_pick_up(peer, text_of(payload, "entityId"));
    });
    area.director->on_answer("carry_pick_up_result", "carry_pick_up",
                             [this](const Question* question, const Value& payload) { _finish(question, payload); });
}

void PickingUp::_handle_pick_up(Peer& peer, const EntityId& thing_id) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    if (_area.floats->holds(thing_id)) return _rescue(*body, *_area.find(thing_id));
    const ComplexItem* creature = _area.find(thing_id);
    if (creature && _area.swimmers->is_stranded(*creature)) return _catch(*body, *creature);
    const ComplexItem* thing = _area.carryables->standing(thing_id);
    const std::string carryable = thing ? Carryables::carryable_of(thing_id) : "";
    const auto refuse = [&](std::string_view reason, std::string_view message) {
        CarryResult::refuse(_area, body->id, PICK_UP, reason, message);
    };

    if (HouseRules::is_visitor(_area.config.home_of, body->account_id))
        return refuse("VISITOR", HouseRules::VISITOR_MESSAGE);
    if (!thing) return refuse("NOT_HERE", NOT_A_THING_MESSAGE);
    if (!_may_lift(*body, thing->kind, carryable)) return refuse("NOT_YOURS", LandRules::NOT_YOURS_MESSAGE);
    if (!Carryables::is_beside(*body, *thing)) return refuse("NOT_BESIDE", CarryResult::NOT_BESIDE_MESSAGE);
    if (const ComplexItem* sitter = _area.resting->who_rests_on(thing_id))
        return refuse("OCCUPIED", RestRules::occupied_message(_area.resting->pose_of(sitter->id)));
    if (!_arms_are_free(*body)) return;
    if (_area.settings.standalone()) return refuse("NOT_HERE", "Nothing can be carried here");

    _area.carry_requests->pick_up(*body, carryable);
}

void PickingUp::_rescue(const ComplexItem& body, const ComplexItem& afloat) {
    const std::string& carryable = _area.floats->carryable_of(afloat.id);
    const auto refuse = [&](std::string_view reason, std::string_view message) {
        CarryResult::refuse(_area, body.id, PICK_UP, reason, message);
    };

    if (HouseRules::is_visitor(_area.config.home_of, body.account_id))
        return refuse("VISITOR", HouseRules::VISITOR_MESSAGE);
    if (carryable.empty() || _area.settings.standalone()) return refuse("NOT_HERE", NOT_A_THING_MESSAGE);
    if (!_may_lift(body, afloat.kind, carryable)) return refuse("NOT_YOURS", LandRules::NOT_YOURS_MESSAGE);
    if (!Carryables::is_beside(body, afloat)) return refuse("NOT_BESIDE", CarryResult::NOT_BESIDE_MESSAGE);
    if (Carryables::reach_to(body.grid_position, afloat) == 0) return refuse("ON_IT", "Step off it first");
    if (!_arms_are_free(body, carryable)) return;

    _area.carry_requests->pick_up(body, carryable);
}

void PickingUp::_catch(const ComplexItem& body, const ComplexItem& creature) {
    const auto refuse = [&](std::string_view reason, std::string_view message) {
        CarryResult::refuse(_area, body.id, PICK_UP, reason, message);
    };

    if (HouseRules::is_visitor(_area.config.home_of, body.account_id))
        return refuse("VISITOR", HouseRules::VISITOR_MESSAGE);
    if (!Carryables::is_beside(body, creature)) return refuse("NOT_BESIDE", CarryResult::NOT_BESIDE_MESSAGE);
    if (!_arms_are_free(body)) return;

    _area.held_creatures->pick_up(body, creature);
}

// Whether they take one thing more. The player is told why not.
bool PickingUp::_arms_are_free(const ComplexItem& body, const std::string& afloat) const {
    const auto refuse = [&](std::string_view reason, std::string_view message) {
        CarryResult::refuse(_area, body.id, PICK_UP, reason, message);
        return false;
    };
    if (_area.arms->are_full(body)) return refuse("HANDS_FULL", HANDS_FULL_MESSAGE);
    // Something is on its way into them or out, or somebody else lifts that thing already.
    const bool is_busy = _area.carry_requests->is_waiting(body.account_id) ||
                         _area.arms_casts->is_waiting(body.account_id) || _area.carry_requests->concerns(afloat);
    if (is_busy) return refuse("BUSY", CarryResult::BUSY_MESSAGE);
    return !_area.floats->swims(body) || refuse("SWIMMING", "Not while you're swimming");
}

bool PickingUp::_may_lift(const ComplexItem& body, const std::string& kind, const std::string& carryable) const {
    const AccountId& maker = _area.carryables->maker_of(carryable);
    if (LandRules::is_portal_kind(kind) && !maker.empty()) return maker == body.account_id;
    return LandRules::may_pick_up(_area.config.land_of, body.account_id, maker);
}

void PickingUp::_finish(const Question* question, const Value& payload) {
    const bool is_awaited = _area.carry_requests->settle(question);
    const EntityId& body = text_of(payload, "entityId");
    if (!flag_of(payload, "ok")) {
        const std::string refusal = payload["refusal"].as_text("NOT_HERE");
        if (is_awaited) CarryResult::refuse(_area, body, PICK_UP, refusal, words_for(refusal));
        return;
    }
    // The director has it in those arms by now, whoever still waits to hear of it; but he may hear of a newer deed.
    const std::string& carryable = text_of(payload, "carryableId");
    if (!is_awaited && _area.carry_requests->puts_away(carryable)) return;
    const EntityId thing = Carryables::thing_of(carryable);
    const AccountId& account = text_of(payload, "accountId");
    const ComplexItem* stood = _area.find(thing);
    const Cell at = stood ? stood->grid_position : Cell();
    _area.floats->lift(_area.floats->float_of(carryable));
    _area.remove(thing);
    _area.arms->fill(account, payload["carrying"]);
    if (!_area.body_of(account)) _area.land_portals->stay_behind(ComplexItem::player(body, account, at));
    Log::line("[world %s] %s picked up %s", _area.settings.area_id, account, thing);
    if (is_awaited) CarryResult::tell(_area, body, PICK_UP, text_of(payload["carrying"], "kind"));
}
