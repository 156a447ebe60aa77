// Doors that bodies step onto: those in the ground, and the portals to lands that stand there.
#pragma once

#include "rules/world/cell.h"

class AreaServer;
struct ComplexItem;

class Doors {
public:
    explicit Doors(AreaServer& area) : _area(area) {}

    // Refused, it comes back to where it stepped from.
    void step_onto(ComplexItem& body, const Cell& from);

private:
    AreaServer& _area;
};
