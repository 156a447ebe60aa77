// The elements as players read of them. `GroundTypes` has read their table.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "rules/world/ground_types.h"

namespace ElementDB {

inline const Element* by_kw(std::int64_t kw) { return GroundTypes::element_of(kw); }  // nothing for no element
std::string name_of(int kw, const char* otherwise);                                   // for one without a name

std::vector<const Element*> grid_elements();               // a row for each upper trigram, a column for each lower one
std::array<int, 6> hexagram_rows(const Element& element);  // from the top down; 1 is a whole line
std::string card_text(const Element& element, bool owned);

}  // namespace ElementDB
