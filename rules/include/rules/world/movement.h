// Steps and jumps: whether a body may take one, and where it then stands.
#pragma once

#include <cstdint>
#include <string_view>

#include "rules/things/complex_item.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"

namespace Movement {

enum Result : std::uint8_t { OK, OUT_OF_BOUNDS, BLOCKED, UNKNOWN_DIRECTION, CORNER_BLOCKED, LEVEL_BLOCKED, OCCUPIED };
std::string_view result_to_reason(Result result);

// Where a body would stand.
struct Verdict {
    Result result = OK;
    Cell cell;
    int slot = 0;
};

// By plain values, for those who only ask. An empty occupancy counts nobody, and a big body needs a cell for itself.
Verdict judge(const Cell& from, Way way, bool big, const AreaGrid& grid, const Occupancy& occupied = {});
Verdict judge_jump(const Cell& from, Way way, bool running, bool big, const AreaGrid& grid,
                   const Occupancy& occupied = {});

struct Move {
    Result result = OK;
    Cell position;  // where the body stands now
};

// The body moves when the result is OK, and is left alone otherwise. Who applies a move also tells the occupancy.
Move try_move(ComplexItem& body, Way way, const AreaGrid& grid, const Occupancy& occupied = {});
Move try_jump(ComplexItem& body, Way way, const AreaGrid& grid, bool running, const Occupancy& occupied = {});

double move_cost(Way way);  // of the pace budget

// The slot that a body would take: -1 when there is none; a whole cell is for nobody else.
int slot_for(const Cell& dest, const Occupancy& occupied, bool whole = false);

}  // namespace Movement
