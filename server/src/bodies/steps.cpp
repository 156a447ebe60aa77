#include "server/bodies/steps.h"

#include <string_view>
#include <utility>

#include "core/clock.h"
#include "rules/things/kinds.h"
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

constexpr std::string_view JUMP_UNLOCK = "jump", NO_JUMP = "NO_JUMP";
constexpr int TICKS_OF_PATIENCE = 3;  // lines vary by some 120 ms
constexpr std::int64_t DEAREST_STEP_MS = 300;

constexpr struct {
    MoveRules::Refusal refusal;
    std::string_view reason, message;
} ANSWERS[] = {
    {MoveRules::FLYING, "FLYING", "Not while you're flying"},
    {MoveRules::NOT_HERE, NO_JUMP, {}},
    {MoveRules::IN_AIR, NO_JUMP, {}},
    {MoveRules::WET, NO_JUMP, {}},
    {MoveRules::NO_WATER_ROOM, "NO_WATER_ROOM", Floats::NO_ROOM_MESSAGE},
    {MoveRules::OUT_OF_PACE, "MOVE_BUDGET", {}},
    {MoveRules::ARENA, "ARENA", {}},
};

}  // namespace

bool Steps::take(ComplexItem& body, const Intent& intent, Occupancy& occupied) {
    const std::int64_t now_ms = Clock::now_ms();
    Pace* known = _paces.find(body.id);
    Pace& pace = known ? *known : _paces.set(body.id, Pace(now_ms));
    Doing& doing = _area.doings[body.id];

    _area.resting->get_up_to_step(body, occupied);
    const bool was_running = pace.is_running();
    pace.rest(now_ms);
    const MoveRules::Mover mover = _mover(body, pace, was_running, now_ms);
    const MoveRules::Around around{_area.grid, _area.floats->decks(), occupied};
    const MoveRules::Move move =
        MoveRules::plan(mover, {intent.way, intent.what == Intent::JUMP, intent.running}, around);
    pace.refill(now_ms, move.runs, pace_of(doing.statuses));
    if (move.carried.fate == SwimRules::FLOAT) {  // the next step can go on board
        doing.facing = intent.way;
        _area.floats->into_water(body, move.carried);
        _area.intents->refuse(body.id, intent.seq, "CARRY_FLOATED");
        return true;
    }
    const MoveRules::Verdict verdict = MoveRules::judge(move, mover, pace.budget(), _is_barred(body, move), around);
    if (verdict.refusal == MoveRules::IN_AIR && pace.ticks_in_air(now_ms) <= TICKS_OF_PATIENCE) return false;
    if (verdict.refusal == MoveRules::OUT_OF_PACE) {
        Pace soon = pace;
        soon.refill(now_ms + DEAREST_STEP_MS, move.runs, pace_of(doing.statuses));
        if (StaminaRules::pace_can_afford(soon.budget(), move.cost)) return false;
    }
    if (verdict.refusal != MoveRules::NONE) {
        _refuse(body, intent, verdict);
        return true;
    }

    _stand(body, verdict.end, occupied);
    pace.spend(now_ms, move);
    doing.facing = intent.way;
    _acknowledge(body, intent, pace);
    if (move.carried.fate != SwimRules::NONE) _area.floats->into_water(body, move.carried);
    _area.held_creatures->let_swim(body);
    if (move.jumps)
        _area.outbox.to_all("entity_jumped",
                            Value::object({{"entityId", body.id}, {"from", spot(move.from)}, {"to", spot(move.to)}}));
    _area.arrivals->step(body, move.from);
    _area.arenas->has_stepped(body);
    return true;
}

void Steps::_refuse(const ComplexItem& body, const Intent& intent, const MoveRules::Verdict& verdict) {
    for (const auto& [refusal, reason, message] : ANSWERS)
        if (refusal == verdict.refusal) return _area.intents->refuse(body.id, intent.seq, reason, message);
    const bool jumps = intent.what == Intent::JUMP;
    _area.intents->refuse(body.id, intent.seq, jumps ? NO_JUMP : Movement::result_to_reason(verdict.end.result));
}

MoveRules::Mover Steps::_mover(const ComplexItem& body, const Pace& pace, bool was_running, std::int64_t now_ms) const {
    const Doing& doing = _area.doing(body.id);
    return {.cell = body.grid_position,
            .big = Kinds::row(body.kind).big,
            .flight_level = doing.flight_level,
            .carries = _area.arms->kind_in(body),
            .can_run = StaminaRules::can_run(pace.stamina(), was_running),
            .may_jump = may_jump_here(body),
            .in_air = pace.ticks_in_air(now_ms) > 0,
            .statuses = doing.statuses};
}

bool Steps::_is_barred(const ComplexItem& body, const MoveRules::Move& move) const {
    const auto bars = [&](const Cell& to) { return ArenaEdges::bars(_area, body, move.from, to); };
    return bars(move.to) || (move.jumps && bars(move.from + step_of(move.way)));
}

void Steps::_stand(ComplexItem& body, const Movement::Verdict& end, Occupancy& occupied) const {
    const Cell from = std::exchange(body.grid_position, end.cell);
    const int slot = std::exchange(body.cell_slot, end.slot);
    if (_area.doing(body.id).flight_level || !AreaServer::is_present(body)) return;  // neither takes room
    const bool big = Kinds::row(body.kind).big;
    occupied.leave(from, slot, big);
    body.cell_slot = occupied.take(end.cell, end.slot, big);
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
