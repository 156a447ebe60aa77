// Rounds against dens: at which pace broods come out, what is spilled when something falls, and the room that dens
// keep.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/ordered_map.h"
#include "core/random.h"
#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"

namespace MiniGame {

constexpr bool in_melee_reach(const Cell& attacker, const Cell& target) { return chebyshev(attacker, target) <= 1; }

// How a den lets out its brood.
struct Pace {
    double every_sec = 10;
    int batch = 1;
    int max_alive = 0;
    friend bool operator==(const Pace&, const Pace&) = default;
};
// Of the waves, the one that began last. What it leaves open is the den's own.
Pace wave_for(const Value& waves, int spawned, const Pace& base);
constexpr bool may_spawn(int alive, int max_alive) { return alive < max_alive; }
// All that come out in a round, in which 0 is no end; each den takes its share.
constexpr bool spawn_budget_left(int spawned, int stop_to_win) { return stop_to_win <= 0 || spawned < stop_to_win; }
constexpr int den_budget(int stop_to_win, int dens) {
    const int sharing = dens < 1 ? 1 : dens;
    return stop_to_win <= 0 ? 0 : (stop_to_win - 1) / sharing + 1;
}
inline std::string target_id_for_kind(std::string_view kind) { return "kind:" + std::string(kind); }

// Somebody attacks, and nobody has thought of the spell that would help.
bool spell_hint_due(const std::vector<std::string>& standing, std::string_view made_by_spell, bool already_shown);

std::vector<int> spill_kws(const Value& spills, Random& random);
std::vector<Cell> spill_cells(const AreaGrid& grid, const Cell& origin, Random& random, int ring = 1);  // in any order
bool loot_may_lie(const AreaGrid& grid, const Cell& cell);
// That many cells to which one can walk from there, in any order: a boss's treasure is never out of reach.
std::vector<Cell> boss_spill_cells(const AreaGrid& grid, const Cell& origin, int reach, std::size_t want,
                                   Random& random);
struct Spilled {
    int kw = 0;
    Cell cell;
};
std::vector<Spilled> spill_plan(const std::vector<int>& kws, const std::vector<Cell>& cells);  // in turn

struct Standing {
    std::string kind;
    Cell cell;
};
// Dens, and what their broods are sent after: whatever spells make leaves a ring around them.
std::vector<Standing> keep_clear(const std::vector<Standing>& standing);
std::string too_close_to(const Cell& cell, const std::vector<Standing>& kept);  // its kind; "" for nothing
std::string too_close_message(std::string_view kind);

// The den that a creature has just come out of; "" for none.
EntityId spawner_for(std::string_view kind, const Cell& cell, const OrderedMap<EntityId, Standing>& standing);

}  // namespace MiniGame
