#include "rules/bodies/move_rules.h"

#include "rules/bodies/flight_rules.h"
#include "rules/bodies/stamina_rules.h"
#include "rules/homes/land_rules.h"

namespace {

using namespace MoveRules;

// A land's portal is never given to the water: whoever carries one stays out of it, or swims ashore with it.
SwimRules::CarriedFate carried_in(const Mover& mover, Way way, const Around& around) {
    if (!LandRules::is_portal_kind(*mover.carries))
        return SwimRules::carried_into(around.grid, mover.cell, way, *mover.carries, around.decks);
    const bool swims = SwimRules::swims_at(around.grid, mover.cell, around.decks);
    return {swims ? SwimRules::NONE : SwimRules::REFUSED, mover.cell + step_of(way), {}, {}};
}

Refusal refusal_of(const Move& move, const Mover& mover, double budget, bool is_barred, const Around& around) {
    if (move.jumps) {
        if (mover.flight_level) return FLYING;
        if (!mover.may_jump) return NOT_HERE;
        if (mover.in_air) return IN_AIR;
        if (!SwimRules::may_jump(around.grid, move.from, move.to, mover.carries.has_value(), around.decks)) return WET;
    }
    if (move.carried.fate == SwimRules::REFUSED) return NO_WATER_ROOM;
    if (!StaminaRules::pace_can_afford(budget, move.cost)) return OUT_OF_PACE;
    return is_barred ? ARENA : NONE;
}

}  // namespace

MoveRules::Move MoveRules::plan(const Mover& mover, const Wish& wish, const Around& around) {
    const auto& [way, jumps, wants_to_run] = wish;
    const Step step = step_of(way);
    Move move;
    move.way = way;
    move.from = mover.cell;
    move.jumps = jumps;
    move.strokes = !jumps && !mover.flight_level && SwimRules::is_stroke(around.grid, mover.cell + step, around.decks);
    move.runs = wants_to_run && mover.can_run && !move.strokes;
    move.to = mover.cell + step * (jumps ? StaminaRules::jump_cells(move.runs) : 1);

    move.cost = Movement::move_cost(way);
    if (jumps) move.cost = StaminaRules::jump_pace_cost(move.cost, move.runs);
    if (move.strokes) move.cost = SwimRules::stroke_cost(move.cost);
    move.drain = drain_of(mover.statuses);
    if (move.strokes && mover.carries && way != Way::NONE) move.carried = carried_in(mover, way, around);
    return move;
}

double MoveRules::stamina_after(double stamina, const Move& move) {
    const auto after = move.jumps ? StaminaRules::after_jump : StaminaRules::after_step;
    return after(stamina, move.runs, step_of(move.way).diagonal(), move.drain);
}

Movement::Verdict MoveRules::end_of(const Mover& mover, const Wish& wish, const Around& around) {
    const auto& [grid, decks, occupied] = around;
    if (wish.jumps) return Movement::judge_jump(mover.cell, wish.way, wish.runs, mover.big, grid, occupied);
    if (!mover.flight_level) return Movement::judge(mover.cell, wish.way, mover.big, grid, occupied);
    const Cell to = mover.cell + step_of(wish.way);
    const Movement::Result result = FlightRules::fly_result(grid, mover.cell, to, *mover.flight_level);
    return {result, result == Movement::OK ? to : mover.cell};  // a flier holds no slot
}

MoveRules::Verdict MoveRules::judge(const Move& move, const Mover& mover, double budget, bool is_barred,
                                    const Around& around) {
    const Movement::Verdict end = end_of(mover, {move.way, move.jumps, move.runs}, around);
    const Refusal refusal = refusal_of(move, mover, budget, is_barred, around);
    return {refusal == NONE && end.result != Movement::OK ? GROUND : refusal, end};
}
