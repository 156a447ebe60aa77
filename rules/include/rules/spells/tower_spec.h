// What a tower carries of the spell that made it. It is as small as can be: every body and thing has room for it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/value.h"

struct TowerSpec {
    std::string spell;
    std::string material;
    bool blocks = false;  // only stands in the way: it has no type, reach or pace
    std::string type;
    int reach = 0;  // cells
    double every_sec = 0;
    std::optional<std::int64_t> expires_at;  // wall clock; nothing: it never ends

    Value wire() const;
    friend bool operator==(const TowerSpec&, const TowerSpec&) = default;
};
