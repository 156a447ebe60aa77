// What players want their bodies to do next: steps, jumps, wings. One of each body is done in a tick; what comes a
// little early waits, since no line is steady.
#pragma once

#include <cstdint>
#include <deque>
#include <string_view>

#include "core/value.h"
#include "rules/world/cell.h"
#include "server/entity_table.h"

class AreaServer;
struct Peer;

struct Intent {
    enum What : std::uint8_t { STEP, JUMP, TAKE_OFF, LAND };

    What what = STEP;
    Way way = Way::NONE;
    std::int64_t seq = 0;  // the player's own number, for the answer
    bool running = false;
};

class Intents {
public:
    explicit Intents(AreaServer& area);

    void apply();

    void refuse(const EntityId& body, std::int64_t seq, std::string_view reason, std::string_view message = {});
    void refuse_waiting(const EntityId& body, std::string_view reason);
    void forget(const EntityId& body) { _queues.erase(body); }  // something else has moved it

private:
    void _queue(Intent::What what, Peer& peer, const Value& payload);

    AreaServer& _area;
    EntityTable<std::deque<Intent>> _queues{_area};  // bodies are served in the order in which theirs began
};
