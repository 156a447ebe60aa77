// A round against a single great foe, as the area tells it.
#pragma once

#include <string>

#include "core/value.h"

namespace BossRound {

bool is_won(const Value& round);
std::string won_line(const Value& round);  // "The dragon is dead — it wakes again in 4:05"

}  // namespace BossRound
