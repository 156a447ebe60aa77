/*
 * Finds a way with the fewest steps by searching breadth first over the cells that may_be allows;
 * among equal ways the order of the steps decides.
 */
#include "rules/creatures/home_paths.h"

#include <algorithm>
#include <deque>
#include <unordered_map>

#include "rules/world/ways.h"

std::vector<Cell> HomePaths::path_to(const AreaGrid& grid, const Cell& from, const Cell& goal, const Order& order,
                                     const MayBe& may_be) {
    if (from == goal || !may_be(goal)) return {};
    // Serves as visited set and as trail back; the start leads to itself so that it is not entered
    // again.
    std::unordered_map<Cell, Cell> came_from{{from, from}};
    for (std::deque<Cell> open{from}; !open.empty() && !came_from.contains(goal); open.pop_front())
        for (const Step& step : order) {
            const Cell at = open.front(), next = at + step;
            if (came_from.contains(next) || !may_be(next) || !Ways::may_step(grid, at, way_of(step))) continue;
            came_from.emplace(next, at);
            open.push_back(next);
        }
    // An empty path can thus mean no way, a forbidden goal or being there already.
    if (!came_from.contains(goal)) return {};
    std::vector<Cell> path;
    for (Cell cell = goal; cell != from; cell = came_from.at(cell)) path.push_back(cell);
    std::reverse(path.begin(), path.end());
    return path;
}
