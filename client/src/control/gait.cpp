#include "client/control/gait.h"

#include <algorithm>
#include <cmath>

void Gait::tick(double seconds, bool swims) {
    _since_move_sec += seconds;
    _set_stamina(StaminaRules::after_tick(_stamina, _running, seconds));
    refresh(swims);
}

void Gait::refresh(bool swims) {
    const bool runs = _wishes != 0 && !swims && StaminaRules::can_run(_stamina, _was_running);
    if (runs == _running) return;
    _running = _was_running = runs;
    running_changed(runs);
}

void Gait::feel(const Statuses& statuses) { _pace_factor = pace_of(statuses); }

// As the area counts it: all the time since the last move refills at the gait of the next one.
double Gait::_pace_for(bool running) const {
    return StaminaRules::mirror_after_tick(_pace, running, _since_move_sec, _pace_factor);
}

bool Gait::affords(double cost) const {
    // Who is slowed takes each step as soon as it may, and the area may look at one a tick sooner than at the last.
    constexpr double TICK_SEC = 0.05;
    const double cap = StaminaRules::pace_cap(_running, _pace_factor);
    const double in_hand = _pace_factor < 1 ? StaminaRules::PACE_REFILL_PER_SEC * _pace_factor * TICK_SEC : 0;
    return StaminaRules::pace_can_afford(pace(), std::max(cost, std::min(cost + in_hand, cap)));
}

void Gait::spend(const MoveRules::Move& move) {
    _pace = StaminaRules::pace_after_intent(_pace_for(move.runs), move.cost);
    _since_move_sec = 0;
    _set_stamina(MoveRules::stamina_after(_stamina, move));
}

void Gait::answered(double stamina, bool running) {
    _was_running = running;
    _set_stamina(std::clamp(stamina, 0.0, 1.0) * StaminaRules::STAMINA_MAX);
}

void Gait::begin_anew() {
    _pace = StaminaRules::PACE_CAP;
    _since_move_sec = 0;
    _was_running = false;
    if (std::exchange(_running, false)) running_changed(false);
}

void Gait::_set_stamina(double stamina) {
    _stamina = stamina;
    const double shown = std::round(stamina / StaminaRules::STAMINA_MAX * 100) / 100;
    if (std::exchange(_shown, shown) != shown) stamina_changed(shown);
}
