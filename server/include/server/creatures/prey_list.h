// All whom creatures hunt, as they stand in this tick.
#pragma once

#include <cstdint>
#include <vector>

#include "rules/creatures/hunt_rules.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

class PreyList final : public Feature {
public:
    explicit PreyList(AreaServer& area) : _area(area) {}

    const std::vector<Prey>& now();
    void has_acted(const EntityId& body) { _back.erase(body); }  // other than by a step

    void came_in(const Peer& peer, ComplexItem& body, const JoinGrant* grant) override;
    void unpack(ComplexItem& thing, const Value& record) override;
    void peer_gone(const Peer& peer) override;

private:
    // Who comes back to his body sees nothing yet, and is as good as away until he does something.
    struct Back {
        Cell at;
        std::int64_t until_ms = 0;
    };
    bool _is_spared(const ComplexItem& body) const;

    AreaServer& _area;
    std::int64_t _tick = -1;
    std::vector<Prey> _prey;
    EntityTable<Back> _back{_area};
    EntityTable<bool> _new_here{_area};  // through a door, and not greeted yet
};
