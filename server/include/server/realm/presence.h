// Who is here, told to the director: every few seconds, and at once when it changes.
#pragma once

#include <cstdint>

#include "core/value.h"
#include "server/cadence.h"
#include "server/feature.h"

class AreaServer;

class Presence final : public Feature {
public:
    explicit Presence(AreaServer& area) : _area(area) {}

    void tick(std::int64_t elapsed_us);
    void tell_now();
    Value now() const;

    void came_in(const Peer&, ComplexItem&, const JoinGrant*) override { tell_now(); }

private:
    AreaServer& _area;
    Cadence _cadence{5'000'000};
};
