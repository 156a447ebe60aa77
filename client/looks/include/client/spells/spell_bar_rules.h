// What players see of the bar of quick spells: where its slots stand, their keys, and what the bag pays for.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "rules/spells/spell_bar.h"
#include "rules/spells/spell_recipes.h"
#include "scene/input.h"
#include "ui/rect.h"

namespace SpellBarRules {

// --- Where the slots are ---

inline constexpr float SLOT = 48;
inline constexpr float SLOT_GAP = 8;
inline constexpr float BAR_RIGHT = 10;
inline constexpr float BAR_TOP = 46;

Rect slot_rect(int slot, const glm::vec2& view);  // the first column is the rightmost
int key_slot(Key key);                            // 1 to 9, 0, minus, equals; -1 for any other

// --- What the bag pays for ---

using Bag = std::map<int, int>;  // how many of each element

int held(const Bag& bag, int kw);
int casts_affordable(std::string_view spell, const Bag& bag, const SpellFills& fills = {});
std::string count_text(int casts);
std::vector<std::string> missing_for(std::string_view spell, const Bag& bag, const SpellFills& fills = {});

bool into_arms(std::string_view spell);  // what it makes goes into the caster's arms
bool on_self(std::string_view spell);    // cast at once: there is nothing to place

// The element that stands for a spell: what its given order takes most of, and the first of those. −1: it takes none.
int distinguishing_kw(std::string_view spell);

}  // namespace SpellBarRules
