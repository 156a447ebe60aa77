// The arena that an area's watchers watch, and the ground around it where they stand.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/people/watcher_rules.h"
#include "rules/world/cell.h"
#include "rules/world/spot.h"

class AreaServer;

class WatchGround {
public:
    explicit WatchGround(AreaServer& area);  // as it is now, and stays for them

    const std::string region;
    bool is_free_for_all = false;
    CellRect arena;  // empty when there is none
    SpotSet walls;   // on its sand
    std::vector<Cell> cells;

    bool is_stand(const Cell& cell) const { return _stand.holds(cell); }
    const Cell& focus();  // where all of them look

private:
    AreaServer& _area;
    CellRect _stand;
    Cell _focus;
    std::int64_t _next_look = 0;  // tick
};
