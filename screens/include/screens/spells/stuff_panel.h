// What the player has, over the whole screen: all elements with what the bag holds of them, and the spell book.
#pragma once

#include <array>
#include <string_view>
#include <utility>
#include <vector>

#include "screens/elements/element_tile.h"
#include "screens/full_panel.h"
#include "screens/spells/spell_book.h"
#include "ui/scroller.h"

class StuffPanel final : public FullPanel {
public:
    StuffPanel(PlayerState& state, SpellBookPlace& left_at, SpellBook::PlaceSource where);

    enum Tab : unsigned char { INGREDIENTS, SPELLS, TABS };
    void open_tab(Tab tab);
    Tab tab() const { return _tab; }

    Signal<> closed;
    Signal<int> card_requested;  // of an element

protected:
    void go_back() override { closed(); }
    void lay_out(const Rect& clear, float scale) override;
    void on_shown(bool shown) override;

private:
    void _add_head();
    void _add_empty();
    void _show();
    void _show_elements();

    PlayerState& _state;
    Control& _head;
    std::array<Button*, TABS> _tabs{};
    Label* _counted = nullptr;
    Scroller& _window;
    Grid& _elements;
    std::vector<std::pair<ElementTile*, ElementTile::Look>> _tiles;  // in the order of the table
    Column& _empty;                                                  // in place of a book without spells
    Tab _tab = INGREDIENTS;
    bool _elements_old = true;

public:
    SpellBook& book;
};
