#include "server/door/tag_doors.h"

#include "core/clock.h"
#include "server/area_server.h"

TagDoors::TagDoors(AreaServer& area) : _area(area) {
    area.from_players.on("tag_portal_ok",
                         [this](Peer& peer, const Value& payload) { _handle_tag_portal_ok(peer, payload); });
}

bool TagDoors::may_leave(const AccountId& account, const Cell& door) const {
    const auto permission = _permissions.find(account);
    return permission != _permissions.end() && permission->second.door == door &&
           Clock::wall_ms() < permission->second.until_unix_ms;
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
