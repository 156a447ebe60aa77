#include "client/control/gait.h"

#include <algorithm>
#include <cmath>

void Gait::tick(double seconds, bool swims) {
    _pace = StaminaRules::mirror_after_tick(_pace, _running, seconds, _pace_factor);
    _set_stamina(StaminaRules::after_tick(_stamina, _running, seconds));
    refresh(swims);
}

void Gait::refresh(bool swims) {
    const bool runs = _wishes != 0 && !swims && StaminaRules::can_run(_stamina, _was_running);
    if (runs == _running) return;
    _running = _was_running = runs;
    running_changed(runs);
}

void Gait::feel(const Statuses& statuses) {
    _pace_factor = pace_of(statuses);
    _drain_factor = drain_of(statuses);
}

void Gait::stepped(double cost, bool ran, bool diagonal) {
    _pace = StaminaRules::pace_after_intent(_pace, cost);
    _set_stamina(StaminaRules::after_step(_stamina, ran, diagonal, _drain_factor));
}

void Gait::jumped(double cost, bool ran, bool diagonal) {
    _pace = StaminaRules::pace_after_intent(_pace, cost);
    _set_stamina(StaminaRules::after_jump(_stamina, ran, diagonal, _drain_factor));
}

void Gait::answered(double stamina, bool running) {
    _was_running = running;
    _set_stamina(std::clamp(stamina, 0.0, 1.0) * StaminaRules::STAMINA_MAX);
}

void Gait::begin_anew() {
    _pace = StaminaRules::PACE_CAP;
    _was_running = false;
    if (std::exchange(_running, false)) running_changed(false);
}

void Gait::_set_stamina(double stamina) {
    _stamina = stamina;
    const double shown = std::round(stamina / StaminaRules::STAMINA_MAX * 100) / 100;
    if (std::exchange(_shown, shown) != shown) stamina_changed(shown);
}
