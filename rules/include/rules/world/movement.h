// Steps and jumps: whether a body may take one, and where it then stands.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "rules/things/complex_item.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"

namespace Movement {

// Many rules settle their ties by this order.
inline constexpr std::array<std::string_view, 8> DIRECTIONS = {"north",     "south",     "east",      "west",
                                                               "northeast", "northwest", "southeast", "southwest"};
inline constexpr std::array<Step, 8> DELTAS = {{{0, -1}, {0, 1}, {1, 0}, {-1, 0}, {1, -1}, {-1, -1}, {1, 1}, {-1, 1}}};

Step direction_delta(std::string_view direction);  // no way at all for any other word
std::string_view direction_of(const Step& delta);  // empty when it is no step

enum Result : std::uint8_t { OK, OUT_OF_BOUNDS, BLOCKED, UNKNOWN_DIRECTION, CORNER_BLOCKED, LEVEL_BLOCKED, OCCUPIED };
std::string_view result_to_reason(Result result);

struct Move {
    Result result = OK;
    Cell position;  // where the body stands now
};

// The body moves when the result is OK, and is left alone otherwise. Who applies a move also tells the occupancy;
// an empty one counts nobody.
Move try_move(ComplexItem& body, std::string_view direction, const AreaGrid& grid, const Occupancy& occupied = {});
Move try_jump(ComplexItem& body, std::string_view direction, const AreaGrid& grid, bool running,
              const Occupancy& occupied = {});

double move_cost(std::string_view direction);  // of the pace budget

// The slot that a body would take: -1 when there is none; a whole cell is for nobody else.
int slot_for(const Cell& dest, const Occupancy& occupied, bool whole = false);
// Whether a diagonal step from here cuts no wall's corner.
bool corner_clear(const Cell& from, const Step& step, const AreaGrid& grid);

}  // namespace Movement
