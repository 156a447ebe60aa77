// Bodies in a form with wings: how they take off and land.
#pragma once

#include "rules/world/occupancy.h"

class AreaServer;
struct ComplexItem;
struct Intent;

class Flight {
public:
    explicit Flight(AreaServer& area) : _area(area) {}

    // Asked again for what it does already, a body just goes on.
    void apply(ComplexItem& body, const Intent& intent, Occupancy& occupied);

private:
    bool _take_off(ComplexItem& body, const Intent& intent, Occupancy& occupied);
    bool _land(ComplexItem& body, const Intent& intent, Occupancy& occupied);

    AreaServer& _area;
};
