// Arenas: where two fight a duel, or all against all.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "rules/world/area_grid.h"
#include "rules/world/occupancy.h"
#include "rules/world/region_rules.h"

namespace DuelRules {

inline bool is_arena(const Region& region, std::string_view mode) {
    return region.type == "arena" && text_of(region.arena, "mode") == mode;
}
inline bool is_duel(const Region& region) { return is_arena(region, "duel"); }
inline bool is_ffa(const Region& region) { return is_arena(region, "free_for_all"); }

// The nearest free cell outside of it, in no other duel's ring either.
std::optional<Cell> outside_cell(const AreaGrid& grid, const Region& region, const Cell& from,
                                 const Occupancy& occupied, const std::vector<Region>& regions);

}  // namespace DuelRules
