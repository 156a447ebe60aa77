/*
 * Shows the spell book on a panel of its own, under a head with the title, the count and a close
 * button. _count() runs once at the end of the constructor and again when the spells or the spell
 * bar change; it swaps between the book and the words for a player without spells. Closing is only
 * signalled through closed.
 */
#include "screens/spells/spell_panel.h"

#include "client/theme/tev_ui.h"
#include "screens/forms/tev_forms.h"
#include "screens/player_state.h"

using namespace TevUI;

namespace {
constexpr float HEAD = 44;
}

SpellPanel::SpellPanel(PlayerState& state, SpellBookPlace& left_at, SpellBook::PlaceSource where)
    : Control("SpellPanel"),
      _state(state),
      _head(make<Control>()),
      _counted([this]() -> Label& {
          // Builds the whole head here so that _counted can be bound in the initialiser list.
          // _head has to be initialised before it.
          Row& head = _head.make<Row>(14);
          head.set_edges({0, 0, 1, 0}, {18, 2, -10, HEAD});
          head.make<Label>("Spells", label_settings(pixel_font(), 22, GOLD_LABEL))
              .set_align(Align::FILL, Align::CENTRE);
          Label& counted = head.make<Label>("", label_settings(nullptr, 13, TAB_INACTIVE));
          counted.set_align(Align::FILL, Align::CENTRE);
          counted.set_stretch(1);
          Button& close = head.add(close_button());
          close.set_least_size({44, 40});  // it keeps clear of the bar
          close.set_align(Align::FILL, Align::BEGIN);
          close.pressed.connect([this] { closed(); });
          return counted;
      }()),
      _empty(make<Column>(8)),
      book(make<SpellBook>(state, left_at, std::move(where))) {
    fill();
    _head.set_pivot({0, 0});
    set_box(TevUI::box(PLUM));
    set_pointer(Pointer::STOPS);
    _empty.pin({0.5f, 0.5f});
    _empty.make<Label>("Your cauldron is cold", label_settings(pixel_font(), 20, GOLD_LABEL))
        .set_text_align(TextAlign::CENTRE);
    _empty.make<Label>("Find a scroll on the ground and the spell is yours.", label_settings(nullptr, 14, PANEL_TEXT))
        .set_text_align(TextAlign::CENTRE);
    state.spells_changed.connect(*this, [this] { _count(); });
    state.spell_bar_changed.connect(*this, [this] { _count(); });
    _count();
}

// Upright all is larger, as the HUD is.
void SpellPanel::on_resize() {
    const float scale = TevForms::upright_scale(size());
    _head.set_scale(scale);
    // The width is given unscaled: 600 at a scale of 1.5 becomes 400, which is drawn 600 wide
    // again. The book is not scaled here and starts at 44 * 1.5 = 66.
    _head.set_rect({{0, 0}, {size().x / scale, HEAD}});
    book.fill({0, HEAD * scale, 0, 0});
}

void SpellPanel::_count() {
    const auto& spells = _state.spell_ids();
    _counted.set_text(spells.empty() ? "" : SpellBookRules::count_line(spells, _state.spell_bar()));
    _empty.set_visible(spells.empty());
    book.set_visible(!spells.empty());
}
