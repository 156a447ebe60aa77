// Tells the player of quests that begin and end, whoever brings the news, and keeps the main quest's next step in the
// HUD.
#pragma once

#include <string>
#include <vector>

#include "core/lifetime.h"
#include "core/value.h"
#include "scene/handle.h"

class AccountSession;
class Hud;
class PlayerState;

class QuestFeed {
public:
    QuestFeed(AccountSession& session, PlayerState& state);

    void quest_changed(const std::string& quest, const std::string& state, bool is_new);
    void main_quest_changed(const Value& record);

    void show_in(Hud& hud);   // for as long as that lives
    void hold_back(bool on);  // during a talk

private:
    struct Card {
        std::string quest;
        bool done;
        std::string main_before;
    };
    void _tell();

    PlayerState& _state;
    Handle<Hud> _hud;
    Value _main;
    std::vector<Card> _cards;  // not shown yet
    bool _held_back = false;
    bool _tells = false;  // at the end of this frame
    Lifetime _life;
};
