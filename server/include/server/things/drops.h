// What creatures leave on the ground as they fall.
#pragma once

#include "core/random.h"

class AreaServer;
struct ComplexItem;

class Drops {
public:
    explicit Drops(AreaServer& area) : _area(area) {}

    void fall_from(const ComplexItem& fallen);

private:
    AreaServer& _area;
    Random _random = Random::from_entropy();
};
