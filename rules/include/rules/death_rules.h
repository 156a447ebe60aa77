// Dying, healing, and getting up again.
#pragma once

#include <cstdint>

#include "rules/area_grid.h"
#include "rules/cell.h"

namespace DeathRules {

inline constexpr std::int64_t HEAL_EVERY_MS = 30'000;  // a point for a body that does not rest

int healed_after(int hp, int hp_max, std::int64_t away_ms);
inline bool may_stand(const AreaGrid& grid, const Cell& cell) { return grid.is_walkable(cell); }

}  // namespace DeathRules
