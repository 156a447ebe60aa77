// Letters and numbers of any script, and their upper and lower case.
#include <algorithm>
#include <cstdint>
#include <iterator>

#include "core/text.h"
#include "utf8.h"

namespace {

// Both ends belong to the range. row_of needs the rows sorted by first and without overlap.
struct Range {
    std::uint32_t first, last;
};
// Only every step-th code point from first on changes. A row from 0x100 with step 2 and distance 1
// would turn 0x102 into 0x103 and leave 0x101 alone.
struct Case {
    std::uint32_t first, last;
    std::int32_t distance;
    std::uint32_t step;
};

#include "letters.inc"

// The row that may hold the code point: the last that does not begin behind it.
template <class Row, std::size_t SIZE>
const Row* row_of(const Row (&rows)[SIZE], char32_t point) {
    const Row* above = std::upper_bound(std::begin(rows), std::end(rows), point,
                                        [](char32_t wanted, const Row& row) { return wanted < row.first; });
    // A point before the first row, or in a gap between two rows, has none.
    return above == std::begin(rows) || above[-1].last < point ? nullptr : above - 1;
}

template <std::size_t SIZE>
char32_t changed(const Case (&rows)[SIZE], char32_t point) {
    const Case* row = row_of(rows, point);
    if (!row || (point - row->first) % row->step != 0) return point;
    // Signed, since the distance may lead downwards.
    return static_cast<char32_t>(static_cast<std::int32_t>(point) + row->distance);
}

template <class Change>
std::string changed_text(std::string_view text, Change change) {
    std::string out;
    // Only a guess, as another case may take more or fewer bytes.
    out.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) Utf8::append(out, change(Utf8::next(text, at)));
    return out;
}

char32_t upper_of(char32_t point) {
    if (point < 0x80) return point >= 'a' && point <= 'z' ? point - 32 : point;
    return changed(TO_UPPER, point);
}
char32_t lower_of(char32_t point) {
    if (point < 0x80) return point >= 'A' && point <= 'Z' ? point + 32 : point;
    return changed(TO_LOWER, point);
}

// At a capital behind a small letter, at a number behind a letter, and at two letters behind a number.
bool word_begins(const std::u32string& points, std::size_t i) {
    const char32_t before = points[i - 1], point = points[i];
    if (Text::is_letter(before))
        return Text::is_digit(point) || (before != upper_of(before) && point != lower_of(point));
    return Text::is_digit(before) && Text::is_letter(point) && i + 1 < points.size() && Text::is_letter(points[i + 1]);
}

}  // namespace

bool Text::is_letter(char32_t point) {
    // The bit 32 folds capitals onto small letters: 'A' is 65, and 65 | 32 is 97, 'a'.
    if (point < 0x80) return (point | 32) >= 'a' && (point | 32) <= 'z';
    return row_of(LETTERS, point) != nullptr;
}

bool Text::is_digit(char32_t point) {
    if (point < 0x80) return point >= '0' && point <= '9';
    return row_of(NUMBERS, point) != nullptr;
}

std::string Text::upper(std::string_view text) { return changed_text(text, upper_of); }
std::string Text::lower(std::string_view text) { return changed_text(text, lower_of); }

std::string Text::first_upper(std::string_view text) { return upper(part(text, 0, 1)) + part(text, 1); }

// "ironOre_2x" becomes "Iron Ore 2x": the underscore turns into a space first, then a space goes
// in before the O.
std::string Text::as_words(std::string_view id) {
    const std::u32string points = to_code_points(replace(id, "_", " "));
    std::string out;
    bool first = true;
    for (std::size_t i = 0; i < points.size(); ++i) {
        // Looks at the points as given, since the output has already changed their case.
        if (i > 0 && word_begins(points, i)) {
            out.push_back(' ');
            first = true;
        }
        Utf8::append(out, first ? upper_of(points[i]) : lower_of(points[i]));
        first = points[i] == ' ';
    }
    return out;
}
