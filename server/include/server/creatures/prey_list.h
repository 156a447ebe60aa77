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
    // Who comes back to his body sees nothing yet: until he does something he is not struck, and strikes nobody.
    bool is_spared(const EntityId& body) const;
    void has_acted(const EntityId& body) { _spared_until_ms.erase(body); }

    void came_in(const Peer& peer, ComplexItem& body, const JoinGrant* grant) override;
    void unpack(ComplexItem& thing, const Value& record) override;
    void peer_gone(const Peer& peer) override;

private:
    AreaServer& _area;
    std::int64_t _tick = -1;
    std::vector<Prey> _prey;
    EntityTable<std::int64_t> _spared_until_ms{_area};
    EntityTable<bool> _new_here{_area};  // through a door, and not greeted yet
};
