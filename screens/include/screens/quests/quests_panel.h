// The player's quests on a card: all of them in a list, or a single one with all that is known of it.
#pragma once

#include <string>

#include "client/session/account_data.h"
#include "screens/card_panel.h"
#include "screens/drag_scroll.h"

class PlayerState;

class QuestsPanel final : public CardPanel {
public:
    explicit QuestsPanel(PlayerState& state, std::string only = {});

    Signal<> closed;

protected:
    void go_back() override { closed(); }
    void lay_out(const Rect& clear, float scale) override;

private:
    void _fill();
    void _fill_list();
    void _fit();

    PlayerState& _state;
    const std::string _only;  // "": the list
    DragScroll& _list;
    Column* _rows = nullptr;
    float _width = 0;   // of the card
    float _height = 0;  // that there is for it
    std::vector<HeldQuest> _shown;
};
