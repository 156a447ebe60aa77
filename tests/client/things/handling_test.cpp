// Things that the player taps, lifts, carries and puts down.
#include "client/things/handling.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "client/things/carrying.h"
#include "client/things/own_land.h"
#include "rules/world/ground_types.h"
#include "scene/scene.h"

namespace {

using testing::ElementsAre;

struct Hands : testing::Test {
    void SetUp() override {
        visitor.come();
        client().scene->show_in(scene.root());
        scene.draws = false;
        client().handling->carryable_tapped.connect([this](const Handling::Offer& offer) {
            const auto& [walk_on, go, pick_up, open, remove, rest] = offer.choices;
            told.push_back(offer.thing + (pick_up ? " lift" : "") + (open ? " open" : "") + (remove ? " remove" : "") +
                           (rest.empty() ? "" : " " + rest));
        });
        client().handling->carryable_dismissed.connect([this] { told.emplace_back("away"); });
        client().carrying->carry_resolved.connect(
            [this](bool, const std::string& what, const std::string& words) { told.push_back(what + ": " + words); });
        visitor.take_steps();
    }
    ClientMain& client() { return visitor.client(); }
    void place(const char* id, const char* kind, int x, int y, const char* more = R"(, "carry": true)") {
        visitor.hear("placed_spawned", Text::format(R"({"entities": [{"entityId": "%s", "kind": "%s", "x": %d, "y": %d,
            "layer": 0%s}]})",
                                                    id, kind, x, y, more));
        frames(300);
    }
    void frames(int ms) { visitor.run_ms(scene, ms); }
    void tap(const char* id) {
        const EntityNode& node = *visitor.node(id);
        client().controls->tap_world(client().scene->camera().to_screen(node.position() + glm::vec3(0, 0.2f, 0)));
    }
    std::vector<std::string> take() { return std::exchange(told, {}); }

    Scene scene;
    Visitor visitor{R"({"landOf": "ada"})"};
    std::vector<std::string> told;
};

TEST(TapsOnThings, FindWhatIsDrawnUnderThem) {
    const struct {
        glm::vec2 point;
        double yaw;
        bool finds;
    } cases[] = {
        {{4, 4}, 0, true},       {{4.8f, 3}, 0, true},   {{4, 5}, 0, false},
        {{5, 4}, 0, false},      {{5, 4}, PI / 2, true},  // it stands up to the east when that is behind it
        {{4, 3}, PI / 2, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Handling::tap_distance({4, 4}, c.point, c.yaw).has_value(), c.finds) << c.point.x << ',' << c.point.y;
}

TEST_F(Hands, AreOfferedWhatAThingIsGoodFor) {
    place("box", "chest", 4, 2);
    place("seat", "kitchen-chair", 2, 4, "");
    place("board", "table", 6, 6, "");
    tap("box");
    tap("seat");
    EXPECT_THAT(take(), ElementsAre("box lift open", "seat sit"));
    tap("board");
    EXPECT_THAT(take(), ElementsAre("away"));
    tap("seat");
    visitor.hear("placed_removed", R"({"entityIds": ["seat"]})");  // somebody else was quicker
    EXPECT_THAT(take(), ElementsAre("seat sit", "away"));
    visitor.update(R"({"entityId": "oba", "x": 5, "y": 4, "kind": "oba", "seed": "ab12"})");
    frames(300);
    tap("box");
    tap("oba");  // whom the player walks up to instead
    EXPECT_THAT(take(), ElementsAre("box lift open", "away"));
}

TEST_F(Hands, TakeAThingOnceTheBodyIsBesideIt) {
    place("box", "chest", 6, 2);
    tap("box");
    take();
    client().handling->choose_carry_action("pick_up");
    EXPECT_EQ(visitor.realm.last.count("pick_up_intent"), 0U);
    frames(4000);
    EXPECT_EQ(text_of(visitor.realm.last["pick_up_intent"], "entityId"), "box");
    EXPECT_EQ(std::count(visitor.realm.heard.begin(), visitor.realm.heard.end(), "pick_up_intent"), 1);
    EXPECT_EQ(client().me.cell, Cell(5, 2));

    for (int y = 0; y < 12; ++y) client().area.grid->set_walkable({7, y}, false);
    place("far", "chest", 9, 2);
    take();
    tap("far");
    client().handling->choose_carry_action("open");
    EXPECT_THAT(take(), ElementsAre("far lift open", "away", "open: Can't get to it from here"));
}

// Whoever is impatient isn't told that he carries nothing.
TEST_F(Hands, PutDownOnceWhateverIsPressed) {
    const std::string holds = R"({"entityId": "me", "x": 2, "y": 2, "layer": 0, "carrying": "chest"})";
    const auto asks = [&] { return client().carrying->request_put_down(); };
    visitor.update(holds);
    EXPECT_TRUE(asks());
    EXPECT_FALSE(asks());
    visitor.hear("carry_result", R"({"action": "put_down", "ok": false, "reason": "NO_ROOM"})");
    EXPECT_TRUE(asks());
    visitor.hello_again();
    visitor.update(holds);
    EXPECT_TRUE(asks()) << "the answer may have been lost";
    visitor.hear("carry_result", R"({"action": "put_down", "ok": true, "kind": "chest"})");
    EXPECT_FALSE(asks()) << "before the next update tells so";

    visitor.update(holds);
    EXPECT_TRUE(asks());
    for (int sec = 0; sec < 5; ++sec) {
        EXPECT_FALSE(asks()) << sec;
        visitor.realm.run_ms(1000);
        visitor.update(holds);
    }
    EXPECT_TRUE(asks()) << "sent back from a door, where nobody answers";
}

TEST_F(Hands, AreWarnedOfLava) {
    std::vector<bool> burns;
    client().carrying->put_down_burns_changed.connect([&](bool on) { burns.push_back(on); });
    client().area.grid->set_ground({2, 3}, 30);
    const auto hold = [&](const char* kind) {
        visitor.update(Text::format(R"({"entityId": "me", "x": 2, "y": 2, "layer": 0, "carrying": "%s"})", kind));
    };
    hold("chest");
    hold("land-portal");
    hold("chest");
    client().body->facing = Way::EAST;
    visitor.realm.frame();
    EXPECT_THAT(burns, ElementsAre(true, false, true, false));
}

TEST_F(Hands, PushTheirLoadIntoTheWaterFirst) {
    int kw = 1;
    while (!GroundTypes::is_swim(kw)) ++kw;
    client().area.grid->set_ground({3, 2}, kw);
    visitor.realm.answers.erase("move_intent");
    const auto hold = [&](const char* kind) {
        visitor.update(Text::format(R"({"entityId": "me", "x": 2, "y": 2, "layer": 0, "carrying": "%s"})", kind));
    };
    LocalBody& body = *client().body;
    hold("kitchen-table");  // for which the pond is too small
    body.step(Way::EAST);
    body.step(Way::EAST);
    EXPECT_TRUE(body.pending.empty());
    EXPECT_THAT(take(), ElementsAre(testing::StartsWith("float: ")));

    hold("chest");
    body.step(Way::EAST);
    body.step(Way::SOUTH);
    EXPECT_EQ(body.record.grid_position, Cell(2, 2));
    ASSERT_EQ(body.pending.size(), 1U);
    visitor.hear("carry_result", R"({"action": "float", "ok": true, "kind": "chest"})");
    EXPECT_EQ(client().carrying->kind(), "");
    visitor.hear("intent_rejected", R"({"entityId": "me", "seq": 1, "reason": "CARRY_FLOATED"})");
    body.step(Way::SOUTH);
    EXPECT_EQ(body.record.grid_position, Cell(2, 3));
    EXPECT_EQ(body.corrections, 0);
}

TEST_F(Hands, RemoveOnlyWhatWasMadeOnTheirOwnLand) {
    constexpr const char* TOWER = R"(, "ownerAccountId": "ada", "tower": {"spell": "guard-tower"})";
    place("tower", "guard-tower", 5, 5, TOWER);
    EXPECT_TRUE(client().own_land->in_own_land());
    EXPECT_TRUE(client().own_land->request_land_remove("tower"));
    visitor.hear("land_remove_result", R"({"entityId": "tower", "ok": false, "reason": "NO"})");
    EXPECT_THAT(take(), ElementsAre("remove: That can't be removed"));
    visitor.area().set("landOf", "ben");
    visitor.hello_again();
    EXPECT_FALSE(client().own_land->request_land_remove("tower"));
}

}  // namespace
