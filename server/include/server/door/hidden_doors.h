// Doors that some players don't see yet.
#pragma once

#include "core/value.h"

class AreaServer;

class HiddenDoors {
public:
    explicit HiddenDoors(AreaServer& area);

private:
    void _hide(const Value& payload);

    AreaServer& _area;
};
