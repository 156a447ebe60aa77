#include "server/bodies/steps.h"

#include "core/clock.h"
#include "rules/things/kinds.h"
#include "rules/world/flight_rules.h"
#include "rules/world/movement.h"
#include "rules/world/swim_rules.h"
#include "server/area_server.h"
#include "server/bodies/health.h"
#include "server/bodies/intents.h"
#include "server/bodies/resting.h"
#include "server/bodies/spot.h"
#include "server/door/player_channel.h"
#include "server/door/transfers.h"
#include "server/realm/player_news.h"
#include "server/realm/sign_quests.h"
#include "server/things/arms.h"
#include "server/things/floats.h"
#include "server/things/gathering.h"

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
    const Attempt attempt = _attempt(body, intent, pace, now_ms);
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
    if (attempt.move.jump)
        _area.outbox.to_all(
            "entity_jumped",
            Value::object({{"entityId", body.id}, {"from", spot(attempt.from)}, {"to", spot(attempt.landing)}}));
    _arrive(body, attempt.from);
}

Steps::Attempt Steps::_attempt(const ComplexItem& body, const Intent& intent, Pace& pace, std::int64_t now_ms) const {
    const bool was_running = pace.is_running();
    pace.rest(now_ms);
    const Cell from = body.grid_position;
    const Step step = step_of(intent.way);
    const bool jumps = intent.what == Intent::JUMP;
    const bool flies = _area.doing(body.id).flight_level.has_value();
    const bool strokes = !jumps && !flies && SwimRules::is_stroke(_area.grid, from + step, _area.floats->decks());
    const bool runs = intent.running && !strokes && StaminaRules::can_run(pace.stamina(), was_running);

    double cost = Movement::move_cost(intent.way);
    if (jumps) cost = StaminaRules::jump_pace_cost(cost, runs);
    if (strokes) cost = SwimRules::stroke_cost(cost);
    Attempt attempt{intent,
                    from,
                    from + step * (jumps ? StaminaRules::jump_cells(runs) : 1),
                    flies,
                    {cost, runs, step.diagonal(), jumps},
                    {}};
    if (strokes && step != Step{}) attempt.carried = _area.floats->fate_in_front(body, intent.way, true);
    return attempt;
}

// In the order in which a player hears of it. What stands in the way comes after.
Steps::Refusal Steps::_judge(const ComplexItem& body, const Attempt& attempt, Pace& pace, std::int64_t now_ms) const {
    const Pace::Move& move = attempt.move;
    if (move.jump) {
        if (attempt.flies) return {"FLYING", "Not while you're flying"};
        const bool is_dry = SwimRules::may_jump(_area.grid, attempt.from, attempt.landing, _area.arms->are_full(body),
                                                _area.floats->decks());
        if (!may_jump_here(body) || pace.is_in_air(now_ms) || !is_dry) return {"NO_JUMP", {}};
    }
    if (attempt.carried.fate == SwimRules::REFUSED) return {"NO_WATER_ROOM", Floats::NO_ROOM_MESSAGE};
    const double budget = pace.refill_budget(now_ms, move.running);
    return {StaminaRules::pace_can_afford(budget, move.cost) ? "" : "MOVE_BUDGET", {}};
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
    const Cell& cell = body.grid_position;
    _area.outbox.to_driver_of(body.id, "intent_ack",
                              Value::object({{"entityId", body.id},
                                             {"seq", intent.seq},
                                             {"x", cell.x},
                                             {"y", cell.y},
                                             {"layer", cell.layer},
                                             {"slot", body.cell_slot},
                                             {"stamina", StaminaRules::to_wire(pace.stamina())},
                                             {"running", pace.is_running()}}));
}

void Steps::_arrive(ComplexItem& body, const Cell& from) {
    const Doing& doing = _area.doing(body.id);
    if (!doing.flight_level) {
        Gathering::pick_up(_area, body);
        _area.player_news->leave_mud(body, from);
        _area.health->touch_ground(body);
    }
    _area.sign_quests->read_beside(body);
    if (doing.dying || !_area.grid.is_portal(body.grid_position)) return;
    _area.intents->refuse_waiting(body.id, "PORTAL_IN_PROGRESS");
    _area.transfers->begin(body.id, {.from = from, .door = {}, .reason = {}});
}
