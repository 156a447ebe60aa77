// The last tick times, for averages and percentiles.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

class TickStats {
public:
    struct Summary {
        std::int64_t n = 0, avg = 0, p50 = 0, p95 = 0, max = 0;
    };

    explicit TickStats(std::int64_t capacity);

    void push(std::int64_t us);
    void reset();
    std::size_t size() const { return _held; }
    std::int64_t total_pushed() const { return _total; }
    Summary summary() const;
    static Summary summarise(const std::vector<std::int32_t>& ascending);

private:
    std::vector<std::int32_t> _ring;
    std::size_t _next = 0;
    std::size_t _held = 0;
    std::int64_t _total = 0;
};
