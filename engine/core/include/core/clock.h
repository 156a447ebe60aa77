// Time: a monotonic clock that begins above 0, and the wall clock. Both can be set by hand.
#pragma once

#include <cstdint>

#include "core/numbers.h"

namespace Clock {

std::int64_t now_ms();
std::int64_t now_us();
std::int64_t wall_ms();  // since the epoch, UTC

// Held within a hundred years, so that a clock can always be added.
constexpr std::int64_t ms_of(double seconds) {
    constexpr double MOST_MS = 100 * 365.25 * 86'400'000;
    return Numbers::to_whole<std::int64_t>(Numbers::hold_between(seconds * 1000, -MOST_MS, MOST_MS)).value_or(0);
}

// While it lives, both clocks stand still and move only by hand: for tests and films.
class ByHand {
public:
    explicit ByHand(std::int64_t start_ms = 1000, std::int64_t wall_ms = 1'700'000'000'000);
    ~ByHand();
    ByHand(const ByHand&) = delete;
    ByHand& operator=(const ByHand&) = delete;

    void advance_ms(std::int64_t ms) { advance_us(ms * 1000); }
    void advance_us(std::int64_t us);

private:
    std::int64_t _now_us;
    std::int64_t _wall_us;
    ByHand* _outer;
    friend std::int64_t now_us();
    friend std::int64_t wall_ms();
};

}  // namespace Clock
