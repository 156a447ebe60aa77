// Who can walk where on a layer: cells that can be reached from one another share a label.
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/spot.h"

namespace GroundEditRules {

using ReachLabels = std::vector<int>;  // row by row; -1 where nobody gets
using LabelSet = std::set<int>;

// The same area once nothing stands there any more.
AreaGrid without_things(const AreaGrid& grid, const SpotSet& things, int layer);

// Groups are numbered in the order of the starts that open them.
ReachLabels reach_labels(const AreaGrid& grid, int layer, const std::vector<Cell>& starts);
int label_at(const AreaGrid& grid, const ReachLabels& labels, const Cell& cell);
LabelSet labels_of(const AreaGrid& grid, const ReachLabels& labels, const std::vector<Cell>& cells);

// Whether a change of these cells alone leaves every way open that was, and opens none.
bool same_walk(const AreaGrid& before, const AreaGrid& after, const std::vector<Cell>& changed);

// Where somebody may be set down, nearest first: dry ground from which a door can be reached, or `anywhere`.
std::optional<Cell> nearest_reaching(const AreaGrid& grid, const Cell& from, const ReachLabels& labels,
                                     const LabelSet& doors, const CellSet& avoid = {}, bool anywhere = false);

}  // namespace GroundEditRules
