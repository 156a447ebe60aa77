// When a connection counts as silent, and when it is time to ask whether anybody is there. Times in milliseconds.
#pragma once

#include <cstdint>

namespace Liveness {

inline constexpr std::int64_t SILENCE_MS = 6000;
inline constexpr std::int64_t PING_MS = 3000;

constexpr bool is_silent(std::int64_t now, std::int64_t last_rx, bool connected) {
    return connected && now - last_rx > SILENCE_MS;
}
constexpr bool should_ping(std::int64_t now, std::int64_t last_ping, bool connected) {
    return connected && now - last_ping >= PING_MS;
}

}  // namespace Liveness
