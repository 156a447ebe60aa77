// All that a player's program needs to build the area.
#pragma once

#include "core/value.h"

class AreaServer;
struct Peer;

namespace AreaPayload {

Value for_peer(const AreaServer& area, const Peer& peer);
Value portals_for(const AreaServer& area, const Peer& peer);  // without those hidden from it

}  // namespace AreaPayload
