#include "screens/runner/runner_rules.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double SCORE_PER_UNIT = 1.5;
constexpr double DRAGON_SHARE = 0.25;
constexpr double MIN_GAP_REACTION = 0.3, GAP_SPREAD = 1.4;
constexpr double CLUMP2_SPEED = 7, CLUMP3_SPEED = 8.5;
constexpr double CLUMP2_SHARE = 0.45, CLUMP3_SHARE = 0.2, MIXED_SHARE = 0.15;
constexpr double PLAYER_FOOT = 0.05, PLAYER_HEIGHT = 1.8, PLAYER_H_SHARE = 0.9;
constexpr double LEAST_HEIGHT = 0.1, MOST_HEIGHT = 1.6;  // above it, every high dragon would hit
constexpr int NIGHT_EVERY = 700;

}  // namespace

const RunnerRules::Obstacle& RunnerRules::obstacle(Kind kind) {
    static constexpr Obstacle ALL[] = {{"objects/round_bush", 0.3, 0.5},
                                       {"objects/spiky_bush", 0.28, 0.55},
                                       {"objects/small_tree", 0.2, 0.76},
                                       {"creatures/little_dragon", 0.3, 0.5, 0.45}};
    return ALL[kind];
}

double RunnerRules::speed_at(double distance) {
    return std::min(START_SPEED + ACCEL_PER_UNIT * std::max(distance, 0.0), MAX_SPEED);
}

int RunnerRules::score_of(double distance) {
    return static_cast<int>(std::min(std::floor(std::max(distance, 0.0) * SCORE_PER_UNIT), double{SCORE_CAP}));
}

std::string RunnerRules::format_score(int points) {
    std::string digits(5, '0');
    points = std::clamp(points, 0, SCORE_CAP);
    for (auto digit = digits.rbegin(); points > 0; ++digit, points /= 10) *digit = static_cast<char>('0' + points % 10);
    return digits;
}

double RunnerRules::jump_y(double seconds) {
    return std::max(JUMP_V0 * seconds - GRAVITY * seconds * seconds / 2, 0.0);
}

double RunnerRules::min_gap(double speed) { return speed * (JUMP_TIME + MIN_GAP_REACTION) + 2 * PLAYER_HALF_W; }

double RunnerRules::spawn_gap(double speed, double draw) {
    return min_gap(speed) * (1 + GAP_SPREAD * std::clamp(draw, 0.0, 0.999));
}

// --- What comes ---

RunnerRules::Kind RunnerRules::pick_kind(int score, double draw, const Counts& free) {
    draw = std::clamp(draw, 0.0, 0.999);
    const bool may_be_dragon = score >= DRAGON_SCORE;
    if (may_be_dragon && free[DRAGON] > 0 && draw < DRAGON_SHARE) return DRAGON;
    std::array<Kind, 3> ground{};
    int count = 0;
    for (const Kind kind : {ROUND_BUSH, SPIKY_BUSH, SMALL_TREE})
        if (free[kind] > 0) ground[static_cast<std::size_t>(count++)] = kind;
    if (count == 0) return NONE;
    const double span = may_be_dragon ? 1 - DRAGON_SHARE : 1;
    const double share = std::clamp((draw - (1 - span)) / span, 0.0, 0.999);
    return ground[static_cast<std::size_t>(share * count)];
}

RunnerRules::Group RunnerRules::group_kinds(Kind kind, double speed, double draw, const Counts& free) {
    const bool is_bush = kind == ROUND_BUSH || kind == SPIKY_BUSH;
    if (!is_bush || speed < CLUMP2_SPEED) return {{kind}, 1};
    const int have = std::max(free[kind], 1);
    if (speed >= CLUMP3_SPEED && draw < CLUMP3_SHARE && have >= 3) return {{kind, kind, kind}, 3};
    if (draw < CLUMP3_SHARE + CLUMP2_SHARE && have >= 2) return {{kind, kind}, 2};
    const bool takes_tree = kind == ROUND_BUSH && free[SMALL_TREE] > 0;
    if (takes_tree && draw < CLUMP3_SHARE + CLUMP2_SHARE + MIXED_SHARE) return {{kind, SMALL_TREE}, 2};
    return {{kind}, 1};
}

double RunnerRules::span_of(const Group& group) {
    double span = -CLUMP_OVERLAP * std::max(group.count - 1, 0);
    for (int i = 0; i < group.count; ++i) span += 2 * obstacle(group.kinds[static_cast<std::size_t>(i)]).half_width;
    return span;
}

double RunnerRules::top_of(const Group& group) {
    double top = 0;
    for (int i = 0; i < group.count; ++i) {
        const Obstacle& one = obstacle(group.kinds[static_cast<std::size_t>(i)]);
        top = std::max(top, one.lift + one.height);
    }
    return top;
}

// --- What hits ---

RunnerRules::Box RunnerRules::player_box(double y, double height_factor) {
    const double height = PLAYER_HEIGHT * std::clamp(height_factor, LEAST_HEIGHT, MOST_HEIGHT) * PLAYER_H_SHARE;
    return {-PLAYER_HALF_W, y + PLAYER_FOOT, 2 * PLAYER_HALF_W, height - PLAYER_FOOT};
}

RunnerRules::Box RunnerRules::obstacle_box(Kind kind, double x, double y) {
    const Obstacle& one = obstacle(kind);
    return {x - one.half_width, y + one.lift, 2 * one.half_width, one.height};
}

bool RunnerRules::hit(const Box& a, const Box& b) {
    return a.x < b.right() && b.x < a.right() && a.y < b.top() && b.y < a.top();
}

RunnerRules::Window RunnerRules::jump_window(double span, double top, double closing_speed) {
    const double need = std::max(top - PLAYER_FOOT, 0.0), square = JUMP_V0 * JUMP_V0 - 2 * GRAVITY * need;
    if (square <= 0) return {-1, 1};  // no leap is as high
    const double up_sec = (JUMP_V0 - std::sqrt(square)) / GRAVITY, down_sec = (JUMP_V0 + std::sqrt(square)) / GRAVITY;
    return {closing_speed * down_sec - PLAYER_HALF_W - span, PLAYER_HALF_W + closing_speed * up_sec};
}

// --- Night, and the realm ---

bool RunnerRules::night_falls(int score_before, int score_now) {
    return score_now / NIGHT_EVERY > score_before / NIGHT_EVERY;
}

// Along a curve of Bézier's with the corners (0.65, 0.05) and (0.36, 1): it begins slowly, and ends gently.
double RunnerRules::night_ease(double share) {
    constexpr double X1 = 0.65, Y1 = 0.05, X2 = 0.36, Y2 = 1;
    const auto along = [](double t, double a, double b) {
        return ((1 - 3 * b + 3 * a) * t + 3 * b - 6 * a) * t * t + 3 * a * t;
    };
    share = std::clamp(share, 0.0, 1.0);
    double low = 0, high = 1;
    for (int i = 0; i < 24; ++i) {
        const double middle = (low + high) / 2;
        (along(middle, X1, X2) < share ? low : high) = middle;
    }
    return along((low + high) / 2, Y1, Y2);
}

bool RunnerRules::realm_reachable(AccountSession::SessionState state) {
    return state == AccountSession::SIGNED_IN || state == AccountSession::NO_ACCOUNT;
}

bool RunnerRules::should_open_runner(AccountSession::SessionState state, bool is_in_area, bool is_open) {
    return !realm_reachable(state) && !is_in_area && !is_open;
}
