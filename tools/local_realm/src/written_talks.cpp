#include "local_realm/written_talks.h"

#include <algorithm>

#include "core/text.h"
#include "local_realm/area_desk.h"
#include "local_realm/bags.h"
#include "local_realm/local_realm.h"
#include "local_realm/quest_log.h"

WrittenTalks::WrittenTalks(LocalRealm& realm) : _realm(realm), _characters(realm.writings.talks) {
    using Area = const std::string&;
    AreaDesk& areas = *realm.from_areas;
    areas.on("dialogue_start", [this](Area, Account& account, const Value& payload) {
        _talks[account.id] = {text_of(payload, "characterId"), {}};
        return _open(account, payload);
    });
    areas.on("dialogue_choose",
             [this](Area, Account& account, const Value& payload) { return _choose(account, payload); });
    for (const char* const way_out : {"dialogue_advance", "dialogue_leave"})
        areas.on(way_out, [this](Area, Account& account, const Value& payload) {
            return _end(account.id, payload, text_of(_characters[_talks[account.id].character], "goodbye"));
        });
}

// "first-steps new": how the player stands with a quest. What names none is always said.
bool WrittenTalks::_is_time_for(const Account& account, const Value& what) const {
    const std::vector<std::string> words = Text::split(text_of(what, "when"), " ");
    const auto talk = _talks.find(account.id);
    return words.size() < 2 || _realm.quests->stands(account, words[0], words[1], talk->second.character);
}

Answer WrittenTalks::_open(Account& account, const Value& payload) {
    const std::string& character = _talks[account.id].character;
    std::string first = "hello", thanked_for;
    for (const Value& opening : _characters[character]["opens"].items())
        if (_is_time_for(account, opening)) {
            first = text_of(opening, "say");
            const std::vector<std::string> when = Text::split(text_of(opening, "when"), " ");
            if (when.size() > 1 && when[1] == "ready") thanked_for = when[0];
            break;
        }
    _realm.quests->note(account, "meet", character, thanked_for);
    return _say(account, payload, first);
}

// What the bag lacks is not given.
Answer WrittenTalks::_choose(Account& account, const Value& payload) {
    const Talk& talk = _talks[account.id];
    const Value::Array& choices = talk.choices.items();
    const std::int64_t index = int_of(payload, "index", -1);
    if (index < 0 || index >= static_cast<std::int64_t>(choices.size())) return _say(account, payload, "");
    const Value choice = choices[static_cast<std::size_t>(index)];
    if (const Value::Array& price = choice["pick"].items(); !price.empty()) {
        const int kw = price.size() == 1 ? price.front().as_int<int>() : int_of<int>(payload, "pick");
        const bool will_do = std::ranges::find(price, Value(kw)) != price.end() && account.bag.count_of(kw) > 0;
        if (!will_do) return _say(account, payload, text_of(choice, "without"));
        _realm.bags->change(account, kw, -1);
        _realm.quests->note(account, "give", talk.character);
    }
    for (const Value& pile : choice["fills"].items()) {  // what the bag has already isn't given again
        const int kw = int_of<int>(pile, "kw");
        _realm.bags->change(account, kw, std::max(int_of<int>(pile, "quantity") - account.bag.count_of(kw), 0));
    }
    if (const std::string& quest = text_of(choice, "begins"); !quest.empty()) {
        _realm.quests->begin(account, quest);  // if they haven't: a reply can also only bring what it asks for
        const bool has_it_already = _realm.quests->stands(account, quest, "ready", talk.character);
        if (has_it_already) return _open(account, payload);
    }
    return _say(account, payload, text_of(choice, "to"));
}

// A line that nobody wrote is the end of the talk.
Answer WrittenTalks::_say(Account& account, const Value& payload, const std::string& line) {
    Talk& talk = _talks[account.id];
    const Value& character = _characters[talk.character];
    const Value& said = character["lines"][line];
    if (said.is_null()) return _end(account.id, payload, text_of(character, "goodbye"));
    talk.choices = Value::array();
    Value offered = Value::array();
    const Value& own = said["choices"];  // or the name of the line whose replies it has, too
    for (const Value& choice : (own.is_text() ? character["lines"][own.as_text()]["choices"] : own).items()) {
        if (!_is_time_for(account, choice)) continue;
        talk.choices.push(choice);
        Value reply = Value::object({{"text", choice["text"]}});
        for (const char* const key : {"pick", "kind"})
            if (choice.has(key)) reply.set(key, choice[key]);
        offered.push(std::move(reply));
    }
    return {"dialogue_line", Value::object({{"entityId", payload["entityId"]},
                                            {"characterId", talk.character},
                                            {"text", said["text"]},
                                            {"choices", std::move(offered)},
                                            {"byeLabel", character["bye"].as_text()}})};
}

Answer WrittenTalks::_end(const AccountId& who, const Value& payload, const std::string& last_words) {
    const std::string character = _talks[who].character;
    _talks.erase(who);
    return {"dialogue_end",
            Value::object({{"entityId", payload["entityId"]}, {"characterId", character}, {"exitLine", last_words}})};
}
