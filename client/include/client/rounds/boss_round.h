// A round against a single great foe, as the area tells it.
#pragma once

#include <string>

#include "core/value.h"

namespace BossRound {

bool is_won(const Value& round);
std::string name_of(const Value& boss);
std::string won_line(const Value& round);  // "The dragon is dead — it wakes again in 4:05"
std::string dead_line(const Value& boss);
std::string clock(double seconds);  // "4:05"

}  // namespace BossRound
