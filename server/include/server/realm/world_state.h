// The area as it is saved: read when it starts, written into every snapshot.
#pragma once

#include <optional>
#include <string>

#include "core/value.h"

class AreaServer;

namespace WorldState {

// An empty object when no file is named. Nothing when the one that is can't be read, or isn't there: an area that
// started without it would wipe out what is saved.
std::optional<Value> read_file(const std::string& area_id, const std::string& path);

// False when what is saved can't be taken, for the same reason.
bool hydrate(AreaServer& area, const Value& saved);

// JSON; the same text for the same state. It is written into the room of an older one.
std::string save(const AreaServer& area, std::string room = {});

}  // namespace WorldState
