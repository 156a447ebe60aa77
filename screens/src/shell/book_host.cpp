#include "screens/shell/book_host.h"

#include "client/area/place_rules.h"
#include "client/client_main.h"
#include "client/control/covers.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"
#include "screens/shell/cast_path.h"

BookHost::BookHost(ClientMain& client, PlayerState& state, SpellBookPlace& left_at, Control& over, Hud& hud,
                   CastPath& casts)
    : _client(client),
      _state(state),
      _left_at(left_at),
      _over(over),
      _casts(casts),
      _cards(over.make<CardStack>(state)) {
    hud.buttons.pressed.connect(_life, [this](std::string_view key) {
        if (key == "spells") open(StuffPanel::SPELLS);
        if (key == "ingredients") open(StuffPanel::INGREDIENTS);
    });
    hud.spell_bar.cast_requested.connect(_life, [this](const std::string& spell) { _casts.cast_pressed(spell); });
    hud.spell_bar.card_requested.connect(_life, [this](const std::string& spell) { show_spell(spell); });
    _cards.cast_requested.connect(_life, [this](const std::string& spell) { _casts.cast_pressed(spell); });
    _cards.closed.connect(_life, [this] {
        if (!_panel || !_panel->visible()) _client.covers->closed(Covers::BOOK);
    });
    casts.began.connect(_life, [this] { close(); });
}

BookHost::~BookHost() {
    close();
    _cards.free_later();
    if (_panel) _panel->free_later();
}

StuffPanel& BookHost::_panel_made() {
    if (_panel) return *_panel;
    StuffPanel& panel = _over.make<StuffPanel>(_state, _left_at, [this] { return _client.place->place_for_book(); });
    _panel = panel;
    panel.closed.connect(_life, [this] { close(); });
    panel.card_requested.connect(_life, [this](int kw) { _cards.show_element(kw); });
    panel.book.bar_change_requested.connect(
        _life, [this](const SpellBarRules::Bar& bar) { _state.request_spell_bar(SpellBarRules::Bar(bar)); });
    panel.book.cast_requested.connect(_life, [this](const std::string& spell) { _casts.cast_pressed(spell); });
    panel.book.ingredient_requested.connect(_life,
                                            [this](int kw, const glm::vec2& at) { _cards.show_element(kw, at); });
    return panel;
}

bool BookHost::_may_open() {
    return _client.covers->open(Covers::BOOK, [this] { close(); });
}

bool BookHost::open(StuffPanel::Tab tab) {
    if (!_may_open()) return false;
    StuffPanel& panel = _panel_made();
    panel.move_to_place(_over.children().size() - 1);
    panel.open_tab(tab);
    panel.set_visible(true);
    return true;
}

void BookHost::show_spell(const std::string& spell) {
    if (_may_open()) _cards.show_spell(spell);
}

void BookHost::show_ingredient(const std::string& spell, int kw, const glm::vec2& at) {
    if (!_may_open()) return;
    _cards.show_spell(spell);
    _cards.show_element(kw, at);
}

void BookHost::close() {
    if (_panel) _panel->set_visible(false);
    _cards.close();
}

// Once for each account: from then on the player has arranged the bar.
void BookHost::explain_bar(const std::string& spell) {
    if (!open(StuffPanel::SPELLS)) return;
    _panel->book.show_word(spell);
    _state.request_spell_bar(SpellBarRules::Bar(_state.spell_bar()));
}
