#include "local_realm/written_talks.h"

#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "local_realm/area_desk.h"
#include "local_realm/local_realm.h"

WrittenTalks::WrittenTalks(LocalRealm& realm) {
    const std::string path = realm.settings.content + "/quillhaven.talks.json";
    const std::optional<Value> file = Json::read(NativeFiles::read(path).content);
    if (!file) Log::warning("[realm] %s can't be read: nobody has anything to say", path);
    _characters = file.value_or(Value());

    using Area = const std::string&;
    AreaDesk& areas = *realm.from_areas;
    areas.on("dialogue_start", [this](Area, Account& account, const Value& payload) {
        _talks[account.id] = {text_of(payload, "characterId"), ""};
        return _say(account.id, payload, "hello");
    });
    areas.on("dialogue_choose", [this](Area, Account& account, const Value& payload) {
        const Value::Array& choices = _line_of(account.id)["choices"].items();
        const std::int64_t index = int_of(payload, "index", -1);
        const bool is_choice = index >= 0 && index < static_cast<std::int64_t>(choices.size());
        return _say(account.id, payload, is_choice ? text_of(choices[static_cast<std::size_t>(index)], "to") : "");
    });
    areas.on("dialogue_advance", [this](Area, Account& account, const Value& payload) {
        return _say(account.id, payload, text_of(_line_of(account.id), "to"));
    });
    areas.on("dialogue_leave", [this](Area, Account& account, const Value&) {
        _talks.erase(account.id);
        return Answer::none();
    });
}

const Value& WrittenTalks::_line_of(const AccountId& who) const {
    static const Value SILENCE;
    const auto talk = _talks.find(who);
    return talk == _talks.end() ? SILENCE : _characters[talk->second.character]["lines"][talk->second.line];
}

// A line that nobody wrote is the end of the talk.
Answer WrittenTalks::_say(const AccountId& who, const Value& payload, const std::string& line) {
    Talk& talk = _talks[who];
    const Value& character = _characters[talk.character];
    const Value& said = character["lines"][line];
    if (said.is_null()) return _end(who, payload, text_of(character, "goodbye"));
    talk.line = line;
    Value choices = Value::array();
    for (const Value& choice : said["choices"].items()) choices.push(Value::object({{"text", choice["text"]}}));
    return {"dialogue_line", Value::object({{"entityId", payload["entityId"]},
                                            {"characterId", talk.character},
                                            {"speaker", Value::object({{"name", character["name"]}})},
                                            {"text", said["text"]},
                                            {"choices", std::move(choices)},
                                            {"byeLabel", character["bye"].as_text()}})};
}

Answer WrittenTalks::_end(const AccountId& who, const Value& payload, const std::string& last_words) {
    const std::string character = _talks[who].character;
    _talks.erase(who);
    return {"dialogue_end",
            Value::object({{"entityId", payload["entityId"]}, {"characterId", character}, {"exitLine", last_words}})};
}
