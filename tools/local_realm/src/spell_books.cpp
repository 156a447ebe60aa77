#include "local_realm/spell_books.h"

#include <utility>

#include "core/lists.h"
#include "local_realm/area_desk.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"
#include "local_realm/quest_log.h"
#include "local_realm/unsaved.h"
#include "rules/spells/spell_bar.h"
#include "rules/spells/spell_recipes.h"
#include "rules/spells/spells.h"

namespace {

SpellBarRules::Bar bar_of(const Account& account) {
    if (!account.spell_bar.is_array()) return SpellBarRules::filled(SpellBooks::known_of(account.spells));
    SpellBarRules::Bar bar = SpellBarRules::normalised(account.spell_bar);
    for (std::string& spell : bar)
        if (!Spells::has_spell(spell)) spell.clear();
    return bar;
}

Answer spells_of(const Account& account) {
    Value spells = Value::object({{"ids", Value::array(SpellBooks::known_of(account.spells))},
                                  {"fills", account.spell_fills},
                                  {"brewed", Value::array(SpellBooks::known_of(account.brewed))}});
    if (account.spell_bar.is_array()) {
        spells.set("bar", SpellBarRules::wire_of(bar_of(account)));
        spells.set("barTouched", true);
    }
    return {"spells", std::move(spells)};
}

Answer keep_bar(Account& account, const Value& payload) {
    Value slots = Value::array();
    for (const Value& slot : payload["slots"].items())
        if (slots.size() < SpellBarRules::SLOTS) slots.push(holds(account.spells, slot.as_text()) ? slot : Value());
    const bool touched = flag_of(payload, "touched");
    account.spell_bar = touched ? slots : Value();
    return {"spell_bar", Value::object({{"slots", slots}, {"touched", touched}, {"refused", ""}})};
}

// The slot in which a spell stands. One that is new takes the first free one, in an arranged bar too; −1: there is
// none.
int slot_of(Account& account, const std::string& spell, bool is_new) {
    using namespace SpellBarRules;
    const Bar bar = bar_of(account);
    if (!is_new || !account.spell_bar.is_array()) return SpellBarRules::slot_of(bar, spell);
    const int slot = first_free(bar);
    account.spell_bar = wire_of(place(normalised(account.spell_bar), spell, slot));
    return slot;
}

Answer new_fills(Account& account, const std::string& spell, const SpellFills& fills, const Value& note) {
    if (!fills.empty()) account.spell_fills.set(spell, fills.wire());
    return {
        "spell_fills",
        Value::object(
            {{"accountId", account.id}, {"spellId", spell}, {"fills", account.spell_fills[spell]}, {"recipe", note}})};
}

}  // namespace

std::vector<std::string> SpellBooks::known_of(std::vector<std::string> spells) {
    std::erase_if(spells, [](const std::string& spell) { return !Spells::has_spell(spell); });
    return spells;
}

SpellBooks::SpellBooks(LocalRealm& realm) {
    PlayerDesk& players = *realm.from_players;
    players.on("get_spells", [](Account& account, const Value&) { return spells_of(account); });
    players.on("set_spell_bar", [](Account& account, const Value& payload) { return keep_bar(account, payload); });

    using Area = const std::string&;
    AreaDesk& areas = *realm.from_areas;
    areas.on("spell_grant", [&realm](Area area, Account& account, const Value& payload) {
        const Answer answer = _grant(account, payload);
        if (text_of(payload, "source") == "cauldron") {
            add_once(account.brewed, text_of(payload, "spellId"));
            realm.unsaved->note({.area_id = area, .account = account.id, .kept = text_of(payload, "spellId")});
            realm.quests->note(account, "keep", text_of(payload, "spellId"));
        }
        return answer;
    });
    areas.on("spell_recipe", [&realm](Area area, Account& account, const Value& payload) {
        const Answer answer = _learn_recipe(account, payload);
        if (!answer.type.empty())
            realm.unsaved->note({.area_id = area, .account = account.id, .kept = text_of(payload, "spellId")});
        return answer;
    });
    areas.on("spell_fill_set",
             [](Area, Account& account, const Value& payload) { return _set_fill(account, payload); });
    // Late news from where they no longer are changes nothing: they can have taken another shape since.
    areas.on("form_set", [](Area area, Account& account, const Value& payload) {
        if (area == account.area_id) account.form = text_of(payload, "form");
        return Answer{"form_set_result", Value::object({{"accountId", account.id}, {"form", payload["form"]}})};
    });
    areas.on("brew_log", [&realm](Area, Account& account, const Value& payload) {
        const std::string& spell = text_of(payload, "spellId");
        if (holds(account.spells, spell)) realm.quests->note(account, "keep", spell);  // fizzled or not
        if (text_of(payload, "kind") != "spell") return Answer::none();
        add_once(account.brewed, spell);
        realm.quests->note(account, "brew", spell);
        return Answer::none();
    });
}

Answer SpellBooks::_grant(Account& account, const Value& payload) {
    const std::string& spell = text_of(payload, "spellId");
    if (Spells::spell_of(spell).id.empty()) return Answer::none();
    const bool first = add_once(account.spells, spell);
    Value result = Value::object({{"entityId", payload["entityId"]},
                                  {"spellId", spell},
                                  {"first", first},
                                  {"slot", slot_of(account, spell, first)}});
    if (payload.has("source")) result.set("source", payload["source"]);
    if (payload.has("fills")) {
        const SpellFills fills = SpellRecipes::first_fills(spell, SpellRecipes::read_brewed(payload["fills"]));
        if (!fills.empty()) account.spell_fills.set(spell, fills.wire());
        result.set("fills", account.spell_fills[spell]);
    }
    return {"spell_grant_result", std::move(result)};
}

// Whoever brews a spell that they know can learn another element for its wild places.
Answer SpellBooks::_learn_recipe(Account& account, const Value& payload) {
    const std::string& spell = text_of(payload, "spellId");
    if (!holds(account.spells, spell)) return Answer::none();
    SpellFills fills = SpellFills::read(account.spell_fills[spell]);
    Value figured = Value::array();
    bool added = false;
    const WildFills brewed = SpellRecipes::read_brewed(payload["fills"]);
    for (const SpellWild& wild : Spells::spell_of(spell).wild) {
        const auto fill = brewed.find(wild.at);
        std::vector<int> known = SpellRecipes::known_at(spell, fills, wild.at);
        if (fill == brewed.end() || SpellRecipes::is_figured(spell, fills, wild.at) || !add_once(known, fill->second))
            continue;
        added = true;
        fills.places[wild.at] = {std::move(known), SpellRecipes::use_at(spell, fills, wild.at)};
        if (SpellRecipes::is_figured(spell, fills, wild.at)) figured.push(wild.slot);
    }
    if (!added) return Answer::none();
    return new_fills(account, spell, fills, Value::object({{"added", true}, {"figured", std::move(figured)}}));
}

Answer SpellBooks::_set_fill(Account& account, const Value& payload) {
    const std::string& spell = text_of(payload, "spellId");
    const int at = int_of<int>(payload, "at"), kw = int_of<int>(payload, "kw");
    SpellFills fills = SpellFills::read(account.spell_fills[spell]);
    if (holds(account.spells, spell) && SpellRecipes::may_use(spell, fills, at, kw))
        fills.places[at] = {SpellRecipes::known_at(spell, fills, at), kw};
    return new_fills(account, spell, fills, {});
}
