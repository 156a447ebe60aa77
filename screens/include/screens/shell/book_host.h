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

    bool open(StuffPanel::Tab tab);                                               // whether it may
    void show_spell(const std::string& spell);                                    // its card
    void show_ingredient(const std::string& spell, int kw, const glm::vec2& at);  // on that card, from there
    void close();                                                                 // with all cards
    void explain_bar(const std::string& spell);                                   // which has no room there

private:
    bool _may_open();
    StuffPanel& _panel_made();

    ClientMain& _client;
    PlayerState& _state;
    SpellBookPlace& _left_at;
    Control& _over;
    CastPath& _casts;
    CardStack& _cards;
    Handle<StuffPanel> _panel;  // hidden while it is closed
    Lifetime _life;
};
