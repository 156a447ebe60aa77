// One code point at a time out of UTF-8.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Utf8 {

inline constexpr char32_t BAD = 0xffffffff;
inline constexpr char32_t REPLACEMENT = 0xfffd;

// Reads the code point at `at` and moves behind it; BAD, and one byte on, where none begins.
inline char32_t next(std::string_view text, std::size_t& at) {
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const std::uint32_t first = byte(at++);
    if (first < 0x80) return first;
    const int more = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : 1;
    if (first < 0xc2 || first > 0xf4 || text.size() - at < static_cast<std::size_t>(more)) return BAD;
    char32_t point = first & (0x3f >> more);
    for (int i = 0; i < more; ++i) {
        const std::uint32_t follower = byte(at + static_cast<std::size_t>(i));
        if ((follower & 0xc0) != 0x80) return BAD;
        point = point << 6 | (follower & 0x3f);
    }
    const bool overlong = (more == 2 && point < 0x800) || (more == 3 && point < 0x10000);
    if (overlong || (point >= 0xd800 && point < 0xe000) || point > 0x10ffff) return BAD;
    at += static_cast<std::size_t>(more);
    return point;
}

// What is no code point becomes U+FFFD.
inline void append(std::string& out, char32_t point) {
    if (point > 0x10ffff || (point >= 0xd800 && point < 0xe000)) point = REPLACEMENT;
    const auto put = [&](std::uint32_t byte) { out.push_back(static_cast<char>(byte)); };
    if (point < 0x80) return put(point);
    if (point < 0x800) {
        put(0xc0 | point >> 6);
    } else {
        if (point < 0x10000) {
            put(0xe0 | point >> 12);
        } else {
            put(0xf0 | point >> 18);
            put(0x80 | (point >> 12 & 0x3f));
        }
        put(0x80 | (point >> 6 & 0x3f));
    }
    put(0x80 | (point & 0x3f));
}

}  // namespace Utf8
