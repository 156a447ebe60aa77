#include "screens/shell/brew_host.h"

#include <algorithm>

#include "client/area/deaths.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/control/covers.h"
#include "client/spells/spell_fill_rules.h"
#include "client/spells/spell_news.h"
#include "client/spells/spell_placing.h"
#include "client/things/brewing.h"
#include "client/things/handling.h"
#include "client/travel/travel.h"
#include "rules/spells/spells.h"
#include "screens/forms/tev_forms.h"
#include "screens/hud/hud.h"
#include "screens/panels/cauldron_ask.h"
#include "screens/player_state.h"
#include "screens/shell/brew_words.h"
#include "screens/shell/reveals.h"
#include "screens/spells/recipe_notice.h"
#include "screens/spells/spell_card.h"

BrewHost::BrewHost(ClientMain& client, PlayerState& state, Control& over, Hud& hud, HudGate& gate, Reveals& reveals)
    : _client(client), _state(state), _over(over), _hud(hud), _gate(gate), _reveals(reveals) {
    hud.buttons.pressed.connect(_life, [this](std::string_view key) {
        if (key != "cauldron") return;
        _client.placing->cancel_placing();
        if (_offers > 0) return _hurried();  // what comes of the next brew would take its place
        if (!_panel) _client.brewing->open_cauldron();
    });
    _hear_cauldron();
    // The next area knows nothing of the brew, so nobody walks through a door before they have answered.
    reveals.asking.connect(_life, [this](bool on) { _client.controls->hold_back(Controls::OFFER, on); });
    client.body->checks.set(MoveChecks::BREWED, [this](const MoveRules::Move& move) {
        return (_offers > 0 || _reveals.will_ask()) && _client.travel->is_door(move.to);
    });
    client.events.arrived.connect(_life, [this] { _reveals.drop_overdue(); });
    client.spells->spell_fills_updated.connect(_life,
                                               [this](const std::string& spell, const Value&, const Value& recipe) {
                                                   if (!SpellFillRules::notice(spell, recipe).empty())
                                                       _tasks.start(_tell_recipe(spell, recipe));
                                               });
}

BrewHost::~BrewHost() {
    _client.body->checks.set(MoveChecks::BREWED, {});
    _close(false);
}

void BrewHost::_hear_cauldron() {
    Brewing& brewing = *_client.brewing;
    const auto refuse = [this](const std::string& reason, const std::string& message) {
        _hud.toast.show(BrewWords::cauldron_words(reason, message));
    };
    brewing.cauldron_opened.connect(_life, [this](const EntityId&, int) { _open(); });
    brewing.cauldron_open_refused.connect(_life, [this](const std::string& reason, const std::string& message) {
        _hud.toast.show(BrewWords::cauldron_words(reason, message), Toast::SECONDS,
                        reason == "NO_ROOM" ? "Turn around, or take a few steps" : "");
    });
    brewing.cauldron_keep_refused.connect(_life, refuse);
    brewing.cauldron_drop_refused.connect(
        _life, [this, refuse](int kw, const std::string& reason, const std::string& message) {
            if (!_panel) return refuse(reason, message);
            _panel->show_refusal(BrewWords::cauldron_words(reason, message), kw);
        });
    brewing.cauldron_dropped.connect(_life, [this](const Value&, bool mine) {
        if (mine) _asked.clear();  // they may want it now
        if (mine && _panel) _panel->set_seq(_client.brewing->cauldron_seq());
    });
    brewing.brew_resulted.connect(_life, [this](const Value& result, bool mine) {
        if (mine) _settle(result);
    });
    brewing.brew_offered.connect(_life, [this](const Value& brew) { _hear_again(brew); });
    brewing.cauldron_closed.connect(_life, [this](const std::string& reason, int lost) { _tell_closed(reason, lost); });
}

// --- The panel ---

void BrewHost::_open() {
    Brewing& brewing = *_client.brewing;
    if (_panel) return _panel->set_seq(brewing.cauldron_seq());
    if (!_client.covers->open(Covers::CAULDRON)) return static_cast<void>(brewing.close_cauldron());
    _client.handling->dismiss_carryable();
    _hides_hud = _gate.hide(HudGate::CAULDRON);
    CauldronPanel& panel = _over.make<CauldronPanel>(_state, brewing.cauldron_seq());
    _panel = panel;
    panel.pot_rect = [&brewing] { return brewing.cauldron_rim_on_screen(); };
    panel.drop_requested.connect(_life, [&brewing](int kw) { brewing.cauldron_drop(kw); });
    panel.close_requested.connect(_life, [this] { _close(true); });
}

void BrewHost::_close(bool by_player) {
    if (!_panel) return;
    if (by_player) _client.brewing->close_cauldron();
    _panel->free_later();
    _panel = nullptr;
    _client.covers->closed(Covers::CAULDRON);
    _hides_hud.let_go();
}

bool BrewHost::go_back() {
    if (!_panel) return false;
    _panel->request_close();
    return true;
}

void BrewHost::_tell_closed(std::string_view reason, int lost) {
    const bool was_open = _panel.get();
    _close(false);
    if (was_open && reason == "away")
        _hud.sayings.say("You left the cauldron", Toast::SECONDS, lost > 0 ? "What was in it is lost" : "");
}

// --- What came of it ---

void BrewHost::_settle(const Value& result) {
    _close(false);
    const std::string& kind = text_of(result, "kind");
    const std::string& spell = text_of(result, "spellId");
    if (kind == "fizzle") {
        const BrewWords::Fizzle why =
            BrewWords::fizzle_words(text_of(result, "reason"), text_of(result, "message"), spell);
        _hud.sayings.say(why.line, Toast::SECONDS, why.detail);
    }
    if (kind == "spell") _state.mark_brewed(spell);
    if (kind != "accident") _consider(result);
}

// Back from a lost line: what came of the brew went with it, or the answer to the question.
void BrewHost::_hear_again(const Value& brew) {
    const std::string& spell = text_of(brew, "spellId");
    if (spell != _asked) return _consider(brew);
    if (_keeps) _answer(spell, *_keeps);
}

void BrewHost::_consider(const Value& brew) {
    const std::string& spell = text_of(brew, "spellId");
    if (!is_offer_due(spell, _state)) return;
    _asked = spell;
    _keeps.reset();
    _tasks.start(_offer(spell, SpellRecipes::read_brewed(brew["fills"])));
}

void BrewHost::_answer(const std::string& spell, bool keeps) {
    _keeps = keeps;
    keeps ? _client.brewing->keep_brewed_spell(spell) : _client.brewing->decline_brewed_spell(spell);
}

bool BrewHost::is_offer_due(const std::string& spell, const PlayerState& state) {
    return !Spells::spell_of(spell).id.empty() && !state.has_spell(spell);
}

// Once the brew has been seen, and neither to the dead nor over the next one, nor before its player has come in.
Task<> BrewHost::_calm() {
    do {
        if (_client.me.is_dead) co_await Wait::signal(_client.deaths->local_revived);
        co_await Wait::signal(_hurried, OFFER_DELAY_MS);
    } while (_client.me.is_dead || !_gate.shows());
}

Task<> BrewHost::_offer(std::string spell, WildFills fills) {
    const std::string brewed_in = _client.area.id;
    ++_offers;
    co_await _calm();
    --_offers;
    _reveals.queue(
        {.ask = [this, spell, fills](Control& host) -> Control& { return _ask_to_keep(host, spell, fills); },
         .is_due = [this, spell, brewed_in] { return _client.area.id == brewed_in && is_offer_due(spell, _state); }});
}

Task<> BrewHost::_tell_recipe(std::string spell, Value recipe) {
    co_await _calm();
    _reveals.queue(
        {.make = [spell, recipe] { return RecipeNotice::reveal(spell, SpellFillRules::notice(spell, recipe)); },
         .is_due = [this, spell] { return _state.has_spell(spell); }});
}

// With the card as it would stand in the book.
Control& BrewHost::_ask_to_keep(Control& host, const std::string& spell, const WildFills& fills) {
    constexpr float AROUND = 150, LEAST_SCALE = 0.5f, MOST_SCALE = 0.85f;
    auto holder = std::make_unique<Control>();
    SpellCard& card = holder->make<SpellCard>();
    card.preview_fills = SpellRecipes::first_fills(spell, fills);
    card.set_spell(spell, &_state);
    const glm::vec2 size = card.least_size();
    const float room = host.size().y / TevForms::upright_scale(host.size()) - AROUND;
    const float scale = std::clamp(room / std::max(size.y, 1.0f), LEAST_SCALE, MOST_SCALE);
    card.set_pivot({0, 0});
    card.set_scale(scale);
    holder->set_least_size(size * scale);

    const auto answer = [this, spell](bool keeps) {
        return [this, spell, keeps] {
            _answer(spell, keeps);
            _reveals.dismiss();
        };
    };
    return CauldronAsk::ask(
        host, {.name = "cauldron:offer",
               .headline = Text::format("You brewed %s. Add it to your spell book?", Spells::name_of(spell)),
               .top = std::move(holder),
               .filled = {"Add it", answer(true)},
               .plain = {"Not now", answer(false)}});
}
