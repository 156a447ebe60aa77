// Where spells can make something, as the area stands right now.
#pragma once

#include <string_view>

#include "rules/spells/making_rules.h"
#include "rules/wire/ids.h"

class AreaServer;

namespace MakingRoom {

// For one maker, since owners clear their own land, and one spell: what it makes to block leaves the scrolls free, and
// all places where it can't be cast.
MakingRules::Place around(AreaServer& area, int layer, const AccountId& maker = {}, std::string_view spell = {});

}  // namespace MakingRoom
