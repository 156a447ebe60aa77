/*
 * Answers a player's "land_remove": if the land's rules allow it the thing is killed, and either
 * way the player is told the outcome. A peer without a body gets no answer.
 */
#include "server/homes/removals.h"

#include "core/log.h"
#include "rules/homes/land_rules.h"
#include "server/area_server.h"
#include "server/bodies/kills.h"

Removals::Removals(AreaServer& area) : _area(area) {
    area.from_players.on("land_remove", [this](Peer& peer, const Value& payload) {
        _handle_remove(peer, text_of(payload, "entityId"));
    });
}

void Removals::_handle_remove(Peer& peer, const EntityId& thing_id) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body) return;
    ComplexItem* thing = _area.find(thing_id);
    // The null check comes first, since the rule reads fields of the thing.
    const bool may_remove = thing && LandRules::may_remove(_area.config.land_of, body->account_id,
                                                           {thing_id, thing->owner_account_id, thing->is_pet});
    Value result = Value::object({{"entityId", thing_id}, {"ok", may_remove}});
    if (may_remove) {
        // Logged before the kill, while the thing can still be read.
        Log::line("[world %s] %s removes %s (%s)", _area.settings.area_id, body->account_id, thing_id, thing->kind);
        Kills::kill(_area, *thing, "removed");
    } else {
        result.set("reason", thing ? "NO" : "NOT_HERE");
        result.set("message", "That can't be removed");
    }
    _area.outbox.to_peer(peer, "land_remove_result", result);
}
