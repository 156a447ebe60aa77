#include "rules/homes/house_rules.h"

#include "rules/things/placement_rules.h"

std::vector<Cell> HouseRules::reserved_cells(const Cell& anchor) {
    std::vector<Cell> cells = PlacementRules::cells_of("player-home", anchor);
    cells.push_back(anchor + Step{1, -1});
    return cells;
}
