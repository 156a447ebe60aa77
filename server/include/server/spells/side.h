// Whom a body stands with: its player, all that the player owns and all that the player made are on one side.
#pragma once

#include <cstdint>

#include "rules/wire/ids.h"

struct Side {
    enum Whose : std::uint8_t { NOBODYS, HOSTILE, PLAYERS };

    Whose whose = NOBODYS;
    AccountId account;  // of the player

    static Side of_player(const AccountId& account) { return {PLAYERS, account}; }
    friend bool operator==(const Side&, const Side&) = default;
};
