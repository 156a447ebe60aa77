/*
 * Keeps a body's stamina and its budget for moving. rest() and refill() bring them up to the given
 * moment, each from its own time stamp, and spend() books a move against both.
 */
#include "server/bodies/pace.h"

#include <algorithm>

#include "core/clock.h"
#include "server/area_server.h"

namespace {

double seconds(std::int64_t from_ms, std::int64_t to_ms) { return static_cast<double>(to_ms - from_ms) / 1000.0; }

}  // namespace

void Pace::rest(std::int64_t now_ms) {
    const double since_step = seconds(_step_ms, now_ms);
    const double rested = StaminaRules::rest_seconds(seconds(_stamina_ms, now_ms), since_step, _running);
    _stamina = StaminaRules::after_tick(_stamina, false, rested);
    // Only now may running lapse, as the rest above is still reckoned with the old value.
    if (StaminaRules::has_lapsed(since_step, _running)) _running = false;
    _stamina_ms = now_ms;
}

void Pace::refill(std::int64_t now_ms, bool running, double pace) {
    _budget = StaminaRules::pace_after_tick(_budget, running, seconds(_budget_ms, now_ms), pace);
    _budget_ms = now_ms;
}

void Pace::spend(std::int64_t now_ms, const MoveRules::Move& move) {
    _budget = StaminaRules::pace_after_intent(_budget, move.cost);
    _stamina = MoveRules::stamina_after(_stamina, move);
    _running = move.runs;
    _step_ms = now_ms;
    if (move.jumps) _jump_until_ms = now_ms + Clock::ms_of(StaminaRules::JUMP_SECONDS);
}

// Rounds to the nearest tick and never goes below 0: if a tick took 50 ms, 120 ms left would give
// (120 + 25) / 50 = 2.
int Pace::ticks_in_air(std::int64_t now_ms) const {
    constexpr std::int64_t TICK_MS = 1000 / AreaServer::AWAKE_HZ;
    return static_cast<int>(std::max<std::int64_t>(0, (_jump_until_ms - now_ms + TICK_MS / 2) / TICK_MS));
}
