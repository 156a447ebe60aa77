/*
 * Keeps time for a body that moves by leaping, and for the swelling of its croaks. While the body
 * moves, the distance covered gives its height and pitch; while it stands, timers run a landing
 * squash and then small hops at random intervals. Croaks have a timer of their own, which waits
 * while the body is in the air. Both can also be put straight into a pose without any steps.
 */
#include "leaps.h"

#include <algorithm>
#include <cmath>

#include "client/units.h"
#include "core/numbers.h"

namespace {

constexpr float SHORTEST = 0.25f, HIGHEST = 1.3f;  // cells; and how much higher than one cell's the longest leap is
constexpr float AIRBORNE = Leap::HEIGHT * 0.15f;
constexpr float HOP_HEIGHT = 0.09f, HOP_SECONDS = 0.45f;
constexpr double HOP_AFTER = 2, HOP_BEFORE = 5;
constexpr float LAND_SECONDS = 0.14f, SQUASH = 0.16f;
constexpr double CROAK_AFTER = 3, CROAK_BEFORE = 8;

float smooth(float share) { return static_cast<float>(Numbers::smooth_step(0, 1, share)); }
float drawn(Random& chance, double low, double high) { return static_cast<float>(chance.real(low, high)); }

}  // namespace

float Leap::arc(float share) {
    share = std::clamp(share, 0.0f, 1.0f);
    // A parabola that is 0 at both ends and 1 in the middle: a share of 0.25 gives 0.75.
    return 4 * share * (1 - share);
}

float Leap::height_for(float span) {
    // Height grows with the root of the length: a quarter of a cell or less gives half of HEIGHT,
    // and two cells would give 1.41 but stop at 1.3.
    return HEIGHT * std::min(std::sqrt(std::max(span / Units::CELL_3D, SHORTEST)), HIGHEST);
}

void Leaps::aim(float gap) {
    if (gap <= 0.001f) return;
    // A body in a hop or close to the ground begins a new leap. Higher up it keeps what it has
    // done, and the leap grows: 0.5 done and a gap of 1 make a span of 1.5.
    if (_hop >= 0 || _rise <= AIRBORNE) _done = 0;
    _span = _done + gap;
}

void Leaps::leap_on() {
    // A finished leap is followed by one of a single cell, for a body that moves on without a new
    // aim.
    if (_done >= _span) _span = Units::CELL_3D, _done = 0;
}

void Leaps::step(float seconds, bool moves, float moved, bool may_hop) {
    if (moves) {
        _done = std::min(_done + moved, _span);
        const float share = _span > 0 ? _done / _span : 1;
        _rise = Leap::arc(share) * Leap::height_for(_span);
        // The pitch heads for 1 at the start, 0 at the top and -1 at the end.
        _pitch = Numbers::toward(_pitch, 1 - 2 * share, 30 * seconds);
        // Set to 0 during each moving step, so that the first still step begins the landing.
        _landed = 0;
        _hop = -1;
        _hop_in = drawn(_chance, HOP_AFTER, HOP_BEFORE);
        return;
    }
    _rise = 0;
    _pitch = Numbers::toward(_pitch, 0, 4 * seconds);
    if (_landed >= 0) {
        _landed += seconds;
        if (_landed >= LAND_SECONDS) _landed = -1;
    } else if (_hop >= 0) {
        _hop += seconds;
        if (_hop >= HOP_SECONDS) _hop = -1;
        if (_hop >= 0) _rise = std::sin(PI * _hop / HOP_SECONDS) * HOP_HEIGHT;
    } else if (may_hop && (_hop_in -= seconds) <= 0) {
        // The wait runs down only when hopping is allowed and neither a landing nor a hop is going
        // on.
        _hop = 0;
        _hop_in = drawn(_chance, HOP_AFTER, HOP_BEFORE);
    }
}

glm::vec3 Leaps::squash() const {
    if (_landed <= 0) return glm::vec3(1);
    const float flat = std::sin(PI * _landed / LAND_SECONDS) * SQUASH;
    // What is lost in height goes half to each side: at most 0.16 lower and 0.08 wider.
    return {1 + flat / 2, 1 - flat, 1 + flat / 2};
}

void Leaps::pose(float share) {
    _landed = _hop = -1;
    _done = _span * std::clamp(share, 0.0f, 1.0f);
    // A negative share stands for a body on the ground, without height or pitch.
    _rise = share < 0 ? 0 : Leap::arc(share) * Leap::height_for(_span);
    _pitch = share < 0 ? 0 : 1 - 2 * std::min(share, 1.0f);
}

Croaks::Croaks(Random& chance) : _chance(chance), _in(drawn(chance, CROAK_AFTER, CROAK_BEFORE)) {}

float Croaks::envelope(float seconds) {
    if (seconds <= 0 || seconds >= SECONDS) return 0;
    if (seconds < RISE) return smooth(seconds / RISE);
    if (seconds <= RISE + HOLD) return 1;
    return smooth(1 - (seconds - RISE - HOLD) / FALL);
}

void Croaks::start() {
    _at = 0;
    _in = drawn(_chance, CROAK_AFTER, CROAK_BEFORE);
}

void Croaks::step(float seconds, bool in_the_air) {
    if (sounds()) {
        _at += seconds;
        // Leaving the ground cuts a croak short, and the envelope of -1 is 0, so the swelling goes
        // at once.
        if (_at >= SECONDS || in_the_air) _at = -1;
        _swell = envelope(_at);
    } else if (!in_the_air && (_in -= seconds) <= 0) {
        start();
    }
}

void Croaks::pose(float seconds) {
    _at = seconds;
    _swell = envelope(seconds);
}
