// Text is UTF-8 everywhere; lengths and places are counted in code points.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace Text {

// The argument of a printf pattern: what it holds decides, so a wrong letter in the pattern can't hurt.
using Argument = std::variant<std::int64_t, std::uint64_t, double, std::string_view>;

std::string format_with(std::string_view pattern, std::initializer_list<Argument> arguments);

template <class T>
Argument argument(const T& value) {
    if constexpr (std::is_same_v<T, bool>)
        return std::string_view(value ? "true" : "false");
    else if constexpr (std::is_enum_v<T>)
        return static_cast<std::int64_t>(value);
    else if constexpr (std::is_floating_point_v<T>)
        return static_cast<double>(value);
    else if constexpr (std::is_integral_v<T> && std::is_unsigned_v<T>)
        return static_cast<std::uint64_t>(value);
    else if constexpr (std::is_integral_v<T>)
        return static_cast<std::int64_t>(value);
    else
        return std::string_view(value);
}

// format("[world %s] tick %d took %.1f ms", id, tick, ms)
template <class... Args>
std::string format(std::string_view pattern, const Args&... args) {
    return format_with(pattern, {argument(args)...});
}

std::size_t length(std::string_view text);
std::u32string to_code_points(std::string_view text);  // bad bytes become U+FFFD
std::string from_code_points(std::u32string_view points);
std::string part(std::string_view text, std::size_t from, std::size_t count = std::string::npos);

bool is_letter(char32_t point);  // of any script
bool is_digit(char32_t point);   // a number of any script
bool is_space(char32_t point);
std::string upper(std::string_view text);
std::string lower(std::string_view text);
std::string first_upper(std::string_view text);  // "fire hounds" is "Fire hounds"
std::string as_words(std::string_view id);       // "fire_hounds", "fireHounds2" are "Fire Hounds", "Fire Hounds 2"

std::string trim(std::string_view text);
std::vector<std::string> split(std::string_view text, std::string_view separator);
std::string join(const std::vector<std::string>& parts, std::string_view separator);
std::string replace(std::string_view text, std::string_view what, std::string_view with);

// The whole text must be the number.
std::optional<std::int64_t> to_int(std::string_view text);
std::optional<double> to_real(std::string_view text);

std::string percent_encode(std::string_view text);
std::string percent_decode(std::string_view text);
std::string base64_encode(std::string_view bytes);
std::optional<std::string> base64_decode(std::string_view text);

}  // namespace Text
