// Creatures that spells throw: one comes down wherever such a spell lands.
#pragma once

#include <string>

#include "rules/world/cell.h"
#include "server/names.h"

class AreaServer;

namespace ThrownCreatures {

// Gives its id; "" when there is no such kind, or no room for it.
EntityId land(AreaServer& area, const std::string& kind, const AccountId& thrower, const Cell& cell);

}  // namespace ThrownCreatures
