// The chest that the player looks into.
#pragma once

#include <string>

#include "core/signal.h"
#include "core/value.h"

class ClientMain;

class Chests {
public:
    explicit Chests(ClientMain& client);

    Signal<const Value&> chest_moved;  // something went in or out, or didn't
    Signal<const std::string&> chest_closed;
};
