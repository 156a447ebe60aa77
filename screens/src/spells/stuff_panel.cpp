#include "screens/spells/stuff_panel.h"

#include <algorithm>

#include "client/theme/element_db.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/elements/element_tile.h"
#include "screens/forms/tev_forms.h"
#include "screens/hud/action_buttons.h"
#include "screens/player_state.h"

using namespace TevUI;

namespace {

constexpr float HEAD = 44;
constexpr int COLUMNS = 8;
constexpr float GAP = 7;
constexpr float GRID_WIDTH = COLUMNS * (ElementTile::BASE_SIZE.x + GAP) + 24;

BoxStyle tab_look(bool open) {
    return open ? TevUI::box(GOLD.with_alpha(0.15f), GOLD, 2, 10, {14, 4})
                : TevUI::box({0, 0, 0, 0}, {0, 0, 0, 0}, 2, 10, {14, 4});
}

}  // namespace

StuffPanel::StuffPanel(PlayerState& state, SpellBookPlace& left_at, SpellBook::PlaceSource where)
    : Control("StuffPanel"),
      _state(state),
      _head(make<Control>()),
      _window(make<Scroller>()),
      _elements(_window.make<Grid>(COLUMNS, glm::vec2(GAP))),
      _empty(make<Column>(8)),
      book(make<SpellBook>(state, left_at, std::move(where))) {
    fill();
    set_box(TevUI::box(PLUM));
    set_pointer(Pointer::STOPS);
    _add_head();
    for (Control* const scaled : {&_head, static_cast<Control*>(&_window)}) scaled->set_pivot({0, 0});
    style_bar(_window);
    _elements.set_margins({0, 12, 0, 16});
    _elements.set_align(Align::CENTRE, Align::BEGIN);
    _empty.pin({0.5f, 0.5f});
    _empty.make<Label>("Your cauldron is cold", label_settings(pixel_font(), 20, GOLD_LABEL))
        .set_text_align(TextAlign::CENTRE);
    _empty.make<Label>("Find a scroll on the ground and the spell is yours.", label_settings(nullptr, 14, PANEL_TEXT))
        .set_text_align(TextAlign::CENTRE);

    for (Signal<>* const signal : {&state.inventory_changed, &state.collection_changed})
        signal->connect(*this, [this] {
            _elements_old = true;
            _show();
        });
    for (Signal<>* const signal : {&state.spells_changed, &state.spell_bar_changed})
        signal->connect(*this, [this] { _show(); });
}

void StuffPanel::_add_head() {
    constexpr const char* KEYS[] = {"ingredients", "spells"};
    constexpr const char* LABELS[] = {"Ingredients", "Spells"};
    Row& head = _head.make<Row>(14);
    head.set_edges({0, 0, 1, 0}, {14, 2, -10, HEAD});
    for (std::size_t tab = 0; tab < TABS; ++tab) {
        Button& button = head.make<Button>();
        _tabs[tab] = &button;
        Row& parts = button.make<Row>(8);
        parts.add(ActionButtons::make_icon(KEYS[tab], 0.62f));
        parts.make<Label>(LABELS[tab], label_settings(nullptr, 14, GOLD_LABEL)).set_align(Align::FILL, Align::CENTRE);
        button.pressed.connect([this, tab] { open_tab(static_cast<Tab>(tab)); });
    }
    _counted = &head.make<Label>("", label_settings(nullptr, 13, TAB_INACTIVE));
    _counted->set_align(Align::FILL, Align::CENTRE);
    _counted->set_stretch(1);
    _counted->set_ellipsis();
    Button& close = head.add(close_button());
    close.set_least_size({44, 40});  // it keeps clear of the bar
    close.set_align(Align::FILL, Align::BEGIN);
    close.pressed.connect([this] { closed(); });
}

// Upright all is larger, as the HUD is.
void StuffPanel::on_resize() {
    const float scale = TevForms::upright_scale(size());
    _head.set_scale(scale);
    _head.set_rect({{0, 0}, {size().x / scale, HEAD}});
    const float fitting = std::min(scale, size().x / GRID_WIDTH);
    _window.set_scale(fitting);
    _window.set_rect({{0, HEAD * scale}, {size().x / fitting, (size().y - HEAD * scale) / fitting}});
    book.fill({0, HEAD * scale, 0, 0});
}

void StuffPanel::open_tab(Tab tab) {
    _tab = tab;
    _show();
}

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
    if (!reads && _elements_old && visible()) _show_elements();
}

void StuffPanel::_show_elements() {
    _elements_old = false;
    for (const auto& tile : _elements.children()) tile->free_later();
    for (const Element* const element : ElementDB::grid_elements()) {
        const auto look = element->placeholder        ? ElementTile::Look::HIDDEN
                          : _state.knows(element->kw) ? ElementTile::Look::HELD
                                                      : ElementTile::Look::UNHELD;
        _elements.make<ElementTile>(*element, look, element->placeholder ? 0 : _state.inventory_count(element->kw))
            .pressed.connect([this, kw = element->kw] { card_requested(kw); });
    }
}
