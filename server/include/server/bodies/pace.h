// How fast and how long a body may go: its pace budget and its stamina, as they are spent and refill.
#pragma once

#include <cstdint>

#include "rules/bodies/move_rules.h"
#include "rules/bodies/stamina_rules.h"

class Pace {
public:
    explicit Pace(std::int64_t now_ms) : _budget_ms(now_ms), _stamina_ms(now_ms), _step_ms(now_ms) {}

    double stamina() const { return _stamina; }
    bool is_running() const { return _running; }
    double budget() const { return _budget; }
    // Until its last leap has landed. To the nearest, or who leaps on and on would wait for one more each time.
    int ticks_in_air(std::int64_t now_ms) const;

    void rest(std::int64_t now_ms);                               // the stamina refills, and a run without steps lapses
    void refill(std::int64_t now_ms, bool running, double pace);  // faster or slower by what lies on the body

    void spend(std::int64_t now_ms, const MoveRules::Move& move);

private:
    double _budget = StaminaRules::PACE_CAP;
    double _stamina = StaminaRules::STAMINA_MAX;
    bool _running = false;
    std::int64_t _budget_ms, _stamina_ms;  // when each was last refilled
    std::int64_t _step_ms;
    std::int64_t _jump_until_ms = 0;
};
