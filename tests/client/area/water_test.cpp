// Swimming, and the things that float.
#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/bodies/thing_node.h"
#include "rules/bodies/mud_rules.h"
#include "rules/world/ground_types.h"

namespace {

// The lowest kind of ground one swims in, looked up so that the tests need no fixed number. It
// goes on until it finds one, so there has to be one.
int deep_water() {
    int kw = 1;
    while (!GroundTypes::is_swim(kw)) ++kw;
    return kw;
}
constexpr const char* RAFT =
    R"({"entityId": "raft", "x": 4, "y": 4, "layer": 0, "kind": "kitchen-table", "facing": "south",
                                 "carry": true, "afloat": true, "sinkInMs": 30000, "rescue": true})";

// Deep water but for the first three rows; somebody swims beside the raft, and somebody stands on it.
struct Water : testing::Test {
    void SetUp() override {
        // 120 is the 10 by 12 cells of the visitor's area. The first 30, rows 0 to 2, become
        // grass, which leaves water from row 3 down. All this must be set before the player comes,
        // as the ground travels with the greeting.
        std::vector<int> ground(120, deep_water());
        std::fill_n(ground.begin(), 30, 2);
        visitor.area().set("ground", Value::array(ground));
        visitor.come();
    }
    std::string at(const char* id, int x, int y) {
        return Text::format("{\"entityId\": \"%s\", \"x\": %d, \"y\": %d, \"layer\": 0, \"kind\": \"player\"}", id, x,
                            y);
    }
    // Only for somebody who is there and is a person; the cast is used without a check.
    bool swims(const char* id) { return dynamic_cast<PersonNode*>(visitor.node(id))->swimming(); }

    Visitor visitor;
};

// The raft is at 4, 4 and also covers 5, 4, where the dry one stands. The wet one at 6, 4 is just
// beyond it, and the one at 5, 2 is on grass.
TEST_F(Water, CarriesWhoeverStandsOnAFloatUntilItSinks) {
    visitor.update(std::string(RAFT) + ", " + at("dry", 5, 4) + ", " + at("wet", 6, 4) + ", " + at("shore", 5, 2));
    EXPECT_FALSE(swims("dry"));
    EXPECT_TRUE(swims("wet"));
    EXPECT_FALSE(swims("shore"));
    const float deck = visitor.client().footing->standing_y({4, 4});
    EXPECT_GT(deck, visitor.client().footing->standing_y({6, 4}));
    auto* const raft = dynamic_cast<ThingNode*>(visitor.node("raft"));
    EXPECT_TRUE(raft->afloat());
    const Entity& known = *visitor.client().entities->all.find("raft");
    // The row says both carry and rescue, but as long as the thing is afloat only the rescue is
    // offered.
    EXPECT_TRUE(known.may_be_rescued && !known.may_be_carried);

    // Leaving the raft out of the update makes it sink. Its node stays for that time, so the
    // pointer from above may still be used.
    visitor.update(at("dry", 5, 4));
    EXPECT_TRUE(raft->sinking());
    EXPECT_FALSE(swims("dry"));  // for a moment the deck still carries
    visitor.realm.run_ms(400);
    EXPECT_TRUE(swims("dry"));
}

TEST_F(Water, DropsWhoeverStandsOnAFloatThatIsLifted) {
    visitor.update(std::string(RAFT) + ", " + at("dry", 5, 4));
    visitor.hear("lifted", R"({"id": "raft", "x": 4, "y": 4, "layer": 0, "kind": "kitchen-table"})");
    // Lifting takes the node away at once, with no sinking in between, so nothing carries the
    // swimmer for even a moment.
    EXPECT_EQ(visitor.node("raft"), nullptr);
    EXPECT_TRUE(swims("dry"));
}

// The area names a float that this player has not been shown, so a thing is made just to go under.
// The same message again must not make a second one, and what sinks this way gives nobody a deck.
TEST_F(Water, ShowsOnceHowAFloatGoesUnderThatWasNeverSeen) {
    constexpr const char* SANK =
        R"({"id": "raft", "x": 4, "y": 4, "layer": 0, "kind": "kitchen-table", "cells": [[4, 4], [5, 4]]})";
    const auto sinking = [&] {
        int count = 0;
        // Goes through the drawn nodes, as the entity was never in an update; each one that is
        // sinking adds one.
        for (const auto& child : visitor.client().scene->entities_root().children())
            if (const auto* const thing = dynamic_cast<ThingNode*>(child.get())) count += thing->sinking();
        return count;
    };
    visitor.hear("sank", SANK);
    visitor.hear("sank", SANK);
    EXPECT_EQ(sinking(), 1);
    EXPECT_TRUE(visitor.client().rafts->decks().empty());
}

// A float is something to step onto: it neither blocks the ground nor counts as somebody standing
// there.
TEST_F(Water, LeavesTheCellsOfAFloatOpen) {
    visitor.update(RAFT);
    EXPECT_TRUE(visitor.client().area.grid->is_walkable({4, 4}));
    EXPECT_FALSE(visitor.client().footing->taken_by_others().anyone_at({4, 4}));
}

TEST(Mud, GoesAlongForSomeSteps) {
    // A row of grass with mud at 1 and water at 6.
    std::vector<int> ground(120, 2);
    while (!MudRules::is_muddy(ground[1])) ++ground[1];
    ground[6] = deep_water();
    Visitor visitor;
    visitor.area().set("ground", Value::array(ground));
    visitor.come();
    std::vector<std::string> prints;
    visitor.client().footing->left_print.connect([&](const MudPrint& print) {
        prints.push_back(
            Text::format("%d:%.2f%s", static_cast<int>(print.at.x), print.mud, print.foot > 0 ? "L" : "R"));
    });
    // One step east with each update, from 0 to 8, through the mud at 1 and the water at 6.
    for (int x = 0; x < 9; ++x)
        visitor.update(
            Text::format("{\"entityId\": \"walker\", \"x\": %d, \"y\": 0, \"layer\": 0, \"kind\": \"player\"}", x));
    // None in the mud itself, none from the water.
    EXPECT_THAT(prints, testing::ElementsAre("2:0.88R", "3:0.75L", "4:0.62R", "5:0.50L"));
    EXPECT_EQ(dynamic_cast<PersonNode*>(visitor.node("walker"))->mud(), 0);
}

}  // namespace
