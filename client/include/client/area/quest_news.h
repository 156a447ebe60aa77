// How the player's quests go on.
#pragma once

#include <string>

#include "core/signal.h"
#include "core/value.h"

class ClientMain;

class QuestNews {
public:
    explicit QuestNews(ClientMain& client);

    Signal<const std::string&, const std::string&, bool> quest_changed;  // quest, state, whether it is new
    Signal<const Value&> main_quest_changed;
};
