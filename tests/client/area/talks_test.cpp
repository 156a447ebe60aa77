// Conversations, and the player's own look.
#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

#include "client/area/talks.h"
#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "scene/scene.h"

namespace {

// Each row is one message, the signals it must set off and whether a talk is open afterwards. An
// end counts if it names the talk's own character, or names nobody at all; one for c0 or for the
// chest leaves the talk with c1 open.
TEST(Talks, HoldThePlayerUntilTheirOwnEnd) {
    Visitor visitor;
    visitor.come();
    visitor.update(R"({"entityId": "oba", "x": 3, "y": 3, "kind": "oba", "seed": "ab12"})");
    Talks& talks = *visitor.client().talks;
    std::string told;
    Value line;
    // Keeps the last line for the checks below, while told collects just which signals came.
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
        // Reading also empties it, so each row is judged by its own signals alone.
        EXPECT_EQ(std::exchange(told, ""), step.told) << step.payload;
        EXPECT_EQ(talks.is_open(), step.open);
        EXPECT_EQ(visitor.client().controls->is_held_back(), step.open);
        // Only the opening line is looked at more closely. Its message has neither kind nor seed:
        // both are filled in from the entity oba that was put there before.
        if (text_of(line, "text") != "Hm?") continue;
        EXPECT_EQ(text_of(line, "kind"), "oba");
        EXPECT_EQ(text_of(line, "seed"), "ab12");
        EXPECT_EQ(text_of(line, "playerColour").size(), 7U);
    }
    EXPECT_EQ(text_of(line, "kind"), "cat");  // what the area says itself stays
}

// With a script set, lines come from it and not from the area. An entry without a type is a line,
// one with dialogue_end closes the talk. Starting plays the first entry at once, and any answer
// brings the next.
TEST(Talks, FollowAScriptInPlaceOfTheArea) {
    Visitor visitor;
    visitor.come();
    Talks& talks = *visitor.client().talks;
    std::string told;
    talks.dialogue_line.connect([&](const Value& said) { told += text_of(said, "text") + " "; });
    talks.dialogue_end.connect([&](const Value& end) { told += "end:" + text_of(end, "exitLine"); });
    // Without a script there is nothing to play, and the caller is told so.
    EXPECT_FALSE(talks.play_script());
    talks.debug_dialogue_script = {Value::object({{"text", "Hello"}}),
                                   Value::object({{"type", "dialogue_end"}, {"exitLine", "Farewell"}})};
    EXPECT_TRUE(talks.play_script());
    EXPECT_TRUE(talks.send_dialogue_choose(0));
    EXPECT_EQ(told, "Hello end:Farewell");
    EXPECT_FALSE(talks.is_open());
}

// The witch stands at 7, 2, five cells east of the player, in a scene that really has a camera,
// because taps are given as points on the screen.
struct Village : testing::Test {
    void SetUp() override {
        visitor.come();
        visitor.client().scene->show_in(scene.root());
        scene.draws = false;
        visitor.update(R"({"entityId": "witch", "x": 7, "y": 2, "kind": "witch"})");
        run_ms(100);
        talks = &*visitor.client().talks;
        talks->dialogue_end.connect([this](const Value&) { ++ends; });
    }
    // How many messages of this type the area has got from the player, since the beginning of the
    // test.
    int count(std::string_view type) const {
        return static_cast<int>(std::count(visitor.realm.heard.begin(), visitor.realm.heard.end(), type));
    }
    // On the middle of her body.
    void tap() {
        const glm::vec3 feet = visitor.node("witch")->position();
        // Goes from the world to the screen and lets the controls find their way back, so the tap
        // is picked out as a real one would be.
        visitor.client().controls->tap_world(visitor.client().scene->camera().to_screen(feet + glm::vec3(0, 0.9f, 0)));
    }
    void say(const char* words) {
        visitor.hear("dialogue_line",
                     Text::format(R"({"characterId": "c", "entityId": "witch", "text": "%s"})", words));
    }

    void run_ms(int ms) { visitor.run_ms(scene, ms); }

    Scene scene;
    Visitor visitor;
    Talks* talks = nullptr;
    int ends = 0;
};

TEST_F(Village, IsWalkedThroughToWhomeverThePlayerTaps) {
    // Without answers to the steps the player would not get as far as the witch.
    visitor.take_steps();
    tap();
    EXPECT_EQ(visitor.client().controls->outlined.entity(), "witch");
    // She is five cells away, so the wish is only noted for now. The area hears of it once, when
    // the player has come to 6, 2 beside her.
    EXPECT_EQ(count("talk_intent"), 0);
    run_ms(5000);
    EXPECT_EQ(visitor.client().me.cell, Cell(6, 2));
    EXPECT_EQ(count("talk_intent"), 1);
    say("Oh good, hands!");
    EXPECT_EQ(visitor.client().controls->outlined.entity(), "");
    tap();  // the world hears nothing during a talk
    EXPECT_EQ(count("talk_intent"), 1);
}

TEST_F(Village, ForgetsAWishWhenThePlayerWalksElsewhere) {
    tap();
    // Pushing the stick to the left takes over from the walk that the tap began. The time
    // afterwards shows that the wish has really gone and is not just put off.
    visitor.client().controls->steering.push_stick({-50, 0});
    visitor.realm.frame();
    EXPECT_EQ(visitor.client().controls->outlined.entity(), "");
    visitor.realm.run_ms(2000);
    EXPECT_EQ(count("talk_intent"), 0);
}

// Each line gives the right to one answer, whether going on or choosing, and the next line gives a
// new one. An attempt that is refused must not use it up.
TEST_F(Village, AnswersEachLineOnce) {
    talks->send_talk_intent("witch");
    say("One");
    EXPECT_TRUE(talks->send_dialogue_advance());
    EXPECT_FALSE(talks->send_dialogue_advance());  // a second tap, before anything new is there
    EXPECT_FALSE(talks->send_dialogue_choose(0));
    say("Two");
    visitor.client().me.is_dead = true;  // who is dead says nothing
    EXPECT_FALSE(talks->send_dialogue_choose(1));
    visitor.client().me.is_dead = false;
    EXPECT_TRUE(talks->send_dialogue_choose(1));  // the first one never went out
    // A frame lets the area hear what has been sent. Five attempts were made, of which one going
    // on and one choice got through.
    visitor.realm.frame();
    EXPECT_EQ(count("dialogue_advance") + count("dialogue_choose"), 2);
}

TEST_F(Village, LetsThePlayerGoWhenNobodyAnswersAGoodbye) {
    talks->send_talk_intent("witch");
    say("Stay!");
    talks->send_dialogue_leave();
    // Just before its patience runs out the talk is still open. The next 200 ms take it past the
    // limit, and it closes by itself with a single end.
    visitor.realm.run_ms(Talks::LEAVE_PATIENCE_MS - 100);
    EXPECT_TRUE(talks->is_open());
    visitor.realm.run_ms(200);
    EXPECT_FALSE(talks->is_open());
    EXPECT_EQ(ends, 1);
    // After an unanswered goodbye a line does not open the talk again. Only a new wish to talk
    // lets her lines in.
    say("And another thing");  // late
    EXPECT_FALSE(talks->is_open());
    talks->send_talk_intent("witch");
    say("You again!");
    EXPECT_TRUE(talks->is_open());
}

}  // namespace
