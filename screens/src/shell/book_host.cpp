#include "screens/shell/book_host.h"

#include "client/area/spell_news.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/spells/spell_placing.h"
#include "client/theme/element_db.h"
#include "screens/elements/element_card.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"
#include "screens/shell/cast_path.h"

BookHost::BookHost(ClientMain& client, PlayerState& state, SpellBookPlace& left_at, Control& over, Hud& hud,
                   CastPath& casts)
    : _client(client), _state(state), _left_at(left_at), _over(over), _casts(casts) {
    hud.buttons.pressed.connect(_life, [this](std::string_view key) {
        if (key == "spells") open();
    });
    casts.began.connect(_life, [this] { close(); });
    client.spells->spell_slotted.connect(_life,
                                         [this](const std::string& spell, int slot) { _explain_bar(spell, slot); });
}

BookHost::~BookHost() {
    if (_panel) _panel->free_later();
}

SpellPanel& BookHost::_panel_made() {
    if (_panel) return *_panel;
    SpellPanel& panel = _over.make<SpellPanel>(_state, _left_at, [this] {
        return SpellBookRules::Place{_client.area.name, _client.area.rules, _client.area.regions};
    });
    _panel = panel;
    panel.closed.connect(_life, [this] { close(); });
    panel.book.bar_change_requested.connect(
        _life, [this](const SpellBarRules::Bar& bar) { _state.request_spell_bar(SpellBarRules::Bar(bar)); });
    panel.book.cast_requested.connect(_life, [this](const std::string& spell) { _casts.cast_pressed(spell); });
    panel.book.ingredient_requested.connect(_life, [this](int kw, const glm::vec2&) { _show_element(kw); });
    return panel;
}

void BookHost::open() {
    _client.placing->cancel_placing();
    _client.controls->hold_back(Controls::PANEL, true);
    SpellPanel& panel = _panel_made();
    panel.move_to_place(_over.children().size() - 1);
    panel.set_visible(true);
}

void BookHost::close() {
    if (!_panel || !_panel->visible()) return;
    _panel->set_visible(false);
    _client.controls->hold_back(Controls::PANEL, false);
}

// Once for each account: from then on the player has arranged the bar.
void BookHost::_explain_bar(const std::string& spell, int slot) {
    if (!SpellBarRules::needs_word(_state.bar_touched(), slot)) return;
    open();
    _panel->book.show_word(spell);
    _state.request_spell_bar(SpellBarRules::Bar(_state.spell_bar()));
}

// Until the next tap.
void BookHost::_show_element(int kw) {
    const Element* const element = ElementDB::by_kw(kw);
    if (!element || !_panel) return;
    Control& scrim = _panel->make<Control>("element");
    scrim.fill();
    scrim.set_box(TevUI::box(TevUI::SCRIM));
    scrim.set_pointer(Control::Pointer::STOPS);
    ElementCard& card = scrim.make<ElementCard>(*element, _state.knows(kw));
    card.pin({0.5f, 0.5f});
    card.set_scale(ElementCard::shown_scale(scrim.size().y - 24));
    scrim.heard().connect([&scrim](ScreenEvent& event) {
        if (event.presses()) scrim.free_later();
    });
}
