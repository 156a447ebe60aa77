#include "rules/world/movement.h"

#include "rules/things/kinds.h"
#include "rules/world/stamina_rules.h"

namespace {

constexpr double STRAIGHT_COST = 10.0;
constexpr double DIAGONAL_COST = 14.0;

// With nobody on the map a body takes the middle.
int slot_of(const ComplexItem& body, const Cell& dest, const Occupancy& occupied) {
    return occupied.empty() ? 0 : Movement::slot_for(dest, occupied, Kinds::row(body.kind).big);
}

Movement::Move arrive(ComplexItem& body, const Cell& dest, int slot) {
    body.grid_position = dest;
    body.cell_slot = slot;
    return {Movement::OK, dest};
}

Movement::Result judge_flown_over(const AreaGrid& grid, const Cell& cell, int start_level) {
    if (!grid.in_bounds(cell)) return Movement::OUT_OF_BOUNDS;
    if (grid.has_ground(cell)) {
        const int top = grid.level_at(cell) + (grid.ramp_dir_at(cell) != AreaGrid::RAMP_NONE ? 1 : 0);
        if (top > start_level || grid.is_mountain(cell)) return Movement::LEVEL_BLOCKED;
    }
    return grid.can_jump_over(cell) ? Movement::OK : Movement::BLOCKED;
}

}  // namespace

std::string_view Movement::result_to_reason(Result result) {
    constexpr std::array<std::string_view, 7> REASONS = {
        "", "OUT_OF_BOUNDS", "BLOCKED", "UNKNOWN_DIRECTION", "CORNER_BLOCKED", "LEVEL_BLOCKED", "OCCUPIED"};
    return result < REASONS.size() ? REASONS[result] : "";
}

Movement::Move Movement::try_move(ComplexItem& body, Way way, const AreaGrid& grid, const Occupancy& occupied) {
    const Cell from = body.grid_position;
    const Step step = step_of(way);
    const Cell dest = from + step;

    if (step == Step{}) return {UNKNOWN_DIRECTION, from};
    if (!grid.in_bounds(dest)) return {OUT_OF_BOUNDS, from};
    if (!grid.is_walkable(dest)) return {BLOCKED, from};
    const int slot = slot_of(body, dest, occupied);
    if (slot < 0) return {OCCUPIED, from};
    if (step.diagonal() && !corner_clear(from, step, grid)) return {CORNER_BLOCKED, from};
    if (!grid.step_levels_meet(from, step)) return {LEVEL_BLOCKED, from};

    return arrive(body, dest, slot);
}

Movement::Move Movement::try_jump(ComplexItem& body, Way way, const AreaGrid& grid, bool running,
                                  const Occupancy& occupied) {
    const Cell from = body.grid_position;
    const Step step = step_of(way);
    const int cells = StaminaRules::jump_cells(running);
    const Cell dest = from + step * cells;
    const int start_level = grid.flat_level(from);

    if (step == Step{}) return {UNKNOWN_DIRECTION, from};
    if (start_level == AreaGrid::LEVEL_NONE) return {LEVEL_BLOCKED, from};
    for (int i = 1; i < cells; ++i)
        if (const Result result = judge_flown_over(grid, from + step * i, start_level); result != OK)
            return {result, from};
    if (!grid.in_bounds(dest)) return {OUT_OF_BOUNDS, from};
    if (!grid.is_walkable(dest)) return {BLOCKED, from};
    const int slot = slot_of(body, dest, occupied);
    if (slot < 0) return {OCCUPIED, from};
    if (grid.flat_level(dest) > start_level) return {LEVEL_BLOCKED, from};  // up, or onto a ramp
    if (step.diagonal() && !corner_clear(dest - step, step, grid)) return {CORNER_BLOCKED, from};

    return arrive(body, dest, slot);
}

double Movement::move_cost(Way way) { return step_of(way).diagonal() ? DIAGONAL_COST : STRAIGHT_COST; }

int Movement::slot_for(const Cell& dest, const Occupancy& occupied, bool whole) {
    return whole && occupied.anyone_at(dest) ? -1 : occupied.free_slot(dest);
}

bool Movement::corner_clear(const Cell& from, const Step& step, const AreaGrid& grid) {
    return grid.permits_squeeze(from + Step{step.dx, 0}) && grid.permits_squeeze(from + Step{0, step.dy});
}
