// Running stamina and the pace budget: how long a body can run, and how fast it may send its steps.
#pragma once

namespace StaminaRules {

inline constexpr double RUN_FACTOR = 1.6;
inline constexpr double STAMINA_MAX = 1.0;
inline constexpr int RUN_STEPS = 40;  // straight running steps that empty a full bar
inline constexpr double DRAIN_PER_STEP = STAMINA_MAX / RUN_STEPS;
inline constexpr double DIAGONAL_FACTOR = 1.4;
inline constexpr double REFILL_SECONDS = 20.0;  // of rest, from empty to full
inline constexpr double REFILL_PER_SEC = STAMINA_MAX / REFILL_SECONDS;
inline constexpr double RUN_RESUME = 0.25;
inline constexpr double RUN_FLOOR = 0.0005;
inline constexpr int JUMP_CELLS_WALKING = 2;
inline constexpr int JUMP_CELLS_RUNNING = 3;
inline constexpr double RUN_LAPSE_SEC = 0.3;  // without a step, after which nobody runs any more
inline constexpr double JUMP_SECONDS = 0.45;
inline constexpr double PACE_CAP = 40.0;  // four straight steps at once
inline constexpr double PACE_REFILL_PER_SEC = 66.0;
// The client's own count refills slower, so that it holds a step back before the server would refuse it.
inline constexpr double PACE_MIRROR_FACTOR = 0.92;

// A runner goes on to the last drop; a walker needs a quarter of the bar to start.
bool can_run(double stamina, bool was_running = false);
double after_step(double stamina, bool running, bool diagonal, double drain = 1.0);
double after_jump(double stamina, bool running, bool diagonal, double drain = 1.0);
double after_tick(double stamina, bool running, double dt);
double rest_seconds(double elapsed, double since_last_step, bool running_now);  // how much of `elapsed` was rest
bool has_lapsed(double since_last_step, bool running_now);
double to_wire(double stamina);

constexpr int jump_cells(bool running) { return running ? JUMP_CELLS_RUNNING : JUMP_CELLS_WALKING; }
constexpr double jump_pace_cost(double step_cost, bool running) { return step_cost * jump_cells(running); }
double pace_cap(bool running, double pace = 1.0);
double pace_after_tick(double budget, bool running, double dt, double pace = 1.0);
double mirror_after_tick(double budget, bool running, double dt, double pace = 1.0);
constexpr bool pace_can_afford(double budget, double cost) { return budget >= cost; }
constexpr double pace_after_intent(double budget, double cost) { return budget - cost; }

}  // namespace StaminaRules
