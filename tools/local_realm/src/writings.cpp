#include "local_realm/writings.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "core/written_json.h"
#include "rules/people/watcher_rules.h"
#include "rules/sky/sky_clock.h"
#include "rules/spells/spells.h"
#include "rules/things/complex_item.h"
#include "rules/things/kinds.h"
#include "rules/wire/quests.h"
#include "rules/wire/table_reader.h"
#include "rules/world/region_rules.h"

namespace {

constexpr std::string_view QUESTS = "quillhaven.quests.json", TALKS = "quillhaven.talks.json",
                           PEOPLE = "quillhaven.people.json";

Value read_file(const std::string& folder, std::string_view name) {
    const std::string path = Text::format("%s/%s", folder, name);
    const PlayerFiles::Found file = NativeFiles::read(path);
    if (!file) {
        Log::warning("[realm] %s can't be read: the world has none", path);
        return {};
    }
    std::string fault;
    std::optional<Value> value = WrittenJson::read(file.content, fault);
    if (!value) ContentFiles::refuse(path, fault);
    return std::move(*value);
}

void check_piles(TableReader& row, std::string_view key) {
    for (const Value& part : row[key].items()) {
        TableReader pile = row.of(part);
        pile.element("kw");
        pile.count("quantity");
    }
}

// --- Quests ---

void check_step(TableReader step, const Writings& writings, const World& world) {
    constexpr std::array DEEDS = {"meet", "give", "brew", "keep", "cast", "be", "win", "hold"};
    if (std::ranges::none_of(DEEDS, [&](const char* deed) { return step.has(deed); }))
        step.refuse("has a step that asks for nothing");
    for (const char* const who : {"meet", "give"})
        if (step.has(who)) step.check_word(who, step.text(who), writings.talks.has(step.text(who)));
    for (const char* const spell : {"brew", "keep", "cast"})
        step.check_word(spell, step.text(spell), step.text(spell).empty() || Spells::has_spell(step.text(spell)));
    for (const char* const where : {"be", "win"})
        if (const std::string& place = step.text(where); step.has(where) && place != "home" && place != "land")
            step.check_word(where, place, world.find(place));
    if (step.has("hold")) step.element("hold");
    step.count("count");
    check_piles(step, "takes");
    check_piles(step, "gives");
}

void check_quests(const Writings& writings, const World& world, std::string& fault) {
    for (const auto& [id, told] : writings.quests.entries()) {
        TableReader quest(fault, Text::format("the quest %s", id), told);
        quest.leave({"call"});
        for (const std::string& other : quest.texts("after"))
            quest.check_word("after", other, writings.quests.has(other));
        const Value::Array& steps = quest["steps"].items();
        for (const Value& step : steps) check_step(quest.of(step), writings, world);
        check_piles(quest, "gives");
        if (!Quests::quest_of(id)) quest.refuse("has no words in quests.json");
        if (const std::size_t titles = Quests::step_titles_of(id).size(); titles != steps.size())
            quest.refuse(Text::format("has %d steps, and %d in quests.json", steps.size(), titles));
    }
}

// --- Talks ---

// "first-steps new": how a player stands with a quest.
void check_time(TableReader& row, const Value& quests) {
    const std::string& when = row.text("when");
    const std::vector<std::string> words = Text::split(when, " ");
    const auto is_how = [&] {
        const auto step = Text::to_int(words[1]);
        return holds(std::array{"new", "active", "done", "ready"}, words[1]) ||
               (step && *step >= 0 && *step < static_cast<std::int64_t>(quests[words[0]]["steps"].size()));
    };
    row.check_word("when", when, when.empty() || (words.size() == 2 && quests.has(words[0]) && is_how()));
}

void check_talk(TableReader talk, const Writings& writings) {
    const Value& lines = talk["lines"];
    talk.leave({"goodbye", "bye"});
    if (!lines.has("hello")) talk.refuse("has no line \"hello\"");
    const auto check_line = [&](TableReader& row, std::string_view key) {
        row.check_word(key, row.text(key), !row.has(key) || lines.has(row.text(key)));
    };
    for (const Value& part : talk["opens"].items()) {
        TableReader opening = talk.of(part);
        check_time(opening, writings.quests);
        check_line(opening, "say");
    }
    for (const auto& [name, part] : lines.entries()) {
        TableReader line = talk.of(part);
        if (line.text("text").empty()) line.refuse(Text::format("says nothing in its line \"%s\"", name));
        if (line["choices"].is_text()) check_line(line, "choices");
        for (const Value& reply : line["choices"].items()) {
            TableReader choice = talk.of(reply);
            choice.leave({"text"});
            check_time(choice, writings.quests);
            check_line(choice, "to");
            check_line(choice, "without");
            choice.elements("pick");
            check_piles(choice, "fills");
            choice.check_word("kind", choice.text("kind"), !choice.has("kind") || Kinds::has_kind(choice.text("kind")));
            choice.check_word("begins", choice.text("begins"),
                              !choice.has("begins") || writings.quests.has(choice.text("begins")));
        }
    }
}

void check_talks(const Writings& writings, std::string& fault) {
    for (const auto& [character, talk] : writings.talks.entries())
        check_talk({fault, Text::format("the talk of %s", character), talk}, writings);
}

// --- Who lives there ---

void check_people(const Value& file, std::string& fault) {
    TableReader people(fault, "the table", file);
    const Value faces = ContentFiles::find("ui/data/faces.json").value_or(Value());
    for (const char* const list : {"villagers", "watchers"})
        for (const Value& part : people.rows(list)) {
            const std::string& id = text_of(part, "id");
            TableReader person(fault, Text::format("%s of the %s", id, list), part);
            person.leave({"id", "name", "seed"});
            if (list == std::string_view("watchers"))
                person.check_word("id", id, WatcherRules::table().watchers.find(id) != nullptr);
            TableReader looks = person.block("looks");
            for (const std::string_view field : Appearance::FIELDS) {
                const std::string& pick = looks.text(field);
                const Value& all = faces[field.ends_with('s') ? std::string(field) : std::string(field) + "s"];
                looks.check_word(field, pick,
                                 pick.empty() || faces.is_null() ||
                                     std::ranges::any_of(
                                         all.items(), [&](const Value& face) { return text_of(face, "id") == pick; }));
            }
        }
}

// --- What the game's own tables name of the world ---

void check_quest_words(const Value& quests, std::string& fault) {
    std::vector<std::string> ids;
    for (const Quest& quest : ContentTable<QuestTable>::get().quests) {
        TableReader row(fault, Text::format("the quest %s", quest.id));
        if (!quests.has(quest.id)) row.refuse(Text::format("has no steps in %s", QUESTS));
        if (!add_once(ids, quest.id)) row.refuse("is there twice");
    }
}

void check_kinds(const Value& talks, const World& world, std::string& fault) {
    for (const std::string& id : Kinds::all_kinds()) {
        const KindRow& kind = Kinds::row(id);
        TableReader row(fault, Text::format("the kind %s", id));
        row.check_word("dialogue", kind.dialogue, kind.dialogue.empty() || talks.has(kind.dialogue));
        for (const std::string& area : kind.ranges) row.check_word("ranges", area, world.find(area));
        for (const auto& [area, one_in] : kind.roams["crossOneInFrom"].entries())
            row.check_word("crossOneInFrom", area, world.find(area));
    }
}

void check_zones(const World& world, std::string& fault) {
    for (const auto& [area, zone] : SkyClock::table().zones)
        TableReader(fault, "the table").check_word("zone", area, world.find(area));
}

void check_place(const std::string& who, const WatcherTable::Place& place, const World& world, std::string& fault) {
    TableReader row(fault, who);
    const WorldArea* area = world.find(place.area);
    row.check_word("area", place.area, area);
    if (!area) return;
    const std::vector<Region> regions = RegionRules::parse(area->told["regions"]);
    row.check_word("region", place.region, std::ranges::find(regions, place.region, &Region::id) != regions.end());
}

void check_places(const World& world, std::string& fault) {
    check_place("the place", WatcherRules::table().place, world, fault);
    for (const auto& [key, watcher] : WatcherRules::table().watchers)
        if (watcher.place) check_place(Text::format("the watcher %s", key), *watcher.place, world, fault);
}

}  // namespace

Writings Writings::read(const std::string& folder, const World& world) {
    Writings writings{read_file(folder, QUESTS), read_file(folder, TALKS), read_file(folder, PEOPLE)};
    if (const auto end = writings.loose_end(world)) ContentFiles::refuse(end->file, end->fault);
    return writings;
}

std::optional<Content::LooseEnd> Writings::loose_end(const World& world) const {
    const std::pair<std::string_view, std::function<void(std::string&)>> checks[] = {
        {QUESTS, [&](std::string& fault) { check_quests(*this, world, fault); }},
        {TALKS, [&](std::string& fault) { check_talks(*this, fault); }},
        {PEOPLE, [&](std::string& fault) { check_people(people, fault); }},
        {QuestTable::FILE, [&](std::string& fault) { check_quest_words(quests, fault); }},
        {KindTable::FILE, [&](std::string& fault) { check_kinds(talks, world, fault); }},
        {HourTable::FILE, [&](std::string& fault) { check_zones(world, fault); }},
        {WatcherTable::FILE, [&](std::string& fault) { check_places(world, fault); }},
    };
    if (quests.size() == 0) return std::nullopt;  // another world than the one of the game's tables
    for (const auto& [file, check] : checks) {
        std::string fault;
        check(fault);
        if (!fault.empty()) return Content::LooseEnd{file, fault};
    }
    return std::nullopt;
}
