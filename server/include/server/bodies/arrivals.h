// What a cell does to whoever arrives on it, and bodies that are put on one.
#pragma once

#include "rules/world/cell.h"

class AreaServer;
struct ComplexItem;

enum class Rise : bool { NO, YES };  // after a death

class Arrivals {
public:
    explicit Arrivals(AreaServer& area) : _area(area) {}

    void step(ComplexItem& body, const Cell& from);  // or jump, swim, fly there
    void land(ComplexItem& body);                    // from the air
    // Everybody hears where it is now. What it wanted to do next is forgotten.
    void put(ComplexItem& body, const Cell& cell, Rise rise);

private:
    AreaServer& _area;
};
