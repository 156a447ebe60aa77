/*
 * Converts between grid cells and places in the world, where a cell's y runs along z.
 */
#include "client/units.h"

#include <cmath>

#include "rules/world/occupancy.h"

glm::vec3 Units::cell_to_world(const Cell& cell, float y, int slot) {
    const Offset beside = Occupancy::slot_offset(slot);
    return {(static_cast<float>(cell.x) + static_cast<float>(beside.x)) * CELL_3D, y,
            (static_cast<float>(cell.y) + static_cast<float>(beside.y)) * CELL_3D};
}

Cell Units::cell_of(const glm::vec3& place) {
    // Rounds to the nearest cell centre and ignores height: 2.4 cells along gives 2.
    return {static_cast<int>(std::round(place.x / CELL_3D)), static_cast<int>(std::round(place.z / CELL_3D))};
}
