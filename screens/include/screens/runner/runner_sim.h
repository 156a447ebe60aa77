// The run itself, without any picture: its owner steps it, and taps.
#pragma once

#include <array>

#include "core/random.h"
#include "core/signal.h"
#include "screens/runner/runner_rules.h"

class RunnerSim {
public:
    using Kind = RunnerRules::Kind;
    explicit RunnerSim(Random chance) : _chance(chance) {}

    enum State : unsigned char { IDLE, RUNNING, OVER };

    void tap();  // leaps, and begins a run where there is none
    void step(double seconds);

    State state = IDLE;
    double elapsed = 0;  // seconds, in every state
    double distance = 0;
    double speed = RunnerRules::START_SPEED;
    int score = 0;
    int shown_score = 0;  // it stays at each hundred for a moment
    int high = 0;         // the best of all runs
    double height = 0;    // of the runner above the road
    double body_height = 1;
    bool night = false;
    Kind crashed_into = Kind::NONE;
    bool is_on_ground() const { return _air_sec < 0; }
    bool flashing() const;  // the score isn't shown just now

    static constexpr RunnerRules::Counts CAPACITY{3, 3, 2, 1};  // of each kind at once
    struct Slot {
        Kind kind = Kind::NONE;
        double x = 0, y = 0;
        double extra = 0;  // its speed beside the road's
        int group = 0;
        bool is_active() const { return kind != Kind::NONE; }
    };
    static constexpr int MAX_SLOTS = 10;
    std::array<Slot, MAX_SLOTS> slots;

    Signal<> started, jumped, landed;
    Signal<Kind> crashed;
    Signal<int> spawned, recycled;  // a slot

    // --- Who plays by itself ---
    struct Nearest {
        bool is_any = false;
        double front = 0, back = 0, top = 0;
        double closing = 0;  // how fast it comes
        bool is_high = false;
    };
    Nearest nearest_group() const;
    static bool policy_jumps(const Nearest& group);

private:
    void _start();
    void _leap();
    void _move(double seconds);
    void _spawn();
    double _dragon_catches_up(double ahead_x) const;
    void _count(double seconds);
    void _look_for_a_crash();

    Random _chance;
    double _air_sec = -1;
    double _next_spawn_at = 0;
    double _flash_until = -1, _over_at = -1;
    double _night_sec = 0;
    int _groups = 0;
};
