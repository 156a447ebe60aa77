// How fast and how long a body may go: its pace budget and its stamina, as they are spent and refill.
#pragma once

#include <cstdint>

#include "rules/bodies/stamina_rules.h"

class Pace {
public:
    explicit Pace(std::int64_t now_ms) : _budget_ms(now_ms), _stamina_ms(now_ms), _step_ms(now_ms) {}

    double stamina() const { return _stamina; }
    bool is_running() const { return _running; }
    bool is_in_air(std::int64_t now_ms) const { return now_ms < _jump_until_ms; }

    void rest(std::int64_t now_ms);                               // the stamina refills, and a run without steps lapses
    void refill(std::int64_t now_ms, bool running, double pace);  // faster or slower by what lies on the body

    struct Move {
        double cost = 0;
        bool running = false, diagonal = false, jump = false;
        double drain = 1;  // of a run
    };
    bool can_afford(const Move& move) const { return StaminaRules::pace_can_afford(_budget, move.cost); }
    void spend(std::int64_t now_ms, const Move& move);

private:
    double _budget = StaminaRules::PACE_CAP;
    double _stamina = StaminaRules::STAMINA_MAX;
    bool _running = false;
    std::int64_t _budget_ms, _stamina_ms;  // when each was last refilled
    std::int64_t _step_ms;
    std::int64_t _jump_until_ms = 0;
};
