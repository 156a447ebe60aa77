/*
 * Turns quest updates from the session into cards and the main quest line on the HUD. Each update
 * goes into PlayerState, may leave a card in _cards and calls tell(), which shows everything a
 * little later if the gate allows it. While the cards are up, a hold on FOUND keeps other news
 * back until all have landed.
 */
#include "screens/shell/quest_feed.h"

#include <utility>

#include "client/session/account_data.h"
#include "client/session/account_session.h"
#include "core/deferred.h"
#include "rules/wire/quests.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"

QuestFeed::QuestFeed(AccountSession& session, PlayerState& state, NewsGate& gate) : _state(state), _gate(gate) {
    gate.changed.connect(_life, [this](NewsGate::What what) {
        if (what == NewsGate::QUESTS) tell();
    });
    session.state_changed.connect(_life, [this, &session](AccountSession::SessionState now) {
        const AccountId& who = session.account().id;
        // Signing in again to the same account keeps the waiting cards; only another account
        // clears them.
        if (now != AccountSession::SIGNED_IN || std::exchange(_whose, who) == who) return;
        _main = {};
        _cards.clear();
    });
    session.quest_update_received.connect(_life, [this](const Value& told) {
        quest_changed(text_of(told, "questId"), told["state"].as_text("active"), flag_of(told, "isNew"));
        if (told.has("main")) main_quest_changed(told["main"]);
    });
    session.data->main_quest_loaded.connect(_life, [this](const Value& record) { main_quest_changed(record); });
}

void QuestFeed::quest_changed(const std::string& quest, const std::string& state, bool is_new) {
    if (quest.empty()) return;
    const bool changed = _state.set_quest(quest, state), done = state == "done";
    // A finished quest gets a card only if its state really changed, so a repeated "done" adds
    // none. main_id() is noted now, because the update may go on to name another main quest: when
    // A is done and B follows, A's card still counts as main.
    if (_hud && (done ? changed : is_new)) _cards.push_back({quest, done, main_id()});
    tell();
}

void QuestFeed::main_quest_changed(const Value& record) {
    _main = record;
    tell();
    main_changed();
}

void QuestFeed::show_in(Hud& hud) {
    _hud = hud;
    _showing.let_go();  // the last HUD may have gone with its cards
    hud.quest_cards.all_landed.connect(_life, [this] { _showing.let_go(); });
    hud.quest_line.set_main_quest(_main, false);
}

// Once all of an update is known: its card may belong to the main quest that comes with it.
void QuestFeed::tell() {
    // Several calls before the deferred one runs share a single showing.
    if (std::exchange(_tells, true)) return;
    Deferred::call(_life, [this] {
        _tells = false;
        // The cards stay queued here. A change of the gate calls tell() again, but the end of
        // must_wait does not, so they then wait for the next call.
        if (!_hud || !_gate.may_show(NewsGate::QUESTS) || (must_wait && must_wait())) return;
        if (!_cards.empty()) _showing = _gate.hold_back(NewsGate::FOUND);
        for (const Card& card : std::exchange(_cards, {})) {
            const bool is_main = card.quest == card.main_before || card.quest == main_id();
            if (card.done)
                _hud->quest_cards.show_quest_complete(Quests::title_of(card.quest), Quests::step_titles_of(card.quest),
                                                      is_main);
            else
                _hud->quest_cards.show_new_quest(Quests::title_of(card.quest), is_main);
        }
        _hud->quest_line.set_main_quest(_main);
    });
}
