// Where something is, as the area tells it.
#pragma once

#include "core/value.h"
#include "rules/world/cell.h"

inline Cell cell_of(const Value& row) {
    return {int_of<int>(row, "x"), int_of<int>(row, "y"), int_of<int>(row, "layer")};
}
