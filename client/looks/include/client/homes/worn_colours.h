// A home has the colours of what its owner wears.
#pragma once

#include "core/colour.h"
#include "core/value.h"

struct WornColours {
    Colour walls, roof;

    static WornColours of(const Value& owner);  // who is told with an `appearance` and a `seed`
    friend bool operator==(const WornColours&, const WornColours&) = default;
};
