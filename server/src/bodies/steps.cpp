#include "server/bodies/steps.h"

#include "core/clock.h"
#include "rules/bodies/flight_rules.h"
#include "rules/bodies/swim_rules.h"
#include "rules/things/kinds.h"
#include "rules/world/movement.h"
#include "server/area_server.h"
#include "server/bodies/arrivals.h"
#include "server/bodies/intents.h"
#include "server/bodies/resting.h"
#include "server/bodies/spot.h"
#include "server/door/player_channel.h"
#include "server/rounds/arena_edges.h"
#include "server/rounds/arenas.h"
#include "server/things/arms.h"
#include "server/things/floats.h"
#include "server/things/held_creatures.h"

namespace {

constexpr std::string_view JUMP_UNLOCK = "jump";

}  // namespace

void Steps::take(ComplexItem& body, const Intent& intent, Occupancy& occupied) {
    const std::int64_t now_ms = Clock::now_ms();
    Pace* known = _paces.find(body.id);
    Pace& pace = known ? *known : _paces.set(body.id, Pace(now_ms));
    Doing& doing = _area.doings[body.id];
    const auto refuse = [&](std::string_view reason, std::string_view message = {}) {
        _area.intents->refuse(body.id, intent.seq, reason, message);
    };

    _area.resting->get_up_to_step(body, occupied);
    const bool was_running = pace.is_running();
    pace.rest(now_ms);
    const Attempt attempt = _attempt(body, intent, StaminaRules::can_run(pace.stamina(), was_running));
    pace.refill(now_ms, attempt.move.running, pace_of(doing.statuses));
    if (attempt.carried.fate == SwimRules::FLOAT) {  // the next step can go on board
        doing.facing = intent.way;
        _area.floats->into_water(body, attempt.carried);
        return refuse("CARRY_FLOATED");
    }
    const Refusal refusal = _judge(body, attempt, pace, now_ms);
    if (!refusal.reason.empty()) return refuse(refusal.reason, refusal.message);
    const std::string_view obstacle = _move(body, attempt, occupied);
    if (!obstacle.empty()) return refuse(obstacle);

    pace.spend(now_ms, attempt.move);
    doing.facing = intent.way;
    _acknowledge(body, intent, pace);
    if (attempt.carried.fate != SwimRules::NONE) _area.floats->into_water(body, attempt.carried);
    _area.held_creatures->let_swim(body);
    if (attempt.move.jump)
        _area.outbox.to_all(
            "entity_jumped",
            Value::object({{"entityId", body.id}, {"from", spot(attempt.from)}, {"to", spot(attempt.landing)}}));
    _area.arrivals->step(body, attempt.from);
    _area.arenas->has_stepped(body);
}

Steps::Attempt Steps::_attempt(const ComplexItem& body, const Intent& intent, bool can_run) const {
    const Cell from = body.grid_position;
    const Step step = step_of(intent.way);
    const bool jumps = intent.what == Intent::JUMP;
    const bool flies = _area.doing(body.id).flight_level.has_value();
    const bool strokes = !jumps && !flies && SwimRules::is_stroke(_area.grid, from + step, _area.floats->decks());
    const bool runs = intent.running && !strokes && can_run;

    double cost = Movement::move_cost(intent.way);
    if (jumps) cost = StaminaRules::jump_pace_cost(cost, runs);
    if (strokes) cost = SwimRules::stroke_cost(cost);
    Attempt attempt{intent,
                    from,
                    from + step * (jumps ? StaminaRules::jump_cells(runs) : 1),
                    flies,
                    {cost, runs, step.diagonal(), jumps, drain_of(_area.doing(body.id).statuses)},
                    {}};
    if (strokes && step != Step{}) attempt.carried = _area.floats->fate_of_step(body, intent.way);
    return attempt;
}

// In the order in which a player hears of it. What stands in the way comes after.
Steps::Refusal Steps::_judge(const ComplexItem& body, const Attempt& attempt, const Pace& pace,
                             std::int64_t now_ms) const {
    const Pace::Move& move = attempt.move;
    if (move.jump) {
        if (attempt.flies) return {"FLYING", "Not while you're flying"};
        const bool is_dry = SwimRules::may_jump(_area.grid, attempt.from, attempt.landing, _area.arms->are_full(body),
                                                _area.floats->decks());
        if (!may_jump_here(body) || pace.is_in_air(now_ms) || !is_dry) return {"NO_JUMP", {}};
    }
    if (attempt.carried.fate == SwimRules::REFUSED) return {"NO_WATER_ROOM", Floats::NO_ROOM_MESSAGE};
    if (!pace.can_afford(move)) return {"MOVE_BUDGET", {}};
    const auto is_barred = [&](const Cell& to) { return ArenaEdges::bars(_area, body, attempt.from, to); };
    const bool is_held =
        is_barred(attempt.landing) || (move.jump && is_barred(attempt.from + step_of(attempt.intent.way)));
    return {is_held ? "ARENA" : "", {}};
}

// Why it could not move; empty when it has.
std::string_view Steps::_move(ComplexItem& body, const Attempt& attempt, Occupancy& occupied) {
    const auto& [intent, from, landing, flies, move, carried] = attempt;
    const int slot = body.cell_slot;
    Movement::Move moved;
    if (flies)
        moved = FlightRules::try_fly(body, intent.way, _area.grid, *_area.doing(body.id).flight_level);
    else if (move.jump)
        moved = Movement::try_jump(body, intent.way, _area.grid, move.running, occupied);
    else
        moved = Movement::try_move(body, intent.way, _area.grid, occupied);
    if (moved.result != Movement::OK) return move.jump ? "NO_JUMP" : Movement::result_to_reason(moved.result);
    if (flies || !AreaServer::is_present(body)) return "";  // neither takes room
    const bool big = Kinds::row(body.kind).big;
    occupied.leave(from, slot, big);
    body.cell_slot = occupied.take(landing, body.cell_slot, big);
    return "";
}

bool Steps::may_jump_here(const ComplexItem& body) const {
    if (_area.config.jump) return true;
    const Peer* peer = _area.channel->driver_of(body.id);
    return peer && peer->account.may(JUMP_UNLOCK);
}

void Steps::_acknowledge(const ComplexItem& body, const Intent& intent, const Pace& pace) {
    Value ack = whereabouts(body);
    ack.set("seq", intent.seq);
    ack.set("stamina", StaminaRules::to_wire(pace.stamina()));
    ack.set("running", pace.is_running());
    _area.outbox.to_driver_of(body.id, "intent_ack", ack);
}
