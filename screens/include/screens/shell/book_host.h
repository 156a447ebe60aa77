// The player's bag and spell book over the area: they open from the HUD, the book also by itself when a new spell finds
// no room on a bar that nobody has arranged yet. Single cards come up from the bar, the bag and a spell's ingredients.
#pragma once

#include <string>

#include "core/lifetime.h"
#include "scene/handle.h"
#include "screens/shell/card_stack.h"
#include "screens/spells/stuff_panel.h"

class CastPath;
class ClientMain;
class Hud;

class BookHost {
public:
    BookHost(ClientMain& client, PlayerState& state, SpellBookPlace& left_at, Control& over, Hud& hud, CastPath& casts);
    ~BookHost();

    void open(StuffPanel::Tab tab);
    void close();                                // with all cards
    void explain_bar(const std::string& spell);  // which has no room there

    CardStack& cards;

private:
    StuffPanel& _panel_made();

    ClientMain& _client;
    PlayerState& _state;
    SpellBookPlace& _left_at;
    Control& _over;
    CastPath& _casts;
    Handle<StuffPanel> _panel;  // hidden while it is closed
    Lifetime _life;
};
