// The bar of quick spells: twelve slots in three columns, the order in which new spells take them, how players arrange
// them, and what the bag pays for.
#pragma once

#include <array>
#include <cstddef>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/spells/spell_recipes.h"
#include "scene/input.h"
#include "ui/rect.h"

namespace SpellBarRules {

inline constexpr std::size_t SLOTS = 12;
inline constexpr int SLOTS_PER_COLUMN = 4;
inline constexpr std::array<int, SLOTS> FILL_ORDER = {3, 2, 1, 0, 7, 6, 5, 4, 11, 10, 9, 8};  // each column from below

using Bar = std::array<std::string, SLOTS>;  // the spell in each slot, at most once; "" in an empty one

Bar normalised(const Value& slots);  // as they are sent: spells and nulls, of any number
Value wire_of(const Bar& bar);
int slot_of(const Bar& bar, std::string_view spell);  // -1 when it is off the bar
int first_free(const Bar& bar);                       // -1 when all are taken
Bar filled(const std::vector<std::string>& spells);

// What was there takes the spell's old slot, or leaves the bar when it had none.
Bar place(Bar bar, const std::string& spell, int at);
Bar remove(Bar bar, std::string_view spell);
// Whether the player must be told that a new spell has found no slot, since the bar has filled itself until now.
constexpr bool needs_word(bool touched, int learned_slot) { return learned_slot == -1 && !touched; }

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
