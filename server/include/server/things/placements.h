// The things that an area's designers have placed: they stand anew whenever the area opens.
#pragma once

#include "server/feature.h"

class AreaServer;

class Placements final : public Feature {
public:
    explicit Placements(AreaServer& area) : _area(area) {}

    void hydrate(const Value& saved) override;

private:
    AreaServer& _area;
};
