// A way that was looked up before it is walked, cell by cell.
#pragma once

#include <vector>

#include "rules/world/cell.h"
#include "server/area_server.h"
#include "server/creatures/creatures.h"

class HomeWalk {
public:
    void begin(std::vector<Cell> way) {
        _way = std::move(way);
        _stuck = 0;
    }
    bool goes_on() const { return !_way.empty(); }

    // False once it is given up: somebody stands there, or has taken the walker elsewhere.
    bool step(AreaServer& area, ComplexItem& walker) {
        constexpr int GIVES_UP = 6;
        const Way way = way_of(_way.front() - walker.grid_position);
        if (way != Way::NONE && area.creatures->step(walker, way)) {
            _way.erase(_way.begin());
            _stuck = 0;
        } else if (way == Way::NONE || ++_stuck >= GIVES_UP) {
            return begin({}), false;
        }
        return true;
    }

private:
    std::vector<Cell> _way;
    int _stuck = 0;  // tries in a row that led nowhere
};
