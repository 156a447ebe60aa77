/*
 * Shows finds, learned spells and questions one at a time in front of the HUD, and lets plainer
 * pickups fly in as a haul. Entries wait in _queue; _show_next() moves one into _what and puts it
 * up as _shown, and dismiss() clears both and defers the next. Two holds order the news:
 * _goes_first keeps quest news back until the queue is empty, and _fights keeps this class's own
 * reveals back for a while after a hurt or a cast.
 */
#include "screens/shell/reveals.h"

#include <algorithm>
#include <utility>

#include "client/theme/element_db.h"
#include "core/deferred.h"
#include "core/lists.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "screens/elements/element_card.h"
#include "screens/forms/tev_forms.h"
#include "screens/hud/hud.h"
#include "screens/player_state.h"
#include "screens/spells/spell_card.h"

Reveals::Reveals(Control& host, Hud& hud, PlayerState& state, NewsGate& gate)
    : _host(host), _hud(hud), _state(state), _gate(gate), _quiet(hud.timer([this] { _fights.let_go(); })) {
    gate.changed.connect(_life, [this](NewsGate::What what) {
        // Opening the gate shows what waits; closing it clears the screen.
        if (what == NewsGate::FOUND) _gate.may_show(what) ? _show_next() : _make_way();
    });
}

Reveals::~Reveals() {
    if (_shown) _shown->free_later();
}

// --- What was picked up ---

void Reveals::gather(int kw, bool first, bool stood_still) {
    // Only the first arrival starts the wait, and those that follow within HAUL_GATHER_SEC join
    // its batch.
    if (_arrivals.empty()) _hud.after(HAUL_GATHER_SEC, [this] { _show_arrivals(); });
    _arrivals.push_back({kw, first, stood_still});
    // Taken at once and not when the card is shown, or quest news could slip in during the wait.
    if (first) _goes_first = _gate.hold_back(NewsGate::QUESTS);
}

void Reveals::_show_arrivals() {
    // Emptied first, because _show_next() lets quest news go only when no arrivals wait.
    const std::vector<Arrival> arrivals = std::exchange(_arrivals, {});
    for (const Arrival& arrival : arrivals)
        if (arrival.first) _reveal_element(arrival.kw);
    // queue() calls this as well. Here it serves a batch that queued nothing, such as one with an
    // unknown element, whose hold must still be let go.
    _show_next();

    std::vector<std::string> full;
    for (const Arrival& arrival : arrivals) {
        const bool is_full = _state.inventory_count(arrival.kw) >= PlayerState::INVENTORY_CAP;
        if (is_full) full.push_back(ElementDB::name_of(arrival.kw, "that"));
        // First finds fly later, once their card is put away. What was picked up standing still
        // with a full bag does not fly at all.
        if (!arrival.first && !(is_full && arrival.stood_still)) _fly(arrival.kw);
    }
    if (full.empty()) return;
    _hud.toast.show("No room in your bag", Toast::SECONDS, Text::format("You can't carry any more %s", and_list(full)));
    _hud.buttons.shake_button("ingredients");
}

void Reveals::_fly(int kw) {
    // A kind is kept once however many were picked up, since the flight shows the count in the
    // bag. While any() is true, the haul waits for _show_next() to find the queue empty.
    add_once(_haul, kw);
    if (!any()) _fly_haul();
}

std::string Reveals::and_list(const std::vector<std::string>& names) {
    // One name stands alone, two give "a and b", three give "a, b and c".
    if (names.size() < 2) return names.empty() ? "" : names.front();
    return Text::join({names.begin(), names.end() - 1}, ", ") + " and " + names.back();
}

// --- What is shown large ---

void Reveals::_reveal_element(int kw) {
    const Element* const element = ElementDB::by_kw(kw);
    if (!element) return;
    queue({.make =
               [element, kw] {
                   return std::make_unique<GotReveal>(
                       std::make_unique<ElementCard>(*element, true),
                       Text::format("You found %s!", ElementDB::name_of(kw, "something")));
               },
           .put_away = [this, kw] { add_once(_haul, kw); }});
}

void Reveals::learned(const std::string& spell) {
    const auto base_of = [](const std::string& one) {
        const std::string& base = Spells::spell_of(one).base;
        return base.empty() ? one : base;
    };
    const std::string base = base_of(spell);
    // Spells of one base share a waiting entry, so a spell and its variants make one card. The
    // base goes to the front, because the front spell names the card. An entry already on show has
    // left the queue, so a variant learned then gets its own.
    for (Entry& entry : _queue) {
        if (entry.spells.empty() || base_of(entry.spells.front()) != base) continue;
        if (!holds(entry.spells, spell))
            entry.spells.insert(spell == base ? entry.spells.begin() : entry.spells.end(), spell);
        return;
    }
    queue({.make = {}, .put_away = {}, .spells = {spell}});
}

void Reveals::kept(const std::string& spell) { _hud.flights.show_spell_pickup(spell); }

std::unique_ptr<GotReveal> Reveals::_spell_reveal(const std::vector<std::string>& spells) {
    const std::string& spell = spells.front();
    auto card = std::make_unique<SpellCard>();
    card->set_spell(spell, &_state);
    // The spell is captured as a copy: dismiss() clears the entry it came from before the signal
    // goes out.
    card->ingredient_requested.connect([this, spell](int kw, const glm::vec2& at) {
        dismiss();
        ingredient_requested(spell, kw, at);
    });
    auto cast = TevForms::cast_button(_state.can_cast(spell), [this, spell] {
        dismiss();
        cast_requested(spell);
    });
    return std::make_unique<GotReveal>(
        std::move(card),
        Text::format(spells.size() > 1 ? "You learned %s and its variants!" : "You learned the %s spell!",
                     Spells::name_of(spell)),
        std::move(cast));
}

void Reveals::queue(Entry entry) {
    // A question does not wait for the quiet after a fight.
    if (entry.ask) _fights.let_go();
    _queue.push_back(std::move(entry));
    _goes_first = _gate.hold_back(NewsGate::QUESTS);
    _show_next();
}

void Reveals::_show_next() {
    if (_shown || !_gate.may_show(NewsGate::FOUND)) return;
    while (!_queue.empty() && _queue.front().is_due && !_queue.front().is_due()) _queue.pop_front();
    if (_queue.empty()) {
        _fly_haul();
        // Arrivals still being gathered may bring a card, so quest news waits for them too.
        if (_arrivals.empty()) _goes_first.let_go();
        return;
    }
    _what = std::move(_queue.front());
    _queue.pop_front();
    if (_what.open) {
        // Taken out of _what before it runs, so that whatever it opens finds no entry current.
        // Nothing stays up for it, hence the next one follows directly.
        std::exchange(_what, {}).open();
        return _show_next();
    }
    if (_what.ask) {
        _shown = _what.ask(_host);
        return asking(true);
    }
    GotReveal& reveal = _host.add(_what.spells.empty() ? _what.make() : _spell_reveal(_what.spells));
    reveal.dismissed.connect(_life, [this] { dismiss(); });
    _shown = reveal;
    _hud.show_top(false);  // it would shine through the title
}

bool Reveals::will_ask() const {
    // An entry no longer due would be dropped by _show_next() and never asked, so it does not
    // count.
    return std::any_of(_queue.begin(), _queue.end(),
                       [](const Entry& entry) { return entry.ask && (!entry.is_due || entry.is_due()); });
}

// Whoever has died meanwhile has lost it again.
void Reveals::_fly_haul() {
    for (const int kw : std::exchange(_haul, {}))
        if (const int count = _state.inventory_count(kw); count > 0) _hud.flights.show_pickup(kw, count);
}

// The answer to a question has taken that away already.
Reveals::Entry Reveals::_take_away() {
    if (_shown) _shown->free_later();
    _shown = nullptr;
    _hud.show_top(true);
    // Cleared before asking(false), so that whoever hears it finds no question current.
    Entry what = std::exchange(_what, {});
    if (what.ask) asking(false);
    return what;
}

void Reveals::dismiss() {
    const Entry seen = _take_away();
    if (seen.put_away) seen.put_away();
    if (!seen.spells.empty()) {
        _hud.flights.show_spell_pickup(seen.spells.front());
        told(seen.spells.front());
    }
    // Deferred, so that a cast or an ingredient request sent right after dismiss() is dealt with
    // before the next reveal goes up.
    Deferred::call(_life, [this] { _show_next(); });
}

void Reveals::drop_overdue() {
    if (_what.is_due && !_what.is_due()) dismiss();
}

void Reveals::was_hurt() { _keep_quiet(QUIET_SEC); }
void Reveals::has_cast() { _keep_quiet(CAST_SEC); }

// Questions stay: no door opens before they are answered.
void Reveals::_keep_quiet(double seconds) {
    if (_what.ask || will_ask()) return;
    // Closing the gate this way may call _make_way() at once, which clears a reveal that is up.
    _fights = _gate.hold_back(NewsGate::FOUND);
    // A shorter quiet never cuts a longer one: with 5 seconds left, a new 2 leaves it at 5.
    _quiet->start(std::max(seconds, _quiet->left()));
}

// A question that nobody has answered comes again.
void Reveals::_make_way() {
    // A question goes back to the front of the queue unanswered. A reveal counts as seen, so
    // dismiss() runs its put_away and it does not return.
    if (_what.ask)
        _queue.push_front(_take_away());
    else if (_shown)
        dismiss();
}
