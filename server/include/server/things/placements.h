// The things that an area's designers have placed: they stand anew whenever the area opens.
#pragma once

class AreaServer;
class Value;

class Placements {
public:
    explicit Placements(AreaServer& area) : _area(area) {}

    void hydrate(const Value& saved);
    bool elements_laid = false;  // those placed by the designers: once, and never again

private:
    AreaServer& _area;
};
