// A chest beside the player's bag. It moves nothing by itself: it asks, and shows what comes back.
#pragma once

#include <string>
#include <vector>

#include "client/session/account_data.h"
#include "rules/wire/ids.h"
#include "screens/card_panel.h"
#include "screens/elements/bag_tiles.h"

class ChestPanel final : public CardPanel {
public:
    using Piles = std::vector<ElementPile>;

    ChestPanel(PlayerState& state, EntityId chest, const Piles& items);

    const EntityId entity_id;
    void set_items(const Piles& items);
    // The answer to a move: how many of the element the bag holds now (below 0: nobody says), and what is in the chest.
    void apply_move(bool ok, int kw, int in_bag, const Piles& items);

    Signal<> closed;
    Signal<int, int, const std::string&> move_requested;  // an element, how many, and to where: "bag" or "chest"

protected:
    void go_back() override { closed(); }
    void lay_out(const Rect& clear, float scale) override;

private:
    void _fill_head();
    void _join(BagSide& side, const std::string& other);
    void _fill(BagSide& side, const BagTiles::Counts& counts, const std::string& other);
    void _fill_bag();

    PlayerState& _state;
    Row& _sides;
    BagSide& _bag;
    BagSide& _chest;
};
