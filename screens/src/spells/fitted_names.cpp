/*
 * Makes names fit narrow places by choosing line breaks, a smaller letter size or a hyphen inside
 * a long word. Names are cut into words first, and best_cut, which finds the narrowest split into
 * two lines, serves both the breaking of a name and the least width of a tile. Nothing is kept
 * between calls.
 */
#include "screens/spells/fitted_names.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "client/theme/element_db.h"
#include "core/text.h"

namespace {

// The number counts the letters left of the hyphen: Thunderstone with 7 becomes "Thunder- stone",
// and the blank after the hyphen is what lets the name wrap there.
struct WordBreak {
    std::string_view word;
    std::size_t before;
};
constexpr WordBreak WORD_BREAKS[] = {{"Thunderstone", 7},  {"Hailstone", 4},    {"Lodestone", 4}, {"Frogspawn", 4},
                                     {"Honeycomb", 5},     {"Bushberries", 4},  {"Mushroom", 4},  {"Fiddlehead", 6},
                                     {"Transmutation", 7}, {"Philosopher's", 6}};

std::vector<std::string> words_of(const std::string& name) {
    std::vector<std::string> words = Text::split(name, " ");
    std::erase(words, "");
    return words;
}

std::string joined(const std::vector<std::string>& words, std::size_t from, std::size_t to) {
    const auto at = [&](std::size_t i) { return words.begin() + static_cast<std::ptrdiff_t>(i); };
    return Text::join({at(from), at(to)}, " ");
}

// After so many words the second line begins. The narrowest of all ways, and the first of two.
struct Cut {
    std::size_t after = 0;
    float width = std::numeric_limits<float>::max();
};
// Tries each cut from 1 to last. With word widths 30, 40, 20 and blanks of 5, a cut after one word
// gives max(30, 65) = 65 and after two max(75, 20) = 75, so the first wins.
Cut best_cut(const std::vector<std::string>& words, const TextStyle& style, std::size_t last) {
    Cut best;
    for (std::size_t after = 1; after <= last; ++after) {
        const float width =
            std::max(style.width(joined(words, 0, after)), style.width(joined(words, after, words.size())));
        if (width < best.width) best = {after, width};
    }
    return best;
}

}  // namespace

std::string FittedNames::name_lines(const std::string& name, float room, const TextStyle& style, std::size_t most) {
    const std::vector<std::string> words = words_of(name);
    if (words.size() < 2 || style.width(name) <= room) return name;
    if (const Cut cut = best_cut(words, style, words.size() - 1); cut.width <= room)
        return joined(words, 0, cut.after) + "\n" + joined(words, cut.after, words.size());
    if (most <= 2) return name;
    std::vector<std::string> lines;
    // Fills each line as far as it goes; a word wider than room still gets a line of its own.
    for (const std::string& word : words) {
        const std::string longer = lines.empty() ? word : lines.back() + " " + word;
        if (!lines.empty() && style.width(longer) <= room)
            lines.back() = longer;
        else
            lines.push_back(word);
    }
    return lines.size() <= most ? Text::join(lines, "\n") : name;
}

float FittedNames::name_px_for(const std::string& name, float room, TextStyle style, float least) {
    // From 15 with a least of 10 the sizes run 13, 11, 10; at the least the name may still be too
    // wide.
    constexpr float STEP = 2;
    while (style.size > least && style.width(name) > room) style.size = std::max(style.size - STEP, least);
    return style.size;
}

std::vector<std::string> FittedNames::names_of(const std::vector<int>& elements) {
    std::vector<std::string> names;
    for (const int kw : elements) {
        const Element* const element = ElementDB::by_kw(kw);
        // An unknown element leaves an empty name, so the result keeps the order and length of
        // elements.
        names.push_back(element ? element->name : "");
    }
    return names;
}

float FittedNames::name_band(float px) { return 2 * TextStyle{.size = px}.line_height(); }

float FittedNames::tile_min_width(const std::vector<std::string>& names, float px, bool breaks) {
    float widest = 0;
    for (const std::string& name : names) {
        const std::vector<std::string> words = words_of(breaks ? broken_name(name) : name);
        // Letting the cut fall after the last word gives a single word a width too; with one less
        // the loop would not run and the width would stay at the float maximum.
        if (!words.empty()) widest = std::max(widest, best_cut(words, {.size = px}, words.size()).width);
    }
    return std::ceil(widest) + 2 * NAME_INSET;
}

std::string FittedNames::broken_name(const std::string& name) {
    std::vector<std::string> words = Text::split(name, " ");
    for (std::string& word : words)
        for (const WordBreak& known : WORD_BREAKS)
            if (word == known.word) {
                word.insert(known.before, "- ");
                break;
            }
    return Text::join(words, " ");
}

std::string FittedNames::fit_name(const std::string& name, float room, float px) {
    const TextStyle style{.size = px};
    const std::vector<std::string> words = words_of(name);
    // One word too wide is enough to break every known word in the name, even those that would
    // fit.
    const bool fits =
        std::all_of(words.begin(), words.end(), [&](const std::string& word) { return style.width(word) <= room; });
    return fits ? name : broken_name(name);
}
