// The spell book over the whole screen, with what it holds above it and the way out.
#pragma once

#include "screens/spells/spell_book.h"

class SpellPanel final : public Control {
public:
    SpellPanel(PlayerState& state, SpellBookPlace& left_at, SpellBook::PlaceSource where);

    Signal<> closed;

protected:
    void on_resize() override;

private:
    void _count();

    PlayerState& _state;
    Control& _head;
    Label& _counted;
    Column& _empty;  // in place of a book without spells

public:
    SpellBook& book;
};
