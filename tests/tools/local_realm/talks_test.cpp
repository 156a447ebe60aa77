// The talks and quests that come with the game: all that is said leads on, and every quest can be finished.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "core/files.h"
#include "core/json.h"
#include "local_realm/world.h"
#include "local_realm/writings.h"
#include "rules/things/kinds.h"
#include "rules/wire/quests.h"

namespace {

// Each file is read on first use and kept for the rest of the run; a null value marks one not read
// yet. The returned reference stays good when other files are added later, because a std::map does
// not move its entries.
const Value& file(const std::string& name) {
    static std::map<std::string, Value> read;
    Value& value = read[name];
    if (value.is_null()) value = Json::read(NativeFiles::read("content/quillhaven." + name + ".json").content).value();
    return value;
}

// Who stands somewhere, and has something to say.
std::set<std::string> people() {
    // The kind of each placed object leads to its row in Kinds, and the row's dialogue names who
    // speaks. Kinds without a dialogue are passed over, and somebody placed twice counts once.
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

// First gathers every name that an opening or a choice leads to, then looks up each written line
// among them. The two passes must stay apart, since a line may be named only by one that comes
// after it.
TEST(Talks, PeopleSayAllThatIsWritten) {
    EXPECT_GE(people().size(), 12U);
    for (const auto& [character, talk] : file("talks").entries()) {
        EXPECT_FALSE(text_of(talk, "goodbye").empty()) << character;
        // A talk's "hello" counts as said without anything leading to it.
        std::set<std::string> said{"hello"};
        for (const Value& opening : talk["opens"].items()) said.insert(text_of(opening, "say"));
        for (const auto& [name, line] : talk["lines"].entries())
            for (const Value& choice : line["choices"].items()) {
                // Only names of lines are looked up in this set, so an entry that names no line
                // changes nothing.
                said.insert({text_of(choice, "to"), text_of(choice, "without")});
                // A choice that has a "pick" must also name the line to go to in "without".
                EXPECT_TRUE(!choice.has("pick") || choice.has("without")) << character << ": " << name;
            }
        for (const auto& [name, line] : talk["lines"].entries())
            EXPECT_TRUE(said.contains(name)) << character << ": " << name << " is never said";
    }
}

// A sentence alone would wait for a tap, and nothing says so.
TEST(Talks, EverySentenceLeavesAReply) {
    for (const auto& [character, talk] : file("talks").entries())
        for (const auto& [name, line] : talk["lines"].entries()) {
            // Choices may be a text instead of a list. It then names another line of the same talk
            // whose choices are used, so "choices": "hello" borrows those of hello. This is
            // followed for one step, so the named line must hold the list itself.
            const Value& choices =
                line["choices"].is_text() ? talk["lines"][line["choices"].as_text()]["choices"] : line["choices"];
            // A choice with "when" hangs on a condition and cannot be counted on, so at least one
            // must come without it. An empty list fails too, as any_of finds nothing in it.
            EXPECT_TRUE(std::ranges::any_of(choices.items(), [](const Value& choice) { return !choice.has("when"); }))
                << character << ": " << name;
        }
}

// A quest can be begun if some choice in some talk names it under "begins". For finishing, whoever
// a step wants met or given something must stand somewhere in the world; steps with neither key
// pass. Quests in the main order also need a text under "call".
TEST(Quests, CanBeBegunAndFinished) {
    std::set<std::string> begun;
    for (const auto& [character, talk] : file("talks").entries())
        for (const auto& [name, line] : talk["lines"].entries())
            for (const Value& choice : line["choices"].items()) begun.insert(text_of(choice, "begins"));
    const std::set<std::string> there = people();
    for (const auto& [quest, asked] : file("quests").entries()) {
        EXPECT_TRUE(begun.contains(quest)) << quest;
        for (const Value& step : asked["steps"].items())
            for (const char* const key : {"meet", "give"})
                EXPECT_TRUE(!step.has(key) || there.contains(text_of(step, key))) << quest << text_of(step, key);
    }
    for (const std::string& quest : Quests::main_order()) EXPECT_FALSE(text_of(file("quests")[quest], "call").empty());
}

// Whoever writes them starts the realm, and hears of a slip.
TEST(Writings, NameWhatLeadsNowhere) {
    const World world = World::read("content").value();
    const Writings delivered = Writings::read("content", world);
    // The delivered writings must be without a fault before the cases below mean anything, as each
    // of them adds one slip to a copy. The message reads end only when the check fails, and then
    // it holds a value.
    const auto end = delivered.loose_end(world);
    EXPECT_FALSE(end) << end->file << ": " << end->fault;

    // The pointer to a member picks the table that gets the row, so quests and talks share one
    // list of cases.
    const struct {
        Value Writings::* file;
        const char *row, *fault;
    } cases[] = {
        {&Writings::quests, R"({"step": []})", R"(the quest new has the key "step", which nobody reads)"},
        {&Writings::quests, R"({"steps": [{"meet": "wizzard"}]})",
         R"(the quest new has the meet "wizzard", which nobody knows)"},
        {&Writings::quests, R"({"steps": [{"be": "ember-wild"}]})",
         R"(the quest new has the be "ember-wild", which nobody knows)"},
        {&Writings::quests, R"({"steps": [{"brew": "gael"}]})",
         R"(the quest new has the brew "gael", which nobody knows)"},
        {&Writings::quests, R"({"steps": [{"hold": 65}]})",
         "the quest new names an element that is not within 1 to 64"},
        {&Writings::quests, R"({"steps": [{"count": 3}]})", "the quest new has a step that asks for nothing"},
        {&Writings::quests, R"({"after": ["first-step"]})",
         R"(the quest new has the after "first-step", which nobody knows)"},
        {&Writings::quests, R"({"gives": [{"kw": 2, "quantty": 3}]})",
         R"(the quest new has the key "quantty", which nobody reads)"},
        {&Writings::quests, "{}", "the quest new has no words in quests.json"},
        {&Writings::talks, R"({"lines": {"hello": {"txt": "Oh!"}}})",
         R"(the talk of new has the key "txt", which nobody reads)"},
        {&Writings::talks, R"({"lines": {"hello": "Oh!"}})", R"(the talk of new says nothing in its line "hello")"},
        {&Writings::talks, R"({"lines": {"hello": {"choices": [{"to": "helo"}]}}})",
         R"(the talk of new has the to "helo", which nobody knows)"},
        {&Writings::talks, R"({"lines": {"hello": {"choices": [{"begins": "first-step"}]}}})",
         R"(the talk of new has the begins "first-step", which nobody knows)"},
        {&Writings::talks, R"({"lines": {"hello": {}}, "opens": [{"when": "first-steps nwe", "say": "hello"}]})",
         R"(the talk of new has the when "first-steps nwe", which nobody knows)"},
    };
    // Every case starts from a fresh copy, so no slip carries over to the next. The row is stored
    // under the name "new", which is why each fault speaks of the quest new or the talk of new.
    for (const auto& c : cases) {
        Writings changed = delivered;
        (changed.*c.file).set("new", *Json::read(c.row));
        EXPECT_EQ(changed.loose_end(world).value().fault, c.fault);
    }
    // The other way round from the row "{}": there a quest lacks its words, here words are left
    // without their quest.
    Writings shorter = delivered;
    shorter.quests.erase("rug-for-the-cat");
    EXPECT_TRUE(shorter.loose_end(world)) << "its words stand in the game's table";
    Writings strange = delivered;
    // Changes the looks of whichever villager comes first in the file. Only the end of the fault
    // is compared, so the test does not depend on who that is.
    strange.people.entries().find("villagers")->items()[0].entries().find("looks")->set("eyes", "rond");
    EXPECT_TRUE(strange.loose_end(world).value().fault.ends_with(R"(has the eyes "rond", which nobody knows)"));
}
