#include "server/steps.h"

#include "core/clock.h"
#include "rules/flight_rules.h"
#include "rules/kinds.h"
#include "rules/movement.h"
#include "rules/swim_rules.h"
#include "server/area_server.h"
#include "server/arms.h"
#include "server/floats.h"
#include "server/game_channel.h"
#include "server/gathering.h"
#include "server/health.h"
#include "server/intents.h"
#include "server/player_news.h"
#include "server/resting.h"
#include "server/sign_quests.h"
#include "server/transfers.h"

namespace {

constexpr std::string_view JUMP_UNLOCK = "jump";

Value spot(const Cell& cell) { return Value::object({{"x", cell.x}, {"y", cell.y}}); }

}  // namespace

void Steps::take(ComplexItem& body, const Intent& intent, Occupancy& occupied) {
    const std::int64_t now_ms = Clock::now_ms();
    const AreaGrid& grid = _area.grid;
    Doing& doing = _area.doing(body.id);
    Pace& pace = _paces.try_emplace(body.id, now_ms).first->second;
    const auto refuse = [&](std::string_view reason, std::string_view message = {}) {
        _area.intents->refuse(body.id, intent.seq, reason, message);
    };

    _area.resting->get_up_to_step(body, occupied);
    const bool was_running = pace.is_running();
    pace.rest(now_ms);
    const bool jumps = intent.what == Intent::JUMP, flies = doing.flight_level.has_value();
    if (jumps && flies) return refuse("FLYING", "Not while you're flying");

    const Cell from = body.grid_position;
    const Step step = Movement::direction_delta(intent.direction);
    const SwimRules::Decks& decks = _area.floats->decks();
    const bool strokes = !jumps && !flies && SwimRules::is_stroke(grid, from + step, decks);
    const bool runs = intent.running && !strokes && StaminaRules::can_run(pace.stamina(), was_running);
    Pace::Move move{Movement::move_cost(intent.direction), runs, step.diagonal(), jumps};
    if (jumps) move.cost = StaminaRules::jump_pace_cost(move.cost, runs);
    if (strokes) move.cost = SwimRules::stroke_cost(move.cost);

    const Cell landing = from + step * (jumps ? StaminaRules::jump_cells(runs) : 1);
    const bool carries = _area.arms->are_full(body);
    if (jumps &&
        (!may_jump_here(body) || pace.is_in_air(now_ms) || !SwimRules::may_jump(grid, from, landing, carries, decks)))
        return refuse("NO_JUMP");

    SwimRules::CarriedFate fate;
    if (carries && strokes && step != Step{}) fate = _area.floats->fate_in_front(body, intent.direction, true);
    if (fate.fate == SwimRules::REFUSED) return refuse("NO_WATER_ROOM", Floats::NO_ROOM_MESSAGE);
    if (fate.fate == SwimRules::FLOAT) {
        doing.facing = intent.direction;
        _area.floats->into_water(body, fate);
        return refuse("CARRY_FLOATED");
    }
    if (!StaminaRules::pace_can_afford(pace.refill_budget(now_ms, runs), move.cost)) return refuse("MOVE_BUDGET");

    const int slot = body.cell_slot;
    const Movement::Result result = (flies   ? FlightRules::try_fly(body, intent.direction, grid, *doing.flight_level)
                                     : jumps ? Movement::try_jump(body, intent.direction, grid, runs, occupied)
                                             : Movement::try_move(body, intent.direction, grid, occupied))
                                        .result;
    if (result != Movement::OK) return refuse(jumps ? "NO_JUMP" : Movement::result_to_reason(result));

    if (!flies) {
        const bool big = Kinds::row(body.kind).big;
        occupied.leave(from, slot, big);
        body.cell_slot = occupied.take(landing, body.cell_slot, big);
    }
    pace.spend(now_ms, move);
    doing.facing = intent.direction;
    _acknowledge(body, intent, pace);
    if (fate.fate != SwimRules::NONE) _area.floats->into_water(body, fate);
    if (jumps)
        _area.outbox.to_all("entity_jumped",
                            Value::object({{"entityId", body.id}, {"from", spot(from)}, {"to", spot(landing)}}));
    _arrive(body, from);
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

void Steps::entity_gone(const ComplexItem& thing) { _paces.erase(thing.id); }

void Steps::entity_renamed(const EntityId& old_id, const ComplexItem& thing) {
    if (auto pace = _paces.extract(old_id)) {
        pace.key() = thing.id;
        _paces.insert(std::move(pace));
    }
}
