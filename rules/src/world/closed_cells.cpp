/*
 * Counts the tall and low covers on each cell, so that overlapping ones can be lifted in any
 * order. A cover must be opened with the same low flag it was closed with, since open passes over
 * a cell whose count of that height is zero.
 */
#include "rules/world/closed_cells.h"

bool ClosedCells::close(AreaGrid& grid, const std::vector<Cell>& cells, bool low) {
    bool changed = false;
    for (const Cell& cell : cells) {
        if (!grid.in_bounds(cell)) continue;
        Covers& covers = _covers[cell];
        ++(low ? covers.low : covers.tall);
        grid.set_soft_block(cell, covers.tall == 0);
        changed = true;
    }
    return changed;
}

bool ClosedCells::open(AreaGrid& grid, const std::vector<Cell>& cells, bool low) {
    bool changed = false;
    for (const Cell& cell : cells) {
        const auto known = _covers.find(cell);
        if (known == _covers.end()) continue;
        Covers& covers = known->second;
        int& count = low ? covers.low : covers.tall;
        if (count == 0) continue;
        --count;
        if (covers.tall + covers.low > 0) {
            grid.set_soft_block(cell, covers.tall == 0);
        } else {
            // Only the last cover gives the cell back, as a portal if the grid knows one there,
            // else as walkable.
            _covers.erase(known);
            const Portal* door = grid.portals.find(cell);
            door ? grid.set_portal(cell, Portal(*door)) : grid.set_walkable(cell, true);
        }
        changed = true;
    }
    return changed;
}
