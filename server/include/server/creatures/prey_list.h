// All whom creatures hunt, as they stand in this tick.
#pragma once

#include <cstdint>
#include <vector>

#include "rules/creatures/hunt_rules.h"

class AreaServer;

class PreyList {
public:
    explicit PreyList(AreaServer& area) : _area(area) {}

    const std::vector<Prey>& now();

private:
    AreaServer& _area;
    std::int64_t _tick = -1;
    std::vector<Prey> _prey;
};
