// The account that a phone's own platform keeps for the player. Most builds have none.
#pragma once

#include <string>

#include "core/task.h"
#include "core/value.h"

class PlatformSignIn {
public:
    virtual ~PlatformSignIn() = default;
    virtual std::string provider() const = 0;  // "google_play", "game_center" or "steam"
    virtual bool available() const = 0;
    // A credential with its `provider`, or an empty record and the reason. A silent one shows nothing to the player.
    virtual Task<Value> sign_in(bool silent) = 0;
    virtual std::string last_error() const = 0;
};
