#include "screens/shell/book_host.h"

#include <algorithm>
#include <utility>

#include "client/area/place_rules.h"
#include "client/area/spell_news.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/spells/spell_placing.h"
#include "client/theme/element_db.h"
#include "screens/elements/element_card.h"
#include "screens/forms/tev_forms.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"
#include "screens/shell/cast_path.h"
#include "screens/spells/spell_fill_chooser.h"

BookHost::BookHost(ClientMain& client, PlayerState& state, SpellBookPlace& left_at, Control& over, Hud& hud,
                   CastPath& casts)
    : _client(client), _state(state), _left_at(left_at), _over(over), _casts(casts) {
    hud.buttons.pressed.connect(_life, [this](std::string_view key) {
        if (key == "spells") open(StuffPanel::SPELLS);
        if (key == "ingredients") open(StuffPanel::INGREDIENTS);
    });
    hud.spell_bar.cast_requested.connect(_life, [this](const std::string& spell) { _casts.cast_pressed(spell); });
    hud.spell_bar.card_requested.connect(_life, [this](const std::string& spell) { _show_spell(spell); });
    casts.began.connect(_life, [this] { close(); });
    client.spells->spell_slotted.connect(_life,
                                         [this](const std::string& spell, int slot) { _explain_bar(spell, slot); });
}

BookHost::~BookHost() {
    close();
    if (_panel) _panel->free_later();
}

StuffPanel& BookHost::_panel_made() {
    if (_panel) return *_panel;
    StuffPanel& panel = _over.make<StuffPanel>(_state, _left_at, [this] { return _client.place->place_for_book(); });
    _panel = panel;
    panel.closed.connect(_life, [this] { close(); });
    panel.card_requested.connect(_life, [this](int kw) { _show_element(kw); });
    panel.book.bar_change_requested.connect(
        _life, [this](const SpellBarRules::Bar& bar) { _state.request_spell_bar(SpellBarRules::Bar(bar)); });
    panel.book.cast_requested.connect(_life, [this](const std::string& spell) { _casts.cast_pressed(spell); });
    panel.book.ingredient_requested.connect(_life, [this](int kw, const glm::vec2&) { _show_element(kw); });
    return panel;
}

void BookHost::open(StuffPanel::Tab tab) {
    _client.placing->cancel_placing();
    _client.controls->hold_back(Controls::PANEL, true);
    StuffPanel& panel = _panel_made();
    panel.move_to_place(_over.children().size() - 1);
    panel.open_tab(tab);
    panel.set_visible(true);
}

void BookHost::close() {
    for (const Handle<Control>& card : std::exchange(_cards, {}))
        if (card) card->free_later();
    if (!_panel || !_panel->visible()) return;
    _panel->set_visible(false);
    _client.controls->hold_back(Controls::PANEL, false);
}

// Once for each account: from then on the player has arranged the bar.
void BookHost::_explain_bar(const std::string& spell, int slot) {
    if (!SpellBarRules::needs_word(_state.bar_touched(), slot)) return;
    open(StuffPanel::SPELLS);
    _panel->book.show_word(spell);
    _state.request_spell_bar(SpellBarRules::Bar(_state.spell_bar()));
}

// --- Single cards ---

Control& BookHost::_cover_all() {
    Control& scrim = _over.make<Control>("card");
    _cards.emplace_back(scrim);
    scrim.fill();
    scrim.set_box(TevUI::box(TevUI::SCRIM));
    scrim.set_pointer(Control::Pointer::STOPS);
    return scrim;
}

// Until the next tap.
void BookHost::_show_element(int kw) {
    const Element* const element = ElementDB::by_kw(kw);
    if (!element) return;
    Control& scrim = _cover_all();
    ElementCard& card = scrim.make<ElementCard>(*element, _state.knows(kw));
    card.pin({0.5f, 0.5f});
    card.set_scale(ElementCard::shown_scale(scrim.size().y - 24));
    scrim.heard().connect([&scrim](ScreenEvent& event) {
        if (event.presses()) scrim.free_later();
    });
}

// Until it is cast, or a tap goes beside it.
void BookHost::_show_spell(const std::string& spell) {
    Control& scrim = _cover_all();
    SpellCard& card = scrim.make<SpellCard>();
    card.cast_room = SpellBook::CAST_SIZE;
    card.laid_out.connect([this, &card, spell] {
        Button& cast = card.add(TevForms::cast_button(
            _state.can_cast(spell), [this, spell] { _casts.cast_pressed(spell); }, SpellBook::CAST_SIZE,
            SpellBook::CAST_PX));
        cast.set_focusable(false);
        cast.set_rect(card.cast_rect());
    });
    card.ingredient_requested.connect([this](int kw, const glm::vec2&) { _show_element(kw); });
    card.fill_requested.connect([this, &card, spell](int place) {
        SpellFillChooser& chooser = SpellFillChooser::open(card, _state, spell, place, card.tile_rect(place));
        _cards.emplace_back(chooser);
        chooser.chosen.connect(card, [this, spell, place](int kw) { _state.request_spell_fill(spell, place, kw); });
    });
    card.set_spell(spell, &_state);
    const glm::vec2 size = card.size(), room = scrim.size();
    card.pin({0.5f, 0.5f});
    card.set_scale(std::min(TevForms::upright_scale(room), room.y / (size.y + 24)));
    _state.inventory_changed.connect(card, [this, &card, spell] { card.set_spell(spell, &_state); });
    scrim.heard().connect([&scrim, &card](ScreenEvent& event) {
        if (event.presses() && !card.screen_rect().holds(event.at)) scrim.free_later();
    });
}
