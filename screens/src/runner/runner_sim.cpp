#include "screens/runner/runner_sim.h"

#include <algorithm>
#include <cmath>

using namespace RunnerRules;

namespace {
constexpr double FIRST_GAP = 8;
}

// --- Taps ---

void RunnerSim::tap() {
    if (state == RUNNING && !is_on_ground()) return;
    if (state == OVER && elapsed - _over_at < RESTART_LOCK_SEC) return;
    if (state != RUNNING) _start();
    _leap();
}

void RunnerSim::_start() {
    state = RUNNING;
    distance = height = 0;
    speed = START_SPEED;
    score = shown_score = 0;
    _air_sec = _flash_until = -1;
    night = false;
    crashed_into = Kind::NONE;
    _next_spawn_at = FIRST_GAP;
    for (int i = 0; i < MAX_SLOTS; ++i) {
        Slot& slot = slots[static_cast<std::size_t>(i)];
        if (!slot.is_active()) continue;
        slot.kind = Kind::NONE;
        recycled(i);
    }
    started();
}

void RunnerSim::_leap() {
    _air_sec = 0;
    jumped();
}

// --- A step ---

void RunnerSim::step(double seconds) {
    elapsed += seconds;
    if (state != RUNNING) return;
    distance += speed * seconds;
    speed = speed_at(distance);
    if (!is_on_ground()) {
        _air_sec += seconds;
        height = jump_y(_air_sec);
        if (_air_sec >= JUMP_TIME) {
            _air_sec = -1;
            height = 0;
            landed();
        }
    }
    _move(seconds);
    if (distance >= _next_spawn_at) _spawn();
    _count(seconds);
    _look_for_a_crash();
}

void RunnerSim::_move(double seconds) {
    for (int i = 0; i < MAX_SLOTS; ++i) {
        Slot& slot = slots[static_cast<std::size_t>(i)];
        if (!slot.is_active()) continue;
        slot.x -= (speed + slot.extra) * seconds;
        if (slot.x >= DESPAWN_X) continue;
        slot.kind = Kind::NONE;
        recycled(i);
    }
}

void RunnerSim::_count(double seconds) {
    const int now = score_of(distance);
    if (night) {
        _night_sec += seconds;
        night = _night_sec <= NIGHT_SEC;
    } else if (night_falls(score, now)) {
        night = true;
        _night_sec = 0;
    }
    if (now / FLASH_EVERY > score / FLASH_EVERY) {
        _flash_until = elapsed + FLASH_SEC;
        shown_score = now / FLASH_EVERY * FLASH_EVERY;
    }
    score = now;
    if (elapsed >= _flash_until) shown_score = score;
}

void RunnerSim::_look_for_a_crash() {
    const RunnerRules::Box body = player_box(height, body_height);
    const auto met = std::find_if(slots.begin(), slots.end(), [&body](const Slot& slot) {
        return slot.is_active() && hit(body, obstacle_box(slot.kind, slot.x, slot.y));
    });
    if (met == slots.end()) return;
    state = OVER;
    _over_at = elapsed;
    crashed_into = met->kind;
    shown_score = score;
    high = std::max(high, score);
    crashed(crashed_into);
}

bool RunnerSim::flashing() const {
    return elapsed < _flash_until && std::fmod(elapsed, 2 * FLASH_PERIOD) >= FLASH_PERIOD;
}

// --- The course ---

// How much nearer a dragon gets to what stands ahead, until that has reached the runner.
double RunnerSim::_dragon_catches_up(double ahead_x) const { return DRAGON_EXTRA_SPEED * ahead_x / speed; }

void RunnerSim::_spawn() {
    Counts free = CAPACITY;
    double ahead_x = -1;
    for (const Slot& slot : slots) {
        if (!slot.is_active()) continue;
        --free[slot.kind];
        if (slot.kind != DRAGON) ahead_x = std::max(ahead_x, slot.x);
    }
    Kind kind = pick_kind(score, _chance.real(), free);
    if (kind == DRAGON && ahead_x > 0 && SPAWN_X - ahead_x - _dragon_catches_up(ahead_x) < min_gap(speed)) {
        free[DRAGON] = 0;
        kind = pick_kind(0, _chance.real(), free);
    }
    if (kind == Kind::NONE) {
        _next_spawn_at = distance + 1;
        return;
    }
    const Group group = group_kinds(kind, speed, _chance.real(), free);
    const bool flies = kind == DRAGON;
    const double y = !flies ? 0 : _chance.chance(0.5) ? DRAGON_LOW_Y : DRAGON_HIGH_Y;
    ++_groups;
    double front = SPAWN_X;
    for (int i = 0; i < group.count; ++i) {
        const Kind member = group.kinds[static_cast<std::size_t>(i)];
        const double half = obstacle(member).half_width;
        const auto slot = std::find_if(slots.begin(), slots.end(), [](const Slot& one) { return !one.is_active(); });
        *slot = {member, front + half, y, flies ? DRAGON_EXTRA_SPEED : 0, _groups};
        front += 2 * half - CLUMP_OVERLAP;
        spawned(static_cast<int>(slot - slots.begin()));
    }
    _next_spawn_at = distance + span_of(group) + spawn_gap(speed, _chance.real());
}

// --- Who plays by itself ---

RunnerSim::Nearest RunnerSim::nearest_group() const {
    const Slot* first = nullptr;
    const auto box_of = [](const Slot& slot) { return obstacle_box(slot.kind, slot.x, slot.y); };
    for (const Slot& slot : slots)
        if (slot.is_active() && box_of(slot).right() > -PLAYER_HALF_W && (!first || box_of(slot).x < box_of(*first).x))
            first = &slot;
    if (!first) return {};
    Nearest group{true, box_of(*first).x,     -1e9,
                  0,    speed + first->extra, first->kind == DRAGON && first->y >= DRAGON_HIGH_Y};
    for (const Slot& slot : slots) {
        if (!slot.is_active() || slot.group != first->group) continue;
        group.back = std::max(group.back, box_of(slot).right());
        group.front = std::min(group.front, box_of(slot).x);
        group.top = std::max(group.top, box_of(slot).top());
    }
    return group;
}

bool RunnerSim::policy_jumps(const Nearest& group) {
    if (!group.is_any || group.is_high) return false;
    const Window window = jump_window(group.back - group.front, group.top, group.closing);
    return group.front <= (window.farthest + window.nearest) / 2;
}
