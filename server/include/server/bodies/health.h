// The health of bodies: what hurts them, lava first of all, and how players mend.
#pragma once

#include <cstdint>
#include <string_view>

#include "rules/things/complex_item.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

class Health final : public Feature {
public:
    explicit Health(AreaServer& area) : _area(area) {}

    void tick();

    struct Damage {
        int dealt = 0;   // off its health
        int soaked = 0;  // by a shield
    };
    // The one way in which health is lost. Who has none left dies by the caller's hand.
    Damage take_damage(ComplexItem& victim, int amount, const EntityId& by = {});
    void hurt_player(ComplexItem& body, int damage, std::string_view cause);  // to death, if need be

    void touch_ground(ComplexItem& body);  // after a step, a landing, or a change of the ground
    bool burns(const EntityId& body) const { return _lava_due_ms.contains(body); }
    void heal_within(const ComplexItem& body, std::int64_t ms);  // the next point comes no later
    void forget(const EntityId& body);

    void came_in(const Peer& peer, ComplexItem& body, const JoinGrant* grant) override;

private:
    void _burn_who_stands(std::int64_t now_ms);
    void _mend(std::int64_t now_ms);

    AreaServer& _area;
    EntityTable<std::int64_t> _lava_due_ms{_area};
    EntityTable<std::int64_t> _heal_due_ms{_area};
};
