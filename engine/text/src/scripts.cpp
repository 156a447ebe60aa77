#include "scripts.h"

#include <algorithm>
#include <iterator>

namespace {

// An Arabic letter's shapes stand in a row: alone, at a word's end, at its beginning, within it.
struct Shapes {
    char32_t letter, alone;
    int count;
};
constexpr Shapes SHAPES[] = {
    {0x621, 0xfe80, 1}, {0x622, 0xfe81, 2}, {0x623, 0xfe83, 2}, {0x624, 0xfe85, 2}, {0x625, 0xfe87, 2},
    {0x626, 0xfe89, 4}, {0x627, 0xfe8d, 2}, {0x628, 0xfe8f, 4}, {0x629, 0xfe93, 2}, {0x62a, 0xfe95, 4},
    {0x62b, 0xfe99, 4}, {0x62c, 0xfe9d, 4}, {0x62d, 0xfea1, 4}, {0x62e, 0xfea5, 4}, {0x62f, 0xfea9, 2},
    {0x630, 0xfeab, 2}, {0x631, 0xfead, 2}, {0x632, 0xfeaf, 2}, {0x633, 0xfeb1, 4}, {0x634, 0xfeb5, 4},
    {0x635, 0xfeb9, 4}, {0x636, 0xfebd, 4}, {0x637, 0xfec1, 4}, {0x638, 0xfec5, 4}, {0x639, 0xfec9, 4},
    {0x63a, 0xfecd, 4}, {0x641, 0xfed1, 4}, {0x642, 0xfed5, 4}, {0x643, 0xfed9, 4}, {0x644, 0xfedd, 4},
    {0x645, 0xfee1, 4}, {0x646, 0xfee5, 4}, {0x647, 0xfee9, 4}, {0x648, 0xfeed, 2}, {0x649, 0xfeef, 2},
    {0x64a, 0xfef1, 4}, {0x67e, 0xfb56, 4}, {0x686, 0xfb7a, 4}, {0x698, 0xfb8a, 2}, {0x6a9, 0xfb8e, 4},
    {0x6af, 0xfb92, 4}, {0x6cc, 0xfbfc, 4},
};

const Shapes* shapes_of(char32_t letter) {
    const auto found = std::lower_bound(std::begin(SHAPES), std::end(SHAPES), letter,
                                        [](const Shapes& shapes, char32_t wanted) { return shapes.letter < wanted; });
    return found != std::end(SHAPES) && found->letter == letter ? found : nullptr;
}

constexpr char32_t LAM = 0x644, STROKE = 0x640, NOTHING = 0x200b;

bool is_mark(char32_t letter) { return (letter >= 0x64b && letter <= 0x652) || letter == 0x670; }

// A lam and the alef after it are written as one.
char32_t lam_with(char32_t alef) {
    return alef == 0x622 ? 0xfef5 : alef == 0x623 ? 0xfef7 : alef == 0x625 ? 0xfef9 : alef == 0x627 ? 0xfefb : 0;
}

}  // namespace

namespace Scripts {

bool is_right_to_left(char32_t letter) {
    return (letter >= 0x590 && letter <= 0x8ff) || (letter >= 0xfb1d && letter <= 0xfdff) ||
           (letter >= 0xfe70 && letter <= 0xfefc);
}

bool breaks_anywhere(char32_t letter) {
    return (letter >= 0x2e80 && letter <= 0xa4cf) || (letter >= 0xf900 && letter <= 0xfaff) ||
           (letter >= 0xff01 && letter <= 0xff60) || (letter >= 0x20000 && letter <= 0x3ffff);
}

bool clings(char32_t letter) {
    constexpr std::u32string_view CLOSING =
        U"、。〉》」』】〕！），．：；？］｝～ー々ぁぃぅぇぉっゃゅょァィゥェォッャュョ";
    return CLOSING.find(letter) != std::u32string_view::npos;
}

std::u32string joined(std::u32string_view text) {
    std::u32string made(text);
    if (std::none_of(text.begin(), text.end(), [](char32_t letter) { return letter >= 0x621 && letter <= 0x6cc; }))
        return made;
    const auto reaches_on = [](char32_t letter) {
        const Shapes* const shapes = shapes_of(letter);
        return letter == STROKE || (shapes && shapes->count == 4);
    };
    bool reached = false;  // by the letter before
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (is_mark(text[i])) continue;
        const Shapes* const shapes = shapes_of(text[i]);
        if (!shapes) {
            reached = text[i] == STROKE;
            continue;
        }
        std::size_t next = i + 1;
        while (next < text.size() && is_mark(text[next])) ++next;
        const char32_t after = next < text.size() ? text[next] : 0;
        if (const char32_t both = text[i] == LAM ? lam_with(after) : 0) {
            made[i] = both + (reached ? 1 : 0);
            made[next] = NOTHING;
            reached = false;
            i = next;
            continue;
        }
        const Shapes* const after_shapes = shapes_of(after);
        const bool reaches = reaches_on(text[i]) && (after == STROKE || (after_shapes && after_shapes->count > 1));
        const int shape = (reached && shapes->count > 1 ? 1 : 0) + (reaches ? 2 : 0);
        made[i] = shapes->alone + static_cast<char32_t>(shape);
        reached = reaches;
    }
    return made;
}

}  // namespace Scripts
