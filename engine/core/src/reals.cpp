#include "reals.h"

#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "core/numbers.h"

namespace {

// As "d.ddde±x": the shortest digits that read back.
std::string_view shortest(double value, char* buffer, std::size_t size) {
#ifdef __cpp_lib_to_chars
    const auto end = std::to_chars(buffer, buffer + size, value, std::chars_format::scientific).ptr;
    return {buffer, static_cast<std::size_t>(end - buffer)};
#else
    int length = 0;
    for (int digits = 14; digits <= 16; ++digits) {
        length = std::snprintf(buffer, size, "%.*e", digits, value);
        if (std::strtod(buffer, nullptr) == value) break;
    }
    return {buffer, static_cast<std::size_t>(length)};
#endif
}

}  // namespace

void Reals::append(std::string& out, double finite) {
    char buffer[40];
    const auto whole = Numbers::to_whole<std::int64_t>(finite);
    if (whole && static_cast<double>(*whole) == finite) {
        out.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, *whole).ptr);
        return;
    }
    const std::string_view text = shortest(std::fabs(finite), buffer, sizeof buffer);
    const std::size_t mark = text.find('e');
    const int exponent = std::atoi(buffer + mark + 1);
    std::string digits;
    for (const char c : text.substr(0, mark))
        if (c != '.') digits.push_back(c);
    digits.erase(digits.find_last_not_of('0') + 1);
    const int count = static_cast<int>(digits.size());

    if (finite < 0) out.push_back('-');
    if (exponent >= 21 || exponent < -6) {
        out.push_back(digits[0]);
        if (count > 1) out.append(".").append(digits, 1);
        out.append(exponent < 0 ? "e-" : "e+").append(std::to_string(std::abs(exponent)));
    } else if (exponent < 0) {
        out.append("0.").append(static_cast<std::size_t>(-exponent - 1), '0').append(digits);
    } else if (exponent + 1 >= count) {
        out.append(digits).append(static_cast<std::size_t>(exponent + 1 - count), '0');
    } else {
        const auto point = static_cast<std::size_t>(exponent + 1);
        out.append(digits, 0, point).append(".").append(digits, point);
    }
}

std::optional<double> Reals::read(std::string_view text) {
#ifdef __cpp_lib_to_chars
    double value = 0;
    if (text.starts_with('+')) text.remove_prefix(1);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error == std::errc()) return value;
#endif
    // Too small a number is 0, too large a one is none.
    const double read = std::strtod(std::string(text).c_str(), nullptr);
    if (!std::isfinite(read)) return std::nullopt;
    return read;
}
