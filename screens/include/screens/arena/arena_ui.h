// Joins an area's arenas and signs to the screen: the question at the edge, the cards of a fight, and what the HUD
// says.
#pragma once

#include "client/rounds/arena_client.h"
#include "core/lifetime.h"
#include "screens/shell/hud_gate.h"
#include "ui/control.h"

class Hud;
class PlayerState;

class ArenaUI {
public:
    ArenaUI(ClientMain& client, const PlayerState& state, Hud& hud, HudGate& gate);
    ~ArenaUI();

private:
    void _ask(const Region& region, const Cell& cell);
    template <class Card, class Fight>
    void _show_card(const Fight& fight, std::int64_t ms);
    void _take_away();
    void _hold_input() const;

    ClientMain& _client;
    Hud& _hud;
    HudGate& _gate;
    Handle<Control> _question, _card;
    HudGate::Hold _hidden;
    Lifetime _life;
};
