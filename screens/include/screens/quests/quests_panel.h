// The player's quests on a card: all of them in a list, or a single one with all that is known of it.
#pragma once

#include <string>

#include "screens/drag_scroll.h"
#include "ui/label.h"

class PlayerState;

class QuestsPanel final : public Control {
public:
    explicit QuestsPanel(PlayerState& state, std::string only = {});

    Signal<> closed;

protected:
    void on_resize() override;

private:
    void _fill();
    void _fill_list();
    void _fit();

    PlayerState& _state;
    const std::string _only;  // "": the list
    Panel& _card;
    Label& _heading;
    DragScroll& _list;
    Column* _rows = nullptr;
    float _width = 0;  // of the card
};
