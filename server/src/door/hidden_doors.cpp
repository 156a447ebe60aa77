#include "server/door/hidden_doors.h"

#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/view/area_payload.h"

HiddenDoors::HiddenDoors(AreaServer& area) : _area(area) {
    area.from_director.on("hidden_portals", [this](const Value& payload) { _hide(payload); });
}

void HiddenDoors::_hide(const Value& payload) {
    const AccountId& account = text_of(payload, "accountId");
    if (account.empty()) return;
    for (auto& [id, peer] : _area.channel->peers) {
        if (peer.account.id != account) continue;
        peer.account.hidden_portals = payload["cells"].items();
        _area.outbox.to_peer(peer, "portals_update",
                             Value::object({{"portals", AreaPayload::portals_for(_area, peer)}}));
    }
}
