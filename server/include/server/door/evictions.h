// Bodies that the director calls away: their account is gone, or it plays elsewhere.
#pragma once

#include "core/value.h"

class AreaServer;

class Evictions {
public:
    explicit Evictions(AreaServer& area);

private:
    void _drop_body(const Value& payload);

    AreaServer& _area;
};
