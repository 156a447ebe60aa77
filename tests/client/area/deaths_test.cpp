// Who dies lies down where it fell, says no more until it rises, and burns on lava as long as it lives.
#include "client/area/deaths.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/ground/ground_heights.h"
#include "rules/things/placement_rules.h"
#include "scene/scene.h"

namespace {

using testing::ElementsAre;

constexpr int BANK = 2, LAVA_LAKE = 30;

// The area is ten cells wide, so the first 30 of the 120 cells are rows 0 to 2. A body at y 1
// stands on grass, and one at y 4 on lava.
struct LavaShore : testing::Test {
    // Grass in the first three rows, and lava behind.
    void SetUp() override {
        std::vector<int> ground(120, LAVA_LAKE);
        std::fill_n(ground.begin(), 30, BANK);
        visitor.area().set("ground", Value::array(ground));
        visitor.come();
        visitor.client().scene->show_in(seen.root());
        visitor.client().deaths->local_died.connect(
            [this](bool in_lava) { told.push_back(in_lava ? "lava" : "died"); });
        visitor.client().deaths->local_revived.connect([this](bool rises) { told.push_back(rises ? "rises" : "put"); });
        visitor.client().deaths->local_hurt.connect([this](bool again) { told.push_back(again ? "again" : "hurt"); });
        pass(100);
    }
    void pass(int ms) { visitor.run_ms(seen, ms); }
    bool burns(const std::string& id) { return visitor.node(id)->find("Flames"); }
    // A quarter turn is about 1.57, so a model turned by more than 1.5 lies on the ground,
    // whichever way it fell.
    bool leans(const char* id) {
        return std::abs(dynamic_cast<Node3D&>(*visitor.node(id)->find("Model")).turn().x) > 1.5f;
    }
    Node3D* effect(const char* name) { return dynamic_cast<Node3D*>(visitor.client().scene->view()->find(name)); }

    // Declared before the visitor, whose scene is shown in it, so that it is destroyed after the
    // visitor.
    Scene seen;
    Visitor visitor;
    std::vector<std::string> told;
};

TEST_F(LavaShore, ThePlayerDiesAndRises) {
    const ClientMain& client = visitor.client();
    // Leaves a step that the server has not answered, so that there is something for the death to
    // throw away.
    client.body->step(Way::EAST);
    ASSERT_FALSE(client.body->pending.empty());
    visitor.hear("player_died", R"({"entityId": "me", "x": 2, "y": 2, "inLava": true})");
    EXPECT_THAT(told, ElementsAre("lava"));
    EXPECT_TRUE(client.body->pending.empty());
    ASSERT_TRUE(effect("DeathBurst"));
    EXPECT_NEAR(effect("DeathBurst")->position().y, GroundMesh::surface_height(*client.area.grid, {2, 2}) + 0.1f,
                1e-4f);
    const std::int64_t sent = client.body->last_seq;
    client.body->step(Way::EAST);
    EXPECT_EQ(client.body->last_seq, sent) << "the dead take no steps";
    // A second word of the same death is not told again: the list below goes straight from "lava"
    // to "rises".
    visitor.hear("player_died", R"({"entityId": "me", "x": 2, "y": 2})");
    pass(1500);
    EXPECT_FALSE(effect("DeathBurst"));

    // The record takes the new cell exactly. The node may be a little off its centre, so its place
    // is checked within half a cell.
    visitor.hear("player_revived", R"({"entityId": "me", "x": 7, "y": 1, "slot": 1, "rise": true})");
    EXPECT_THAT(told, ElementsAre("lava", "rises"));
    EXPECT_EQ(client.body->record.grid_position, Cell(7, 1));
    EXPECT_NEAR(visitor.node("me")->position().x, 7, 0.5);
    client.body->step(Way::EAST);
    // One more than before the death: the step refused in between used up no number, and steps are
    // taken again after rising.
    EXPECT_EQ(client.body->last_seq, sent + 1);
}

TEST_F(LavaShore, WhoIsPutElsewhereWalksThereWhenItIsNear) {
    visitor.update(R"({"entityId": "bo", "kind": "player", "x": 4, "y": 1})");
    pass(100);
    // From 4, 1 to 5, 2 is one cell each way, so the body walks and has not moved after one frame.
    // From there to 1, 1 is four cells, so it is put there at once.
    const struct {
        const char* to;
        bool at_once;
    } cases[] = {
        {R"({"entityId": "bo", "x": 5, "y": 2})", false},
        {R"({"entityId": "bo", "x": 1, "y": 1})", true},
    };
    for (const auto& c : cases) {
        const glm::vec3 before = visitor.node("bo")->position();
        visitor.realm.tell_client("player_revived", *Json::read(c.to));
        visitor.realm.frame();
        EXPECT_EQ(visitor.node("bo")->position() != before, c.at_once) << c.to;
        // Lets the walk end, so that the next case starts from a body at rest.
        pass(1000);
    }
    // These signals are for the player's own body; another one's rising must not set them off.
    EXPECT_TRUE(told.empty());
}

TEST_F(LavaShore, WhoeverStandsOnLavaBurnsUntilItDies) {
    visitor.update(
        R"({"entityId": "bo", "kind": "player", "x": 4, "y": 4}, {"entityId": "cy", "kind": "player", "x": 4, "y": 1})");
    pass(100);
    EXPECT_TRUE(burns("bo"));
    EXPECT_FALSE(burns("cy"));
    // The ground is swapped under two bodies that do not move, so the flames must follow the
    // cell's ground and not wait for a step.
    visitor.client().area.grid->set_ground({4, 1}, LAVA_LAKE);
    visitor.client().area.grid->set_ground({4, 4}, BANK);
    pass(50);
    EXPECT_FALSE(burns("bo"));
    EXPECT_TRUE(burns("cy")) << "it stood still, and the ground changed";

    visitor.hear("player_died", R"({"entityId": "cy", "x": 4, "y": 1, "inLava": true})");
    pass(100);
    EXPECT_FALSE(burns("cy"));
    EXPECT_TRUE(told.empty());
}

// No death is heard here: 0 hp in the row is enough to lay a body down, and 1 hp leaves it
// standing.
TEST_F(LavaShore, WhoComesInSeesTheDeadLie) {
    visitor.update(R"({"entityId": "bo", "kind": "player", "x": 4, "y": 1, "hp": 0, "hpMax": 12},
                      {"entityId": "cy", "kind": "player", "x": 6, "y": 1, "hp": 1, "hpMax": 12})");
    EXPECT_TRUE(leans("bo"));
    EXPECT_FALSE(leans("cy"));
    visitor.hear("player_revived", R"({"entityId": "bo", "x": 4, "y": 1, "rise": true})");
    pass(1500);
    EXPECT_FALSE(leans("bo"));
}

TEST_F(LavaShore, WhoDiedGetsUpAtHomeBeforeThePlayersEyes) {
    ClientMain& client = visitor.client();
    // Both marks are needed for rising at home. Forgetting the area first makes the hello build a
    // new one, which is not shown straight away.
    client.me.is_dead = client.me.wakes_at_home = true;
    client.forget_area();
    visitor.hello_again();
    ASSERT_FALSE(client.scene->shows_area());
    // Lets as much time pass as a rising takes while the area is still hidden. The body must lie
    // there afterwards, or the player would miss it getting up.
    seen.frame(1.5);
    EXPECT_TRUE(leans("me"));
    while (!client.scene->shows_area()) pass(20);
    pass(1500);
    EXPECT_FALSE(leans("me"));
}

TEST_F(LavaShore, AHitIsFelt) {
    // Gives the player's row new hp and full health. A hurt is a drop in hp while hpMax stays the
    // same.
    const auto feel = [this](int hp, int hp_max) {
        visitor.update(Text::format(R"({"entityId": "me", "x": 2, "y": 2, "hp": %d, "hpMax": %d})", hp, hp_max));
    };
    feel(8, 10);
    feel(9, 10);
    // The drop from 9 to 5 comes with a change of hpMax from 10 to 12, so the two cannot be
    // compared and nothing is felt.
    feel(5, 12);
    EXPECT_TRUE(told.empty()) << "the first look, a rest, and another full health";
    // From 5 to 4 is the first hurt. The next drop, to 3, follows at once and is told as "again".
    feel(4, 12);
    feel(3, 12);
    EXPECT_THAT(told, ElementsAre("hurt", "again"));
}

TEST_F(LavaShore, WhatBurnsIsSeenForAMoment) {
    visitor.hear("burned", R"({"x": 4, "y": 4, "kind": "chest"})");
    ASSERT_TRUE(effect("BurnEffect"));
    EXPECT_TRUE(effect("BurnEffect")->find("BurnFlames"));
    // Long enough for a burn to end and take its node away, so that the next part starts with none
    // in view.
    pass(2200);
    EXPECT_FALSE(effect("BurnEffect"));

    // What goes "apart" shows no flames.
    visitor.hear("burned", R"({"x": 4, "y": 1, "kind": "chest", "how": "apart"})");
    EXPECT_FALSE(effect("BurnFlames"));
    pass(2200);

    // The message gives no facing, so the effect must take its turn and its centre from the bed
    // before the bed is removed.
    visitor.update(R"({"entityId": "bed", "kind": "bed", "x": 4, "y": 1, "layer": 0, "facing": "east"})");
    visitor.hear("burned", R"({"x": 4, "y": 1, "kind": "bed", "from": "bed"})");
    EXPECT_FALSE(visitor.node("bed"));
    ASSERT_TRUE(effect("BurnEffect"));
    EXPECT_FLOAT_EQ(effect("BurnEffect")->turn().y, static_cast<float>(PlacementRules::yaw_of("bed", Way::EAST)));
    EXPECT_FLOAT_EQ(effect("BurnEffect")->position().x, 4 + PlacementRules::centre_offset("bed", Way::EAST).x);
    pass(2200);

    // The loot flies from 4, 2 to 6, 5 first. The burning starts where it lands, some time within
    // the next 900 ms.
    visitor.hear("loot_burned", R"({"x": 6, "y": 5, "kw": 2, "from": {"x": 4, "y": 2}})");
    EXPECT_FALSE(effect("BurnEffect")) << "it is still in the air";
    pass(900);
    ASSERT_TRUE(effect("BurnEffect"));
    EXPECT_EQ(effect("BurnEffect")->position().x, 6);
    EXPECT_TRUE(effect("BurnSmoke"));

    visitor.hear("volcano_erupted", R"({"x": 4, "y": 1})");
    EXPECT_TRUE(effect("Eruption"));
    pass(2200);
    // An eruption clears itself away too, and by then the burning loot from before is over as
    // well.
    EXPECT_FALSE(effect("Eruption") || effect("BurnEffect"));
}

}  // namespace
