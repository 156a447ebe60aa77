#include "core/text.h"

#include <charconv>

#include "reals.h"
#include "utf8.h"

std::size_t Text::length(std::string_view text) {
    std::size_t count = 0;
    for (std::size_t at = 0; at < text.size(); ++count) Utf8::next(text, at);
    return count;
}

std::u32string Text::to_code_points(std::string_view text) {
    std::u32string points;
    points.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) {
        const char32_t point = Utf8::next(text, at);
        points.push_back(point == Utf8::BAD ? Utf8::REPLACEMENT : point);
    }
    return points;
}

std::string Text::from_code_points(std::u32string_view points) {
    std::string text;
    text.reserve(points.size());
    for (const char32_t point : points) Utf8::append(text, point);
    return text;
}

std::string Text::part(std::string_view text, std::size_t from, std::size_t count) {
    std::size_t at = 0;
    for (; from > 0 && at < text.size(); --from) Utf8::next(text, at);
    const std::size_t begin = at;
    for (; count > 0 && at < text.size(); --count) Utf8::next(text, at);
    return std::string(text.substr(begin, at - begin));
}

bool Text::is_space(char32_t point) {
    return (point >= 9 && point <= 13) || point == ' ' || point == 0x85 || point == 0xa0 || point == 0x1680 ||
           (point >= 0x2000 && point <= 0x200a) || point == 0x2028 || point == 0x2029 || point == 0x202f ||
           point == 0x205f || point == 0x3000;
}

std::string Text::trim(std::string_view text) {
    std::size_t begin = text.size(), end = 0;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t before = at;
        if (is_space(Utf8::next(text, at))) continue;
        begin = std::min(begin, before);
        end = at;
    }
    return begin < end ? std::string(text.substr(begin, end - begin)) : std::string();
}

std::vector<std::string> Text::split(std::string_view text, std::string_view separator) {
    std::vector<std::string> parts;
    std::size_t begin = 0;
    for (std::size_t end; !separator.empty() && (end = text.find(separator, begin)) != std::string_view::npos;
         begin = end + separator.size())
        parts.emplace_back(text.substr(begin, end - begin));
    parts.emplace_back(text.substr(begin));
    return parts;
}

std::string Text::join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string text;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (i > 0) text.append(separator);
        text.append(parts[i]);
    }
    return text;
}

std::string Text::replace(std::string_view text, std::string_view what, std::string_view with) {
    return what.empty() ? std::string(text) : join(split(text, what), with);
}

std::optional<std::int64_t> Text::to_int(std::string_view text) {
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    std::int64_t number = 0;
    const char* end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, number);
    if (read.ec != std::errc() || read.ptr != end) return std::nullopt;
    return number;
}

std::optional<double> Text::to_real(std::string_view text) {
    std::size_t at = text.starts_with('-') || text.starts_with('+') ? 1 : 0;
    const auto digits = [&] {
        const std::size_t begin = at;
        while (at < text.size() && text[at] >= '0' && text[at] <= '9') ++at;
        return at - begin;
    };
    std::size_t count = digits();
    if (at < text.size() && text[at] == '.') {
        ++at;
        count += digits();
    }
    if (count == 0) return std::nullopt;
    if (at < text.size() && (text[at] == 'e' || text[at] == 'E')) {
        ++at;
        if (at < text.size() && (text[at] == '-' || text[at] == '+')) ++at;
        if (digits() == 0) return std::nullopt;
    }
    if (at != text.size()) return std::nullopt;
    return Reals::read(text);
}

std::string Text::percent_encode(std::string_view text) {
    constexpr char HEX[] = "0123456789ABCDEF";
    constexpr std::string_view PLAIN = "-._~";
    std::string out;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if (byte < 0x80 && (is_letter(byte) || is_digit(byte) || PLAIN.find(c) != std::string_view::npos))
            out.push_back(c);
        else
            out.append({'%', HEX[byte >> 4], HEX[byte & 15]});
    }
    return out;
}

std::string Text::percent_decode(std::string_view text) {
    std::string out;
    for (std::size_t at = 0; at < text.size(); ++at) {
        unsigned byte = 0;
        if (text[at] == '%' && text.size() - at > 2 &&
            std::from_chars(text.data() + at + 1, text.data() + at + 3, byte, 16).ptr == text.data() + at + 3) {
            out.push_back(static_cast<char>(byte));
            at += 2;
        } else {
            out.push_back(text[at]);
        }
    }
    return out;
}

namespace {
constexpr std::string_view BASE64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
}

std::string Text::base64_encode(std::string_view bytes) {
    std::string out;
    for (std::size_t at = 0; at < bytes.size(); at += 3) {
        std::uint32_t three = 0;
        for (std::size_t i = 0; i < 3; ++i)
            three = three << 8 | (at + i < bytes.size() ? static_cast<unsigned char>(bytes[at + i]) : 0);
        for (std::size_t i = 0; i < 4; ++i)
            out.push_back(at + i > bytes.size() ? '=' : BASE64[three >> (18 - 6 * i) & 63]);
    }
    return out;
}

std::optional<std::string> Text::base64_decode(std::string_view text) {
    while (text.ends_with('=')) text.remove_suffix(1);
    if (text.size() % 4 == 1) return std::nullopt;
    std::string out;
    std::uint32_t bits = 0;
    int count = 0;
    for (const char c : text) {
        const std::size_t six = BASE64.find(c);
        if (six == std::string_view::npos) return std::nullopt;
        bits = bits << 6 | static_cast<std::uint32_t>(six);
        if ((count += 6) < 8) continue;
        count -= 8;
        out.push_back(static_cast<char>(bits >> count & 255));
    }
    return out;
}
