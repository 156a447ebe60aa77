/*
 * Finds places for a villager to go and the way it takes there. The goal pickers draw or list
 * cells and, for errands and doors, keep those that walk can reach by plain stepping. Where plain
 * stepping gets stuck, detour searches a real path and gives a cell on it to aim for first.
 */
#include "rules/people/villager_rules.h"

#include <algorithm>
#include <vector>

#include "rules/creatures/home_paths.h"
#include "rules/creatures/npc_rules.h"
#include "rules/world/movement.h"

namespace {

Cell anywhere(const AreaGrid& grid, int layer, Random& random) {
    const int x = static_cast<int>(random.whole(0, grid.width - 1));
    return {x, static_cast<int>(random.whole(0, grid.height - 1)), layer};
}

// Cells off the grid and holes don't count as walls, but a walkable cell on a higher level than
// from does.
bool is_wall(const AreaGrid& grid, const Cell& from, const Cell& cell) {
    if (!grid.in_bounds(cell) || grid.is_hole(cell)) return false;
    return !grid.is_walkable(cell) || grid.level_at(cell) > grid.level_at(from);
}

}  // namespace

// Plays the trip through on copies and returns the last step's way, so the caller learns how the
// villager will face. NONE means it got stuck, or was at the goal from the start. Other people in
// the way are left out.
Way VillagerRules::walk(const AreaGrid& grid, Cell at, const Cell& goal) {
    Way way = Way::NONE;
    while (at != goal) {
        way = grid.is_portal(goal) ? step_onto(at, goal) : Way::NONE;
        if (way == Way::NONE) way = NpcRules::step_toward(grid, at, goal, {});
        const Movement::Verdict step = Movement::judge(at, way, false, grid);
        if (step.result != Movement::OK) return Way::NONE;
        at = step.cell;
    }
    return way;
}

std::optional<Cell> VillagerRules::detour(const AreaGrid& grid, const Cell& at, const Cell& goal) {
    constexpr HomePaths::Order NEIGHBOURS = {Step{0, -1}, {0, 1}, {1, 0}, {-1, 0}, {1, -1}, {-1, -1}, {1, 1}, {-1, 1}};
    if (at == goal || walk(grid, at, goal) != Way::NONE) return std::nullopt;
    // The goal is let through even where standing isn't allowed.
    const std::vector<Cell> path = HomePaths::path_to(grid, at, goal, NEIGHBOURS, [&](const Cell& cell) {
        return cell == goal || NpcRules::may_stand(grid, cell, {});
    });
    // Searched from the far end, so the villager gets as far along the path as plain stepping can
    // take it. An empty path gives nothing.
    const auto farthest =
        std::find_if(path.rbegin(), path.rend(), [&](const Cell& cell) { return walk(grid, at, cell) != Way::NONE; });
    return farthest == path.rend() ? std::nullopt : std::optional(*farthest);
}

std::optional<Cell> VillagerRules::errand_goal(const AreaGrid& grid, const Cell& at, const Occupancy& occupied,
                                               Random& random) {
    constexpr int TRIES = 60;
    std::optional<Cell> nearer;
    for (int i = 0; i < TRIES; ++i) {
        const Cell cell = anywhere(grid, at.layer, random);
        const bool is_far = chebyshev(cell, at) >= ERRAND_MIN_CELLS;
        if (cell == at || (nearer && !is_far) || !NpcRules::may_stand(grid, cell, occupied)) continue;
        const Way way = walk(grid, at, cell);
        // Turns down cells where the villager would arrive with its face to a wall.
        if (way == Way::NONE || is_wall(grid, cell, cell + step_of(way))) continue;
        if (is_far) return cell;
        // The first near cell is kept as a fallback and later near ones are skipped, so the tries
        // left look for a far one.
        nearer = cell;
    }
    return nearer;
}

std::optional<Cell> VillagerRules::door_goal(const AreaGrid& grid, const Cell& at, const std::set<std::string>& areas,
                                             Random& random) {
    std::vector<Cell> doors;
    for (const auto& [cell, portal] : grid.portals)
        if (cell.layer == at.layer && portal.dest_special.empty() && areas.contains(portal.dest_area_id) &&
            chebyshev(cell, at) > 1 && walk(grid, at, cell) != Way::NONE)
            doors.push_back(cell);
    if (doors.empty()) return std::nullopt;
    return random.pick(doors);
}

std::optional<Cell> VillagerRules::nearest_door(const AreaGrid& grid, const Cell& at) {
    std::optional<Cell> nearest;
    // Measured straight across, without asking whether the door can be walked to. On a tie the
    // earlier portal stays.
    for (const auto& [cell, portal] : grid.portals)
        if (cell.layer == at.layer && (!nearest || chebyshev(cell, at) < chebyshev(*nearest, at))) nearest = cell;
    return nearest;
}

Way VillagerRules::step_onto(const Cell& at, const Cell& door) {
    return chebyshev(at, door) == 1 ? NpcRules::heading(at, door) : Way::NONE;
}

std::optional<Cell> VillagerRules::wake_cell(const AreaGrid& grid, int layer, const Occupancy& occupied,
                                             Random& random) {
    constexpr int TRIES = 40;
    for (int i = 0; i < TRIES; ++i)
        if (const Cell cell = anywhere(grid, layer, random); NpcRules::may_stand(grid, cell, occupied)) return cell;
    return std::nullopt;
}
