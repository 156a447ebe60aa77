#include "server/spells/flight_paths.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

#include "core/numbers.h"

namespace {

Step step_ahead(Way facing) { return step_of(facing == Way::NONE ? Way::SOUTH : facing); }

int nearest(double value) { return static_cast<int>(Numbers::round_half_away(value)); }

// `height` is the highest that it has flown at.
bool flies(const AreaGrid& grid, const Cell& from, const Cell& to, int height) {
    if (grid.is_hole(to)) return true;
    if (!grid.is_walkable(to)) return false;
    return grid.is_liquid(to) || grid.step_levels_meet(from, to - from) || grid.level_at(to) <= height;
}

}  // namespace

std::vector<Cell> FlightPaths::line(const Cell& from, const Cell& to) {
    const int dx = std::abs(to.x - from.x), dy = -std::abs(to.y - from.y);
    const int step_x = from.x < to.x ? 1 : -1, step_y = from.y < to.y ? 1 : -1;
    int error = dx + dy;
    std::vector<Cell> cells;
    for (Cell cell = from; !cell.same_spot(to);) {
        const int twice = 2 * error;
        if (twice >= dy) error += dy, cell.x += step_x;
        if (twice <= dx) error += dx, cell.y += step_y;
        cells.push_back(cell);
    }
    return cells;
}

std::vector<Cell> FlightPaths::flight(const AreaGrid& grid, const Cell& from, const Cell& to) {
    int height = grid.level_at(from);
    Cell at = from;
    std::vector<Cell> path;
    for (const Cell& cell : line(from, to)) {
        if (!flies(grid, at, cell, height)) break;
        path.push_back(cell);
        at = cell;
        if (!grid.is_hole(cell) && !grid.is_liquid(cell)) height = std::max(height, grid.level_at(cell));
    }
    return path;
}

Cell FlightPaths::fanned(const Cell& from, Way facing, int reach, int number, int count) {
    const Step ahead = step_ahead(facing), across{-ahead.dy, ahead.dx};
    return from + ahead * reach + across * nearest(number - (count - 1) / 2.0);
}

Cell FlightPaths::around(const Cell& from, Way facing, int reach, int number, int count) {
    const Step ahead = step_ahead(facing);
    const double angle = std::atan2(ahead.dy, ahead.dx) + 2 * std::numbers::pi * number / std::max(1, count);
    return from + Step{nearest(std::cos(angle) * reach), nearest(std::sin(angle) * reach)};
}
