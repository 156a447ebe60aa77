// How a player's spells fill a book: chapters, pages, what may be dragged where, and what still lacks to cast one.
#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "client/spells/spell_bar_rules.h"
#include "core/value.h"
#include "rules/world/region_rules.h"

namespace SpellBookRules {

using Owned = std::vector<std::string>;  // spells, in any order

// All spells of one kind, in the table's order. What players fight with comes first.
struct Chapter {
    std::string id;  // the kind's cast key
    std::string name;
    std::vector<std::string> spells;
};
std::vector<Chapter> chapters(const Owned& owned);
int page_of(const Owned& owned, std::string_view spell);  // from 1; 0 when it has none

// A line of the contents: a chapter with how many spells it has, or a spell with its page.
struct Row {
    std::string chapter, spell;
    int number = 0;
    friend bool operator==(const Row&, const Row&) = default;
};
using Folded = std::set<std::string, std::less<>>;  // chapters that show their heading alone
std::vector<Row> rows(const std::vector<Chapter>& chapters, const Folded& folded);  // pages keep their numbers
Folded toggle_fold(Folded folded, const std::string& chapter);
std::string pick(const Owned& owned, const std::string& last);  // the spell that the book opens on

// A spell was dragged from a slot, or from its page (-1), and let go over a slot, or over none (-1).
SpellBarRules::Bar drop(const SpellBarRules::Bar& bar, const std::string& spell, int from, int over);

std::string word_text(std::string_view spell_name);  // why the bar, being full, wants to be arranged
std::string count_line(const Owned& owned, const SpellBarRules::Bar& bar);

// What a kind of spell is for, where it may be cast, and whether here.
struct Place {
    std::string name;
    Value rules;
    std::vector<Region> regions;
};
struct Explainer {
    std::string blurb, where, here;
};
Explainer explainer(std::string_view cast_key, const Place& place);
std::string place_line(std::string_view cast_key, const Place& place);

// Catalysts must be held, but are not spent: one more than the recipe itself takes.
std::vector<int> catalysts_missing(std::string_view spell, const SpellBarRules::Bag& bag, const SpellFills& fills = {});
std::string catalyst_line(std::string_view spell, const SpellBarRules::Bag& bag, const SpellFills& fills = {});
bool castable(std::string_view spell, const SpellBarRules::Bag& bag, const SpellFills& fills = {});

}  // namespace SpellBookRules
