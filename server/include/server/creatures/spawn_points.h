// Spawn Points that players made on their own land: each lets out its brood one by one, and takes it along as it goes.
#pragma once

#include <cstdint>

#include "core/value.h"
#include "server/cadence.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

class SpawnPoints final : public Feature {
public:
    explicit SpawnPoints(AreaServer& area) : _area(area) {}

    void hydrate(const Value& saved);
    void tick(std::int64_t elapsed_us);
    bool is_brood(const EntityId& creature) const { return _point_of.contains(creature); }

    void save(Value& state) const override;
    void entity_gone(const ComplexItem& thing) override;

private:
    void _let_out(const ComplexItem& point);

    AreaServer& _area;
    EntityTable<EntityId> _point_of{_area};     // by creature
    EntityTable<std::int64_t> _next_ms{_area};  // by point
    Cadence _cadence{500'000};
};
