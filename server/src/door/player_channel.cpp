#include "server/door/player_channel.h"

#include <utility>

#include "core/clock.h"
#include "core/log.h"
#include "server/area_server.h"
#include "server/feature.h"
#include "server/realm/closing.h"
#include "server/realm/presence.h"
#include "server/tick_report.h"

PlayerChannel::PlayerChannel(AreaServer& area) : _area(area) {
    area.from_players.on("ping", {.while_dying = true},
                         [this](Peer& peer, const Value&) { _area.outbox.to_peer(peer, "pong"); });
}

bool PlayerChannel::open(int port) {
    Lines::Listening listening = _area.lines.to_players(port);
    _line = std::move(listening.line);
    if (!_line) {
        Log::error("[world %s] failed to start game server on port %d: %d. %s", _area.settings.area_id, port,
                   listening.error,
                   listening.error == Net::Error::BAD_ADDRESS ? "Ports end at 65535"
                                                              : "Another program has it, or it is kept for root");
        return false;
    }
    Log::line("[world %s] game channel listening on ws://127.0.0.1:%d", _area.settings.area_id, port);
    return true;
}

void PlayerChannel::close() { _line.reset(); }

Net::Error PlayerChannel::send(PeerId peer, const SharedText& frame) {
    return _line ? _line->send(peer, frame) : Net::Error::NOT_OPEN;
}

void PlayerChannel::mark(PeerId peer) {
    if (_line) _line->mark(peer);
}

bool PlayerChannel::keeps_up(PeerId peer) const { return _line && _line->keeps_up(peer, LATEST_MS); }

Peer* PlayerChannel::driver_of(const EntityId& body) {
    for (auto& [id, peer] : peers)
        if (peer.is_bound() && peer.body == body) return &peer;
    return nullptr;
}

Peer* PlayerChannel::peer_of(const AccountId& account) {
    if (account.empty()) return nullptr;
    for (auto& [id, peer] : peers)
        if (peer.is_bound() && peer.account.id == account) return &peer;
    return nullptr;
}

void PlayerChannel::poll() {
    if (!_line) return;
    _line->poll();
    _tick_bytes = 0;
    for (auto& [id, peer] : peers) peer.tick_bytes = 0;
    const auto readable = peers.keep_erased();  // a handler may drop the very peer that it hears
    while (_line) {
        const std::optional<SocketServer::Event> event = _line->next();
        if (!event) return;
        if (event->what == SocketServer::Event::CONNECTED) {
            _welcome(event->peer, event->text);
        } else if (event->what == SocketServer::Event::DISCONNECTED) {
            _refused.erase(event->peer);
            if (Peer* peer = peers.find(event->peer)) _forget(*peer);
        } else if (Peer* peer = peers.find(event->peer)) {
            _hear(*peer, event->text);
        }
    }
}

void PlayerChannel::_welcome(PeerId id, std::string_view origin) {
    if (_area.settings.only_local_pages && !SocketServer::is_from_here(origin)) {
        Log::line("[world %s] peer %d refused — a page of %s", _area.settings.area_id, id, origin);
        return _line->hang_up(id);
    }
    const auto here = static_cast<int>(peers.size());
    if (here >= _area.settings.max_peers) {
        Log::line("[world %s] peer %d refused — Area full at %d peer(s)", _area.settings.area_id, id, here);
        _line->send(id, _area.outbox.frame("error", R"({"code":"AREA_FULL","message":)"
                                                    R"("This place is full right now — try again shortly."})"));
        _refused[id] = Clock::now_ms() + REFUSED_GRACE_MS;
        return;
    }
    Peer& peer = peers[id];
    peer.id = id;
    peer.connected_ms = Clock::now_ms();
    mark(id);
    Log::line("[world %s] peer %d connected (%d peer(s))", _area.settings.area_id, id, peers.size());
    _area.wake(Text::format("peer %d connected", id));
}

void PlayerChannel::_hear(Peer& peer, const std::string& frame) {
    if (frame.size() > Protocol::MAX_FRAME_BYTES)
        return drop(peer, Text::format("frame of %d bytes (cap %d)", frame.size(), Protocol::MAX_FRAME_BYTES));
    peer.traffic.bytes_received += static_cast<std::int64_t>(frame.size());
    _area.report->traffic.bytes_received += static_cast<std::int64_t>(frame.size());
    if (!_within_budget(peer, peer.frames, FRAMES_PER_SEC, "frames") ||
        !_within_budget(peer, peer.bytes, BYTES_PER_SEC, "bytes", static_cast<int>(frame.size())) ||
        !_has_time_for(peer, frame.size()))
        return;

    const Protocol::Message message = Protocol::decode(frame);
    if (!message.ok) {
        const Value error = Value::object({{"code", message.error.code}, {"message", message.error.message}});
        if (message.error.code != "UNSUPPORTED_VERSION") {
            _area.outbox.to_peer(peer, "error", error);
            return;
        }
        // In words that a program of that version understands.
        _area.outbox.send(
            peer, std::make_shared<const std::string>(Protocol::encode_at(message.v, "error", message.id, error)));
        return;
    }
    peer.heard_ms = Clock::now_ms();

    const PlayerMessages::Entry* entry = _area.from_players.find(message.type);
    const PlayerMessages::Traits traits = entry ? entry->traits : PlayerMessages::Traits();
    if (!traits.has_own_budget && !_within_budget(peer, peer.messages, MESSAGES_PER_SEC, "messages")) return;
    if (_area.closing->is_announced() && message.type == "hello") return _area.closing->tell(peer);
    if (_area.is_sealed() && message.type != "ping") return;
    if (!traits.while_dying && peer.is_bound() && _area.doing(peer.body).dying) return;
    if (!entry)
        return _area.outbox.refuse(peer, "UNKNOWN_TYPE", Text::format("unknown message type \"%s\"", message.type));
    entry->handle(peer, message.payload);
}

bool PlayerChannel::_within_budget(Peer& peer, Protocol::Budget& budget, int limit, std::string_view counted,
                                   int more) {
    if (Protocol::within_budget(budget, Clock::now_ms(), limit, more)) return true;
    if (budget.strikes >= OVER_BUDGET_STRIKES)
        drop(peer, Text::format("over %d %s/s for %d seconds running", limit, counted, OVER_BUDGET_STRIKES));
    return false;
}

bool PlayerChannel::_has_time_for(Peer& peer, std::size_t bytes) {
    peer.tick_bytes += bytes;
    if (peer.tick_bytes <= TICK_BYTES) return true;
    _tick_bytes += bytes;
    return _tick_bytes <= TICK_BYTES_OF_ALL;
}

void PlayerChannel::leave_body(Peer& peer) {
    ComplexItem* body = _area.body_of(peer);
    if (!body) peer.body.clear();
    // Once the last state is taken, who leaves no longer changes it: a body saved without a time is away anyhow.
    if (body && !body->account_id.empty() && !_area.is_sealed()) body->away_at_unix_ms = Clock::wall_ms();
    for (Feature* feature : _area.features) feature->peer_gone(peer);
    peer.body.clear();
    peer.account = {};
    peer.takes_placed_apart = false;
}

void PlayerChannel::_forget(Peer& peer) {
    const auto dash = [](const std::string& text) { return text.empty() ? "-" : text; };
    Log::line("[world %s] peer %d disconnected (entity=%s account=%s%s)", _area.settings.area_id, peer.id,
              dash(peer.body), dash(peer.account.id), peer.hang_up_ms ? " — was departing" : "");
    const auto readable = peers.keep_erased();
    peers.erase(peer.id);
    leave_body(peer);
    _area.presence->tell_now();
}

void PlayerChannel::drop(Peer& peer, std::string_view why) {
    if (!peers.contains(peer.id)) return;
    Log::line("[world %s] peer %d dropped — %s", _area.settings.area_id, peer.id, why);
    if (_line) _line->hang_up(peer.id);
    _forget(peer);
}

void PlayerChannel::hang_up_later(Peer& peer, std::string_view why) {
    if (!peers.contains(peer.id)) return;
    if (!peer.hang_up_ms) peer.hang_up_ms = Clock::now_ms() + HANG_UP_GRACE_MS;
    Log::line("[world %s] peer %d: hanging up in %d ms — %s", _area.settings.area_id, peer.id, HANG_UP_GRACE_MS, why);
}

void PlayerChannel::sweep() {
    const std::int64_t now_ms = Clock::now_ms();
    std::erase_if(_refused, [&](const auto& refused) {
        if (now_ms < refused.second) return false;
        if (_line) _line->hang_up(refused.first);
        return true;
    });
    for (auto& [id, peer] : peers) {
        if (!peer.hang_up_ms || now_ms < peer.hang_up_ms) continue;
        if (_line) _line->hang_up(id);
        _forget(peer);
    }
    _sweep_silent(now_ms);
}

void PlayerChannel::_sweep_silent(std::int64_t now_ms) {
    for (auto& [id, peer] : peers) {
        const bool is_stranger = peer.account.id.empty() && !peer.is_bound() && !peer.hang_up_ms;
        if (is_stranger && now_ms - peer.connected_ms > HELLO_TIMEOUT_MS) {
            drop(peer, Text::format("no hello within %d ms", HELLO_TIMEOUT_MS));
            continue;
        }
        if (!peer.heard_ms) peer.heard_ms = now_ms;
        const std::int64_t silence_ms = now_ms - peer.heard_ms;
        if (silence_ms > SILENCE_MS) drop(peer, Text::format("silent for %d ms (body stays)", silence_ms));
    }
}
