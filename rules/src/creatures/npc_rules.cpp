/*
 * Decides where a creature may stand and which single step or goal it takes next. A Footing, built
 * from the kind by footing_of, says which grounds are open, and may_stand is the test that
 * step_toward and wander_goal put to each candidate. Movement here looks one step ahead and does
 * not search for a way around obstacles. Drifting works apart from that, on a heading and a goal
 * that are not tested against the grid.
 */
#include "rules/creatures/npc_rules.h"

#include <cstdlib>
#include <tuple>

#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"

namespace {

bool has_room(const Occupancy& occupied, const Cell& cell, const NpcRules::Footing& footing) {
    return footing.share ? occupied.has_room(cell) : !occupied.anyone_at(cell);
}

bool wet_ok(const AreaGrid& grid, const Cell& cell, const NpcRules::Footing& footing) {
    if (grid.is_lava(cell)) return footing.lava;
    // Swim cells need both flags. A kind that flies but does not swim gets deep without water, so
    // with dry set it is refused here.
    if (grid.is_swim(cell)) return footing.deep && footing.water;
    return footing.water && GroundTypes::lower_of(grid.ground_at(cell)) == Trigram::WATER;
}

bool corner_open(const AreaGrid& grid, const Cell& cell, bool hole) {
    return grid.permits_squeeze(cell) || (hole && grid.is_hole(cell));
}

// A diagonal step needs both cells beside it open: {1, -1} from (4, 4) looks at (5, 4) and (4, 3).
bool corners_open(const AreaGrid& grid, const Cell& from, const Step& step, bool hole) {
    return !step.diagonal() ||
           (corner_open(grid, from + Step{step.dx, 0}, hole) && corner_open(grid, from + Step{0, step.dy}, hole));
}

}  // namespace

NpcRules::Footing NpcRules::footing_of(const KindRow& kind, bool dry) {
    return {.dry = dry,
            .deep = kind.swims || kind.flies || kind.aquatic,
            .lava = kind.fireproof,
            .water = kind.swims,
            .hole = kind.flies};
}

bool NpcRules::may_stand(const AreaGrid& grid, const Cell& cell, const Occupancy& occupied, const Footing& footing) {
    // Comes first because a hole is judged by room alone; the walkable, portal and ground tests
    // below are skipped for it.
    if (footing.hole && grid.is_hole(cell)) return has_room(occupied, cell, footing);
    if (!grid.is_walkable(cell) || grid.is_portal(cell)) return false;
    if (footing.dry && grid.is_liquid(cell) && !wet_ok(grid, cell, footing)) return false;
    if (!footing.ramps && GroundTypes::is_ramp(grid.ground_at(cell))) return false;
    // Still needed after the dry test, since a footing without dry never reaches wet_ok.
    if (!footing.deep && grid.is_swim(cell)) return false;
    return has_room(occupied, cell, footing);
}

bool NpcRules::is_pond_water(const AreaGrid& grid, const Cell& cell) {
    return grid.in_bounds(cell) && grid.is_liquid(cell) && !grid.is_swim(cell) &&
           GroundTypes::lower_of(grid.ground_at(cell)) == Trigram::WATER;
}

// Looks at the start, the target and, on a diagonal, both corner cells, so cutting past a hole
// counts as touching it.
bool NpcRules::touches_hole(const AreaGrid& grid, const Cell& from, Way way) {
    const Step step = step_of(way);
    if (grid.is_hole(from) || grid.is_hole(from + step)) return true;
    return step.diagonal() && (grid.is_hole(from + Step{step.dx, 0}) || grid.is_hole(from + Step{0, step.dy}));
}

bool NpcRules::flier_step_ok(const AreaGrid& grid, const Cell& from, Way way) {
    const Cell to = from + step_of(way);
    if (!grid.in_bounds(to) || grid.is_portal(to)) return false;
    // Only ground and corners are tested; whether someone is already there is left to the caller.
    return (grid.is_hole(to) || grid.is_walkable(to)) && corners_open(grid, from, step_of(way), true);
}

Way NpcRules::step_toward(const AreaGrid& grid, const Cell& at, const Cell& goal, const Occupancy& occupied,
                          const Footing& footing, const std::function<bool(const Cell&)>& may_be) {
    const auto away = [&](const Cell& cell) {
        const Step way = goal - cell;
        // Chebyshev distance first, then the sum of both offsets. With the goal at offset (3, 1)
        // the start ranks (3, 4), a straight step (2, 3) and the diagonal (2, 2), so the diagonal
        // wins.
        return std::tuple(chebyshev(cell, goal), std::abs(way.dx) + std::abs(way.dy));
    };
    Way best = Way::NONE;
    auto least = away(at);
    for (const Way way : WAYS) {
        const Cell next = at + step_of(way);
        // Each step must come strictly closer, so walking to a fixed goal cannot swing back and
        // forth. The price is that an obstacle in the way gives NONE. Of equal steps the earlier
        // in WAYS stays.
        if (away(next) >= least || !may_stand(grid, next, occupied, footing)) continue;
        if (!corners_open(grid, at, step_of(way), footing.hole) || (may_be && !may_be(next))) continue;
        best = way;
        least = away(next);
    }
    return best;
}

Way NpcRules::heading(const Cell& at, const Cell& goal) {
    const auto sign = [](int value) { return (value > 0) - (value < 0); };
    const Step way = goal - at;
    return way_of({sign(way.dx), sign(way.dy)});
}

bool NpcRules::steps_off(const AreaGrid& grid, const Cell& at, Way way) {
    return way != Way::NONE && !grid.in_bounds(at + step_of(way));
}

std::optional<Cell> NpcRules::wander_goal(const AreaGrid& grid, const Cell& home, const Cell& at, int radius,
                                          const Occupancy& occupied, Random& random) {
    constexpr int TRIES = 8;
    // A radius of 0 or less skips the loop and gives no goal. Eight misses in a row give none
    // either, even if a free cell exists.
    for (int i = 0; i < TRIES && radius > 0; ++i) {
        const int dx = static_cast<int>(random.whole(-radius, radius));
        const Cell goal = home + Step{dx, static_cast<int>(random.whole(-radius, radius))};
        if (goal != at && may_stand(grid, goal, occupied)) return goal;
    }
    return std::nullopt;
}

Way NpcRules::drift_heading(Random& random, Way previous) {
    constexpr double KEEPS_IT = 0.6;
    // The fresh pick is made from all WAYS and can land on the old heading again, so it is kept a
    // little more often than 0.6.
    return previous != Way::NONE && random.chance(KEEPS_IT) ? previous : random.pick(WAYS);
}

Cell NpcRules::drift_goal(const Cell& at, Way heading, Random& random) {
    constexpr int NEAREST = 3, FARTHEST = 7;
    // The goal may lie outside the grid or on blocked ground; it only gives a direction and a
    // length.
    return at + step_of(heading) * static_cast<int>(random.whole(NEAREST, FARTHEST));
}
