// All that leaves the area: to one player, to all of them, to the director. Each answers whether it went.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"
#include "rules/wire/protocol.h"
#include "server/names.h"

class AreaServer;
struct Peer;

class Outbox {
public:
    explicit Outbox(AreaServer& area) : _area(area) {}

    bool to_peer(Peer& peer, std::string_view type, const Value& payload = Value::object());
    // To the player who drives that body, if any does.
    bool to_driver_of(const EntityId& body, std::string_view type, const Value& payload = Value::object());
    // How many it reached.
    int to_all(std::string_view type, const Value& payload = Value::object());
    // Whoever drives a body here, and whoever waits at a door: it may stay closed.
    bool hears_all(const Peer& peer) const;
    std::int64_t told_to_all() const { return _told_to_all; }  // how many messages, ever
    void refuse(Peer& peer, std::string_view code, std::string_view message) {
        to_peer(peer, "error", Value::object({{"code", code}, {"message", message}}));
    }

    // Lost while the link is down. What the director must not miss goes through the link's own `ask` and `tell`.
    bool to_director(std::string_view type, Value payload = Value::object());
    // An acknowledgement names the area and carries no token.
    bool acknowledge(std::string_view type, Value payload);
    // With the area's name and token, unless it speaks for another one.
    Value signed_by_area(Value payload) const;

    // One message for many peers, around a payload that is JSON already.
    SharedText frame(std::string_view type, std::string_view payload_json);
    // The one way out to a player: every frame is counted here.
    bool send(Peer& peer, const SharedText& frame);

    std::string next_id();

private:
    AreaServer& _area;
    std::optional<Protocol::MessageIds> _ids;
    std::int64_t _told_to_all = 0;
};
