// The player's cauldron, and what it doesn't take.
#pragma once

#include <string>

#include "core/signal.h"

class ClientMain;

class Cauldrons {
public:
    explicit Cauldrons(ClientMain& client);

    Signal<int, const std::string&, const std::string&> cauldron_drop_refused;  // kw, reason, message
    Signal<const std::string&, const std::string&> cauldron_keep_refused;       // reason, message
};
