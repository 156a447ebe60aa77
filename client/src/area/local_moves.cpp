// How the player's own body asks for its moves.
#include <algorithm>
#include <utility>

#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/place_rules.h"
#include "client/area/rafts.h"
#include "client/client_main.h"
#include "client/link/way_in.h"
#include "client/things/carrying.h"
#include "client/things/knocking.h"
#include "client/things/resting.h"
#include "client/things/wings.h"
#include "client/travel/travel.h"
#include "rules/bodies/move_rules.h"
#include "rules/things/kinds.h"

namespace {

constexpr double PACE_FOUND_AGAIN = 14;  // enough for any step

}  // namespace

MoveRules::Mover LocalBody::_mover(const Cell& from) const {
    const std::string& load = _client.carrying->kind();
    return {.cell = from,
            .big = Kinds::row(record.kind).big,
            .flight_level = _client.wings->flight_level(),
            .carries = load.empty() ? std::nullopt : std::optional<std::string_view>(load),
            .can_run = gait.running(),
            .may_jump = _client.place->may_jump(),
            .in_air = _node && _node->in_flight(),
            .statuses = statuses};
}

MoveRules::Around LocalBody::_around() const {
    return {*_client.area.grid, _client.rafts->decks(), _client.footing->taken_by_others()};
}

bool LocalBody::could_step(Way way) const {
    if (_client.resting->is_resting()) return true;  // it gets up, wherever it is pushed
    return MoveRules::end_of(_mover(record.grid_position), {way}, _around()).result == Movement::OK;
}

bool LocalBody::affords_step(Way way) {
    const MoveRules::Mover mover = _mover(_client.resting->steps_from());
    return _affords(MoveRules::plan(mover, {way, false, gait.running()}, _around()).cost);
}

bool LocalBody::may_ask() const {
    const GameChannel& channel = _client.game.channel;
    return channel.can_predict() && channel.unacked() < MoveRules::MOST_WAITING;
}

// What the body itself knows. Others set theirs.
void LocalBody::_set_checks() {
    using Move = MoveRules::Move;
    checks.set(MoveChecks::BODY, [this](const Move&) { return !is_here() || _client.me.is_dead; });
    checks.set(MoveChecks::DOOR, [this](const Move&) {  // that is about to open: nobody walks off it
        return _client.way_in->awaits_portal_result() || _client.knocking->is_entering() ||
               (!pending.empty() && _client.travel->is_door(record.grid_position));
    });
    checks.set(MoveChecks::CHANNEL, [this](const Move& move) { return _is_cut_off(move.jumps); });
    checks.set(MoveChecks::FLOAT_STEP, [this](const Move&) {
        return std::any_of(pending.begin(), pending.end(), [](const Intent& intent) { return intent.held; });
    });
    checks.set(MoveChecks::WAITING, [this](const Move&) { return !may_ask(); });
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

// A step that only the ground refuses is asked for all the same: the area may know more.
void LocalBody::step(Way way) {
    const MoveRules::Mover mover = _mover(_client.resting->steps_from());
    const MoveRules::Move move = MoveRules::plan(mover, {way, false, gait.running()}, _around());
    if (checks.forbid(move)) return;
    const auto [refusal, end] = MoveRules::judge(move, mover, gait.pace(), false, _around());
    if (refusal != MoveRules::NONE && refusal != MoveRules::GROUND) return;

    _client.resting->stand_up_locally();
    const Intent intent = _take(move, end);
    if (end.result == Movement::OK) moved(way);
    _log_step(intent, _send("move_intent", intent) ? "move_intent_sent" : "move_intent_dropped");
}

void LocalBody::pretend_step(Way way) {
    if (!is_here() || _client.me.is_dead) return;
    const MoveRules::Mover mover = _mover(record.grid_position);
    const MoveRules::Wish wish{way, false, gait.running()};
    MoveRules::Move move = MoveRules::plan(mover, wish, _around());
    move.cost = 0;
    _log_step(_take(move, MoveRules::end_of(mover, wish, _around())), "fake_local_move");
}

void LocalBody::_log_step(const Intent& intent, std::string_view how) const {
    _client.log("CLIENT_EVENT type=%s seq=%d direction=%s predicted_x=%d predicted_y=%d", how, intent.seq,
                word_of(intent.way), record.grid_position.x, record.grid_position.y);
}

void LocalBody::push_ahead(Way way) {
    _client.resting->stand_up_locally();
    const Intent intent{.seq = ++last_seq, .way = way, .held = true};
    gait.spend({.way = way, .cost = Movement::move_cost(way)});
    facing = way;
    pending.push_back(intent);
    const bool sent = _send("move_intent", intent);
    _client.log("CLIENT_EVENT type=float_step_%s seq=%d direction=%s kind=%s", sent ? "sent" : "dropped", intent.seq,
                word_of(way), _client.carrying->kind());
}

void LocalBody::jump(Way way) {
    if (way == Way::NONE || (_node && _node->in_flight())) return;
    if (_client.resting->is_resting()) return step(way);  // who rests gets up first
    const MoveRules::Mover mover = _mover(record.grid_position);
    const MoveRules::Move move = MoveRules::plan(mover, {way, true, gait.running()}, _around());
    if (checks.forbid(move)) return;
    const auto [refusal, end] = MoveRules::judge(move, mover, gait.pace(), false, _around());
    if (refusal == MoveRules::WET && end.result == Movement::OK)
        return _client.log("CLIENT_EVENT type=jump_refused direction=%s reason=swim", word_of(way));
    if (refusal != MoveRules::NONE)
        return _client.log("CLIENT_EVENT type=jump_refused direction=%s running=%s", word_of(way), move.runs);

    const Intent intent = _take(move, end);
    moved(way);
    const bool sent = _send("jump_intent", intent);
    if (_node) {
        _node->set_target_cell(move.to, _client.footing->standing_y(move.to), record.cell_slot);
        _node->jump();
    }
    _client.log("CLIENT_EVENT type=jump_intent_%s seq=%d direction=%s running=%s to_x=%d to_y=%d",
                sent ? "sent" : "dropped", intent.seq, word_of(way), move.runs, move.to.x, move.to.y);
}

// Where the ground doesn't let the body go, it stays.
LocalBody::Intent LocalBody::_take(const MoveRules::Move& move, const Movement::Verdict& end) {
    if (end.result == Movement::OK) {
        record.grid_position = end.cell;
        record.cell_slot = end.slot;
        gait.spend(move);
        facing = move.way;
    }
    const Intent intent{.seq = ++last_seq,
                        .way = move.way,
                        .running = move.runs,
                        .jump = move.jumps,
                        .flight_level = _client.wings->flight_level()};
    pending.push_back(intent);
    return intent;
}

bool LocalBody::_send(std::string_view type, const Intent& intent) {
    const bool sent = _client.game.send(type, Value::object({{"entityId", _client.me.id},
                                                             {"direction", word_of(intent.way)},
                                                             {"seq", intent.seq},
                                                             {"running", intent.running}}));
    if (sent) _client.game.channel.on_intent_sent(intent.seq, Clock::now_ms());
    return sent;
}
