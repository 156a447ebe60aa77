#include "core/clock.h"

#include <chrono>

namespace {
Clock::ByHand* set_by_hand = nullptr;
constexpr std::int64_t START_US = 1'000'000;

template <class Source>
std::int64_t us_of() {
    return std::chrono::duration_cast<std::chrono::microseconds>(Source::now().time_since_epoch()).count();
}
}  // namespace

std::int64_t Clock::now_us() {
    static const std::int64_t start = us_of<std::chrono::steady_clock>() - START_US;
    return set_by_hand ? set_by_hand->_now_us : us_of<std::chrono::steady_clock>() - start;
}

std::int64_t Clock::now_ms() { return now_us() / 1000; }

std::int64_t Clock::wall_ms() {
    return (set_by_hand ? set_by_hand->_wall_us : us_of<std::chrono::system_clock>()) / 1000;
}

Clock::ByHand::ByHand(std::int64_t start_ms, std::int64_t wall_ms)
    : _now_us(start_ms * 1000), _wall_us(wall_ms * 1000), _outer(set_by_hand) {
    set_by_hand = this;
}

Clock::ByHand::~ByHand() { set_by_hand = _outer; }

void Clock::ByHand::advance_us(std::int64_t us) {
    _now_us += us;
    _wall_us += us;
}
