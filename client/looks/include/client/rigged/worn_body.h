// Which body somebody has, and how large: that of the kind, or that of the character that was picked.
#pragma once

#include <string>

#include "client/bodies/entity_node.h"

struct WornBody {
    std::string set;  // empty: none with bones
    float size = 1;   // of a grown person

    friend bool operator==(const WornBody&, const WornBody&) = default;

    static WornBody of(const std::string& kind, const Appearance& appearance, std::string_view seed);
};
