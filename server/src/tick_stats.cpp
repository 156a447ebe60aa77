#include "server/tick_stats.h"

#include <algorithm>
#include <limits>
#include <numeric>

TickStats::TickStats(std::int64_t capacity) : _ring(static_cast<std::size_t>(std::max<std::int64_t>(1, capacity))) {}

void TickStats::push(std::int64_t us) {
    _ring[_next] = static_cast<std::int32_t>(std::min<std::int64_t>(us, std::numeric_limits<std::int32_t>::max()));
    _next = (_next + 1) % _ring.size();
    _held = std::min(_held + 1, _ring.size());
    ++_total;
}

void TickStats::reset() { _next = _held = 0; }

TickStats::Summary TickStats::summary() const {
    std::vector<std::int32_t> samples(_ring.begin(), _ring.begin() + static_cast<std::ptrdiff_t>(_held));
    std::ranges::sort(samples);
    return summarise(samples);
}

TickStats::Summary TickStats::summarise(const std::vector<std::int32_t>& ascending) {
    const std::size_t n = ascending.size();
    if (n == 0) return {};
    const std::int64_t sum = std::accumulate(ascending.begin(), ascending.end(), std::int64_t{0});
    return {static_cast<std::int64_t>(n), sum / static_cast<std::int64_t>(n), ascending[n / 2],
            ascending[std::min(n - 1, n * 95 / 100)], ascending.back()};
}
