// A cell as messages name it.
#pragma once

#include "core/value.h"
#include "rules/world/cell.h"

inline Value spot(const Cell& cell) { return Value::object({{"x", cell.x}, {"y", cell.y}}); }
inline Value spot_on_layer(const Cell& cell) {
    return Value::object({{"x", cell.x}, {"y", cell.y}, {"layer", cell.layer}});
}
