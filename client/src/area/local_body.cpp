#include "client/area/local_body.h"

#include "client/area/body_statuses.h"
#include "client/area/person_row.h"
#include "client/area/world_scene.h"
#include "client/bodies/entity_models.h"
#include "client/client_main.h"
#include "client/rounds/tag_game.h"
#include "client/session/account_session.h"
#include "client/things/carrying.h"
#include "client/things/resting.h"
#include "client/things/wings.h"
#include "rules/things/kinds.h"

LocalBody::LocalBody(ClientMain& client) : _client(client) {
    _set_checks();
    client.game.messages.on("intent_ack", [this](const Value& payload) { _handle_ack(payload); });
    client.game.messages.on("intent_rejected", [this](const Value& payload) { _handle_rejection(payload); });
    client.game.messages.on("portal_blocked", [this](const Value&) {
        if (_node) _node->snap_to_cell(record.grid_position, _client.footing->standing_y(record.grid_position));
    });
    gait.running_changed.connect([this](bool runs) {
        if (_node) _node->set_running(runs);
    });
    client.session.appearance_changed.connect(_life, [this](const Value& picks) {
        Appearance look;
        look.read(picks);
        if (_node) _node->set_appearance(look);
    });
    client.session.display_name_changed.connect(_life, [this](const std::string& name) {
        if (_node) _node->set_display_name(name);
    });
}

// --- Coming and going ---

void LocalBody::arrive(const Value& hello_ack) {
    const OwnBody& me = _client.me;
    const PlayerAccount& account = _client.session.account();
    if (_node) _node->free_now();
    record = ComplexItem::player(me.id, account.id, me.cell, account.character_seed, account.display_name);
    _stand_where_confirmed();
    if (const Way looks = way_named(text_of(hello_ack, "facing")); looks != Way::NONE) facing = looks;
    last_seq = 0;
    tread = {};
    _client.statuses->forget_own();

    EntityLook look;
    look.id = me.id;
    look.is_local = true;
    look.seed = account.character_seed;
    look.display_name = account.display_name;
    look.appearance.read(hello_ack["appearance"].is_object() ? hello_ack["appearance"] : account.appearance);
    look.show_health_bar = _client.scene->hurt_shows_here();
    EntityNode& body = _client.scene->entities_root().add(EntityModels::make(look));
    _node = dynamic_cast<PersonNode*>(&body);
    body.snap_to_cell(me.cell, _client.footing->standing_y(me.cell));
    _node->set_running(gait.running());
    const Step ahead = step_of(facing);
    _node->look_toward(yaw_toward(static_cast<float>(ahead.dx), static_cast<float>(ahead.dy)));
}

void LocalBody::area_forgotten() {
    _node = {};  // it leaves with the ground that it stands on
    record = {};
    pending.clear();
    corrections = 0;
    _client.statuses->forget_own();
    gait.begin_anew();
}

void LocalBody::_stand_where_confirmed() {
    pending.clear();
    record.grid_position = _client.me.cell;
    record.cell_slot = _client.me.slot;
}

void LocalBody::predictions_dropped() {
    if (is_here()) _stand_where_confirmed();
}

void LocalBody::arena_admitted(const Cell& cell) {
    Cell& confirmed = _client.me.cell;
    if (!is_here() || confirmed.same_spot(cell)) return;
    confirmed.x = cell.x;
    confirmed.y = cell.y;
    _stand_where_confirmed();
    _client.log("CLIENT_EVENT type=arena_admitted x=%d y=%d", cell.x, cell.y);
}

// --- Every frame, and every update ---

void LocalBody::frame() {
    if (_said_dead_line) _is_cut_off(false);  // once it is over, the log is told of the next one
    if (_said_frozen) _is_frozen();
    if (!_node || !is_here()) return;
    const Cell& cell = record.grid_position;
    const KindRow& kind = Kinds::row(record.kind);
    _node->set_target_cell(cell, _client.footing->height_for(*_node, kind, cell, tread.is_aloft), record.cell_slot);
    _client.footing->step(tread, *_node, kind, cell);
    _node->set_facing(_node->pose().empty() ? facing : Way::NONE);
}

void LocalBody::take_row(const Value& row) {
    if (row["hp"].is_number()) local_health_changed(int_of<int>(row, "hp"), int_of<int>(row, "hpMax"));
    _client.statuses->take_own(row);
    _client.tag->take_own(row);
    _client.carrying->take_own(row);
    _client.wings->take_own(row);
    // Whoever is about to step gets up first, and doesn't rest.
    const bool may_rest = pending.empty() && !_client.wings->awaits_answer();
    if (may_rest) _client.resting->take_own(row);
    if (_node) PersonRow::show(*_node, row, _client, may_rest);
}

// --- What the area says of a move ---

void LocalBody::_handle_ack(const Value& payload) {
    if (!is_here() || text_of(payload, "entityId") != _client.me.id) return;
    const std::int64_t seq = int_of(payload, "seq");
    if (payload["stamina"].is_number()) gait.answered(real_of(payload, "stamina"), flag_of(payload, "running"));
    answered(seq, true, payload);
    if (_reconcile(seq)) way_blocked();
    const Cell& cell = _client.me.cell;
    _client.log("CLIENT_EVENT type=intent_ack seq=%d x=%d y=%d layer=%d", seq, cell.x, cell.y, cell.layer);
}

void LocalBody::_handle_rejection(const Value& payload) {
    if (!is_here() || text_of(payload, "entityId") != _client.me.id) return;
    const std::int64_t seq = int_of(payload, "seq");
    answered(seq, false, payload);
    _reconcile(seq);
    _client.log("CLIENT_EVENT type=intent_rejected seq=%d reason=%s", seq, text_of(payload, "reason"));
    way_blocked();
}

// The body is where the area says, and from there takes the steps again that are still on their way.
bool LocalBody::_reconcile(std::int64_t seq) {
    const Cell before = record.grid_position;
    while (!pending.empty() && pending.front().seq <= seq) pending.pop_front();
    record.grid_position = _client.me.cell;
    record.cell_slot = _client.me.slot;
    for (const Intent& intent : pending) _repeat(intent);

    const Cell& after = record.grid_position;
    if (after.same_spot(before)) return false;
    ++corrections;
    _client.log(
        "CLIENT_EVENT type=reconcile_correction seq=%d predicted_before_x=%d predicted_before_y=%d corrected_x=%d "
        "corrected_y=%d",
        seq, before.x, before.y, after.x, after.y);
    return true;
}

void LocalBody::_repeat(const Intent& intent) {
    if (intent.held) return;
    MoveRules::Mover mover = _mover(record.grid_position);
    mover.flight_level = intent.flight_level;
    const Movement::Verdict end = MoveRules::end_of(mover, {intent.way, intent.jump, intent.running}, _around());
    if (end.result != Movement::OK) return;
    record.grid_position = end.cell;
    record.cell_slot = end.slot;
}
