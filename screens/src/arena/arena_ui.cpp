/*
 * Joins the arena client's signals to the screen: questions, the cards before and after a fight,
 * notices and the sign board. One question and one card at most are held at a time. After either
 * changes, _hold_back works out afresh whether the controls and the news must wait, so whoever
 * touches those handles has to call it afterwards. The destructor takes down what is still up.
 */
#include "screens/arena/arena_ui.h"

#include <algorithm>

#include "client/area/deaths.h"
#include "client/area/local_body.h"
#include "client/area/signs.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/control/covers.h"
#include "client/spells/spell_news.h"
#include "rules/spells/spells.h"
#include "screens/arena/arena_question.h"
#include "screens/arena/result_card.h"
#include "screens/arena/versus_card.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"

ArenaUI::ArenaUI(ClientMain& client, const PlayerState& state, Hud& hud, HudGate& gate, NewsGate& news)
    : _client(client), _hud(hud), _gate(gate), _news(news) {
    ArenaClient& arenas = *client.arenas;
    // The client keeps this function, with a reference to the player's state inside; the
    // destructor empties it so that it isn't called once this object is gone.
    arenas.has_attack_spell = [&state] {
        const std::vector<std::string>& known = state.spell_ids();
        return std::any_of(known.begin(), known.end(), Spells::is_attack);
    };
    arenas.ask.connect(_life, [this](const Region& region, const Cell& cell) { _ask(region, cell); });
    arenas.notice.connect(_life, [&hud](const std::string& words, double seconds) { hud.toast.show(words, seconds); });
    arenas.versus.connect(_life, [this](const VersusFight& fight, std::int64_t ms) {
        _client.covers->clear();
        _show_card<VersusCard>(fight, ms);
    });
    arenas.result.connect(_life,
                          [this](const FightResult& result, std::int64_t ms) { _show_card<ResultCard>(result, ms); });
    arenas.hud_line.connect(_life,
                            [&hud](const std::string& words, bool urgent) { hud.arena_line.set_line(words, urgent); });
    arenas.area_left.connect(_life, [this] { _take_away(); });
    arenas.fights_changed.connect(_life, [this] {
        // Over a line that has stalled, one hears of both at once: nobody fights behind a card.
        auto* const versus = dynamic_cast<VersusCard*>(_card.get());
        // lift() sends finished before the card has faded, so the controls needn't wait for the
        // fade.
        if (versus && _client.arenas->has_begun()) versus->lift();
        _hold_back();
    });
    client.signs->sign_said.connect(_life, [&hud](const SignWords& words) { hud.sign.show_sign(words); });
    client.signs->sign_left.connect(_life, [&hud] { hud.sign.hide_sign(); });
    client.body->moved.connect(_life, [&hud](Way) { hud.sign.look_away(SignBoard::STEPS_SEC); });
    client.deaths->local_hurt.connect(_life, [&hud](bool) { hud.sign.look_away(SignBoard::FIGHTS_SEC); });
    client.spells->cast_resolved.connect(_life,
                                         [&hud](bool, const std::string&, const std::string&, const std::string&) {
                                             hud.sign.look_away(SignBoard::FIGHTS_SEC);
                                         });
}

ArenaUI::~ArenaUI() {
    _client.arenas->has_attack_spell = {};
    _take_away();
}

void ArenaUI::_hold_back() {
    _client.controls->hold_back(Controls::ARENA, _question || _card);
    // News stays held after the card has gone, for as long as a fight runs. Assigning an empty
    // Hold replaces the earlier one.
    _is_quiet = _card || _client.arenas->is_fighting() ? _news.hold_back() : Hold();
}

void ArenaUI::_ask(const Region& region, const Cell& cell) {
    // A question that is replaced goes without an answer being sent.
    if (_question) _question->free_later();
    // The id and the cell are copied, since a button is pressed long after this call's references
    // may have ended.
    _question = ArenaQuestion::ask(*_hud.above(), region, [this, id = region.id, cell](bool yes) {
        _question = {};
        _hold_back();
        _client.arenas->answer(id, yes, cell);
    });
    _hold_back();
}

// One at a time: the newer takes the older's place.
template <class Card, class Fight>
void ArenaUI::_show_card(const Fight& fight, std::int64_t ms) {
    if (_card) _card->free_later();
    Card& card = _hud.above()->template make<Card>(fight, ms);
    _card = static_cast<Control&>(card);
    _hidden = _gate.hide(HudGate::ARENA);
    card.finished.connect(_life, [this] {
        _card = {};
        _hidden.let_go();
        _hold_back();
    });
    _hold_back();
}

void ArenaUI::_take_away() {
    // Both handles are emptied before _hold_back looks at them, or the controls would stay held
    // for something already on its way out.
    for (Handle<Control>* const up : {&_question, &_card}) {
        if (*up) (*up)->free_later();
        *up = {};
    }
    _hidden.let_go();
    _hold_back();
}
