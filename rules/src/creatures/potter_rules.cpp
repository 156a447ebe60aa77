/*
 * Runs a potter's small outings from home and back. decide maps the mode, the clock and whether a
 * way is left to the next act, and choose draws what the outing is for. round_goal and stand_by
 * then find a goal that Ground can really reach, and home_path leads back. Ground holds the shared
 * limits of reach and forbidden cells, and both the goals and the paths go through its may_be.
 */
#include "rules/creatures/potter_rules.h"

#include <algorithm>
#include <tuple>

#include "core/clock.h"
#include "rules/creatures/home_paths.h"
#include "rules/creatures/npc_rules.h"
#include "rules/world/ways.h"

namespace {

// Straight steps come before diagonals. The order decides between equally short paths and between
// equally good cells in stand_by.
constexpr HomePaths::Order NEIGHBOURS = {Step{0, -1}, {0, 1}, {-1, 0}, {1, 0}, Step{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

PotterRules::Habits::Span span_of(const Value& pair, const PotterRules::Habits::Span& otherwise) {
    if (!pair.is_array() || pair.size() != 2) return otherwise;
    return {pair[0].as_real(), pair[1].as_real()};
}

}  // namespace

std::int64_t PotterRules::Habits::Span::roll_ms(Random& random) const {
    return Clock::ms_of(random.real(low_sec, high_sec));
}

PotterRules::Habits PotterRules::Habits::read(const Value& block) {
    // Starts from the defaults, so a missing or malformed entry leaves its default in place.
    Habits habits;
    habits.rest = span_of(block["restSec"], habits.rest);
    habits.busy = span_of(block["busySec"], habits.busy);
    habits.walk_cells = std::max(1, int_of<int>(block, "walkCells", habits.walk_cells));
    habits.reach = std::max(1, int_of<int>(block, "reach", habits.reach));
    for (const Value& kind : block["by"].items()) habits.by.push_back(kind.as_text());
    return habits;
}

PotterRules::Decision PotterRules::decide(const State& state, bool has_way, bool is_home, std::int64_t now_ms) {
    const bool is_time = now_ms >= state.next_ms;
    // A hold outranks every mode, so even a walk under way stands still until it ends.
    if (now_ms < state.held_until_ms) return Decision::WAIT;
    switch (state.mode) {
        case Mode::OUT:
            return has_way ? Decision::STEP : Decision::ARRIVED;
        case Mode::LINGER:
            return is_time ? Decision::GO_HOME : Decision::WAIT;
        case Mode::BACK:
            if (has_way) return Decision::STEP;
            if (is_home) return Decision::RESTED;
            // Neither a way nor home: the walk back is asked for again, but not before next_ms.
            return is_time ? Decision::GO_HOME : Decision::WAIT;
        case Mode::HOME:
            break;
    }
    if (!is_time) return Decision::WAIT;
    return is_home ? Decision::START : Decision::GO_HOME;
}

PotterRules::SmallThing PotterRules::choose(const Habits& habits, Random& random) {
    // All entries weigh the same. With two kinds in by, each of the four has a chance of 1 in 4; a
    // kind listed twice counts twice.
    std::vector<SmallThing> things = {{SmallThing::ROUND}, {SmallThing::SPELL}};
    for (const std::string& kind : habits.by) things.push_back({SmallThing::STAND_BY, kind});
    return random.pick(things);
}

bool PotterRules::Ground::may_be(const Cell& cell) const {
    // Home stays allowed even among the forbidden cells, or a potter living beside a door could
    // not get back.
    if (cell != home && keeps_off.contains(cell)) return false;
    return chebyshev(cell, home) <= reach && NpcRules::may_stand(grid, cell, Occupancy());
}

std::vector<Cell> PotterRules::Ground::path_to(const Cell& from, const Cell& goal) const {
    return HomePaths::path_to(grid, from, goal, NEIGHBOURS, [this](const Cell& cell) { return may_be(cell); });
}

SpotSet PotterRules::around(const std::vector<Cell>& doors) {
    SpotSet spots(doors.begin(), doors.end());
    for (const Cell& door : doors)
        for (const Step& step : NEIGHBOURS) spots.insert(door + step);
    return spots;
}

std::optional<Cell> PotterRules::round_goal(const Ground& ground, int walk_cells, Random& random) {
    std::vector<Cell> ring;
    for (int dx = -walk_cells; dx <= walk_cells; ++dx)
        for (int dy = -walk_cells; dy <= walk_cells; ++dy) {
            const Cell cell = ground.home + Step{dx, dy};
            // Only the rim of the square counts: for walk_cells 2 that is 16 of 25 cells. If
            // walk_cells is greater than reach, may_be refuses them all and there is no goal.
            if (chebyshev(cell, ground.home) == walk_cells && ground.may_be(cell)) ring.push_back(cell);
        }
    while (!ring.empty()) {
        const Cell goal = random.pick(ring);
        if (!ground.path_to(ground.home, goal).empty()) return goal;
        // An unreachable goal leaves the ring, so the loop ends after at most one search for each
        // cell. goal is a copy, which keeps it valid while the ring shifts.
        std::erase(ring, goal);
    }
    return std::nullopt;
}

std::optional<Cell> PotterRules::stand_by(const Ground& ground, std::vector<Cell> things) {
    const auto away = [&](const Cell& cell) { return chebyshev(cell, ground.home); };
    const auto rank = [&](const Cell& cell) { return std::tuple(away(cell), cell.y, cell.x); };
    std::sort(things.begin(), things.end(), [&](const Cell& a, const Cell& b) { return rank(a) < rank(b); });
    for (const Cell& thing : things) {
        std::optional<Cell> beside;
        for (const Step& step : NEIGHBOURS) {
            const Cell cell = thing + step;
            // Home is left out because it would win at distance 0, and its empty path would then
            // read as unreachable. At equal distance the earlier neighbour stays.
            if (cell != ground.home && ground.may_be(cell) && (!beside || away(cell) < away(*beside))) beside = cell;
        }
        // Only the best cell beside a thing is tried; if it cannot be reached, the next thing has
        // its turn.
        if (beside && !ground.path_to(ground.home, *beside).empty()) return beside;
    }
    return std::nullopt;
}

std::vector<Cell> PotterRules::home_path(const Ground& ground, const Cell& at, Way faces) {
    const Step last = step_of(faces);
    const Cell& home = ground.home;
    // Coming from the cell behind makes the last step point the way the potter should face. With
    // home at (5, 5) and a facing step of {1, 0}, that cell is (4, 5).
    const Cell behind = home - last;
    if (at == home) return {};
    if (last != Step() && !last.diagonal() && Ways::may_step(ground.grid, behind, faces)) {
        // Must be answered here, since path_to gives an empty path when start and goal are the
        // same.
        if (at == behind) return {home};
        std::vector<Cell> path = ground.path_to(at, behind);
        if (!path.empty()) return path.push_back(home), path;
    }
    // Without a usable cell behind, any way home will do and the last step may point elsewhere.
    return ground.path_to(at, home);
}
