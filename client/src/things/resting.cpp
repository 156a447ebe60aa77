#include "client/things/resting.h"

#include <utility>

#include "area/told_cell.h"
#include "client/area/deaths.h"
#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/area/person_row.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/things/wings.h"
#include "rules/bodies/rest_rules.h"
#include "rules/things/placement_rules.h"

Resting::Resting(ClientMain& client) : _client(client) {
    client.game.messages.on("pose_set", [this](const Value& payload) { _hear(payload); });
    const auto forget = [this] {
        _pose.clear();
        _on = {};
        _stood_at.reset();
    };
    client.events.arrived.connect(forget);
    client.deaths->local_died.connect([forget](bool) { forget(); });
}

std::string_view Resting::rest_offer(std::string_view kind, bool is_taken, std::string_view form) {
    return is_taken || !(form.empty() || form == "player") ? "" : RestRules::action_of(kind);
}

std::string_view Resting::offer_of(const EntityId& id, const Entity& thing) const {
    return thing.is_afloat ? "" : rest_offer(thing.look.kind, _is_taken(id), _client.wings->form());
}

bool Resting::_is_taken(const EntityId& thing) const {
    for (const auto& [id, other] : _client.entities->all)
        if (other.rests_on == thing) return true;
    return thing == _on.id;
}

// --- Getting up ---

std::optional<Cell> Resting::_stand_cell() const {
    return RestRules::stand_cell(*_client.area.grid, _from, {_on.kind, _on.anchor, _on.facing},
                                 _client.footing->taken_by_others());
}

Cell Resting::steps_from() const {
    const Cell& here = _client.body->record.grid_position;
    return is_resting() ? _stand_cell().value_or(here) : here;
}

Way Resting::way_back() const {
    const Cell from = steps_from();
    for (const Cell& cell : PlacementRules::cells_facing(_on.kind, _on.anchor, _on.facing))
        if (const Way way = way_of(cell - from); way != Way::NONE) return way;
    return Way::NONE;
}

void Resting::stand_up_locally() {
    if (!is_resting()) return;
    LocalBody& body = *_client.body;
    _stood_at = _stand_cell();
    _pose.clear();
    _on = {};
    if (_stood_at) {
        _client.me.cell = body.record.grid_position = *_stood_at;
        _client.me.slot = body.record.cell_slot = 0;
    }
    if (PersonNode* const node = body.node()) PersonRow::stand_up(*node);
    const Cell& cell = body.record.grid_position;
    _client.log("CLIENT_EVENT type=pose pose= x=%d y=%d", cell.x, cell.y);
}

// --- What the area says ---

void Resting::_hear(const Value& told) {
    OwnBody& me = _client.me;
    if (!_client.body->is_here() || text_of(told, "entityId") != me.id) return;
    const std::string& pose = text_of(told, "pose");
    const Cell cell{int_of<int>(told, "x", me.cell.x), int_of<int>(told, "y", me.cell.y),
                    int_of<int>(told, "layer", me.cell.layer)};
    const auto stood_at = std::exchange(_stood_at, std::nullopt);
    if (pose.empty() && !is_resting() && stood_at == cell)
        return _client.log("CLIENT_EVENT type=pose pose= x=%d y=%d (as predicted)", cell.x, cell.y);

    if (!pose.empty()) {
        _from = {int_of<int>(told, "fromX", me.cell.x), int_of<int>(told, "fromY", me.cell.y), cell.layer};
        _client.controls->approach.give_up();
    }
    me.cell = cell;
    me.slot = int_of<int>(told, "slot");
    _client.drop_predictions();
    _client.game.channel.on_intents_dropped();
    _settle(told);
    _client.log("CLIENT_EVENT type=pose pose=%s x=%d y=%d", pose, cell.x, cell.y);
}

void Resting::take_own(const Value& row) {
    const std::string& pose = row["poseOn"].is_object() ? text_of(row, "pose") : "";
    if (pose == _pose && text_of(row["poseOn"], "id") == _on.id) return;
    if (!pose.empty()) {  // frozen on the way up, say: it has never left its seat
        _client.me.cell = cell_of(row);
        _client.me.slot = 0;
        _client.drop_predictions();
    }
    _settle(row);
    _client.log("CLIENT_EVENT type=pose_sync pose=%s", pose);
}

void Resting::_settle(const Value& told) {
    const Value& on = told["poseOn"];
    _pose = on.is_object() ? text_of(told, "pose") : "";
    _on = {};
    if (is_resting()) {
        _on = {text_of(on, "id"),
               text_of(on, "kind"),
               {int_of<int>(on, "x"), int_of<int>(on, "y"), _client.me.cell.layer},
               way_named(text_of(on, "facing"))};
        _client.body->facing = RestRules::body_facing(_on.kind, _on.facing);
    }
    if (PersonNode* const node = _client.body->node()) PersonRow::show_rest(*node, told, _client);
}
