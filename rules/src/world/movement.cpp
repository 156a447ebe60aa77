/*
 * Decides whether a body may step or jump, and puts it there if so. judge and judge_jump change
 * nothing and return a verdict; try_move and try_jump pass it to settle, which writes cell and
 * slot into the body only when the result is OK. The order of the tests decides which reason a
 * player hears when several apply. Occupancy is only read here, so whoever calls has to enter the
 * move there.
 */
#include "rules/world/movement.h"

#include <array>

#include "rules/bodies/stamina_rules.h"
#include "rules/things/kinds.h"
#include "rules/world/ways.h"

namespace {

using Obstacle = Ways::Obstacle;

constexpr double STRAIGHT_COST = 10.0;
// About 10 times the square root of 2, which is 14.14, so that costs match the length of the way.
constexpr double DIAGONAL_COST = 14.0;

// With nobody on the map a body takes the middle.
int slot_in(const Cell& cell, bool big, const Occupancy& occupied) {
    return occupied.empty() ? 0 : Movement::slot_for(cell, occupied, big);
}

// After a refusal the body is untouched and the answer holds the cell where it still stands.
Movement::Move settle(ComplexItem& body, const Movement::Verdict& verdict) {
    if (verdict.result != Movement::OK) return {verdict.result, body.grid_position};
    body.grid_position = verdict.cell;
    body.cell_slot = verdict.slot;
    return {Movement::OK, verdict.cell};
}

Movement::Result judge_flown_over(const AreaGrid& grid, const Cell& cell, int start_level) {
    if (!grid.in_bounds(cell)) return Movement::OUT_OF_BOUNDS;
    if (grid.has_ground(cell)) {
        // A ramp counts by its upper end. One at level 1 has its top at 2: it stops a jump from
        // level 1, but not one from level 2.
        const int top = grid.level_at(cell) + (grid.ramp_dir_at(cell) != AreaGrid::RAMP_NONE ? 1 : 0);
        if (top > start_level || grid.is_mountain(cell)) return Movement::LEVEL_BLOCKED;
    }
    return grid.can_jump_over(cell) ? Movement::OK : Movement::BLOCKED;
}

}  // namespace

std::string_view Movement::result_to_reason(Result result) {
    // Result is the index, so the words must stand in the order of the enum. OK gives an empty
    // reason.
    constexpr std::array<std::string_view, 7> REASONS = {
        "", "OUT_OF_BOUNDS", "BLOCKED", "UNKNOWN_DIRECTION", "CORNER_BLOCKED", "LEVEL_BLOCKED", "OCCUPIED"};
    return result < REASONS.size() ? REASONS[result] : "";
}

Movement::Verdict Movement::judge(const Cell& from, Way way, bool big, const AreaGrid& grid,
                                  const Occupancy& occupied) {
    const Cell to = from + step_of(way);
    if (way == Way::NONE) return {UNKNOWN_DIRECTION, from};
    if (!grid.in_bounds(to)) return {OUT_OF_BOUNDS, from};
    const Obstacle obstacle = Ways::obstacle(grid, from, way);
    if (obstacle == Obstacle::CLOSED) return {BLOCKED, from};
    // A crowded cell is reported before a corner or a level, so a full cell behind a blocked
    // corner says OCCUPIED.
    const int slot = slot_in(to, big, occupied);
    if (slot < 0) return {OCCUPIED, from};
    if (obstacle == Obstacle::CORNER) return {CORNER_BLOCKED, from};
    if (obstacle == Obstacle::LEVEL) return {LEVEL_BLOCKED, from};
    return {OK, to, slot};
}

// With 3 cells to jump, cells 1 and 2 are flown over and judged by judge_flown_over, and cell 3 is
// where the body lands. Landing lower than the start is allowed.
Movement::Verdict Movement::judge_jump(const Cell& from, Way way, bool running, bool big, const AreaGrid& grid,
                                       const Occupancy& occupied) {
    const Step step = step_of(way);
    const int cells = StaminaRules::jump_cells(running);
    const Cell to = from + step * cells;
    const int start_level = grid.flat_level(from);

    if (way == Way::NONE) return {UNKNOWN_DIRECTION, from};
    // Without a flat level underfoot there is no height to measure the jump against.
    if (start_level == AreaGrid::LEVEL_NONE) return {LEVEL_BLOCKED, from};
    for (int i = 1; i < cells; ++i)
        if (const Result result = judge_flown_over(grid, from + step * i, start_level); result != OK)
            return {result, from};
    if (!grid.in_bounds(to)) return {OUT_OF_BOUNDS, from};
    if (!grid.is_walkable(to)) return {BLOCKED, from};
    const int slot = slot_in(to, big, occupied);
    if (slot < 0) return {OCCUPIED, from};
    if (grid.flat_level(to) > start_level) return {LEVEL_BLOCKED, from};  // up, or onto a ramp
    // Only the corner counts for the last step. A difference in level would stop a walker, but was
    // judged above by the rules for jumps.
    if (Ways::obstacle(grid, to - step, way) == Obstacle::CORNER) return {CORNER_BLOCKED, from};
    return {OK, to, slot};
}

Movement::Move Movement::try_move(ComplexItem& body, Way way, const AreaGrid& grid, const Occupancy& occupied) {
    return settle(body, judge(body.grid_position, way, Kinds::row(body.kind).big, grid, occupied));
}

Movement::Move Movement::try_jump(ComplexItem& body, Way way, const AreaGrid& grid, bool running,
                                  const Occupancy& occupied) {
    return settle(body, judge_jump(body.grid_position, way, running, Kinds::row(body.kind).big, grid, occupied));
}

double Movement::move_cost(Way way) { return step_of(way).diagonal() ? DIAGONAL_COST : STRAIGHT_COST; }

// A body that needs the whole cell gets -1 as soon as anyone is there; others get -1 only when no
// slot is free.
int Movement::slot_for(const Cell& dest, const Occupancy& occupied, bool whole) {
    return whole && occupied.anyone_at(dest) ? -1 : occupied.free_slot(dest);
}
