// Brings what an area tells of its player into the player's state, for as long as that area's client lives.
#pragma once

#include "core/lifetime.h"

class ClientMain;
class PlayerState;
class Reveals;

class AreaBinding {
public:
    AreaBinding(ClientMain& client, PlayerState& state, Reveals& reveals);

private:
    void _hear_spells(ClientMain& client);

    PlayerState& _state;
    Reveals& _reveals;
    Lifetime _life;
};
