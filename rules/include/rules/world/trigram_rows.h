// What the table of elements tells of the eight trigrams.
#pragma once

#include "rules/world/ground_types.h"

namespace GroundTypes {

const TrigramRow& row_of(Trigram trigram);  // of any but none

}  // namespace GroundTypes
