// Brings what an area tells of its player into the player's state, for as long as that area's client lives.
#pragma once

#include <string>

#include "core/lifetime.h"
#include "core/signal.h"
#include "core/task.h"

class ClientMain;
class PlayerState;
class QuestFeed;
class Reveals;

class AreaBinding {
public:
    AreaBinding(ClientMain& client, PlayerState& state, Reveals& reveals, QuestFeed& quests);

    Signal<const std::string&> found_no_slot;  // a new spell, on a bar that the player has never arranged

private:
    void _hear_spells(ClientMain& client);

    PlayerState& _state;
    Reveals& _reveals;
    std::string _kept;  // the brewed spell that the player has just chosen to keep
    Lifetime _life;
    TaskOwner _tasks;
};
