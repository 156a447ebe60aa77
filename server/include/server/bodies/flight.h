// Bodies in a form with wings: how they take off and land.
#pragma once

#include "rules/world/occupancy.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;
struct Intent;

class Flight final : public Feature {
public:
    explicit Flight(AreaServer& area) : _area(area) {}

    // Asked again for what it does already, a body just goes on.
    void apply(ComplexItem& body, const Intent& intent, Occupancy& occupied);

    // Its wings are gone: it comes down where it may, or beside, or else at home.
    void end(ComplexItem& body);
    void lose_wings(const EntityId& body) { _falls[body] = true; }  // as soon as its player has come in

    void add_to_welcome(const ComplexItem& body, RowWriter& welcome) const override;
    void welcomed(Peer& peer, ComplexItem& body) override;

private:
    bool _take_off(ComplexItem& body, const Intent& intent, Occupancy& occupied);
    bool _would_swim_with_full_arms(const ComplexItem& body) const;
    bool _land(ComplexItem& body, const Intent& intent, Occupancy& occupied);

    AreaServer& _area;
    EntityTable<bool> _falls{_area};
};
