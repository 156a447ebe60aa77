// Where a carried thing goes when it is put down.
#pragma once

#include <string_view>

#include "rules/cell.h"

namespace CarryRules {

// The anchor of a block of that size right in front of a body; without a facing it looks south.
Cell block_in_front(const Cell& from, std::string_view facing, const Footprint& size);

}  // namespace CarryRules
