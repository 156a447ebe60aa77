// A body's next move: what it would be, and why it may not be. The area decides by it, the client knows it before.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

#include "rules/bodies/swim_rules.h"
#include "rules/spells/statuses.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/movement.h"
#include "rules/world/occupancy.h"

namespace MoveRules {

// Moves of one body that wait in the area. It refuses more at once, so the client asks for no more while none is
// answered.
inline constexpr std::size_t MOST_WAITING = 8;

// What counts of a body.
struct Mover {
    Cell cell;
    bool big = false;
    std::optional<int> flight_level = {};          // on the wing
    std::optional<std::string_view> carries = {};  // the kind of what fills its arms
    bool can_run = false, may_jump = false, in_air = false;
    const Statuses& statuses;
};
struct Wish {
    Way way = Way::NONE;
    bool jumps = false, runs = false;
};
struct Around {
    const AreaGrid& grid;
    const SwimRules::Decks& decks;
    const Occupancy& occupied;
};

struct Move {
    Way way = Way::NONE;
    Cell from = {}, to = {};
    bool jumps = false, runs = false, strokes = false;
    double cost = 0;                      // of the pace budget
    double drain = 1;                     // on the breath of who runs
    SwimRules::CarriedFate carried = {};  // into the water, with it
};
Move plan(const Mover& mover, const Wish& wish, const Around& around);
double stamina_after(double stamina, const Move& move);

// Where the ground and whoever stands there let it end, whatever else may forbid it.
Movement::Verdict end_of(const Mover& mover, const Wish& wish, const Around& around);

// In the order in which a player hears of them.
enum Refusal : std::uint8_t { NONE, FLYING, NOT_HERE, IN_AIR, WET, NO_WATER_ROOM, OUT_OF_PACE, ARENA, GROUND };
struct Verdict {
    Refusal refusal = NONE;
    Movement::Verdict end;
};
Verdict judge(const Move& move, const Mover& mover, double budget, bool is_barred, const Around& around);

}  // namespace MoveRules
