/*
 * Picks goals for creatures that roam an area, and the ground on which they come and go. Goals are
 * drawn at random around the creature and tested, with a fixed number of tries, so finding none is
 * a normal result. water_side, door_ground and way_off work out sets of cells and exits from the
 * grid alone, without regard to who stands there; clear_in then takes the occupied cells out. The
 * two footings below set apart what a walker may stand on and where a flier may come down.
 */
#include "rules/creatures/roam_rules.h"

#include <algorithm>
#include <deque>
#include <tuple>

#include "rules/creatures/npc_rules.h"

namespace {

constexpr int GOAL_TRIES = 10;
constexpr NpcRules::Footing ROAMER{.water = true, .ramps = false};
// Without dry the liquid test in NpcRules::may_stand is skipped, and deep opens swim cells, so a
// flier may end on any liquid that the grid calls walkable.
constexpr NpcRules::Footing WINGS{.dry = false, .deep = true};

Cell somewhere_around(const Cell& at, int far, Random& random) {
    const int dx = static_cast<int>(random.whole(-far, far));
    return at + Step{dx, static_cast<int>(random.whole(-far, far))};
}

Way off_way(const AreaGrid& grid, const Cell& cell) {
    // In a corner of the map two ways lead off; the first in this order is taken, so (0, 0) gives
    // WEST.
    for (const Way way : {Way::WEST, Way::EAST, Way::NORTH, Way::SOUTH})
        if (NpcRules::steps_off(grid, cell, way)) return way;
    return Way::NONE;
}

}  // namespace

RoamRules::Ways RoamRules::Ways::read(const Value& block) {
    Ways ways;
    if (const Value::Array& hop = block["hop"].items(); hop.size() == 2) {
        ways.near = std::max(1, hop[0].as_int<int>());
        // near is settled first because far is held to it: a hop of [5, 2] becomes 5 to 5.
        ways.far = std::max(ways.near, hop[1].as_int<int>());
    }
    ways.pause_sec = std::max(0.1, real_of(block, "pauseSec", ways.pause_sec));
    // Read only when present, so that a written 0 stays different from no entry.
    if (block.has("nearWater")) ways.near_water = std::max(0, int_of<int>(block, "nearWater"));
    ways.sits_on = text_of(block, "sitsOn");
    ways.leave_one_in = std::max(0, int_of<int>(block, "leaveOneIn"));
    return ways;
}

bool RoamRules::may_stand(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied) {
    return NpcRules::may_stand(grid, cell, occupied, ROAMER);
}

bool RoamRules::flier_may_end(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied) {
    return NpcRules::may_stand(grid, cell, occupied, WINGS);
}

Way RoamRules::step_toward(const AreaGrid& grid, const Cell& at, const Cell& goal, const Occupancy& occupied) {
    return NpcRules::step_toward(grid, at, goal, occupied, ROAMER);
}

std::optional<Cell> RoamRules::roamer_goal(const AreaGrid& grid, const Cell& at, const Ways& ways,
                                           const CellSet& allowed, const std::vector<Cell>& doors,
                                           const Occupancy& occupied, Random& random) {
    constexpr int DOOR_CLEAR = 3;
    const auto is_by_a_door = [](const Cell& goal, const std::vector<Cell>& all) {
        // A goal must be at least DOOR_CLEAR + 1 = 4 cells from each door.
        return std::any_of(all.begin(), all.end(),
                           [&](const Cell& door) { return chebyshev(door, goal) <= DOOR_CLEAR; });
    };
    for (int i = 0; i < GOAL_TRIES; ++i) {
        const Cell goal = somewhere_around(at, ways.far, random);
        if (chebyshev(goal, at) < ways.near || grid.level_at(goal) != grid.level_at(at)) continue;
        // An empty allowed set means no limit, not that nothing is allowed.
        if (is_by_a_door(goal, doors) || (!allowed.empty() && !allowed.contains(goal))) continue;
        if (may_stand(grid, goal, occupied)) return goal;
    }
    return std::nullopt;
}

std::optional<Cell> RoamRules::roam_goal(const AreaGrid& grid, const Cell& at, bool flies, const Occupancy& occupied,
                                         Random& random) {
    for (int i = 0; i < GOAL_TRIES; ++i) {
        const Cell goal = somewhere_around(at, ROAM_MAX, random);
        // The draw covers the whole square, the creature's own cell included, so goals that are
        // too near are thrown away here and cost a try.
        if (chebyshev(goal, at) >= ROAM_MIN &&
            (flies ? flier_may_end(grid, goal, occupied) : NpcRules::may_stand(grid, goal, occupied)))
            return goal;
    }
    return std::nullopt;
}

CellSet RoamRules::water_side(const AreaGrid& grid, int layer, int cells) {
    CellSet side;
    // One cell serves as both loop counters, so x must go back to 0 for each row.
    for (Cell pond{0, 0, layer}; pond.y < grid.height; ++pond.y)
        for (pond.x = 0; pond.x < grid.width; ++pond.x) {
            if (!NpcRules::is_pond_water(grid, pond)) continue;
            for (int dy = -cells; dy <= cells; ++dy)
                for (int dx = -cells; dx <= cells; ++dx)
                    if (const Cell cell = pond + Step{dx, dy}; may_stand(grid, cell, {})) side.insert(cell);
        }
    return side;
}

std::optional<RoamRules::WayOff> RoamRules::way_off(const AreaGrid& grid, const CellSet& ground, const Cell& at) {
    std::optional<Cell> best;
    const auto rank = [&](const Cell& cell) {
        // False sorts before true, so pond water at the edge beats dry ground however far it is.
        // Row and column make the result independent of the order in which the set is walked.
        return std::tuple(!NpcRules::is_pond_water(grid, cell), chebyshev(at, cell), cell.y, cell.x);
    };
    for (const Cell& cell : ground)
        if (off_way(grid, cell) != Way::NONE && (!best || rank(cell) < rank(*best))) best = cell;
    return best ? std::optional(WayOff{*best, off_way(grid, *best)}) : std::nullopt;
}

CellSet RoamRules::door_ground(const AreaGrid& grid, const Cell& door) {
    CellSet ground;
    std::deque<Cell> open;
    const auto join = [&](const Cell& from, const Step& step) {
        const Cell cell = from + step;
        // Cells are marked when they are queued, so none is queued twice and the flood comes to an
        // end.
        if (!ground.contains(cell) && may_stand(grid, cell, {}) && grid.step_levels_meet(from, step)) {
            ground.insert(cell);
            open.push_back(cell);
        }
    };
    // From the door all eight neighbours may start the ground, diagonals too; after that it
    // spreads only in the four straight ways.
    for (int dy = -1; dy <= 1; ++dy)
        for (int dx = -1; dx <= 1; ++dx)
            if (dx != 0 || dy != 0) join(door, {dx, dy});
    for (; !open.empty(); open.pop_front())
        for (const Way way : {Way::NORTH, Way::EAST, Way::SOUTH, Way::WEST}) join(open.front(), step_of(way));
    return ground;
}

std::optional<Cell> RoamRules::clear_in(const CellSet& ground, const Cell& door, const Occupancy& occupied,
                                        Random& random) {
    std::vector<Cell> cells(ground.begin(), ground.end());
    std::erase_if(cells, [&](const Cell& cell) { return occupied.anyone_at(cell); });
    // Sorted so that the same random draw picks the same cell, whatever order the set gives.
    std::sort(cells.begin(), cells.end(),
              [](const Cell& a, const Cell& b) { return std::tie(a.y, a.x) < std::tie(b.y, b.x); });
    std::vector<Cell> far;
    std::copy_if(cells.begin(), cells.end(), std::back_inserter(far),
                 [&](const Cell& cell) { return chebyshev(cell, door) >= ARRIVAL_CLEAR; });
    if (!far.empty()) return random.pick(far);
    // With no free cell at ARRIVAL_CLEAR or beyond, the farthest one is taken, and of equals the
    // first by row and column. If all cells are occupied there is no answer.
    const auto farthest = std::max_element(cells.begin(), cells.end(), [&](const Cell& a, const Cell& b) {
        return chebyshev(a, door) < chebyshev(b, door);
    });
    return farthest == cells.end() ? std::nullopt : std::optional(*farthest);
}
