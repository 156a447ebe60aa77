/*
 * Numbers the ground of one layer by which start can reach it, and answers questions from those
 * labels. reach_labels floods from each start in turn and hands back one label per cell, with -1
 * where no start gets to. label_at and labels_of read the labels with the width of the same grid.
 * nearest_reaching then looks for a cell whose label is among those of the doors.
 */
#include "rules/world/ground_reach.h"

#include <algorithm>
#include <array>

#include "rules/world/free_cells.h"
#include "rules/world/ways.h"

namespace {

constexpr std::array<Step, 4> STRAIGHT = {Step{1, 0}, {-1, 0}, {0, 1}, {0, -1}};

// Breadth first, to all that can be reached from here and has no label.
void flood(const Ways& ways, int start, int label, GroundEditRules::ReachLabels& labels, std::vector<int>& queue) {
    // A place gets its label before it waits in the queue, so none can enter twice.
    const auto enter = [&](int place) {
        labels[static_cast<std::size_t>(place)] = label;
        queue.push_back(place);
    };
    queue.clear();
    enter(start);
    // The queue grows inside this loop, so it is walked by index: push_back may move the storage
    // and leave an iterator hanging.
    for (std::size_t next = 0; next < queue.size(); ++next)
        for (const Way way : WAYS) {
            const int from = queue[next], to = ways.next(from, way);
            if (labels[static_cast<std::size_t>(to)] < 0 && ways.may_step(from, way)) enter(to);
        }
}

}  // namespace

AreaGrid GroundEditRules::without_things(const AreaGrid& grid, const SpotSet& things, int layer) {
    AreaGrid after = grid.copy();
    for (const Spot& spot : things) after.set_walkable(spot.on(layer), true);
    return after;
}

// Labels count up from 0 in the order of the starts. If the first two starts are joined and the
// third is cut off from them, they get 0, 0 and 1, as a start that already has a label opens no
// new group.
GroundEditRules::ReachLabels GroundEditRules::reach_labels(const AreaGrid& grid, int layer,
                                                           const std::vector<Cell>& starts) {
    ReachLabels labels(static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height), -1);
    if (layer < 0 || layer >= grid.layers) return labels;
    const Ways ways(grid, layer);
    ReachLabels by_place(ways.size(), -1);
    std::vector<int> queue;
    queue.reserve(labels.size());
    int groups = 0;
    for (const Cell& start : starts) {
        if (!grid.in_bounds({start.x, start.y, layer})) continue;
        const int place = ways.place_of(start);
        if (ways.is_open(place) && by_place[static_cast<std::size_t>(place)] < 0)
            flood(ways, place, groups++, by_place, queue);
    }
    // Ways keeps a border around the grid, so its rows are longer than those of the labels and are
    // copied one by one.
    for (int y = 0; y < grid.height; ++y)
        std::copy_n(by_place.begin() + ways.place_of({0, y}), grid.width, labels.begin() + y * grid.width);
    return labels;
}

// Labels cover a single layer, hence the 0 below: the cell asked for must lie on the layer that
// was labelled.
int GroundEditRules::label_at(const AreaGrid& grid, const ReachLabels& labels, const Cell& cell) {
    if (!grid.in_bounds(cell)) return -1;
    const std::size_t at = grid.index_of({cell.x, cell.y, 0});
    return at < labels.size() ? labels[at] : -1;
}

GroundEditRules::LabelSet GroundEditRules::labels_of(const AreaGrid& grid, const ReachLabels& labels,
                                                     const std::vector<Cell>& cells) {
    LabelSet found;
    for (const Cell& cell : cells)
        if (const int label = label_at(grid, labels, cell); label >= 0) found.insert(label);
    return found;
}

// Looks at each changed cell and its four straight neighbours. An index of `before` is used for
// `after` too, so both grids must have the same size.
bool GroundEditRules::same_walk(const AreaGrid& before, const AreaGrid& after, const std::vector<Cell>& changed) {
    const auto same = [&](const Cell& cell) {
        if (!before.in_bounds(cell)) return true;
        const std::size_t at = before.index_of(cell);
        return before.cells[at] == after.cells[at] && before.levels[at] == after.levels[at] &&
               before.ramp_dirs[at] == after.ramp_dirs[at];
    };
    return std::all_of(changed.begin(), changed.end(), [&](const Cell& cell) {
        return same(cell) &&
               std::all_of(STRAIGHT.begin(), STRAIGHT.end(), [&](const Step& step) { return same(cell + step); });
    });
}

std::optional<Cell> GroundEditRules::nearest_reaching(const AreaGrid& grid, const Cell& from, const ReachLabels& labels,
                                                      const LabelSet& doors, const CellSet& avoid, bool anywhere) {
    return FreeCells::nearest(grid, from, [&](const Cell& cell) {
        return grid.is_walkable(cell) && !grid.is_portal(cell) && !grid.is_lava(cell) && !grid.is_swim(cell) &&
               !avoid.contains(cell) && (anywhere || doors.contains(label_at(grid, labels, cell)));
    });
}
