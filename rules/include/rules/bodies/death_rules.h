// Lava, dying, healing, and how a dead player's bag lies about.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/spot.h"

namespace DeathRules {

inline constexpr int LAVA_STEP_DAMAGE = 4;
inline constexpr int LAVA_STAND_DAMAGE = 4;
inline constexpr std::int64_t LAVA_STAND_EVERY_MS = 500;
inline constexpr std::int64_t HEAL_EVERY_MS = 30'000;  // a point for a body that does not rest
inline constexpr int HEAL_SEATED_TIMES = 2;
inline constexpr int HEAL_ASLEEP_TIMES = 8;
inline constexpr std::int64_t HOME_AFTER_MS = 2500;
inline constexpr std::int64_t HOME_WAIT_MAX_MS = 6000;  // whatever the director still owes
inline constexpr int SPILL_PER_CELL = 3;

std::int64_t heal_every_ms(std::string_view pose);
int healed_after(int hp, int hp_max, std::int64_t away_ms);

inline bool may_stand(const AreaGrid& grid, const Cell& cell) { return grid.is_walkable(cell); }

// Where each of so many items falls, nearest first: in a disc, never in a square. Lava is no exception: what falls
// there burns. Empty when there is no cell at all.
std::vector<Cell> spill_cells(const AreaGrid& grid, const Cell& at, int count, const SpotSet& closed = {},
                              const CellRect& within = {});

}  // namespace DeathRules
