// Arenas: where two fight a duel, or all against all.
#pragma once

#include <optional>
#include <vector>

#include "rules/world/area_grid.h"
#include "rules/world/occupancy.h"
#include "rules/world/region_rules.h"

namespace DuelRules {

inline bool is_duel(const Region& region) { return region.type == "arena" && text_of(region.arena, "mode") == "duel"; }

// The nearest free cell outside of it, in no other duel's ring either.
std::optional<Cell> outside_cell(const AreaGrid& grid, const Region& region, const Cell& from,
                                 const Occupancy& occupied, const std::vector<Region>& regions);

}  // namespace DuelRules
