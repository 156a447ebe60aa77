// Where spells can make something, as the area stands right now.
#pragma once

#include "rules/spells/making_rules.h"
#include "rules/wire/ids.h"

class AreaServer;

namespace MakingRoom {

// For one maker, since owners clear their own land.
MakingRules::Place around(AreaServer& area, int layer, const AccountId& maker = {});

}  // namespace MakingRoom
