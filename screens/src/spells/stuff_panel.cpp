/*
 * A full panel with two tabs, the elements the player may hold and the spell book, under one head.
 * Signals from the player's state, open_tab() and on_shown() all end in _show(), which sets what
 * is visible and what the head counts. Changes to the inventory or the collection also mark the
 * element tiles as old, and _show() brings those up to date only when they can be seen. lay_out()
 * gives the parts their places and scales.
 */
#include "screens/spells/stuff_panel.h"

#include <algorithm>

#include "client/theme/element_db.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/elements/element_tile.h"
#include "screens/hud/action_buttons.h"
#include "screens/player_state.h"

using namespace TevUI;

namespace {

constexpr float HEAD = 47;
constexpr int COLUMNS = 8;
constexpr float GAP = 7;
// The unscaled width the grid asks for, which lay_out() compares with the room there is.
constexpr float GRID_WIDTH = COLUMNS * (ElementTile::BASE_SIZE.x + GAP) + 24;

BoxStyle tab_look(bool open) {
    return open ? TevUI::box(GOLD.with_alpha(0.15f), GOLD, 2, 10, {14, 4})
                : TevUI::box({0, 0, 0, 0}, {0, 0, 0, 0}, 2, 10, {14, 4});
}

}  // namespace

StuffPanel::StuffPanel(PlayerState& state, SpellBookPlace& left_at, SpellBook::PlaceSource where)
    : FullPanel("StuffPanel"),
      _state(state),
      _head(make<Control>()),
      _window(make<Scroller>()),
      _elements(_window.make<Grid>(COLUMNS, glm::vec2(GAP))),
      _empty(make<Column>(12)),
      book(make<SpellBook>(state, left_at, std::move(where))) {
    set_box(TevUI::box(PLUM, GOLD_OUTLINE, 3));
    _add_head();
    _add_empty();
    style_bar(_window);
    _elements.set_margins({0, 12, 0, 16});
    _elements.set_align(Align::CENTRE, Align::BEGIN);

    for (Signal<>* const signal : {&state.inventory_changed, &state.collection_changed})
        signal->connect(*this, [this] {
            // Marked before _show(), which looks at the mark. If the elements are hidden just
            // then, the mark stays until they are shown.
            _elements_old = true;
            _show();
        });
    // Spells change the count and the choice between book and empty words, not the element tiles,
    // so nothing is marked old.
    for (Signal<>* const signal : {&state.spells_changed, &state.spell_bar_changed})
        signal->connect(*this, [this] { _show(); });
}

void StuffPanel::_add_head() {
    constexpr const char* KEYS[] = {"ingredients", "spells"};
    constexpr const char* LABELS[] = {"Ingredients", "Spells"};
    Row& head = _head.make<Row>(14);
    head.set_edges({0, 0, 1, 0}, {14, 5, -10, HEAD - 4});
    Control& rule = _head.make<Control>();
    rule.set_edges({0, 1, 1, 1}, {3, -2, -3, 0});
    rule.set_box(TevUI::box(PANEL_RULE));
    for (std::size_t tab = 0; tab < TABS; ++tab) {
        Button& button = head.make<Button>();
        _tabs[tab] = &button;
        Row& parts = button.make<Row>(8);
        parts.add(ActionButtons::make_icon(KEYS[tab], 0.62f));
        parts.make<Label>(LABELS[tab], label_settings(nullptr, 14, GOLD_LABEL)).set_align(Align::FILL, Align::CENTRE);
        // The index is cast to Tab, so KEYS and LABELS have to keep the order of that enum.
        button.pressed.connect([this, tab] { open_tab(static_cast<Tab>(tab)); });
    }
    _counted = &head.make<Label>("", label_settings(nullptr, 13, TAB_INACTIVE));
    _counted->set_stretch(1);
    _counted->set_text_align(TextAlign::RIGHT, Align::CENTRE);
    _counted->set_wraps();
    _counted->set_smallest(9);
    Button& close = add_way_out(head, "stuff_close");
    close.set_least_size({44, 38});  // it keeps clear of the bar
    close.set_align(Align::FILL, Align::BEGIN);
}

void StuffPanel::_add_empty() {
    constexpr Colour POT = rgb(0x3a2f4a);
    _empty.pin({0.5f, 0.5f});
    Control& pot = _empty.make<Control>();
    BoxStyle look = TevUI::box(POT, GOLD, 3);
    look.radius = {8, 8, 42, 42};
    pot.set_box(look);
    pot.set_least_size({88, 70});
    pot.set_align(Align::CENTRE, Align::BEGIN);
    _empty.make<Label>("Your cauldron is cold", label_settings(pixel_font(), 20, GOLD))
        .set_text_align(TextAlign::CENTRE);
    _empty.make<Label>("Find a scroll on the ground and the spell is yours.", label_settings(nullptr, 13, PANEL_TEXT))
        .set_text_align(TextAlign::CENTRE);
}

// The book finds its own way around the spell bar, which keeps clear of notches at the right.
void StuffPanel::lay_out(const Rect& clear, float scale) {
    put(_head, {clear.at, {clear.size.x, HEAD * scale}}, scale);
    const Rect below = clear.without({0, HEAD * scale, 3, 3});
    // The grid has a fixed number of columns, so in a narrow room it is scaled down instead of
    // wrapped: with room for three quarters of GRID_WIDTH its scale is at most 0.75.
    put(_window, below, std::min(scale, below.size.x / GRID_WIDTH));
    _empty.set_scale(scale);
    // Starts at the clear area on the left and under the head, but runs to the panel's own right
    // edge.
    book.fill({clear.at.x, below.at.y, 0, size().y - clear.end().y});
}

void StuffPanel::open_tab(Tab tab) {
    _tab = tab;
    _show();
}

// Catches up on what changed while the panel was hidden.
void StuffPanel::on_shown(bool shown) {
    if (shown) _show();
}

void StuffPanel::_show() {
    const auto& spells = _state.spell_ids();
    const bool reads = _tab == SPELLS;
    for (std::size_t tab = 0; tab < TABS; ++tab) {
        const bool open = tab == _tab;
        _tabs[tab]->set_box(tab_look(open));
        _tabs[tab]->first<Label>()->set_colour(open ? GOLD_LABEL : TAB_INACTIVE);
    }
    _window.set_visible(!reads);
    _empty.set_visible(reads && spells.empty());
    book.set_visible(reads && !spells.empty());
    _counted->set_text(reads ? SpellBookRules::count_line(spells, _state.spell_bar())
                             : Text::format("%d of 64", _state.known_count()));
    // Without the check for visible() each change of the inventory would update the tiles of a
    // panel nobody sees.
    if (!reads && _elements_old && visible()) _show_elements();
}

// Tiles stay while their counts change, and so does a finger on one.
void StuffPanel::_show_elements() {
    _elements_old = false;
    const auto all = ElementDB::grid_elements();
    // New entries start without a tile and get one in the loop below.
    _tiles.resize(all.size());
    for (std::size_t i = 0; i < all.size(); ++i) {
        const Element& element = *all[i];
        const auto look = element.placeholder        ? ElementTile::Look::HIDDEN
                          : _state.knows(element.kw) ? ElementTile::Look::HELD
                                                     : ElementTile::Look::UNHELD;
        auto& [tile, shown] = _tiles[i];
        // A tile is made anew only when its look changes, as when an element becomes known. A
        // change of count alone goes through set_count() on the tile that is there.
        if (!tile || shown != look) {
            // The old tile goes first, so that the new one can take the same index in the grid and
            // the order of the elements is kept.
            if (tile) tile->free_now();
            tile = &_elements.add_at(i, std::make_unique<ElementTile>(element, look));
            tile->pressed.connect([this, kw = element.kw] { card_requested(kw); });
            shown = look;
        }
        tile->set_count(element.placeholder ? 0 : _state.inventory_count(element.kw));
    }
}
