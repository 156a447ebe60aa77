// Arenas: where two fight a duel, or all against all.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "rules/wire/content_table.h"
#include "rules/world/area_grid.h"
#include "rules/world/occupancy.h"
#include "rules/world/region_rules.h"

struct DuelTimes {
    static constexpr std::string_view FILE = "ui/data/rules.json";
    static constexpr bool MAY_LACK = true;
    static DuelTimes read(const Value& file, std::string& fault);

    double intro_sec = 2.5;   // both stand still
    double over_sec = 30;     // nobody else comes in
    double forfeit_sec = 60;  // that a fighter's player may be away
};

namespace DuelRules {

inline const DuelTimes& timings() { return ContentTable<DuelTimes>::get(); }

// Of a ring where duels are fought.
enum class State : std::uint8_t { EMPTY, WAITING, INTRO, FIGHTING, OVER };
std::string_view word_of(State state);
constexpr bool boundary_up(State state) { return state == State::INTRO || state == State::FIGHTING; }

// A step over the ring's edge. Who has an account comes in by asking alone, but for one who has won there.
struct Crossing {
    bool entering = false;
    bool is_body = false;  // of an account
    bool admitted = false;
};
constexpr bool may_cross(State state, const Crossing& crossing) {
    if (boundary_up(state)) return false;
    if (!crossing.entering) return true;
    return crossing.is_body ? crossing.admitted && state == State::OVER : state != State::OVER;
}

inline bool is_arena(const Region& region, std::string_view mode) {
    return region.type == "arena" && text_of(region.arena, "mode") == mode;
}
inline bool is_duel(const Region& region) { return is_arena(region, "duel"); }
inline bool is_ffa(const Region& region) { return is_arena(region, "free_for_all"); }

std::int64_t timeout_ms(const Region& region);  // of a fight; 0: it has all the time it needs

// The nearest free cell outside of it, in no other duel's ring either.
std::optional<Cell> outside_cell(const AreaGrid& grid, const Region& region, const Cell& from,
                                 const Occupancy& occupied, const std::vector<Region>& regions);

}  // namespace DuelRules
