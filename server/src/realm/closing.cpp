#include "server/realm/closing.h"

#include "core/clock.h"
#include "core/log.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/realm/snapshots.h"

namespace {

std::string_view words_for(std::string_view reason, std::string_view why) {
    if (reason == "director_lost") return "This place lost touch with the realm — you'll be brought back.";
    if (why == "reshaped") return "This place has been reshaped — hold on, you'll be brought back into the new one.";
    return "This place is closing for a moment — you'll be brought back.";
}

}  // namespace

void Closing::announce(std::string_view reason, std::string_view why) {
    if (is_announced()) return;
    _notice = Value::object({{"reason", reason}, {"message", words_for(reason, why)}, {"why", why}});
    for (auto& [id, peer] : _area.channel->peers) tell(peer);
    Log::line("[world %s] area_closing (%s) sent to %d peer(s)", _area.settings.area_id, reason,
              _area.channel->peers.size());
}

void Closing::tell(Peer& peer) { _area.outbox.to_peer(peer, "area_closing", _notice); }

void Closing::end_after_grace(int code, std::string_view reason) {
    _code = code;
    _reason = reason;
    if (!_end_ms) _end_ms = Clock::now_ms() + GRACE_MS;
}

void Closing::tick() {
    if (!_end_ms || Clock::now_ms() < *_end_ms) return;
    // Somebody has come in since the last state was kept.
    if (_reason == "shutdown" && _area.snapshots->is_final_waiting()) return;
    _end_ms.reset();
    _area.finish(_code, _reason);
}
