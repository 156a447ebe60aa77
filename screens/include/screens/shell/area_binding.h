// Brings what an area tells of its player into the player's state, for as long as that area's client lives.
#pragma once

#include <string>

#include "client/spells/spell_fill_rules.h"
#include "core/lifetime.h"
#include "core/task.h"

class ClientMain;
class PlayerState;
class QuestFeed;
class Reveals;

class AreaBinding {
public:
    AreaBinding(ClientMain& client, PlayerState& state, Reveals& reveals, QuestFeed& quests);

private:
    void _hear_spells(ClientMain& client);
    Task<> _tell_recipe(ClientMain& client, std::string spell, SpellFillRules::Notice notice);

    PlayerState& _state;
    Reveals& _reveals;
    Lifetime _life;
    TaskOwner _tasks;
};
