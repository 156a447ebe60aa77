// How the player's own body asks for its moves.
#include <utility>

#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/person_row.h"
#include "client/area/rafts.h"
#include "client/client_main.h"
#include "client/link/way_in.h"
#include "rules/world/movement.h"

namespace {

constexpr double PACE_FOUND_AGAIN = 14;  // enough for any step

std::string_view word_of(bool flag) { return flag ? "true" : "false"; }

}  // namespace

bool LocalBody::could_step(Way way) const {
    return Movement::judge(record.grid_position, way, Kinds::row(record.kind).big, *_client.area.grid,
                           _client.footing->taken_by_others())
               .result == Movement::OK;
}

// Nobody walks off a door that is about to open.
bool LocalBody::_may_ask(std::string_view what) {
    if (!is_here() || _client.me.is_dead || _client.way_in->awaits_portal_result()) return false;
    if (!pending.empty() && _client.area.grid->is_portal(record.grid_position)) return false;
    const bool can_predict = _client.game.channel.can_predict();
    if (!can_predict && !_said_dead_line)
        _client.log("CLIENT_EVENT type=%s reason=channel_%s", what, GameChannel::name_of(_client.game.channel.state()));
    _said_dead_line = !can_predict;
    return can_predict;
}

bool LocalBody::_affords(double cost) {
    if (gait.pace() >= PACE_FOUND_AGAIN) _said_out_of_pace = false;
    if (gait.affords(cost)) return true;
    if (!std::exchange(_said_out_of_pace, true))
        _client.log("CLIENT_EVENT type=intent_held reason=pace budget=%.1f cost=%.0f", gait.pace(), cost);
    return false;
}

void LocalBody::step(Way way) {
    if (!_may_ask("move_held")) return;
    const AreaGrid& grid = *_client.area.grid;
    const Cell to = record.grid_position + step_of(way);
    const bool strokes = grid.in_bounds(to) && SwimRules::is_stroke(grid, to, _client.rafts->decks());
    const double cost = Movement::move_cost(way);
    if (_affords(strokes ? SwimRules::stroke_cost(cost) : cost)) _take_step(way, strokes, false);
}

void LocalBody::pretend_step(Way way) {
    if (is_here() && !_client.me.is_dead) _take_step(way, false, true);
}

// A step that the rules refuse is asked for all the same: the area may know more.
void LocalBody::_take_step(Way way, bool strokes, bool pretends) {
    if (_node && !pretends) PersonRow::stand_up(*_node);
    Intent intent{.seq = ++last_seq, .way = way, .running = gait.running() && !strokes};
    const Cell from = record.grid_position;
    Movement::try_move(record, way, *_client.area.grid, _client.footing->taken_by_others());
    if (record.grid_position != from) {
        const double cost = Movement::move_cost(way);
        gait.stepped(pretends  ? 0
                     : strokes ? SwimRules::stroke_cost(cost)
                               : cost,
                     intent.running, step_of(way).diagonal());
        facing = way;
        moved(way);
    }
    pending.push_back(intent);
    const std::string_view how = pretends                       ? "fake_local_move"
                                 : _send("move_intent", intent) ? "move_intent_sent"
                                                                : "move_intent_dropped";
    _client.log("CLIENT_EVENT type=%s seq=%d direction=%s predicted_x=%d predicted_y=%d", how, intent.seq, word_of(way),
                record.grid_position.x, record.grid_position.y);
}

void LocalBody::jump(Way way) {
    if (!_may_ask("jump_held") || way == Way::NONE || (_node && _node->in_flight())) return;
    const bool runs = gait.running();
    const double cost = StaminaRules::jump_pace_cost(Movement::move_cost(way), runs);
    if (!_affords(cost)) return;

    const AreaGrid& grid = *_client.area.grid;
    const Cell from = record.grid_position;
    ComplexItem trial = record;
    if (Movement::try_jump(trial, way, grid, runs, _client.footing->taken_by_others()).result != Movement::OK)
        return _client.log("CLIENT_EVENT type=jump_refused direction=%s running=%s", word_of(way), word_of(runs));
    const Cell to = trial.grid_position;
    if (!SwimRules::may_jump(grid, from, to, _node && !_node->carrying().empty(), _client.rafts->decks()))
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
