// Joins an area's arenas and signs to the screen: the question at the edge, the cards of a fight, and what the HUD
// says.
#pragma once

#include "client/rounds/arena_client.h"
#include "core/lifetime.h"
#include "screens/shell/hud_gate.h"
#include "screens/shell/news_gate.h"
#include "ui/control.h"

class Hud;
class PlayerState;

class ArenaUI {
public:
    ArenaUI(ClientMain& client, const PlayerState& state, Hud& hud, HudGate& gate, NewsGate& news);
    ~ArenaUI();

private:
    void _ask(const Region& region, const Cell& cell);
    template <class Card, class Fight>
    void _show_card(const Fight& fight, std::int64_t ms);
    void _take_away();
    void _hold_back();

    ClientMain& _client;
    Hud& _hud;
    HudGate& _gate;
    NewsGate& _news;
    Handle<Control> _question, _card;
    Hold _hidden;
    Hold _is_quiet;  // from the first card to the last
    Lifetime _life;
};
