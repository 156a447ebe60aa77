// Portals to lands and out of them, where they stand. Whoever steps onto one goes through.
#pragma once

#include "rules/world/spot.h"
#include "server/entity_table.h"

class AreaServer;
struct ComplexItem;

class LandPortals {
public:
    explicit LandPortals(AreaServer& area) : _area(area) {}

    void note(const ComplexItem& thing);  // it stands here from now on
    const ComplexItem* at(const Cell& cell) const;
    SpotSet spots_on(int layer) const;

private:
    AreaServer& _area;
    EntityTable<Cell> _standing{_area};
};
