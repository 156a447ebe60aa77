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
    // Its place in its cell: where nobody is seen, though who has left takes no room.
    int slot_for(const ComplexItem& body, int wanted = 0);
    // Everybody hears where it is now. What it wanted to do next is forgotten.
    void put(ComplexItem& body, const Cell& cell, Rise rise);

private:
    AreaServer& _area;
};
