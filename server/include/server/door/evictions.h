// Bodies that the director calls away: their account is gone, or it plays elsewhere.
#pragma once

#include "core/value.h"
#include "server/names.h"

class AreaServer;

class Evictions {
public:
    explicit Evictions(AreaServer& area);

private:
    void _drop_body(const Value& payload);
    void _call_body(const AccountId& account);

    AreaServer& _area;
};
