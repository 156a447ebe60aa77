// All that a player's program needs to build the area.
#pragma once

#include "core/value.h"

class AreaServer;
class JsonWriter;
struct Peer;

namespace AreaPayload {

void write(const AreaServer& area, const Peer& peer, JsonWriter& json);
Value portals_for(const AreaServer& area, const Peer& peer);  // without those hidden from it

}  // namespace AreaPayload
