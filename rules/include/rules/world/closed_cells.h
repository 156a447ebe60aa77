// What stands on which cells and closes them. Each opens again only when nothing stands on it any more.
#pragma once

#include <unordered_map>
#include <vector>

#include "rules/world/area_grid.h"
#include "rules/world/cell.h"

class ClosedCells {
public:
    // Whether any cell of the grid has changed. One can jump over low things.
    bool close(AreaGrid& grid, const std::vector<Cell>& cells, bool low = false);
    bool open(AreaGrid& grid, const std::vector<Cell>& cells, bool low = false);  // as they were closed

private:
    struct Covers {
        int tall = 0, low = 0;
    };
    std::unordered_map<Cell, Covers> _covers;
};
