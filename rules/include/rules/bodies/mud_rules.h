// Mud on a body: where it comes from, how it wears off, and when a handful is carried away.
#pragma once

#include <cstdint>

namespace MudRules {

inline constexpr int FADE_STEPS = 8;
inline constexpr std::int64_t EXIT_COOLDOWN_MS = 5000;
inline constexpr int EXIT_MIN = 1;
inline constexpr int EXIT_MAX = 3;

bool is_muddy(int kw);
bool is_washing(int kw);
bool leaving_mud(int kw_left, int kw_reached);
constexpr bool may_grant_again(std::int64_t now_ms, std::int64_t last_ms) {
    return now_ms - last_ms >= EXIT_COOLDOWN_MS;
}
double after_step(double mud, int kw);  // from 0, clean, to 1

}  // namespace MudRules
