// The ids that the whole server speaks in. A peer's is its socket's own number.
#pragma once

#include <set>

#include "net/socket_server.h"
#include "rules/wire/ids.h"

using PeerSet = std::set<PeerId>;
