/*
 * Moves floats step by step to their goals, through pointers that must stay valid until the glides
 * end.
 */
#include "client/sky/glides.h"

#include <algorithm>

void Glides::put(float& place, float to, double seconds) {
    if (seconds <= 0 || place == to)
        place = to;
    else
        _all.push_back({&place, place, to, seconds});
}

bool Glides::step(double seconds) {
    if (_all.empty()) return false;
    // One clock serves the whole batch, so callers stop() before putting a new one.
    _passed += seconds;
    bool all_there = true;
    for (const One& one : _all) {
        const auto share = static_cast<float>(std::min(_passed / one.seconds, 1.0));
        *one.place = share == 1 ? one.to : one.from + (one.to - one.from) * share;
        all_there &= share == 1;
    }
    if (all_there) stop();
    return true;
}
