// What an area's kind allows where its rules don't say.
#pragma once

#include <string_view>

#include "core/value.h"

namespace RulePresets {

void load();  // ends the program with a sentence when the table can't be meant
bool preset(std::string_view flag, std::string_view area_type);
// A rule list can switch a flag on by its name, and off by "no-" before it.
bool flag_on(const Value& rules, std::string_view flag, std::string_view area_type);
bool players_can_hurt(const Value& rules, std::string_view area_type);

}  // namespace RulePresets
