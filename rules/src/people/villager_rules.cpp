#include "rules/people/villager_rules.h"

#include <vector>

#include "rules/creatures/npc_rules.h"

namespace {

Cell anywhere(const AreaGrid& grid, int layer, Random& random) {
    const int x = static_cast<int>(random.whole(0, grid.width - 1));
    return {x, static_cast<int>(random.whole(0, grid.height - 1)), layer};
}

}  // namespace

std::optional<Cell> VillagerRules::errand_goal(const AreaGrid& grid, const Cell& at, const Occupancy& occupied,
                                               Random& random) {
    constexpr int TRIES = 24;
    std::optional<Cell> nearer;
    for (int i = 0; i < TRIES; ++i) {
        const Cell cell = anywhere(grid, at.layer, random);
        if (cell == at || !NpcRules::may_stand(grid, cell, occupied)) continue;
        if (chebyshev(cell, at) >= ERRAND_MIN_CELLS) return cell;
        if (!nearer) nearer = cell;
    }
    return nearer;
}

std::optional<Cell> VillagerRules::door_goal(const AreaGrid& grid, const Cell& at, const std::set<std::string>& areas,
                                             Random& random) {
    std::vector<Cell> doors;
    for (const auto& [cell, portal] : grid.portals)
        if (cell.layer == at.layer && portal.dest_special.empty() && areas.contains(portal.dest_area_id) &&
            chebyshev(cell, at) > 1)
            doors.push_back(cell);
    if (doors.empty()) return std::nullopt;
    return random.pick(doors);
}

std::optional<Cell> VillagerRules::nearest_door(const AreaGrid& grid, const Cell& at) {
    std::optional<Cell> nearest;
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
