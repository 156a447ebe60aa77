// What players may put into a spell besides what its recipe gives, how strong that makes it, and what they are told
// when they have learnt more of it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "client/spells/spell_bar_rules.h"
#include "core/value.h"

namespace SpellFillRules {

// A place may be changed once there is something to choose from.
bool changeable(std::string_view spell, const SpellFills& fills, int at);
std::vector<int> changeable_places(std::string_view spell, const SpellFills& fills);  // from 1
// The elements that may go there: those that are known, then from the bag what else will do.
std::vector<int> options(std::string_view spell, const SpellFills& fills, int at, const SpellBarRules::Bag& bag);

std::string strength_line(std::string_view spell, const SpellFills& fills);  // "" where nothing can be changed
std::string size_words(int side);                                            // of a patch of ground

struct Notice {
    std::string title, body;
    bool empty() const { return title.empty(); }
};
// By what the area says was learnt; null when it only answers a choice.
Notice notice(std::string_view spell, const Value& recipe);

}  // namespace SpellFillRules
