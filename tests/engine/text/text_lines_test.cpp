// How texts are measured and where they break.
#include "text/text_lines.h"

#include <gtest/gtest.h>

#include "core/text.h"

namespace {

// Every letter is 8 wide at this size, so that widths can be counted.
const Font& counting_font() {
    static const Font::Ptr font = Font::load("fonts/press_start_2p.ttf");
    return *font;
}
constexpr float SIZE = 8;

std::string broken(std::string_view text, float letters) {
    const TextLines lines(text, counting_font(), SIZE);
    std::vector<std::string> parts;
    for (const TextLines::Line& line : lines.lines(letters * SIZE)) {
        parts.push_back(Text::part(text, line.first, line.end - line.first));
        EXPECT_FLOAT_EQ(line.width, static_cast<float>(Text::length(Text::trim(parts.back()))) * SIZE) << parts.back();
    }
    return Text::join(parts, "|");
}

}  // namespace

TEST(TextLines, BreaksWhereWordsEnd) {
    const struct {
        const char* text;
        float letters;
        const char* lines;
    } cases[] = {
        {"", 5, ""},
        {"one two", 7, "one two"},
        {"one two", 6, "one |two"},
        {"one two three", 7, "one two |three"},  // the space hangs over the edge
        {"one\n\ntwo", 9, "one||two"},
        {"one\n", 9, "one|"},
        {"abcdefgh", 3, "abc|def|gh"},  // longer than a line
        {"a bcdefgh", 4, "a |bcde|fgh"},
        {"ab cd efghij", 5, "ab cd |efghi|j"},
        {"one\u00a0two six", 7, "one\u00a0two |six"},  // never at such a space
        {"a one\u00a0two", 8, "a |one\u00a0two"},
        {"north-east", 6, "north-|east"},
        {"x", 0.5f, "x"},
    };
    for (const auto& c : cases) EXPECT_EQ(broken(c.text, c.letters), c.lines) << c.text << " at " << c.letters;
}

TEST(TextLines, MeasuresWhatItDraws) {
    const Font& font = *Font::standard();
    const std::string text = "Ask Óba — “AV” ×12 → …";
    const TextLines lines(text, font, 14);
    EXPECT_EQ(lines.length(), Text::length(text));
    EXPECT_NEAR(lines.width(), font.width(text, 14), 0.01f);
    EXPECT_NEAR(font.width(text, 28), font.width(text, 14) * 2, 0.01f);
    EXPECT_LT(font.width("AV", 100), font.width("A", 100) + font.width("V", 100));  // they lean together
    EXPECT_GT(font.bold()->width(text, 14), font.width(text, 14));

    float last = -1;
    int shown = 0;
    lines.visit(lines.lines().front(), 7, [&](const Font::Glyph& glyph, float x) {
        EXPECT_NE(glyph.index, 0u);
        EXPECT_GT(x, last);
        last = x;
        ++shown;
    });
    EXPECT_EQ(shown, 7);

    // Wrapped: the height that the callers count on.
    const float width = lines.width() / 2.5f;
    EXPECT_EQ(lines.lines(width).size(), 3u);
    EXPECT_FLOAT_EQ(lines.height(width, 3), font.line_height(14) * 3 + 6);
    EXPECT_EQ(lines.lines(lines.lines(width)[0].width).front().end, lines.lines(width)[0].end);
}

TEST(TextLines, EndsEarlyWithASign) {
    const TextLines lines("one two six", counting_font(), SIZE);
    const TextLines::Line& line = lines.lines().front();
    EXPECT_EQ(lines.cut(line, 7 * SIZE).end, 6u);  // "one tw…"
    EXPECT_EQ(lines.cut(line, 5 * SIZE).end, 3u);  // "one…", without the space
    EXPECT_EQ(lines.cut(line, 0).end, 0u);
    EXPECT_EQ(lines.letter_at(line, 2.4f * SIZE), 2u);
    EXPECT_EQ(lines.letter_at(line, 2.6f * SIZE), 3u);
    EXPECT_FLOAT_EQ(lines.x_of(line, 4), 4 * SIZE);
}

TEST(TextLines, ReadsSomeScriptsFromTheRight) {
    const std::string_view text = "ab שר ב cd";
    const TextLines lines(text, *Font::standard(), 10);
    std::vector<float> places;
    lines.visit(lines.lines().front(), std::string::npos, [&](const Font::Glyph&, float x) { places.push_back(x); });
    // a b _ shin resh _ bet _ c d: the Hebrew words stand in turned order, and what follows comes after them.
    ASSERT_EQ(places.size(), 10u);
    EXPECT_GT(places[3], places[4]);
    EXPECT_GT(places[4], places[6]);
    EXPECT_GT(places[6], places[2]);
    EXPECT_GT(places[8], places[3]);

    // Arabic letters join: the word is another than its letters apart.
    const Font& font = *Font::standard();
    const TextLines joined("سليم", font, 100), apart("س ل ي م", font, 100);
    EXPECT_LT(joined.width(), apart.width() - 3 * font.width(" ", 100) - 20);
}
