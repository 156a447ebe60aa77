// One connection of a player. All that is kept for it stands here and ends with it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/value.h"
#include "rules/wire/protocol.h"
#include "server/names.h"

// What the realm has told of the account behind a connection.
struct PeerAccount {
    AccountId id;  // empty until hello
    Value hidden_portals = Value::array();
    Value spells = Value::array();        // that it knows
    Value spell_fills = Value::object();  // by spell
    Value unlocks = Value::array();

    bool may(std::string_view unlock) const;
    bool knows(std::string_view spell) const;
    void learn(const std::string& spell);
    void keep_fills(const std::string& spell, const Value& fills);  // none: those of the book hold again
};

struct Peer {
    PeerId id = 0;
    EntityId body;  // that it drives; empty before hello, and once that body is gone
    PeerAccount account;
    bool takes_placed_apart = false;  // placed things come to it as a book of their own
    bool missed_changes = false;      // of that book, since it reads too slowly

    std::int64_t connected_ms = 0;
    std::int64_t heard_ms = 0;    // 0: never yet
    std::int64_t hang_up_ms = 0;  // 0: it may stay
    Protocol::Budget frames, bytes;
    std::size_t tick_bytes = 0;  // heard in this tick
    Protocol::Budget messages;

    struct Traffic {
        std::int64_t frames_sent = 0, frames_lost = 0;
        std::int64_t bytes_sent = 0, bytes_received = 0;
        bool loss_logged = false;  // of this run of losses
    } traffic;

    bool is_bound() const { return !body.empty(); }
};
