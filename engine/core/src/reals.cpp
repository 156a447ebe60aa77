#include "reals.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "core/numbers.h"

void Reals::append(std::string& out, double finite) {
    char buffer[48];
    const auto whole = Numbers::to_whole<std::int64_t>(finite);
    if (whole && static_cast<double>(*whole) == finite) {
        out.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, *whole).ptr);
        return;
    }
    const double size = std::fabs(finite);
    const bool with_exponent = size < 1e-6 || size >= 1e21;
#ifdef __cpp_lib_to_chars
    const auto form = with_exponent ? std::chars_format::scientific : std::chars_format::fixed;
    out.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, finite, form).ptr);
#else
    for (int digits = 14; digits <= 16; ++digits) {
        std::snprintf(buffer, sizeof buffer, "%.*e", digits, size);
        if (std::strtod(buffer, nullptr) == size) break;
    }
    const std::string_view text = buffer;
    const std::size_t mark = text.find('e');
    int digits = static_cast<int>(text.find_last_not_of('0', mark - 1)) - 1;  // behind the point
    if (digits < 0) digits = 0;
    if (!with_exponent) digits = std::max(0, digits - std::atoi(buffer + mark + 1));
    std::snprintf(buffer, sizeof buffer, with_exponent ? "%.*e" : "%.*f", digits, finite);
    out.append(buffer);
#endif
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
