#include "server/realm/presence.h"

#include <set>

#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/realm/control_link.h"
#include "server/rounds/arenas.h"

void Presence::tick(std::int64_t elapsed_us) {
    if (_area.director->is_registered() && _cadence.beats(elapsed_us)) tell_now();
}

void Presence::tell_now() {
    if (!_area.director->is_registered()) return;
    _cadence.restart();
    _area.outbox.to_director("area_presence", now());
}

Value Presence::now() const {
    Value accounts = Value::array();
    std::set<AccountId> listed;
    for (const auto& [id, peer] : _area.channel->peers)
        if (peer.is_bound() && !peer.account.id.empty() && listed.insert(peer.account.id).second)
            accounts.push(peer.account.id);
    Value now = Value::object({{"connectedPeers", _area.channel->peers.size()}, {"boundAccounts", accounts}});
    if (!_area.arenas->rings.empty()) now.set("busy", true);
    return now;
}
