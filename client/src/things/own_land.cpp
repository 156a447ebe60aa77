#include "client/things/own_land.h"

#include <utility>

#include "client/area/entities.h"
#include "client/area/land_view.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/session/account_session.h"
#include "client/things/carrying.h"
#include "rules/homes/land_rules.h"
#include "rules/things/kinds.h"

OwnLand::OwnLand(ClientMain& client) : _client(client) {
    client.events.arrived.connect([this] {
        const bool is_own = in_own_land();
        if (std::exchange(_was_own, is_own) != is_own) _client.log("CLIENT_EVENT type=own_land on=%s", is_own);
        own_land_changed(is_own);
    });
    client.game.messages.on("land_remove_result", [this](const Value& payload) {
        const bool ok = flag_of(payload, "ok");
        const std::string& message = text_of(payload, "message");
        _client.log("CLIENT_EVENT type=land_remove_result entityId=%s ok=%s reason=%s", text_of(payload, "entityId"),
                    ok, text_of(payload, "reason"));
        if (!ok) _client.carrying->carry_resolved(false, "remove", message.empty() ? "That can't be removed" : message);
    });
}

bool OwnLand::in_own_land() const { return LandRules::is_owner(_client.area.land_of, _client.session.account().id); }

// --- Doors ---

bool OwnLand::walk_onto_portal(const Cell& cell) { return _client.controls->tap_walk.go_to(cell); }

Value OwnLand::land_portal_door_at(const Cell& cell) const {
    for (const auto& [id, thing] : _client.entities->all)
        if (!thing.kind->door.empty() && thing.cell == cell) return LandView::door_meta(thing);
    return {};
}

// --- What can go again ---

bool OwnLand::request_land_remove(const EntityId& thing) {
    if (thing.empty() || !in_own_land()) return false;
    _client.log("CLIENT_EVENT type=land_remove entityId=%s", thing);
    return _client.game.send("land_remove", Value::object({{"entityId", thing}}));
}

void OwnLand::mark(const EntityNode& thing) {
    unmark();
    _ring = _client.scene->entities_root().add(LandView::remove_ring());
    _ring->set_position(thing.position() + glm::vec3(0, LandView::REMOVE_RING_LIFT, 0));
}

void OwnLand::unmark() {
    if (_ring) _ring->free_now();
}
