// A beat in the area's own time, counted in whole microseconds: added-up fractions of a second drift.
#pragma once

#include <cstdint>

class Cadence {
public:
    explicit constexpr Cadence(std::int64_t interval_us) : _interval_us(interval_us) {}

    // What has gathered beyond the interval is dropped.
    constexpr bool beats(std::int64_t elapsed_us) {
        _gathered_us += elapsed_us;
        if (_gathered_us < _interval_us) return false;
        _gathered_us = 0;
        return true;
    }
    constexpr void restart() { _gathered_us = 0; }

private:
    std::int64_t _interval_us;
    std::int64_t _gathered_us = 0;
};
