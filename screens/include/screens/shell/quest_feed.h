// Tells the player of quests that begin and end, whoever brings the news, and keeps the main quest's next step in the
// HUD.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/lifetime.h"
#include "core/signal.h"
#include "core/value.h"
#include "scene/handle.h"
#include "screens/shell/news_gate.h"

class AccountSession;
class Hud;
class PlayerState;

class QuestFeed {
public:
    QuestFeed(AccountSession& session, PlayerState& state, NewsGate& gate);

    void quest_changed(const std::string& quest, const std::string& state, bool is_new);
    void main_quest_changed(const Value& record);
    std::string main_id() const { return text_of(_main, "id"); }
    Signal<> main_changed;

    void show_in(Hud& hud);           // for as long as that lives
    std::function<bool()> must_wait;  // asked before anything is told
    void tell();                      // at the end of this frame

private:
    struct Card {
        std::string quest;
        bool done;
        std::string main_before;
    };
    PlayerState& _state;
    NewsGate& _gate;
    Hold _showing;
    std::string _whose;  // the account that all this is about
    Handle<Hud> _hud;
    Value _main;
    std::vector<Card> _cards;  // not shown yet: the next area's HUD may do it
    bool _tells = false;
    Lifetime _life;
};
