// The game socket and everybody on it: who may come in, how much they may say, and who is hung up on.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "core/ordered_map.h"
#include "server/door/peer.h"
#include "server/lines.h"

class AreaServer;

class PlayerChannel {
public:
    static constexpr std::int64_t HELLO_TIMEOUT_MS = 15'000;
    static constexpr std::int64_t SILENCE_MS = 90'000;
    static constexpr int FRAMES_PER_SEC = 60;
    static constexpr int BYTES_PER_SEC = 256 * 1024;
    // In one tick, so much is read of each, and so much more of all together: the rest would hold everybody up.
    static constexpr std::size_t TICK_BYTES = 4 * 1024, TICK_BYTES_OF_ALL = 256 * 1024;
    static constexpr int MESSAGES_PER_SEC = 20;
    static constexpr int OVER_BUDGET_STRIKES = 3;
    static constexpr std::int64_t LATEST_MS = 250;  // beyond what the player's line takes at its best
    static constexpr std::int64_t REFUSED_GRACE_MS = 300;
    static constexpr std::int64_t HANG_UP_GRACE_MS = 1500;  // the last words reach the player first

    explicit PlayerChannel(AreaServer& area);

    bool open(int port);  // false: the area has finished for want of its port
    void close();
    void poll();   // hears everybody
    void sweep();  // hangs up on those whose time has come

    OrderedMap<PeerId, Peer> peers;  // in the order of connection; those refused are not among them

    Peer* driver_of(const EntityId& body);
    Peer* peer_of(const AccountId& account);  // that drives a body

    // The peer lets go of its account. The body stays, away, until the player comes back.
    void leave_body(Peer& peer);
    void drop(Peer& peer, std::string_view why);
    void hang_up_later(Peer& peer, std::string_view why);

    Net::Error send(PeerId peer, const SharedText& frame);
    // Whether the player's line gets everything through in time, as the marks behind it tell.
    bool keeps_up(PeerId peer) const;
    void mark(PeerId peer);
    bool is_open() const { return _line != nullptr; }

private:
    void _welcome(PeerId id, std::string_view origin);
    void _forget(Peer& peer);
    void _hear(Peer& peer, const std::string& frame);
    bool _within_budget(Peer& peer, Protocol::Budget& budget, int limit, std::string_view counted, int more = 1);
    bool _has_time_for(Peer& peer, std::size_t bytes);
    void _sweep_silent(std::int64_t now_ms);

    AreaServer& _area;
    std::unique_ptr<PlayerLine> _line;
    std::size_t _tick_bytes = 0;              // of those who say more than their part
    std::map<PeerId, std::int64_t> _refused;  // when each is hung up
};
