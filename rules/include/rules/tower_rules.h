// Towers that spells make: what they are made of, whom they strike, and when their time is up.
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

namespace TowerRules {

// Nothing unless the value is a whole spec.
std::optional<TowerSpec> clean(const Value& value);

}  // namespace TowerRules
