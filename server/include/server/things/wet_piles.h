// Elements that lie on open deep water sink after a while.
#pragma once

#include <cstdint>

#include "core/ordered_map.h"
#include "rules/world/cell.h"

class AreaServer;

class WetPiles {
public:
    explicit WetPiles(AreaServer& area) : _area(area) {}

    void sink_due();
    void check(const Cell& cell);  // whatever has changed there: the first item on the water starts the pile's time
    void forget(const Cell& cell) { _until_ms.erase(cell); }

private:
    AreaServer& _area;
    OrderedMap<Cell, std::int64_t> _until_ms;
};
