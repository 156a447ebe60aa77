// The bar of quick spells: twelve slots in three columns, and the order in which new spells take them.
#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <vector>

#include "core/value.h"

namespace SpellBarRules {

inline constexpr std::size_t SLOTS = 12;
inline constexpr std::array<int, SLOTS> FILL_ORDER = {3, 2, 1, 0, 7, 6, 5, 4, 11, 10, 9, 8};  // each column from below

using Bar = std::array<std::string, SLOTS>;  // the spell in each slot; "" in an empty one

Bar normalised(const Value& slots);  // as they are sent: spells and nulls, of any number
Value wire_of(const Bar& bar);
int first_free(const Bar& bar);  // -1 when all are taken
Bar filled(const std::vector<std::string>& spells);

}  // namespace SpellBarRules
