// Cells and bodies as messages name them.
#pragma once

#include "core/value.h"
#include "rules/things/complex_item.h"
#include "rules/world/cell.h"

inline Value spot(const Cell& cell) { return Value::object({{"x", cell.x}, {"y", cell.y}}); }
inline Value spot_on_layer(const Cell& cell) {
    return Value::object({{"x", cell.x}, {"y", cell.y}, {"layer", cell.layer}});
}
inline Value whereabouts(const ComplexItem& body) {
    const Cell& cell = body.grid_position;
    return Value::object(
        {{"entityId", body.id}, {"x", cell.x}, {"y", cell.y}, {"layer", cell.layer}, {"slot", body.cell_slot}});
}
