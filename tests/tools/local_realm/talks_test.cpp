// The talks and quests that come with the game: all that is said leads on, and every quest can be finished.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "core/files.h"
#include "core/json.h"
#include "core/text.h"
#include "local_realm/world.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "rules/wire/quests.h"
#include "rules/world/ground_types.h"

namespace {

const Value& file(const std::string& name) {
    static std::map<std::string, Value> read;
    Value& value = read[name];
    if (value.is_null()) value = Json::read(NativeFiles::read("content/quillhaven." + name + ".json").content).value();
    return value;
}

// Who stands somewhere, and has something to say.
std::set<std::string> people() {
    std::set<std::string> found;
    const World world = World::read("content").value();
    for (const WorldArea& area : world.areas())
        for (const Value& placement : area.placements.items())
            if (const std::string& character = Kinds::row(text_of(placement, "objectKind")).dialogue;
                !character.empty())
                found.insert(character);
    return found;
}

}  // namespace

TEST(Talks, EverybodyHasWordsThatLeadSomewhere) {
    EXPECT_GE(people().size(), 12U);
    for (const std::string& character : people()) EXPECT_TRUE(file("talks").has(character)) << character;
    for (const auto& [character, talk] : file("talks").entries()) {
        SCOPED_TRACE(character);
        const Value& lines = talk["lines"];
        EXPECT_TRUE(lines.has("hello"));
        EXPECT_FALSE(text_of(talk, "goodbye").empty());
        std::set<std::string> said{"hello"};
        const auto expect = [&](const Value& from, const char* key) {
            const std::string& to = text_of(from, key);
            EXPECT_TRUE(to.empty() || lines.has(to)) << to;
            said.insert(to);
            if (const std::string& quest = text_of(from, "begins"); !quest.empty()) {
                EXPECT_TRUE(Quests::quest_of(quest) && file("quests").has(quest)) << quest;
            }
            const std::vector<std::string> when = Text::split(text_of(from, "when"), " ");
            EXPECT_TRUE(when.size() < 2 || file("quests").has(when[0])) << when[0];
        };
        for (const Value& opening : talk["opens"].items()) expect(opening, "say");
        for (const auto& [name, line] : lines.entries()) {
            EXPECT_TRUE(!line["choices"].is_text() || lines.has(line["choices"].as_text())) << name;
            for (const Value& choice : line["choices"].items()) {
                expect(choice, "to");
                EXPECT_FALSE(choice.has("pick") && !lines.has(text_of(choice, "without")));
                said.insert(text_of(choice, "without"));
            }
        }
        for (const auto& [name, line] : lines.entries()) EXPECT_TRUE(said.contains(name)) << name << " is never said";
    }
}

// A sentence alone would wait for a tap, and nothing says so.
TEST(Talks, EverySentenceLeavesAReply) {
    for (const auto& [character, talk] : file("talks").entries())
        for (const auto& [name, line] : talk["lines"].entries()) {
            const Value& choices =
                line["choices"].is_text() ? talk["lines"][line["choices"].as_text()]["choices"] : line["choices"];
            EXPECT_TRUE(std::ranges::any_of(choices.items(), [](const Value& choice) { return !choice.has("when"); }))
                << character << ": " << name;
        }
}

TEST(Quests, CanBeBegunAndFinished) {
    std::set<std::string> begun;
    for (const auto& [character, talk] : file("talks").entries())
        for (const auto& [name, line] : talk["lines"].entries())
            for (const Value& choice : line["choices"].items()) begun.insert(text_of(choice, "begins"));
    const std::set<std::string> there = people();
    const World world = World::read("content").value();
    for (const auto& [quest, asked] : file("quests").entries()) {
        SCOPED_TRACE(quest);
        EXPECT_TRUE(begun.contains(quest));
        EXPECT_EQ(asked["steps"].size(), Quests::step_titles_of(quest).size());
        for (const Value& step : asked["steps"].items()) {
            for (const char* const key : {"meet", "give"})
                EXPECT_TRUE(!step.has(key) || there.contains(text_of(step, key))) << text_of(step, key);
            const std::string& place = text_of(step, "be");
            EXPECT_TRUE(place.empty() || place == "home" || place == "land" || world.find(place)) << place;
            EXPECT_TRUE(!step.has("hold") || GroundTypes::is_kw(int_of(step, "hold")));
            for (const char* const key : {"brew", "cast"}) {
                const std::string& spell = text_of(step, key);
                EXPECT_TRUE(spell.empty() || Spells::has_spell(spell)) << spell;
            }
        }
    }
    for (const std::string& quest : Quests::main_order()) EXPECT_FALSE(text_of(file("quests")[quest], "call").empty());
}
