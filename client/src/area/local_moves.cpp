// How the player's own body asks for its moves.
#include <algorithm>
#include <utility>

#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/rafts.h"
#include "client/client_main.h"
#include "client/link/way_in.h"
#include "client/things/carrying.h"
#include "client/things/resting.h"
#include "client/things/wings.h"
#include "rules/bodies/flight_rules.h"
#include "rules/world/movement.h"

namespace {

constexpr double PACE_FOUND_AGAIN = 14;  // enough for any step

std::string_view word_of(bool flag) { return flag ? "true" : "false"; }

}  // namespace

bool LocalBody::could_step(Way way) const {
    if (_client.resting->is_resting()) return true;  // it gets up, wherever it is pushed
    const Cell& here = record.grid_position;
    if (_client.wings->on_wing())
        return FlightRules::can_fly_to(*_client.area.grid, here, here + step_of(way), _client.wings->level());
    return Movement::judge(here, way, Kinds::row(record.kind).big, *_client.area.grid,
                           _client.footing->taken_by_others())
               .result == Movement::OK;
}

// What the body itself knows. Others set theirs.
void LocalBody::_set_checks() {
    using Move = MoveChecks::Move;
    checks.set(MoveChecks::BODY, [this](const Move&) { return !is_here() || _client.me.is_dead; });
    checks.set(MoveChecks::DOOR, [this](const Move&) {  // that is about to open: nobody walks off it
        return _client.way_in->awaits_portal_result() ||
               (!pending.empty() && _client.area.grid->is_portal(record.grid_position));
    });
    checks.set(MoveChecks::CHANNEL, [this](const Move& move) { return _is_cut_off(move.jumps); });
    checks.set(MoveChecks::FLOAT_STEP, [this](const Move&) {
        return std::any_of(pending.begin(), pending.end(), [](const Intent& intent) { return intent.held; });
    });
    checks.set(MoveChecks::PACE, [this](const Move& move) { return !_affords(move.cost); });
    checks.set(MoveChecks::FROZEN, [this](const Move&) { return _is_frozen(); });
}

bool LocalBody::_is_cut_off(bool jumps) {
    const bool can_predict = _client.game.channel.can_predict();
    if (!can_predict && !_said_dead_line)
        _client.log("CLIENT_EVENT type=%s reason=channel_%s", jumps ? "jump_held" : "move_held",
                    GameChannel::name_of(_client.game.channel.state()));
    _said_dead_line = !can_predict;
    return !can_predict;
}

bool LocalBody::_is_frozen() {
    const bool holds = is_frozen(statuses, Clock::now_ms());
    if (holds && !_said_frozen) _client.log("CLIENT_EVENT type=intent_held reason=frozen");
    _said_frozen = holds;
    return holds;
}

bool LocalBody::_affords(double cost) {
    if (gait.pace() >= PACE_FOUND_AGAIN) _said_out_of_pace = false;
    if (gait.affords(cost)) return true;
    if (!std::exchange(_said_out_of_pace, true))
        _client.log("CLIENT_EVENT type=intent_held reason=pace budget=%.1f cost=%.0f", gait.pace(), cost);
    return false;
}

void LocalBody::step(Way way) {
    const AreaGrid& grid = *_client.area.grid;
    const Cell from = _client.resting->steps_from(), to = from + step_of(way);
    const bool strokes =
        !_client.wings->on_wing() && grid.in_bounds(to) && SwimRules::is_stroke(grid, to, _client.rafts->decks());
    const double cost = Movement::move_cost(way);
    if (!checks.forbid({way, from, to, strokes ? SwimRules::stroke_cost(cost) : cost})) _take_step(way, strokes, false);
}

void LocalBody::pretend_step(Way way) {
    if (is_here() && !_client.me.is_dead) _take_step(way, false, true);
}

// A step that the rules refuse is asked for all the same: the area may know more.
void LocalBody::_take_step(Way way, bool strokes, bool pretends) {
    if (!pretends) _client.resting->stand_up_locally();
    const Intent intent{.seq = ++last_seq,
                        .way = way,
                        .running = gait.running() && !strokes,
                        .fly = _client.wings->on_wing(),
                        .level = _client.wings->level()};
    const Cell from = record.grid_position;
    _repeat(intent);
    if (record.grid_position != from) {
        const double cost = Movement::move_cost(way);
        gait.stepped(pretends  ? 0
                     : strokes ? SwimRules::stroke_cost(cost)
                               : cost,
                     intent.running, step_of(way).diagonal());
        facing = way;
        if (!pretends) moved(way);
    }
    pending.push_back(intent);
    const std::string_view how = pretends                       ? "fake_local_move"
                                 : _send("move_intent", intent) ? "move_intent_sent"
                                                                : "move_intent_dropped";
    _client.log("CLIENT_EVENT type=%s seq=%d direction=%s predicted_x=%d predicted_y=%d", how, intent.seq, word_of(way),
                record.grid_position.x, record.grid_position.y);
}

void LocalBody::push_ahead(Way way) {
    _client.resting->stand_up_locally();
    const Intent intent{.seq = ++last_seq, .way = way, .held = true};
    gait.stepped(Movement::move_cost(way), false, step_of(way).diagonal());
    facing = way;
    pending.push_back(intent);
    const bool sent = _send("move_intent", intent);
    _client.log("CLIENT_EVENT type=float_step_%s seq=%d direction=%s kind=%s", sent ? "sent" : "dropped", intent.seq,
                word_of(way), _client.carrying->kind());
}

void LocalBody::jump(Way way) {
    if (way == Way::NONE || (_node && _node->in_flight())) return;
    if (_client.resting->is_resting()) return step(way);  // who rests gets up first
    const bool runs = gait.running();
    const double cost = StaminaRules::jump_pace_cost(Movement::move_cost(way), runs);
    const Cell from = record.grid_position, to = from + step_of(way) * StaminaRules::jump_cells(runs);
    if (checks.forbid({way, from, to, cost, true})) return;

    const AreaGrid& grid = *_client.area.grid;
    ComplexItem trial = record;
    if (Movement::try_jump(trial, way, grid, runs, _client.footing->taken_by_others()).result != Movement::OK)
        return _client.log("CLIENT_EVENT type=jump_refused direction=%s running=%s", word_of(way), word_of(runs));
    if (!SwimRules::may_jump(grid, from, to, !_client.carrying->kind().empty(), _client.rafts->decks()))
        return _client.log("CLIENT_EVENT type=jump_refused direction=%s reason=swim", word_of(way));

    record = std::move(trial);
    gait.jumped(cost, runs, (to - from).diagonal());
    facing = way;
    moved(way);
    const Intent intent{.seq = ++last_seq, .way = way, .running = runs, .jump = true};
    pending.push_back(intent);
    const bool sent = _send("jump_intent", intent);
    if (_node) {
        _node->set_target_cell(to, _client.footing->standing_y(to), record.cell_slot);
        _node->jump();
    }
    _client.log("CLIENT_EVENT type=jump_intent_%s seq=%d direction=%s running=%s to_x=%d to_y=%d",
                sent ? "sent" : "dropped", intent.seq, word_of(way), word_of(runs), to.x, to.y);
}

bool LocalBody::_send(std::string_view type, const Intent& intent) {
    const bool sent = _client.game.send(type, Value::object({{"entityId", _client.me.id},
                                                             {"direction", word_of(intent.way)},
                                                             {"seq", intent.seq},
                                                             {"running", intent.running}}));
    if (sent) _client.game.channel.on_intent_sent(intent.seq, Clock::now_ms());
    return sent;
}
