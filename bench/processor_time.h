// What this thread has had of the processor: others may have the machine, too.
#pragma once

#include <cstdint>
#include <ctime>

inline double processor_ms() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}
inline std::int64_t processor_us() { return static_cast<std::int64_t>(processor_ms() * 1e3); }
