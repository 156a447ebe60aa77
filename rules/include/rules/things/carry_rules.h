// Where a carried thing goes when it is put down.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "rules/things/complex_item.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"
#include "rules/world/spot.h"

namespace CarryRules {

// The anchor of a block of that size right in front of a body; without a facing it looks south.
Cell block_in_front(const Cell& from, Way facing, const Footprint& size);

enum class Drop : std::uint8_t { NONE, STAND, BURN };

struct PutDown {
    Drop result = Drop::NONE;
    Cell cell;                // its anchor
    std::string_view reason;  // why it stays in the arms
    Way facing = Way::NONE;   // for what does not turn, too
    std::vector<Cell> cells;
};

// What stands about where somebody wants to put a thing down.
struct Around {
    const AreaGrid& grid;
    const Occupancy& occupied;
    std::vector<Cell> ways_in;  // where people arrive
    SpotSet solid = {};         // no way leads through them, whatever the grid says
    SpotSet flat = {};          // under rugs and the like
    SpotSet doors = {};         // under portals to lands
    SpotSet passing = {};       // under what goes away again
    CellSet kept_free = {};     // for what the area's makers have there
};

// Whether what is put down now falls into lava.
bool would_burn(const AreaGrid& grid, const Cell& from, Way facing, std::string_view kind);
PutDown put_down(const Around& around, const Cell& from, Way facing, std::string_view kind);
// Of a dying carrier: in front of him, or where else there is room around him.
PutDown death_drop(const Around& around, const Cell& from, Way facing, std::string_view kind);
std::string_view refusal_message(std::string_view reason);

// Whether cells that are still open would part the ground around them when they close.
bool cuts_off(const AreaGrid& grid, const std::vector<Cell>& block, const SpotSet& solid);
// The same now, and once nothing stands there any more that goes away again.
bool parts_the_ground(const AreaGrid& grid, const std::vector<Cell>& block, const SpotSet& solid,
                      const SpotSet& passing);
bool blocks_a_way(const AreaGrid& grid, const Cell& cell, const std::vector<Cell>& ways_in, const SpotSet& doors = {});
bool is_solid(const ComplexItem& thing);  // no way leads through it, whatever the grid says
// It bars a way for a while only: towers fall, and brewers put their cauldrons away. What stays may not rely on it.
bool is_passing(const ComplexItem& thing);

}  // namespace CarryRules
