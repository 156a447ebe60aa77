/*
 * Lets players rest on things and get up again. _rests notes for each body the thing and the cell
 * it came from, but an entry counts only as long as _rest_of() finds both there and the body on
 * the seat, so a body moved by other code stops resting by itself. The ways of getting up share
 * _stand_up(): get_up() tells the player, get_up_quietly() doesn't, and get_up_to_step() works on
 * the caller's tally of occupied cells.
 */
#include "server/bodies/resting.h"

#include "core/log.h"
#include "rules/bodies/death_rules.h"
#include "rules/bodies/rest_rules.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/health.h"
#include "server/bodies/intents.h"
#include "server/bodies/spot.h"
#include "server/things/carry_result.h"
#include "server/things/carryables.h"
#include "server/things/floats.h"
#include "server/view/wire_row.h"

namespace {

Value on_wire(const ComplexItem& thing) {
    return Value::object({{"id", thing.id},
                          {"kind", thing.kind},
                          {"x", thing.grid_position.x},
                          {"y", thing.grid_position.y},
                          {"facing", word_of(thing.facing)}});
}

Cell seat_on(const ComplexItem& thing) { return RestRules::rest_cell(thing.kind, thing.grid_position, thing.facing); }

}  // namespace

Resting::Resting(AreaServer& area) : _area(area) {
    area.from_players.on(
        "rest_intent", [this](Peer& peer, const Value& payload) { _handle_rest(peer, text_of(payload, "entityId")); });
}

void Resting::_handle_rest(Peer& peer, const EntityId& thing_id) {
    ComplexItem* body = _area.body_of(peer);
    if (!body || body->account_id.empty()) return;
    const ComplexItem* thing = _area.find(thing_id);
    // A refusal has to name an action even if the thing isn't known; then it is "sit".
    const std::string_view action = thing ? RestRules::action_of(thing->kind) : "sit";
    const auto refuse = [&](std::string_view reason, std::string_view message) {
        CarryResult::refuse(_area, body->id, action, reason, message);
    };

    if (!thing || action.empty() || _area.floats->holds(thing_id)) return refuse("NOT_HERE", "Nobody can rest on that");
    if (!body->form.empty()) return refuse("FORM", "You can't use that in this shape");
    if (!Carryables::is_beside(*body, *thing)) return refuse("NOT_BESIDE", CarryResult::NOT_BESIDE_MESSAGE);
    // The body's own id goes along with the holder's, so the rules can tell one's own seat from
    // one taken by somebody else.
    const ComplexItem* holder = who_rests_on(thing_id);
    const std::string_view refusal = RestRules::refusal(thing->kind, holder ? holder->id : "", body->id);
    if (!refusal.empty()) return refuse(refusal, RestRules::occupied_message(Kinds::row(thing->kind).rest));

    _settle(*body, *thing);
}

void Resting::_settle(ComplexItem& body, const ComplexItem& thing) {
    // Asked before the position changes, since a rest holds only while the body is on its seat.
    const Rest* before = _rest_of(body.id);
    // Going from seat to seat keeps the first cell: who sat down from 4,4 on a chair at 5,4 and
    // then moves to one at 6,4 still gets up towards 4,4, not towards the first chair.
    const Rest rest{Kinds::row(thing.kind).rest, thing.id, before ? before->from : body.grid_position};
    const Cell seat = seat_on(thing);
    _rests[body.id] = rest;
    body.grid_position = seat;
    body.cell_slot = 0;
    _area.doings[body.id].facing = RestRules::body_facing(thing.kind, thing.facing);
    // Steps asked for before sitting down would make the body stand up again at once.
    _area.intents->refuse_waiting(body.id, "RESTING");
    // Can only bring the next point of healing forward; one that is due sooner stays.
    _area.health->heal_within(body, DeathRules::heal_every_ms(rest.pose));
    _tell_resting(body, rest);
    Log::line("[world %s] %s %s on %s at %d,%d", _area.settings.area_id, body.id, rest.pose, thing.id, seat.x, seat.y);
}

// Needs a rest that holds, as the thing is looked up without a check.
void Resting::_tell_resting(const ComplexItem& body, const Rest& rest) {
    const Cell& seat = body.grid_position;
    _area.outbox.to_driver_of(body.id, "pose_set",
                              Value::object({{"entityId", body.id},
                                             {"pose", rest.pose},
                                             {"x", seat.x},
                                             {"y", seat.y},
                                             {"layer", seat.layer},
                                             {"slot", 0},
                                             {"fromX", rest.from.x},
                                             {"fromY", rest.from.y},
                                             {"poseOn", on_wire(*_area.find(rest.on))}}));
}

// Another device doesn't know from where he sat down, and that is where he gets up.
void Resting::welcomed(Peer& /*peer*/, ComplexItem& body) {
    if (const Rest* const rest = _rest_of(body.id)) _tell_resting(body, *rest);
}

// Gives the rest only if it still holds. The seat is worked out afresh from the thing's kind,
// place and facing, so moving or turning the thing can end the rest as well. Entries that no
// longer hold stay in _rests until the body gets up or rests anew.
const Resting::Rest* Resting::_rest_of(const EntityId& id) const {
    const Rest* rest = _rests.find(id);
    if (!rest) return nullptr;
    const ComplexItem *body = _area.find(id), *thing = _area.find(rest->on);
    return body && thing && body->grid_position == seat_on(*thing) ? rest : nullptr;
}

std::string_view Resting::pose_of(const EntityId& body) const {
    const Rest* rest = _rest_of(body);
    return rest ? std::string_view(rest->pose) : std::string_view();
}

// Skips entries that no longer hold, so a thing isn't kept occupied by somebody who has long been
// elsewhere.
const ComplexItem* Resting::who_rests_on(const EntityId& thing) const {
    for (const auto& [body, rest] : _rests)
        if (rest.on == thing && _rest_of(body)) return _area.find(body);
    return nullptr;
}

const Cell* Resting::sat_down_from(const EntityId& body) const {
    const Rest* rest = _rest_of(body);
    return rest ? &rest->from : nullptr;
}

void Resting::get_up(ComplexItem& body) {
    // Asked first, as getting up erases the entry. Without a rest that held, the player is told
    // nothing.
    const bool rested = _rest_of(body.id);
    get_up_quietly(body);
    if (rested) _tell_standing(body);
}

void Resting::get_up_quietly(ComplexItem& body) {
    if (!_rests.contains(body.id)) return;
    Occupancy occupied = _area.occupied_cells();
    // Intents still waiting were meant for the body on its seat, so they go, but only if it really
    // got up.
    if (_stand_up(body, occupied)) _area.intents->forget(body.id);
}

// Unlike get_up_quietly(), leaves the queue alone, since the body gets up for the sake of a step.
// The caller's tally is brought up to date for that step.
void Resting::get_up_to_step(ComplexItem& body, Occupancy& occupied) {
    if (_rests.contains(body.id) && _stand_up(body, occupied)) _tell_standing(body);
}

bool Resting::_stand_up(ComplexItem& body, Occupancy& occupied) {
    const Rest* valid = _rest_of(body.id);
    // An entry that no longer holds is just cleared away: the body stays where it is, and false
    // keeps the callers from telling anyone.
    if (!valid) return _rests.erase(body.id), false;
    // A copy, because the erasing below would leave valid pointing at nothing.
    const Rest rest = *valid;
    _rests.erase(body.id);
    const ComplexItem& thing = *_area.find(rest.on);
    const auto free =
        RestRules::stand_cell(_area.grid, rest.from, {thing.kind, thing.grid_position, thing.facing}, occupied);
    // With no free cell to stand on, the body stays on the seat's cell in slot 0 and takes no
    // place in the tally; it has stopped resting all the same.
    body.grid_position = free.value_or(body.grid_position);
    body.cell_slot = free ? occupied.take(*free, 0, Kinds::row(body.kind).big) : 0;
    Log::line("[world %s] %s gets up from %s to %d,%d", _area.settings.area_id, body.id, thing.id, body.grid_position.x,
              body.grid_position.y);
    return true;
}

void Resting::_tell_standing(const ComplexItem& body) {
    Value told = whereabouts(body);
    // An empty pose is how the client learns that the body stands.
    told.set("pose", "");
    _area.outbox.to_driver_of(body.id, "pose_set", told);
}

void Resting::add_to_row(const ComplexItem& thing, WireRow& row) const {
    // Quick way out for rows that can't have a pose: nobody rests, or the thing isn't a player's
    // body.
    if (_rests.empty() || thing.account_id.empty()) return;
    const Rest* rest = _rest_of(thing.id);
    // The thing can be looked up unchecked, since _rest_of() has just found it.
    if (rest) row.add("pose", rest->pose).add("poseOn", on_wire(*_area.find(rest->on)));
}

void Resting::peer_gone(const Peer& peer) {
    // Quietly, as there is no player left to tell.
    if (ComplexItem* body = _area.body_of(peer)) get_up_quietly(*body);
}
