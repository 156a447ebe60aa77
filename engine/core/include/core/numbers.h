// Small arithmetic that must give the same answer everywhere.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <type_traits>

namespace Numbers {

inline double round_half_away(double value) { return std::round(value); }

// Always in [0, size), also for what is below 0.
constexpr std::int64_t positive_modulo(std::int64_t value, std::int64_t size) {
    const std::int64_t rest = value % size;
    return rest < 0 ? rest + size : rest;
}
inline double positive_modulo(double value, double size) {
    const double rest = std::fmod(value, size);
    return rest < 0 ? rest + size : rest;
}

// Defined when the bounds cross: the lower one wins.
template <class T>
constexpr T hold_between(T value, T low, T high) {
    if (value > high) value = high;
    return value < low ? low : value;
}

constexpr double mix(double from, double to, double share) { return from + (to - from) * share; }

// As far as it goes by that much.
template <class T>
constexpr T toward(T from, std::type_identity_t<T> to, std::type_identity_t<T> by) {
    return from + hold_between(to - from, -by, by);
}

constexpr double smooth_step(double from, double to, double value) {
    if (from == to) return value < from ? 0.0 : 1.0;
    const double share = hold_between((value - from) / (to - from), 0.0, 1.0);
    return share * share * (3.0 - 2.0 * share);
}

// A real from outside as a whole number, cut toward 0: nothing when it does not fit.
template <class T>
constexpr std::optional<T> to_whole(double value) {
    constexpr double low = static_cast<double>(std::numeric_limits<T>::min());
    constexpr double above = static_cast<double>(std::numeric_limits<T>::max() / 2 + 1) * 2.0;
    if (!(value > low - 1.0 || value == low) || !(value < above)) return std::nullopt;
    return static_cast<T>(value);
}

}  // namespace Numbers
