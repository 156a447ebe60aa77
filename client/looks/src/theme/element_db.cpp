/*
 * Looks up elements by number and turns them into names, a grid, lines and card texts.
 */
#include "client/theme/element_db.h"

#include "rules/world/trigram_rows.h"

// The fallback must not be null, since a string is made from it.
std::string ElementDB::name_of(int kw, const char* otherwise) {
    const Element* const element = by_kw(kw);
    return element && !element->name.empty() ? element->name : otherwise;
}

std::vector<const Element*> ElementDB::grid_elements() {
    std::vector<const Element*> all;
    // Ordered by upper trigram, then lower. An entry is null where by_kw() finds nothing.
    for (const Trigram upper : TRIGRAMS)
        for (const Trigram lower : TRIGRAMS) all.push_back(by_kw(GroundTypes::kw_of(upper, lower)));
    return all;
}

std::array<int, 6> ElementDB::hexagram_rows(const Element& element) {
    const auto &upper = GroundTypes::row_of(element.upper).lines, &lower = GroundTypes::row_of(element.lower).lines;
    // The upper trigram comes first, each with its lines reversed.
    return {upper[2], upper[1], upper[0], lower[2], lower[1], lower[0]};
}

std::string ElementDB::card_text(const Element& element, bool owned) {
    if (!owned) return "Not collected yet. Somewhere out there.";
    return element.collect_text.empty() ? element.desc : element.collect_text;
}
