/*
 * Checks the text helpers mostly through tables of input and expected output: patterns, code
 * points, letter kinds and case, words made of ids, cutting and joining, reading numbers, and the
 * codes for addresses and bytes. Texts are UTF-8, and lengths, places and widths count code points
 * and not bytes. Bad input has a settled answer in every group that meets it: it is left as it
 * stands, replaced by U+FFFD, or refused with an empty optional.
 */
#include "core/text.h"

#include <gtest/gtest.h>

#include <limits>

TEST(Text, FillsPatterns) {
    enum Side { LEFT, RIGHT };
    // The value decides how it is written, so a text under %d comes out as text. A pattern without
    // a value stays as it is, and surplus values are ignored. Widths count code points: "né" under
    // %5s gets three blanks. A huge width is held at 1000, as 990 cut characters leave nine blanks
    // and the 1. Exact halves go to the even digit, so 2.5 gives 2 and 0.25 gives 0.2.
    const struct {
        std::string text, expected;
    } cases[] = {
        {Text::format("[world %s] %d of %i took %.1f ms (100%%)", "glade", 3, 20u, 12.345),
         "[world glade] 3 of 20 took 12.3 ms (100%)"},
        {Text::format("%05d|%5d|%-5d|%+d|%+d|% d", -42, 42, 42, 7, -7, 7), "-0042|   42|42   |+7|-7| 7"},
        {Text::format("%7.2f|%05.2f|%.0f|%+.1f", 3.14159, 3.14159, 2.5, 0.25), "   3.14|03.14|2|+0.2"},
        {Text::format("%x %X %02x", 255, 48879, 5), "ff BEEF 05"},
        {Text::format("%s %s %s %s", 5, 1.5, 2.0, true), "5 1.5 2 true"},
        {Text::format("%d %d", 2.9, -2.9), "2 -2"},
        {Text::format("%d", std::numeric_limits<double>::infinity()), "inf"},
        {Text::format("%f %d", "text", "where a number should be"), "text where a number should be"},
        {Text::format("%5s|%-5s|%.2s", "né", "né", "néon"), "   né|né   |né"},
        {Text::format("%c%c", 0x1F9D9, "élan"), "🧙é"},
        {Text::format("%s and %s", "one"), "one and %s"},
        {Text::format("no more", 1, 2), "no more"},
        {Text::format("%n %q %", 1), "%n %q %"},
        {Text::format("%99999999999d", 1).substr(990), std::string(9, ' ') + "1"},
        {Text::format("%.999999999f", 0.5).substr(0, 5), "0.500"},
        {Text::format("%.f", std::numeric_limits<double>::max()).substr(0, 5), "17976"},
        {Text::format("%d %d", RIGHT, std::numeric_limits<std::uint64_t>::max()), "1 18446744073709551615"},
    };
    for (const auto& c : cases) EXPECT_EQ(c.text, c.expected);
}

TEST(Text, CountsCodePoints) {
    // Three code points in seven bytes: 1 + 2 + 4.
    EXPECT_EQ(Text::length("né🧙"), 3u);
    EXPECT_EQ(Text::part("né🧙x", 1, 2), "é🧙");
    EXPECT_EQ(Text::part("né", 1), "é");
    EXPECT_EQ(Text::part("né", 5, 1), "");
    // The two bytes begin a four-byte character that never comes to its end. Each is replaced by
    // itself, and the z after them is kept.
    EXPECT_EQ(Text::from_code_points(Text::to_code_points("a\xf0\x9fz")), "a\uFFFD\uFFFDz");
}

TEST(Text, KnowsLettersAndNumbersOfAnyScript) {
    const auto kinds_of = [](std::string_view text) {
        std::string kinds;
        for (const char32_t point : Text::to_code_points(text))
            kinds += Text::is_letter(point) ? 'L' : Text::is_digit(point) ? 'N' : '.';
        return kinds;
    };
    EXPECT_EQ(kinds_of("azAZßéŸжЖאبกक漢あ한ªʰᏣ𝒜𐐷"), std::string(21, 'L'));
    // Numbers are more than decimal digits: Roman numerals, fractions, raised and circled ones
    // count as well.
    EXPECT_EQ(kinds_of("09٣५๓Ⅷ½²㉈"), std::string(9, 'N'));
    // The first characters are neighbours of the ASCII ranges, such as @ before A and { after z; ×
    // and ÷ lie in the middle of the accented letters.
    EXPECT_EQ(kinds_of("!@[`{ '×÷—🧙\u0301\uFFFD\x7f"), std::string(14, '.'));
    // One past the last code point, 0x10FFFF, so a lookup must not trust its argument to be in
    // range.
    EXPECT_FALSE(Text::is_letter(0x110000));
}

TEST(Text, ChangesCase) {
    // Each pair is checked both ways. Some partners lie far apart, as ÿ at U+00FF and Ÿ at U+0178,
    // so a fixed distance between the cases would not do; Han characters have no case and stay.
    const struct {
        const char *lower, *upper;
    } cases[] = {
        {"oba z9", "OBA Z9"}, {"éàÿāő", "ÉÀŸĀŐ"}, {"жёџ", "ЖЁЏ"}, {"ωάὀ", "ΩΆὈ"},
        {"ǆ", "Ǆ"},           {"աֆ", "ԱՖ"},       {"𐐨", "𐐀"},     {"漢字", "漢字"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Text::upper(c.lower), c.upper);
        EXPECT_EQ(Text::lower(c.upper), c.lower);
    }
    EXPECT_EQ(Text::upper("ß"), "ß");  // one letter stays one letter
}

TEST(Text, MakesWordsOfIds) {
    // An underscore, a capital after a small letter, and a change between letter and digit begin a
    // new word; a dash does not, so "hill" stays small.
    const struct {
        const char *id, *words;
    } cases[] = {
        {"fire_hounds", "Fire Hounds"},
        {"fireHounds", "Fire Hounds"},
        {"maple2", "Maple 2"},
        {"maple2nd", "Maple 2 Nd"},
        {"MAPLE-hill", "Maple-hill"},
        {"élan 3d", "Élan 3d"},
        {"", ""},
    };
    for (const auto& c : cases) EXPECT_EQ(Text::as_words(c.id), c.words);
    EXPECT_EQ(Text::first_upper("élan vital"), "Élan vital");
}

TEST(Text, CutsAndJoins) {
    EXPECT_EQ(Text::trim(" \t\u3000né \u00a0\n"), "né");
    EXPECT_EQ(Text::trim(" \n"), "");
    // Empty pieces are kept, also at the end, so joining with the same separator gives the text
    // back.
    EXPECT_EQ(Text::split("a,,b,", ","), (std::vector<std::string>{"a", "", "b", ""}));
    EXPECT_EQ(Text::split("", ","), std::vector<std::string>{""});
    EXPECT_EQ(Text::join({"a", "", "b"}, ", "), "a, , b");
    // Matches are taken from the left and do not overlap: the first two letters become b and one a
    // is left.
    EXPECT_EQ(Text::replace("aaa", "aa", "b"), "ba");
    // An empty text to look for would be found at every place, so nothing is replaced.
    EXPECT_EQ(Text::replace("abc", "", "x"), "abc");
}

TEST(Text, ReadsNumbersWholeOrNotAtAll) {
    // The first large number is 2^63, one too many for std::int64_t but fine as a real. 1e999 is
    // beyond a double and is refused instead of becoming infinity.
    const struct {
        const char* text;
        std::optional<std::int64_t> whole;
        std::optional<double> real;
    } cases[] = {
        {"42", 42, 42.0},
        {"-7", -7, -7.0},
        {"+7", 7, 7.0},
        {"1.5", {}, 1.5},
        {".5", {}, 0.5},
        {"-2.e3", {}, -2000.0},
        {"9223372036854775808", {}, 9223372036854775808.0},
        {"", {}, {}},
        {" 1", {}, {}},
        {"1 ", {}, {}},
        {"+-1", {}, {}},
        {".", {}, {}},
        {"1e", {}, {}},
        {"1e999", {}, {}},
        {"0x10", {}, {}},
        {"inf", {}, {}},
        {"nan", {}, {}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Text::to_int(c.text), c.whole) << c.text;
        EXPECT_EQ(Text::to_real(c.text), c.real) << c.text;
    }
}

TEST(Text, CodesForAddressesAndBytes) {
    EXPECT_EQ(Text::percent_encode("wss://é a-b._~"), "wss%3A%2F%2F%C3%A9%20a-b._~");
    // Small hex digits are read too, and a % without two hex digits after it stays as it is.
    EXPECT_EQ(Text::percent_decode("wss%3a%2F%2F%C3%A9%20%"), "wss://é %");
    EXPECT_EQ(Text::percent_decode("%4%zz%+1"), "%4%zz%+1");

    // The length is given because the first byte is zero, where a plain C string would end.
    const std::string bytes("\0\xff\x10quill", 8);
    // Sizes 0 to 8 meet every remainder by three, and so each form of padding.
    for (std::size_t size = 0; size <= bytes.size(); ++size)
        EXPECT_EQ(Text::base64_decode(Text::base64_encode(bytes.substr(0, size))), bytes.substr(0, size));
    EXPECT_EQ(Text::base64_encode("quil"), "cXVpbA==");
    EXPECT_EQ(Text::base64_decode("cXVpbA"), "quil");
    EXPECT_FALSE(Text::base64_decode("cXV*"));
    // Five digits leave one over, whose 6 bits are too few for a byte. Missing padding alone, as
    // above, is accepted.
    EXPECT_FALSE(Text::base64_decode("cXVpb"));
}
