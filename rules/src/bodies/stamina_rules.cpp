#include "rules/bodies/stamina_rules.h"

#include <algorithm>

#include "core/numbers.h"

namespace {

double within_bar(double stamina) { return Numbers::hold_between(stamina, 0.0, StaminaRules::STAMINA_MAX); }

double spent(double stamina, bool running, bool diagonal, double drain, int cells) {
    if (!running) return within_bar(stamina);
    const double length = cells * (diagonal ? StaminaRules::DIAGONAL_FACTOR : 1.0);
    return within_bar(stamina - StaminaRules::DRAIN_PER_STEP * length * drain);
}

double pace_factor(bool running, double pace) { return (running ? StaminaRules::RUN_FACTOR : 1.0) * pace; }

}  // namespace

bool StaminaRules::can_run(double stamina, bool was_running) {
    return was_running ? stamina > RUN_FLOOR : stamina >= RUN_RESUME;
}

double StaminaRules::after_step(double stamina, bool running, bool diagonal, double drain) {
    return spent(stamina, running, diagonal, drain, 1);
}

double StaminaRules::after_jump(double stamina, bool running, bool diagonal, double drain) {
    return spent(stamina, running, diagonal, drain, JUMP_CELLS_RUNNING);
}

double StaminaRules::after_tick(double stamina, bool running, double dt) {
    return within_bar(running || dt <= 0 ? stamina : stamina + REFILL_PER_SEC * dt);
}

double StaminaRules::rest_seconds(double elapsed, double since_last_step, bool running_now) {
    const double most = std::max(elapsed, 0.0);
    return running_now ? Numbers::hold_between(since_last_step - RUN_LAPSE_SEC, 0.0, most) : most;
}

bool StaminaRules::has_lapsed(double since_last_step, bool running_now) {
    return running_now && since_last_step > RUN_LAPSE_SEC;
}

double StaminaRules::to_wire(double stamina) {
    return Numbers::round_half_away(Numbers::hold_between(stamina / STAMINA_MAX, 0.0, 1.0) * 1000.0) / 1000.0;
}

double StaminaRules::pace_cap(bool running, double pace) { return PACE_CAP * pace_factor(running, pace); }

double StaminaRules::pace_after_tick(double budget, bool running, double dt, double pace) {
    const double rate = PACE_REFILL_PER_SEC * pace_factor(running, pace);
    return std::min(pace_cap(running, pace), budget + std::max(dt, 0.0) * rate);
}

double StaminaRules::mirror_after_tick(double budget, bool running, double dt, double pace) {
    return pace_after_tick(budget, running, dt * PACE_MIRROR_FACTOR, pace);
}
