/*
 * Turns the signals of Knocking into yes-or-no dialogs laid over the screen: one at most for
 * knocking at another's door, and one per knock for letting somebody in. _at_door holds the latter
 * by knock, so that a withdrawn knock can take its own dialog away. Answers go back to Knocking,
 * and the last one is remembered in case the same knock is announced again. Losing the game link
 * drops the dialogs at the door; a change of area or the end of this object drops them all.
 */
#include "screens/shell/door_questions.h"

#include <utility>

#include "client/client_main.h"
#include "client/rounds/arena_client.h"
#include "client/things/knocking.h"
#include "screens/forms/tev_forms.h"

DoorQuestions::DoorQuestions(ClientMain& client, Control& over) : _client(client), _over(over) {
    Knocking& knocking = *client.knocking;
    knocking.house_knock_offer.connect(_life,
                                       [this](const std::string& owner, int x, int y) { _ask_to_knock(owner, x, y); });
    knocking.house_knock_request.connect(
        _life, [this](const std::string& knock, const std::string& from) { _ask_to_let_in(knock, from); });
    knocking.house_knock_gone.connect(_life, [this](const std::string& knock) {
        const auto asked = _at_door.extract(knock);
        if (asked && asked.mapped()) asked.mapped()->free_later();
    });
    client.arenas->fights_changed.connect(_life, [this] { _show_knocks(); });
    // Whoever still waits is announced again when the player is back, or in the next area.
    client.game.lost.connect(_life, [this](GameLink::Loss) { _forget_knocks(); });
    client.events.area_changed.connect(_life, [this](const std::string&) { _forget_all(); });
}

DoorQuestions::~DoorQuestions() { _forget_all(); }

void DoorQuestions::_forget_all() {
    if (_to_knock) _to_knock->free_later();
    _forget_knocks();
}

void DoorQuestions::_forget_knocks() {
    // The map is emptied before the first dialog is freed, so nothing that runs meanwhile finds an
    // entry for it.
    for (const auto& [knock, question] : std::exchange(_at_door, {}))
        if (question) question->free_later();
}

// Whoever fights can't go to the door: it would cover the fight.
void DoorQuestions::_show_knocks() {
    const bool may_show = !_client.arenas->is_fighting();
    for (const auto& [knock, question] : _at_door)
        if (question) question->set_visible(may_show);
}

void DoorQuestions::_ask_to_knock(const std::string& owner, int x, int y) {
    if (_to_knock) return;
    Knocking& knocking = *_client.knocking;
    _to_knock = TevForms::confirm(
        _over, Text::format("Knock on %s's door?", owner), "Knock", "No",
        [&knocking, x, y] { knocking.knock_at(x, y); }, [&knocking] { knocking.knock_declined(); });
}

void DoorQuestions::_ask_to_let_in(const std::string& knock, const std::string& from) {
    if (knock == _answered.first)  // and the answer was lost with the line
        return _client.knocking->answer_knock(knock, _answered.second);
    // Looking up a new knock inserts an empty handle, which is filled below.
    if (_at_door[knock]) return;
    const auto answer = [this, knock](bool let_in) {
        return [this, knock, let_in] {
            // The entry goes first: a house_knock_gone set off by the answer then finds nothing to
            // free.
            _at_door.erase(knock);
            _answered = {knock, let_in};
            _client.knocking->answer_knock(knock, let_in);
        };
    };
    _at_door[knock] = TevForms::confirm(_over, Text::format("%s is knocking on your door", from), "Let in", "Keep out",
                                        answer(true), answer(false));
    // A knock that comes during a fight starts hidden and appears with fights_changed.
    _show_knocks();
}
