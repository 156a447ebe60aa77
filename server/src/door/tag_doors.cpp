#include "server/door/tag_doors.h"

#include "core/clock.h"
#include "core/text.h"
#include "rules/rounds/tag_rules.h"
#include "server/area_server.h"
#include "server/bodies/intents.h"
#include "server/bodies/spot.h"
#include "server/rounds/tag_game.h"

TagDoors::TagDoors(AreaServer& area) : _area(area) {
    area.from_players.on("tag_portal_ok",
                         [this](Peer& peer, const Value& payload) { _handle_tag_portal_ok(peer, payload); });
}

bool TagDoors::may_leave(const AccountId& account, const Cell& door) const {
    const auto permission = _permissions.find(account);
    return permission != _permissions.end() && permission->second.door == door &&
           Clock::wall_ms() < permission->second.until_unix_ms;
}

bool TagDoors::turns_back(ComplexItem& body, const Cell& from) {
    const Cell door = body.grid_position;
    const Portal* portal = _area.grid.get_portal(door);
    if (!_area.config.tag || !portal || portal->dest_tag) return false;
    const TagGame& game = *_area.tag_game;
    const TagRules::Door verdict = TagRules::door_verdict({.plays = game.plays(body.account_id),
                                                           .is_it = game.is_it(body.account_id),
                                                           .others = game.others(body.account_id),
                                                           .allowed = may_leave(body.account_id, door)});
    if (verdict == TagRules::Door::GO) return false;

    body.grid_position = from;
    ++_area.comings;  // whoever steps after it looks anew at who stands where
    _area.occupied_cells();
    const bool is_it = verdict == TagRules::Door::BLOCK;
    Value told = whereabouts(body);
    told.set("reason", is_it ? "TAG_IT" : "TAG_CONFIRM");
    told.set("message", is_it ? "You're it! Tag someone before you leave the tag lands."
                              : Text::format("Going through to %s takes you out of the tag game.", portal->dest_name));
    told.set("portal", spot_on_layer(door));
    told.set("name", portal->dest_name);
    _area.outbox.to_driver_of(body.id, "portal_blocked", told);
    _area.intents->refuse_waiting(body.id, "TAG_DOOR");
    return true;
}

void TagDoors::_handle_tag_portal_ok(Peer& peer, const Value& payload) {
    const ComplexItem* body = _area.body_of(peer);
    if (!body || body->account_id.empty()) return;
    const bool has_numbers =
        payload["x"].real() && payload["y"].real() && (!payload.has("layer") || payload["layer"].real());
    if (!has_numbers) return _area.outbox.refuse(peer, "BAD_PAYLOAD", "tag_portal_ok needs x and y numbers");
    const Cell& at = body->grid_position;
    const Cell door{int_of<int>(payload, "x", -1), int_of<int>(payload, "y", -1),
                    int_of<int>(payload, "layer", at.layer)};
    if (door.layer != at.layer || !_area.grid.is_portal(door) || chebyshev(door, at) > 1)
        return _area.outbox.refuse(peer, "BAD_PAYLOAD", "that is not a door beside you");
    const std::int64_t now_ms = Clock::wall_ms();
    std::erase_if(_permissions, [&](const auto& entry) { return entry.second.until_unix_ms <= now_ms; });
    _permissions[body->account_id] = {door, now_ms + OK_MS};
}
