// Bodies that sit on chairs and lie in beds.
#pragma once

#include <string>
#include <string_view>

#include "rules/things/complex_item.h"
#include "rules/world/occupancy.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

class Resting final : public Feature {
public:
    explicit Resting(AreaServer& area);

    std::string_view pose_of(const EntityId& body) const;          // empty when it stands
    const ComplexItem* who_rests_on(const EntityId& thing) const;  // nothing when it is free
    const Cell* sat_down_from(const EntityId& body) const;         // nothing when it stands

    // A blow, death or another shape gets it up: what it wanted to do next is forgotten.
    void get_up(ComplexItem& body);
    void get_up_quietly(ComplexItem& body);  // its player won't look, or hears of it anyway
    // Its next step begins where it gets up.
    void get_up_to_step(ComplexItem& body, Occupancy& occupied);

    void add_to_row(const ComplexItem& thing, WireRow& row) const override;
    void welcomed(Peer& peer, ComplexItem& body) override;
    void peer_gone(const Peer& peer) override;

private:
    struct Rest {
        std::string pose;
        EntityId on;
        Cell from;
    };
    void _handle_rest(Peer& peer, const EntityId& thing_id);
    void _settle(ComplexItem& body, const ComplexItem& thing);
    // Nothing once the thing has gone or was turned, or the body was moved.
    const Rest* _rest_of(const EntityId& body) const;
    bool _stand_up(ComplexItem& body, Occupancy& occupied);
    void _tell_resting(const ComplexItem& body, const Rest& rest);
    void _tell_standing(const ComplexItem& body);

    AreaServer& _area;
    EntityTable<Rest> _rests{_area};
};
