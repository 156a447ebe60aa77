/*
 * Judges whether a single step between neighbouring cells is possible, and if not, what is in the
 * way. The rules are in one template, judge, which asks a callable for the footholds around the
 * start. Ways::obstacle reads them from the grid for one question, while a Ways object works them
 * out beforehand for a whole layer, for searches that ask about many steps. It doesn't follow
 * later changes of the grid.
 */
#include "rules/world/ways.h"

namespace {

// A diagonal step passes the corners of two cells.
struct Course {
    Way back = Way::NONE;
    Way beside = Way::NONE, above = Way::NONE;
    bool diagonal = false;
};

// For the step {1, 1} this gives back {-1, -1}, beside {1, 0} and above {0, 1}.
constexpr std::array<Course, 9> COURSES = [] {
    std::array<Course, 9> courses;
    for (const Way way : WAYS) {
        const Step step = step_of(way);
        courses[static_cast<std::size_t>(way)] = {way_of(-step), way_of({step.dx, 0}), way_of({0, step.dy}),
                                                  step.diagonal()};
    }
    return courses;
}();

// `at` tells the foothold that lies one step off, or here.
template <class At>
Ways::Obstacle judge(Way way, At&& at) {
    using enum Ways::Obstacle;
    const auto level_of = [](const Foothold& cell, Way side) { return cell.levels[static_cast<std::size_t>(side)]; };
    const Course& course = COURSES[static_cast<std::size_t>(way)];
    // Const references fit both callers: they point into the stored footholds, or keep a returned
    // temporary alive to the end of the function.
    const Foothold &from = at(Way::NONE), &to = at(way);
    if (!to.open) return CLOSED;
    if (!course.diagonal) {
        // The two edges that touch must be equally high. A ramp whose north edge is at 1 leads
        // onto flat ground of level 1 to its north.
        const int level = level_of(from, way);
        return level != Foothold::NO_LEVEL && level == level_of(to, course.back) ? NONE : LEVEL;
    }
    const Foothold &beside = at(course.beside), &above = at(course.above);
    if (!beside.squeeze || !above.squeeze) return CORNER;
    const int level = level_of(from, Way::NONE);
    // A diagonal step needs one level in the middle of all four cells it touches.
    const bool is_flat = level != Foothold::NO_LEVEL && level == level_of(to, Way::NONE) &&
                         level == level_of(beside, Way::NONE) && level == level_of(above, Way::NONE);
    return is_flat ? NONE : LEVEL;
}

}  // namespace

Foothold Foothold::of(const AreaGrid& grid, const Cell& cell) {
    Foothold foothold;
    if (!grid.in_bounds(cell)) return foothold;
    foothold.open = grid.is_walkable(cell);
    foothold.squeeze = grid.permits_squeeze(cell);
    if (grid.ramp_dir_at(cell) == AreaGrid::RAMP_NONE)
        foothold.levels.fill(static_cast<std::int8_t>(grid.level_at(cell)));
    else
        for (const Way side : {Way::NORTH, Way::SOUTH, Way::EAST, Way::WEST})
            foothold.levels[static_cast<std::size_t>(side)] =
                static_cast<std::int8_t>(grid.edge_level(cell, AreaGrid::dir_of_delta(step_of(side))));
    return foothold;
}

Ways::Obstacle Ways::obstacle(const AreaGrid& grid, const Cell& from, Way way) {
    return judge(way, [&](Way off) { return Foothold::of(grid, from + step_of(off)); });
}

Ways::Ways(const AreaGrid& grid, int layer)
    : _stride(grid.width + 2),
      _footholds(static_cast<std::size_t>(_stride) * static_cast<std::size_t>(grid.height + 2)) {
    // Turns a step into a distance in the array. With a grid 10 wide the stride is 12, so {1, 1}
    // is 13 and {0, -1} is -12.
    for (const Way way : WAYS) _offsets[static_cast<std::size_t>(way)] = step_of(way).dy * _stride + step_of(way).dx;
    // The border keeps default footholds, as Foothold::of gives outside the grid. A step over the
    // edge lands there and not in the next row.
    for (Cell cell{0, 0, layer}; cell.y < grid.height; ++cell.y)
        for (cell.x = 0; cell.x < grid.width; ++cell.x)
            _footholds[static_cast<std::size_t>(place_of(cell))] = Foothold::of(grid, cell);
}

// `from` must be a cell of the grid itself, as from the border a neighbour could lie outside the
// array.
bool Ways::may_step(int from, Way way) const {
    return judge(way, [&](Way off) -> const Foothold& { return _at(next(from, off)); }) == Obstacle::NONE;
}
