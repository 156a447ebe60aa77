#include "screens/panels/chest_panel.h"

#include "client/models/stand_in.h"
#include "client/theme/tev_ui.h"
#include "rules/things/kinds.h"
#include "screens/elements/model_picture.h"
#include "screens/hud/action_buttons.h"
#include "screens/player_state.h"

using namespace TevUI;

namespace {

constexpr const char *BAG = "bag", *CHEST = "chest";

std::unique_ptr<Control> chest_picture() {
    auto picture = std::make_unique<ModelPicture>(Kinds::row(CHEST).model, StandIn::colour_of(CHEST));
    picture->set_least_size({34, 34});
    return picture;
}

}  // namespace

ChestPanel::ChestPanel(PlayerState& state, EntityId chest, const Piles& items)
    : CardPanel("ChestPanel", {}, {4, 14}),
      entity_id(std::move(chest)),
      _state(state),
      _sides(_parts.make<Row>(12)),
      _bag(_sides.make<BagSide>(BAG, ActionButtons::make_icon("ingredients"), "Your bag", "Nothing in your bag")),
      _chest(_sides.make<BagSide>(CHEST, chest_picture(), "In the chest", "Empty — drag things in")) {
    set_box(TevUI::box(PLUM, GOLD_OUTLINE, 3));
    _parts.set_margins({14, 6, 14, 12});
    _sides.set_stretch(1);
    Control& divider = _sides.add_at(1, std::make_unique<Control>());
    divider.set_box(TevUI::box(PANEL_RULE));
    divider.set_least_size({2, 0});
    _fill_head();
    _join(_bag, CHEST);
    _join(_chest, BAG);
    state.inventory_changed.connect(*this, [this] { _fill_bag(); });
    _fill_bag();
    set_items(items);
}

void ChestPanel::_fill_head() {
    _head.make<Label>("Chest", label_settings(pixel_font(), 20, GOLD)).set_align(Align::FILL, Align::CENTRE);
    Label& hint = _head.make<Label>("Drag a pile across to move it all · tap to move one",
                                    label_settings(nullptr, 13, TAB_INACTIVE));
    hint.set_wraps();
    hint.set_stretch(1);
    hint.set_align(Align::FILL, Align::CENTRE);
    add_way_out(_head, "chest_close");
}

void ChestPanel::_join(BagSide& side, const std::string& other) {
    constexpr float HEAD = 36;
    side.set_stretch(1);
    side.head.set_least_size({0, HEAD});  // however large their pictures are, the piles begin at one height
    side.zone.accepts_tile = [other](const TileDrag& tile) { return tile.from == other; };
    side.zone.dropped = [this, &side](const TileDrag& tile) { move_requested(tile.kw, tile.n, side.zone.side); };
}

// Side by side at any shape: a pile is dragged across, while one that goes up or down scrolls.
void ChestPanel::lay_out(const Rect& clear, float scale) {
    put(_card, clear, scale);
    for (BagSide* const side : {&_bag, &_chest}) side->grid.set_columns(is_upright() ? 2 : BagTiles::COLUMNS);
}

void ChestPanel::_fill(BagSide& side, const BagTiles::Counts& counts, const std::string& other) {
    BagTiles::fill(side.grid, side.empty, counts, side.zone.side,
                   [this, other](int kw) { move_requested(kw, 1, other); });
}

void ChestPanel::_fill_bag() { _fill(_bag, BagTiles::bag_counts(_state), CHEST); }

void ChestPanel::set_items(const Piles& items) {
    BagTiles::Counts counts;
    for (const ElementPile& pile : items)
        if (pile.quantity > 0) counts[pile.kw] = pile.quantity;
    _fill(_chest, counts, BAG);
}

void ChestPanel::apply_move(bool ok, int kw, int in_bag, const Piles& items) {
    if (!ok) return;
    const auto in_chest = [this, kw] {
        const DragTile* const pile = BagTiles::pile_of(_chest.grid, kw);
        return pile ? pile->count() : 0;
    };
    const int before = in_chest();
    if (in_bag >= 0) _state.set_inventory_one(kw, in_bag);
    set_items(items);
    if (in_chest() != before) return;
    const BagSide& full = _state.inventory_count(kw) >= PlayerState::INVENTORY_CAP ? _bag : _chest;
    BagTiles::shake(full.grid, kw);  // its number says why nothing moved
}
