// The bar of quick spells: twelve slots in three columns, the order in which new spells take them, and how players
// arrange them.
#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"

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

}  // namespace SpellBarRules
