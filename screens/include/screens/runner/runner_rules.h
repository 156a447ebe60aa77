// The numbers and judgements of the run for times without a realm. The road is seen from the side: the runner stands at
// x = 0, what comes along the road comes from greater x, and y is the height above it, all in cells.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "client/session/account_session.h"

namespace RunnerRules {

enum Kind : std::uint8_t { ROUND_BUSH, SPIKY_BUSH, SMALL_TREE, DRAGON, KINDS, NONE = KINDS };
using Counts = std::array<int, KINDS>;

struct Obstacle {
    const char* model;
    double half_width, height;
    double lift = 0;  // of its box above its feet
};
const Obstacle& obstacle(Kind kind);

inline constexpr double GRACE_SEC = 7;  // without a realm, before one runs
inline constexpr double START_SPEED = 6, MAX_SPEED = 13, ACCEL_PER_UNIT = 0.012;
inline constexpr int SCORE_CAP = 99999, FLASH_EVERY = 100, DRAGON_SCORE = 400;
inline constexpr double FLASH_SEC = 0.9, FLASH_PERIOD = 0.15;
inline constexpr double JUMP_APEX = 1.3, JUMP_TIME = 0.62;
inline constexpr double JUMP_V0 = 4 * JUMP_APEX / JUMP_TIME, GRAVITY = 8 * JUMP_APEX / (JUMP_TIME * JUMP_TIME);
inline constexpr double DRAGON_EXTRA_SPEED = 2.5, DRAGON_LOW_Y = 0.1, DRAGON_HIGH_Y = 2.2;
inline constexpr double CLUMP_OVERLAP = 0.02;
inline constexpr double NIGHT_SEC = 12, NIGHT_FADE_SEC = 1.5;
inline constexpr double SPAWN_X = 10, DESPAWN_X = -3, PLAYER_HALF_W = 0.25;
inline constexpr double RESTART_LOCK_SEC = 0.35;

double speed_at(double distance);
int score_of(double distance);
std::string format_score(int points);
double jump_y(double seconds);

double min_gap(double speed);
double spawn_gap(double speed, double draw);

// What comes next, of those that are free; `draw` is from 0 to 1.
Kind pick_kind(int score, double draw, const Counts& free);
struct Group {
    std::array<Kind, 3> kinds{};
    int count = 0;
};
Group group_kinds(Kind kind, double speed, double draw, const Counts& free);
double span_of(const Group& group);
double top_of(const Group& group);

struct Box {
    double x = 0, y = 0, width = 0, height = 0;
    double right() const { return x + width; }
    double top() const { return y + height; }
};
Box player_box(double y, double height_factor);
Box obstacle_box(Kind kind, double x, double y);
bool hit(const Box& a, const Box& b);

// Where a group's front has to be for a leap to clear all of it.
struct Window {
    double farthest = 0, nearest = 0;
    bool is_open() const { return farthest > nearest; }
};
Window jump_window(double span, double top, double closing_speed);

bool night_falls(int score_before, int score_now);
double night_ease(double share);

bool realm_reachable(AccountSession::SessionState state);
bool should_open_runner(AccountSession::SessionState state, bool is_in_area, bool is_open);

}  // namespace RunnerRules
