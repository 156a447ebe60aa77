// Conversations, and the player's own look.
#include <gtest/gtest.h>

#include <utility>

#include "client/area/talks.h"
#include "client/area/visitor.h"
#include "client/control/controls.h"

namespace {

TEST(Talks, HoldThePlayerUntilTheirOwnEnd) {
    Visitor visitor;
    visitor.come();
    visitor.update(R"({"entityId": "oba", "x": 3, "y": 3, "kind": "oba", "seed": "ab12"})");
    Talks& talks = *visitor.client().talks;
    std::string told;
    Value line;
    talks.dialogue_line.connect([&](const Value& said) { told += "line ", line = said; });
    talks.dialogue_end.connect([&](const Value& end) { told += "end:" + text_of(end, "exitLine") + " "; });
    talks.dialogue_cancelled.connect([&] { told += "cancelled "; });
    const struct {
        const char *type, *payload, *told;
        bool open;
    } steps[] = {
        {"dialogue_end", R"({"characterId": "", "exitLine": ""})", "end: ", false},  // nobody there wants to talk
        {"dialogue_line", R"({"characterId": "c1", "entityId": "oba", "text": "Hm?"})", "line ", true},
        {"dialogue_line", R"({"characterId": "c1", "entityId": "oba", "text": "Well."})", "line ", true},
        {"dialogue_end", R"({"characterId": "c0", "exitLine": "Bye"})", "", true},  // the last one's, come late
        {"dialogue_end", R"({"characterId": "", "entityId": "chest"})", "", true},  // nor does that one talk
        {"dialogue_end", R"({"characterId": "c1", "exitLine": "Bye"})", "end:Bye ", false},
        {"dialogue_line", R"({"characterId": "c1", "entityId": "oba", "text": "Again?"})", "line ", true},
        {"dialogue_end", R"({"characterId": "", "entityId": ""})", "end: ", false},  // the area has lost the thread
        {"dialogue_line", R"({"characterId": "c2", "entityId": "nobody", "kind": "cat"})", "line ", true},
        {"area_closing", "{}", "cancelled ", false},
        {"area_closing", "{}", "", false},
    };
    for (const auto& step : steps) {
        visitor.hear(step.type, step.payload);
        EXPECT_EQ(std::exchange(told, ""), step.told) << step.payload;
        EXPECT_EQ(talks.is_open(), step.open);
        EXPECT_EQ(visitor.client().controls->is_held_back(), step.open);
        if (text_of(line, "text") != "Hm?") continue;
        EXPECT_EQ(text_of(line, "kind"), "oba");
        EXPECT_EQ(text_of(line, "seed"), "ab12");
        EXPECT_EQ(text_of(line, "playerColour").size(), 7U);
    }
    EXPECT_EQ(text_of(line, "kind"), "cat");  // what the area says itself stays
}

TEST(Talks, FollowAScriptInPlaceOfTheArea) {
    Visitor visitor;
    visitor.come();
    Talks& talks = *visitor.client().talks;
    std::string told;
    talks.dialogue_line.connect([&](const Value& said) { told += text_of(said, "text") + " "; });
    talks.dialogue_end.connect([&](const Value& end) { told += "end:" + text_of(end, "exitLine"); });
    EXPECT_FALSE(talks.play_script());
    talks.debug_dialogue_script = {Value::object({{"text", "Hello"}}),
                                   Value::object({{"type", "dialogue_end"}, {"exitLine", "Farewell"}})};
    EXPECT_TRUE(talks.play_script());
    EXPECT_TRUE(talks.send_dialogue_choose(0));
    EXPECT_EQ(told, "Hello end:Farewell");
    EXPECT_FALSE(talks.is_open());
}

}  // namespace
