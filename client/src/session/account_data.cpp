#include "client/session/account_data.h"

#include <utility>

#include "client/session/account_session.h"
#include "client/session/sign_in.h"
#include "core/lists.h"
#include "core/log.h"
#include "core/text.h"

namespace {

std::vector<std::string> texts_of(const Value& list) {
    std::vector<std::string> texts;
    for (const Value& item : list.items())
        if (item.is_text()) texts.push_back(item.as_text());
    return texts;
}

}  // namespace

bool AccountData::_is_still(const AccountId& whose) const {
    return _session.account().is_signed_in() && _session.account().id == whose;
}

// --- Who the player is ---

Task<DirectorAnswer> AccountData::set_display_name(std::string name) {
    return _session.see_through(_set_display_name(std::move(name)));
}

Task<DirectorAnswer> AccountData::_set_display_name(std::string name) {
    const AccountId whose = _session.account().id;
    const DirectorAnswer answer =
        co_await _session.ask_signed("set_display_name", Value::object({{"displayName", name}}));
    if (answer.is("ack"))
        _session.amend(whose, [&](PlayerAccount& account) { account.display_name = Text::trim(name); });
    co_return answer;
}

Task<DirectorAnswer> AccountData::reroll_display_name() { return _session.see_through(_reroll_display_name()); }

Task<DirectorAnswer> AccountData::_reroll_display_name() {
    const AccountId whose = _session.account().id;
    const DirectorAnswer answer = co_await _session.ask_signed("reroll_display_name");
    if (answer.is("display_name_rerolled"))
        _session.amend(whose, [&](PlayerAccount& account) {
            account.display_name = answer.payload["displayName"].as_text(account.display_name);
        });
    co_return answer;
}

Task<DirectorAnswer> AccountData::set_age_band(bool under_13) { return _session.see_through(_set_age_band(under_13)); }

Task<DirectorAnswer> AccountData::_set_age_band(bool under_13) {
    const AccountId whose = _session.account().id;
    const DirectorAnswer answer = co_await _session.ask_signed("set_age_band", Value::object({{"under13", under_13}}));
    if (answer.is("ack")) _session.amend(whose, [&](PlayerAccount& account) { account.under_13 = under_13; });
    if (answer.is_error("AGE_ALREADY_SET") && _is_still(whose)) {
        const DirectorAnswer known = co_await _session.sign_in->whoami();
        if (known.is("account_info") && _is_still(whose)) {
            take_seen(whose, known.payload);
            _session.amend(whose, [&](PlayerAccount& account) { account.take_info(known.payload); });
        }
    }
    co_return answer;
}

Value AccountData::appearance_payload(const Value& look) {
    Value payload = Value::object();
    for (const char* part : {"eyes", "nose", "mouth", "hair", "shirt", "pants", "character"})
        payload.set(part, look[part]);
    return payload;
}

Task<DirectorAnswer> AccountData::set_appearance(Value look) {
    return _session.see_through(_set_appearance(std::move(look)));
}

Task<DirectorAnswer> AccountData::_set_appearance(Value look) {
    const AccountId whose = _session.account().id;
    const DirectorAnswer answer = co_await _session.ask_signed("set_appearance", appearance_payload(look));
    if (answer.is("appearance_set"))
        _session.amend(whose, [&](PlayerAccount& account) {
            account.appearance =
                PlayerAccount::appearance_of(answer.payload.has("appearance") ? answer.payload["appearance"] : look);
        });
    co_return answer;
}

Task<DirectorAnswer> AccountData::set_plays_tag(bool playing) { return _session.see_through(_set_plays_tag(playing)); }

Task<DirectorAnswer> AccountData::_set_plays_tag(bool playing) {
    const AccountId whose = _session.account().id;
    const DirectorAnswer answer = co_await _session.ask_signed("set_plays_tag", Value::object({{"playsTag", playing}}));
    if (answer.is("ack")) _session.amend(whose, [&](PlayerAccount& account) { account.plays_tag = playing; });
    co_return answer;
}

// --- What the player has ---

Task<std::optional<Value>> AccountData::_load(std::string question, std::string answer) {
    const AccountId whose = _session.account().id;
    const DirectorAnswer told = co_await _session.ask_signed(question);
    if (told.is(answer) && _is_still(whose)) co_return told.payload;
    Log::warning("[%s] %s brought nothing: %s", _session.director.label, question,
                 told.is(answer) ? "somebody else plays now" : told.code());
    co_return std::nullopt;
}

Task<bool> AccountData::get_collections() { return _session.see_through(_get_collections()); }

Task<bool> AccountData::_get_collections() {
    const std::optional<Value> told = co_await _load("get_collections", "collections");
    if (!told) co_return false;
    std::vector<int> elements;
    for (const Value& kw : (*told)["elements"].items()) elements.push_back(kw.as_int<int>());
    collections_loaded(elements);
    co_return true;
}

Task<bool> AccountData::get_inventory() { return _session.see_through(_get_inventory()); }

Task<bool> AccountData::_get_inventory() {
    const std::optional<Value> told = co_await _load("get_inventory", "inventory");
    if (!told) co_return false;
    std::vector<ElementPile> piles;
    for (const Value& item : (*told)["items"].items())
        piles.push_back({int_of<int>(item, "kw"), int_of<int>(item, "quantity")});
    inventory_loaded(piles, flag_of(*told, "everHeld"));
    co_return true;
}

Task<bool> AccountData::get_spells() { return _session.see_through(_get_spells()); }

Task<bool> AccountData::_get_spells() {
    const int arrangement = _arrangements;
    const std::optional<Value> told = co_await _load("get_spells", "spells");
    if (!told) co_return false;
    std::map<std::string, SpellFills> fills;
    for (const auto& [spell, learnt] : (*told)["fills"].entries()) fills[spell] = SpellFills::read(learnt);
    const std::vector<std::string> spells = texts_of((*told)["ids"]);

    spell_fills_loaded(fills);
    spells_loaded(spells);
    brewed_loaded(texts_of((*told)["brewed"]));
    if (arrangement != _arrangements) co_return true;  // the player has arranged the bar meanwhile
    if (const Value& bar = (*told)["bar"]; bar.is_array())
        spell_bar_loaded(SpellBarRules::normalised(bar), flag_of(*told, "barTouched"), "");
    else
        spell_bar_loaded(SpellBarRules::filled(spells), false, "");
    co_return true;
}

Task<DirectorAnswer> AccountData::set_spell_bar(SpellBarRules::Bar bar, bool touched) {
    return _session.see_through(_set_spell_bar(std::move(bar), touched));
}

Task<DirectorAnswer> AccountData::_set_spell_bar(SpellBarRules::Bar bar, bool touched) {
    const AccountId whose = _session.account().id;
    const int arrangement = ++_arrangements;
    const DirectorAnswer answer = co_await _session.ask_signed(
        "set_spell_bar", Value::object({{"slots", SpellBarRules::wire_of(bar)}, {"touched", touched}}));
    if (answer.is("spell_bar") && arrangement == _arrangements && _is_still(whose))
        spell_bar_loaded(SpellBarRules::normalised(answer.payload["slots"]), flag_of(answer.payload, "touched"),
                         text_of(answer.payload, "refused"));
    co_return answer;
}

Task<bool> AccountData::get_quests() { return _session.see_through(_get_quests()); }

Task<bool> AccountData::_get_quests() {
    const std::optional<Value> told = co_await _load("get_quests", "quests");
    if (!told) co_return false;
    std::vector<HeldQuest> quests;
    for (const Value& row : (*told)["quests"].items())
        if (row.is_object())
            quests.push_back({text_of(row, "id"), row["state"].as_text("active"), row["steps"].items()});
    quests_loaded(quests);
    if (told->has("main")) main_quest_loaded((*told)["main"]);
    co_return true;
}

// --- What the player has seen ---

bool AccountData::has_seen(const std::string& what) const { return holds(_seen, what); }

bool AccountData::send_seen(const std::string& what) {
    if (!has_seen(what)) _seen.push_back(what);
    _seen_this_run.emplace(_session.account().id, what);
    return _session.tell_signed("seen", Value::object({{"what", what}}));
}

// A mark of this run isn't lost when the realm doesn't know it yet.
void AccountData::take_seen(const AccountId& account, const Value& answer) {
    _seen_known = answer["seen"].is_array();
    if (!_seen_known) return;
    _seen = texts_of(answer["seen"]);
    for (const auto& [who, what] : _seen_this_run)
        if (who == account && !has_seen(what)) _seen.push_back(what);
}
