#include "client/session/account_data.h"

#include <utility>

#include "client/session/account_session.h"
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

// What comes for somebody who has gone meanwhile is not taken.
Task<DirectorAnswer> AccountData::_ask(std::string question, Value payload, std::string wanted, Take take) {
    const AccountId whose = _session.account().id;
    const DirectorAnswer answer = co_await _session.ask_signed(std::move(question), std::move(payload));
    const PlayerAccount& now = _session.account();
    if (answer.is(wanted) && now.is_signed_in() && now.id == whose) take(answer.payload);
    co_return answer;
}

// --- Who the player is ---

void AccountData::_amend(const std::function<void(PlayerAccount&)>& change) {
    _session.amend(_session.account().id, change);
}

Task<DirectorAnswer> AccountData::refresh() {
    return _session.see_through(_ask("whoami", Value::object(), "account_info", [this](const Value& known) {
        take_seen(_session.account().id, known);
        _amend([&](PlayerAccount& account) { account.take_info(known); });
    }));
}

Task<DirectorAnswer> AccountData::set_display_name(std::string name) {
    const Value payload = Value::object({{"displayName", name}});
    return _session.see_through(_ask("set_display_name", payload, "ack", [this, name](const Value&) {
        _amend([&](PlayerAccount& account) { account.display_name = Text::trim(name); });
    }));
}

Task<DirectorAnswer> AccountData::reroll_display_name() {
    return _session.see_through(
        _ask("reroll_display_name", Value::object(), "display_name_rerolled", [this](const Value& answer) {
            _amend([&](PlayerAccount& account) {
                account.display_name = answer["displayName"].as_text(account.display_name);
            });
        }));
}

Task<DirectorAnswer> AccountData::set_age_band(bool under_13) { return _session.see_through(_set_age_band(under_13)); }

Task<DirectorAnswer> AccountData::_set_age_band(bool under_13) {
    const DirectorAnswer answer = co_await _ask(
        "set_age_band", Value::object({{"under13", under_13}}), "ack",
        [this, under_13](const Value&) { _amend([&](PlayerAccount& account) { account.under_13 = under_13; }); });
    if (answer.is_error("AGE_ALREADY_SET")) co_await refresh();
    co_return answer;
}

Value AccountData::appearance_payload(const Value& look) {
    Value payload = Value::object();
    for (const char* part : {"eyes", "nose", "mouth", "hair", "shirt", "pants", "character"})
        payload.set(part, look[part]);
    return payload;
}

Task<DirectorAnswer> AccountData::set_appearance(Value look) {
    const Value payload = appearance_payload(look);
    return _session.see_through(_ask("set_appearance", payload, "appearance_set", [this, look](const Value& answer) {
        _amend([&](PlayerAccount& account) {
            account.appearance = PlayerAccount::appearance_of(answer.has("appearance") ? answer["appearance"] : look);
        });
    }));
}

Task<DirectorAnswer> AccountData::set_plays_tag(bool playing) {
    const Value payload = Value::object({{"playsTag", playing}});
    return _session.see_through(_ask("set_plays_tag", payload, "ack", [this, playing](const Value&) {
        _amend([&](PlayerAccount& account) { account.plays_tag = playing; });
    }));
}

// --- What the player has ---

Task<bool> AccountData::_load(std::string question, std::string wanted, Take take) {
    bool taken = false;
    const DirectorAnswer answer = co_await _ask(question, Value::object(), wanted, [&](const Value& told) {
        take(told);
        taken = true;
    });
    if (!taken) Log::warning("[%s] %s brought nothing: %s", _session.director.label, question, answer.code());
    co_return taken;
}

Task<bool> AccountData::get_collections() {
    return _session.see_through(_load("get_collections", "collections", [this](const Value& told) {
        std::vector<int> elements;
        for (const Value& kw : told["elements"].items()) elements.push_back(kw.as_int<int>());
        collections_loaded(elements);
    }));
}

Task<bool> AccountData::get_inventory() {
    return _session.see_through(_load("get_inventory", "inventory", [this](const Value& told) {
        std::vector<ElementPile> piles;
        for (const Value& item : told["items"].items())
            piles.push_back({int_of<int>(item, "kw"), int_of<int>(item, "quantity")});
        inventory_loaded(piles, flag_of(told, "everHeld"));
    }));
}

Task<bool> AccountData::get_spells() {
    return _session.see_through(_load("get_spells", "spells", [this, before = _arrangements](const Value& told) {
        std::map<std::string, SpellFills> fills;
        for (const auto& [spell, learnt] : told["fills"].entries()) fills[spell] = SpellFills::read(learnt);
        const std::vector<std::string> spells = texts_of(told["ids"]);

        spell_fills_loaded(fills);
        spells_loaded(spells);
        brewed_loaded(texts_of(told["brewed"]));
        if (before != _arrangements) return;  // the player has arranged the bar meanwhile
        if (const Value& bar = told["bar"]; bar.is_array())
            spell_bar_loaded(SpellBarRules::normalised(bar), flag_of(told, "barTouched"), "");
        else
            spell_bar_loaded(SpellBarRules::filled(spells), false, "");
    }));
}

Task<DirectorAnswer> AccountData::set_spell_bar(const SpellBarRules::Bar& bar, bool touched) {
    const Value payload = Value::object({{"slots", SpellBarRules::wire_of(bar)}, {"touched", touched}});
    const auto take = [this, arrangement = ++_arrangements](const Value& kept) {
        if (arrangement == _arrangements)
            spell_bar_loaded(SpellBarRules::normalised(kept["slots"]), flag_of(kept, "touched"),
                             text_of(kept, "refused"));
    };
    return _session.see_through(_ask("set_spell_bar", payload, "spell_bar", take));
}

Task<bool> AccountData::get_quests() {
    return _session.see_through(_load("get_quests", "quests", [this](const Value& told) {
        std::vector<HeldQuest> quests;
        for (const Value& row : told["quests"].items())
            if (row.is_object())
                quests.push_back({text_of(row, "id"), row["state"].as_text("active"), row["steps"].items()});
        quests_loaded(quests);
        if (told.has("main")) main_quest_loaded(told["main"]);
    }));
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
