#include "rules/bodies/flight_rules.h"

#include "rules/things/kinds.h"

namespace {

bool rises_above(const AreaGrid& grid, const Cell& cell, int fly_level) {
    const int top = grid.level_at(cell) + (grid.ramp_dir_at(cell) != AreaGrid::RAMP_NONE ? 1 : 0);
    return grid.has_ground(cell) && (grid.is_mountain(cell) || top > fly_level);
}

}  // namespace

bool FlightRules::can_take_off(const AreaGrid& grid, const Cell& cell, const SwimRules::Decks& decks) {
    return grid.has_ground(cell) && grid.flat_level(cell) != AreaGrid::LEVEL_NONE &&
           !SwimRules::swims_at(grid, cell, decks);
}

int FlightRules::fly_level_at(const AreaGrid& grid, const Cell& cell) { return grid.flat_level(cell); }

bool FlightRules::open_on_wing(const AreaGrid& grid, const Cell& cell, int fly_level) {
    if (!grid.in_bounds(cell)) return false;
    if (grid.is_hole(cell)) return true;
    return grid.has_ground(cell) && !rises_above(grid, cell, fly_level) && grid.can_jump_over(cell);
}

Movement::Result FlightRules::fly_result(const AreaGrid& grid, const Cell& from, const Cell& to, int fly_level) {
    const Step step = to - from;
    if (way_of(step) == Way::NONE) return Movement::UNKNOWN_DIRECTION;
    if (!grid.in_bounds(to)) return Movement::OUT_OF_BOUNDS;
    if (!open_on_wing(grid, to, fly_level))
        return rises_above(grid, to, fly_level) ? Movement::LEVEL_BLOCKED : Movement::BLOCKED;
    if (step.diagonal())
        for (const Cell& flank : {from + Step{step.dx, 0}, from + Step{0, step.dy}})
            if (!open_on_wing(grid, flank, fly_level) && !grid.permits_squeeze(flank)) return Movement::CORNER_BLOCKED;
    return Movement::OK;
}

int FlightRules::land_slot(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied, bool big) {
    return grid.is_walkable(cell) ? Movement::slot_for(cell, occupied, big) : -1;
}

bool FlightRules::form_flies(std::string_view form) { return !form.empty() && Kinds::row(form).flies; }
