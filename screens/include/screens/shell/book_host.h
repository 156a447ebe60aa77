// The spell book over the area: it opens from the HUD, and by itself when a new spell finds no room on a bar that
// nobody has arranged yet. Single cards come up from the bar and from a spell's ingredients.
#pragma once

#include <string>

#include "core/lifetime.h"
#include "scene/handle.h"
#include "screens/spells/spell_panel.h"

class CastPath;
class ClientMain;
class Hud;

class BookHost {
public:
    BookHost(ClientMain& client, PlayerState& state, SpellBookPlace& left_at, Control& over, Hud& hud, CastPath& casts);
    ~BookHost();

    void open();
    void close();

private:
    SpellPanel& _panel_made();
    void _show_spell(const std::string& spell);
    void _show_element(int kw);
    Control& _cover_all();
    void _explain_bar(const std::string& spell, int slot);

    ClientMain& _client;
    PlayerState& _state;
    SpellBookPlace& _left_at;
    Control& _over;
    CastPath& _casts;
    Handle<SpellPanel> _panel;  // hidden while it is closed
    Handle<Control> _spell;     // its card alone
    Lifetime _life;
};
