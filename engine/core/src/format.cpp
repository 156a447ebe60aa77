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
    std::string out(400, '\0');  // the greatest real has 309 digits
    precision = Numbers::hold_between(precision < 0 ? 6 : precision, 0, 60);
    out.resize(static_cast<std::size_t>(std::snprintf(out.data(), out.size(), "%.*f", precision, real)));
    return out;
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

std::string character(const Text::Argument& argument) {
    if (const auto* text = std::get_if<std::string_view>(&argument)) return Text::part(*text, 0, 1);
    std::string out;
    const auto* natural = std::get_if<std::uint64_t>(&argument);
    const auto* whole = std::get_if<std::int64_t>(&argument);
    if (natural || whole) Utf8::append(out, static_cast<char32_t>(natural ? *natural : *whole));
    return out;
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
        Shape shape;
        const auto peek = [&] { return at < pattern.size() ? pattern[at] : '\0'; };
        for (;; ++at) {
            if (peek() == '-')
                shape.left = true;
            else if (peek() == '+')
                shape.plus = true;
            else if (peek() == ' ')
                shape.space = true;
            else if (peek() == '0')
                shape.zeros = true;
            else
                break;
        }
        const auto count = [&](int& number) {
            for (number = 0; peek() >= '0' && peek() <= '9'; ++at)
                number = std::min(number * 10 + peek() - '0', WIDEST);
        };
        count(shape.width);
        if (peek() == '.') {
            ++at;
            count(shape.precision);
        }
        const char letter = peek();
        ++at;
        if (letter == '%') {
            out.push_back('%');
            continue;
        }
        constexpr std::string_view LETTERS = "sdiuxXfc";
        if (letter == '\0' || LETTERS.find(letter) == std::string_view::npos || next == arguments.end()) {
            out.append(pattern, mark, at - mark);  // stands as it is
            continue;
        }
        const Argument& argument = *next++;
        const bool is_number = !std::holds_alternative<std::string_view>(argument) && letter != 'c' && letter != 's';
        if (letter == 's')
            put(out,
                shape.precision < 0 ? plain(argument)
                                    : part(plain(argument), 0, static_cast<std::size_t>(shape.precision)),
                shape, false);
        else if (letter == 'c')
            put(out, character(argument), shape, false);
        else if (letter == 'f')
            put(out, real_digits(argument, shape.precision), shape, is_number);
        else
            put(out, whole_digits(argument, letter), shape, is_number);
    }
    return out;
}
