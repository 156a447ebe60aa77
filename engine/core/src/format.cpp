// printf patterns, filled in without trust in their letters.
#include <cmath>
#include <cstdio>

#include "core/numbers.h"
#include "core/text.h"
#include "reals.h"
#include "utf8.h"

namespace {

struct Shape {
    bool left = false, plus = false, space = false, zeros = false;
    int width = 0;
    int precision = -1;
};

constexpr int WIDEST = 1000;  // what a pattern may ask for

std::string plain(const Text::Argument& argument) {
    if (const auto* text = std::get_if<std::string_view>(&argument)) return std::string(*text);
    if (const auto* whole = std::get_if<std::int64_t>(&argument)) return std::to_string(*whole);
    if (const auto* natural = std::get_if<std::uint64_t>(&argument)) return std::to_string(*natural);
    const double real = std::get<double>(argument);
    if (std::isnan(real)) return "nan";
    if (std::isinf(real)) return real < 0 ? "-inf" : "inf";
    std::string out;
    Reals::append(out, real);
    return out;
}

// A real is cut, and stays readable where no whole number can hold it.
std::string whole_digits(const Text::Argument& argument, char letter) {
    std::uint64_t bits = 0;
    if (const auto* real = std::get_if<double>(&argument)) {
        const auto cut = Numbers::to_whole<std::int64_t>(*real);
        if (!cut) return plain(argument);
        return whole_digits(*cut, letter);
    }
    if (const auto* whole = std::get_if<std::int64_t>(&argument))
        bits = static_cast<std::uint64_t>(*whole);
    else if (const auto* natural = std::get_if<std::uint64_t>(&argument))
        bits = *natural;
    else
        return plain(argument);
    if (letter != 'x' && letter != 'X') return plain(argument);
    char buffer[20];
    std::snprintf(buffer, sizeof buffer, letter == 'x' ? "%llx" : "%llX", static_cast<unsigned long long>(bits));
    return buffer;
}

std::string real_digits(const Text::Argument& argument, int precision) {
    double real = 0;
    if (const auto* given = std::get_if<double>(&argument))
        real = *given;
    else if (const auto* whole = std::get_if<std::int64_t>(&argument))
        real = static_cast<double>(*whole);
    else if (const auto* natural = std::get_if<std::uint64_t>(&argument))
        real = static_cast<double>(*natural);
    else
        return plain(argument);
    char buffer[400];  // the greatest real has 309 digits
    precision = Numbers::hold_between(precision < 0 ? 6 : precision, 0, 60);
    return {buffer, static_cast<std::size_t>(std::snprintf(buffer, sizeof buffer, "%.*f", precision, real))};
}

std::string character(const Text::Argument& argument) {
    if (const auto* text = std::get_if<std::string_view>(&argument)) return Text::part(*text, 0, 1);
    std::string out;
    const auto* natural = std::get_if<std::uint64_t>(&argument);
    const auto* whole = std::get_if<std::int64_t>(&argument);
    if (natural || whole) Utf8::append(out, static_cast<char32_t>(natural ? *natural : *whole));
    return out;
}

std::string as_letter_says(const Text::Argument& argument, const Shape& shape, char letter) {
    switch (letter) {
        case 's':
            return shape.precision < 0 ? plain(argument)
                                       : Text::part(plain(argument), 0, static_cast<std::size_t>(shape.precision));
        case 'c':
            return character(argument);
        case 'f':
            return real_digits(argument, shape.precision);
        default:
            return whole_digits(argument, letter);
    }
}

void put(std::string& out, std::string text, const Shape& shape, bool is_number) {
    if (is_number && text[0] != '-' && (shape.plus || shape.space)) text.insert(0, shape.plus ? "+" : " ");
    const int missing = shape.width - static_cast<int>(Text::length(text));
    if (missing <= 0) {
        out.append(text);
    } else if (shape.left) {
        out.append(text).append(static_cast<std::size_t>(missing), ' ');
    } else if (shape.zeros && is_number) {
        const std::size_t sign = text[0] == '-' || text[0] == '+' || text[0] == ' ' ? 1 : 0;
        out.append(text, 0, sign).append(static_cast<std::size_t>(missing), '0').append(text, sign);
    } else {
        out.append(static_cast<std::size_t>(missing), ' ').append(text);
    }
}

// Reads what stands between the "%" and the letter, and moves behind it.
Shape read_shape(std::string_view pattern, std::size_t& at) {
    Shape shape;
    const auto peek = [&] { return at < pattern.size() ? pattern[at] : '\0'; };
    const auto count = [&] {
        int number = 0;
        for (; peek() >= '0' && peek() <= '9'; ++at) number = std::min(number * 10 + peek() - '0', WIDEST);
        return number;
    };
    for (;; ++at) {
        const char flag = peek();
        if (flag == '-')
            shape.left = true;
        else if (flag == '+')
            shape.plus = true;
        else if (flag == ' ')
            shape.space = true;
        else if (flag == '0')
            shape.zeros = true;
        else
            break;
    }
    shape.width = count();
    if (peek() == '.') {
        ++at;
        shape.precision = count();
    }
    return shape;
}

}  // namespace

std::string Text::format_with(std::string_view pattern, std::initializer_list<Argument> arguments) {
    std::string out;
    out.reserve(pattern.size() + 16 * arguments.size());
    const Argument* next = arguments.begin();
    for (std::size_t at = 0; at < pattern.size();) {
        const std::size_t mark = std::min(pattern.find('%', at), pattern.size());
        out.append(pattern, at, mark - at);
        if (mark == pattern.size()) break;

        at = mark + 1;
        const Shape shape = read_shape(pattern, at);
        const char letter = at < pattern.size() ? pattern[at] : '\0';
        ++at;
        if (letter == '%') {
            out.push_back('%');
        } else if (next == arguments.end() || std::string_view("sdiuxXfc").find(letter) == std::string_view::npos) {
            out.append(pattern, mark, at - mark);  // stands as it is
        } else {
            const bool is_number = letter != 's' && letter != 'c' && !std::holds_alternative<std::string_view>(*next);
            put(out, as_letter_says(*next, shape, letter), shape, is_number);
            ++next;
        }
    }
    return out;
}
