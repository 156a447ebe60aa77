// What lies about: it stays where the area says, comes through the air, floats and sinks.
#include "client/area/ground_items.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/ground/ground_heights.h"
#include "client/swim_look.h"
#include "scene/scene.h"

namespace {

// Lays things and spell scrolls on a shore and checks which of them are drawn, where they lie and
// how they leave. They come either with the hello, from the area's lists, or one by one through
// messages, and go by removal, by sinking or by being missing from the next hello. Nodes are
// looked up by name in the view, so the tests see what is really drawn and not just what is
// recorded. Heights are compared with the surface of the same grid that the client uses.
constexpr int MEADOW = 2, POND = 19;

// The area's lists are set before come(), which says hello, shows the view in the scene and lets
// 100 ms pass. After that, news comes through spawn() and hear().
struct Shore : testing::Test {
    // Grass in the first three rows, and deep water behind.
    void SetUp() override {
        std::vector<int> ground(120, POND);
        std::fill_n(ground.begin(), 30, MEADOW);
        visitor.area().set("ground", Value::array(ground));
    }
    void come() {
        visitor.come();
        visitor.client().scene->show_in(seen.root());
        pass(100);
    }
    void pass(int ms) { visitor.run_ms(seen, ms); }
    // This changes just the area's data. The client learns of it with come() or hello_again().
    // Left out, the spells become an empty list.
    void lies(const char* items, const char* spells = "[]") {
        visitor.area().set("groundItems", *Json::read(items));
        visitor.area().set("spells", *Json::read(spells));
    }
    Node3D* find(const std::string& name) {
        auto* const node = visitor.client().scene->view()->find(name);
        // A node that is already on its way out counts as gone, even while the view still holds
        // it.
        return node && !node->going() ? dynamic_cast<Node3D*>(node) : nullptr;
    }
    Node3D* item(const char* id) { return find(std::string("ground_item_") + id); }
    float surface(const Cell& cell) { return GroundMesh::surface_height(*visitor.client().area.grid, cell); }
    void spawn(const char* row) { visitor.hear("ground_item_spawned", row); }

    Scene seen;
    Visitor visitor;
};

TEST_F(Shore, AnotherHelloChangesOnlyWhatDiffers) {
    lies(
        R"([{"id": "g1", "kw": 2, "x": 3, "y": 1}, {"id": "g2", "kw": 2, "x": 4, "y": 1}, {"id": "g3", "kw": 0, "x": 4, "y": 1},
             {"kw": 2, "x": 4, "y": 1}])",
        R"([{"spellId": "fireball", "x": 5, "y": 1}, {"spellId": "freeze", "x": 6, "y": 1}])");
    come();
    // The nodes themselves are kept, so that the second hello can be shown to leave them alone and
    // not to make equal ones anew.
    const Node3D* const first = item("g1");
    const Node3D* const scroll = find("spell_scroll_fireball");
    ASSERT_TRUE(first && item("g2") && scroll && find("spell_scroll_freeze"));
    EXPECT_FALSE(item("g3")) << "no such element";
    EXPECT_EQ(first->children().size(), 1u);
    // A thing may lie up to 0.3 from the middle of its cell: 0.15 on either side of 0.15 allows 0
    // to 0.3.
    EXPECT_NEAR(glm::distance(first->position(), glm::vec3(3, surface({3, 1}), 1)), 0.15, 0.15);

    lies(R"([{"id": "g1", "kw": 2, "x": 3, "y": 1}, {"id": "g4", "kw": 60, "x": 4, "y": 1}])",
         R"([{"spellId": "fireball", "x": 5, "y": 1}])");
    visitor.hello_again();
    pass(100);
    EXPECT_EQ(item("g1"), first);
    EXPECT_EQ(find("spell_scroll_fireball"), scroll);
    EXPECT_TRUE(item("g4"));
    // Both are missing from the new lists, which is enough for them to go.
    EXPECT_FALSE(item("g2") || find("spell_scroll_freeze"));

    visitor.hear("spell_taken", R"({"spellId": "fireball"})");
    visitor.hear("ground_item_removed", R"({"id": "g1"})");
    EXPECT_FALSE(item("g1") || find("spell_scroll_fireball"));
}

TEST_F(Shore, AScrollGoesOnceThePlayerKnowsItsSpell) {
    const std::pair<const char*, const char*> cases[] = {
        {"spell_taken", R"({"spellId": "fireball"})"},
        {"spell_update", R"({"spellId": "fireball", "first": true, "source": "cauldron"})"}};
    lies("[]", R"([{"spellId": "fireball", "x": 5, "y": 1}, {"spellId": "freeze", "x": 6, "y": 1}])");
    come();
    for (const auto& [news, what] : cases) {
        // The area's list still names the scroll, so another hello brings it back for the second
        // kind of news.
        visitor.hello_again();
        pass(100);
        ASSERT_TRUE(find("spell_scroll_fireball")) << news;
        visitor.hear(news, what);
        EXPECT_FALSE(find("spell_scroll_fireball")) << news;
        EXPECT_TRUE(find("spell_scroll_freeze")) << news;
    }
}

TEST_F(Shore, ThingsComeThroughTheAir) {
    come();
    spawn(R"({"id": "thrown", "kw": 2, "x": 6, "y": 1, "from": {"x": 2, "y": 1}})");
    spawn(R"({"id": "fallen", "kw": 2, "x": 3, "y": 2, "fell": true})");
    spawn(R"({"id": "laid", "kw": 2, "x": 3, "y": 2})");
    // These are read before any time passes: the thrown one is still near x 2, the fallen one is
    // high up and the laid one is down already.
    EXPECT_LT(item("thrown")->position().x, 3);
    EXPECT_GT(item("fallen")->position().y, 0.9f);
    EXPECT_EQ(item("laid")->position().y, surface({3, 2}));
    pass(400);
    // In the middle of its way the thrown one is high in the air, so it flies in an arc.
    EXPECT_GT(item("thrown")->position().y, 1.5f);
    pass(600);
    EXPECT_NEAR(item("thrown")->position().x, 6, 0.31);
    // Both lie on level grass, so the height of one cell serves for both.
    for (const char* id : {"thrown", "fallen"}) EXPECT_EQ(item(id)->position().y, surface({3, 2})) << id;
}

TEST_F(Shore, OfALargePileADozenIsSeen) {
    Value rows = Value::array();
    for (int i = 0; i < 30; ++i)
        rows.push(Value::object({{"id", Text::format("g%d", i)}, {"kw", 2}, {"x", 3}, {"y", 1}}));
    visitor.area().set("groundItems", rows);
    come();
    const auto seen_of = [&] {
        std::vector<std::string> ids;
        for (int i = 0; i < 30; ++i)
            if (const std::string id = Text::format("g%d", i); item(id.c_str())) ids.push_back(id);
        return ids;
    };
    std::size_t left = 30;
    // Five are taken away at a time, so the pile goes 30, 25, 20, 15, 10, 5 and twelve are seen
    // until fewer are left. The size is asserted, which also ends the loop if nothing is seen
    // while some are left.
    for (std::vector<std::string> seen = seen_of(); left > 0; seen = seen_of()) {
        ASSERT_EQ(seen.size(), std::min<std::size_t>(left, 12));
        for (std::size_t i = 0; i < 5 && i < seen.size(); ++i, --left)
            visitor.hear("ground_item_removed", Text::format("{\"id\": \"%s\"}", seen[i]));
        // The hidden ones need a moment to take the places of those removed.
        pass(50);
    }
}

TEST_F(Shore, OfACoveredFloorLittleIsSeen) {
    Value rows = Value::array();
    // The things are dealt out over the ten columns in turn, so a count of 20 makes 200 things, 20
    // to a cell.
    const auto lay = [&](int y, int count) {
        for (int i = 0; i < 10 * count; ++i)
            rows.push(Value::object({{"id", Text::format("g%d-%d", y, i)}, {"kw", 2}, {"x", i % 10}, {"y", y}}));
    };
    const auto seen_on = [&](int x, int y) {
        int count = 0;
        // The ids of a column are ten apart: x 4 has 4, 14, 24 and so on. Ids that were never laid
        // are not found and add nothing.
        for (int i = x; i < 300; i += 10) count += item(Text::format("g%d-%d", y, i).c_str()) != nullptr;
        return count;
    };
    lay(0, 20), lay(1, 20);
    visitor.area().set("groundItems", rows);
    come();
    pass(500);
    EXPECT_EQ(seen_on(4, 1), 12);

    // With 600 things about, a new cell shows one of its twenty. The cells that showed twelve keep
    // them, as the limit holds for what is newly shown.
    for (int i = 0; i < 200; ++i)
        spawn(Text::format(R"({"id": "g2-%d", "kw": 2, "x": %d, "y": 2})", i, i % 10).c_str());
    pass(100);
    EXPECT_EQ(seen_on(4, 1), 12) << "nothing vanishes before one's eyes";
    EXPECT_EQ(seen_on(4, 2), 1);
    // Removing the first row leaves 400 things, the number at which a cell showed twelve before.
    for (int i = 0; i < 200; ++i) visitor.hear("ground_item_removed", Text::format(R"({"id": "g0-%d"})", i));
    pass(100);
    EXPECT_EQ(seen_on(4, 2), 12) << "the rest is uncovered";
}

TEST_F(Shore, LootFloatsUntilItSinks) {
    come();
    const Cell pond(5, 6);
    spawn(R"({"id": "g1", "kw": 60, "x": 5, "y": 6})");
    spawn(R"({"id": "g2", "kw": 60, "x": 5, "y": 6})");
    spawn(R"({"id": "picked", "kw": 60, "x": 7, "y": 6})");
    std::vector<float> heights;
    for (int i = 0; i < 10; ++i) {
        pass(200);
        // Heights are taken from the water's surface, so they tell how deep the thing floats:
        // between 0.01 and 0.07 below it.
        heights.push_back(item("g1")->position().y - surface(pond));
    }
    EXPECT_THAT(heights, testing::Each(testing::FloatNear(-0.04f, 0.03f)));
    // At least one height differs from the first, so the thing bobs and doesn't just hang there.
    EXPECT_THAT(heights, testing::Contains(testing::Not(testing::FloatEq(heights[0]))));

    int last_rings = 0;
    visitor.client().ground_items->ringing.connect([&](const glm::vec3&, float, bool last) { last_rings += last; });
    // The removals come before the news that something sank, and they look the same for what sinks
    // and what was picked up. The nodes are therefore kept for a while, and the picked one is
    // hidden.
    for (const char* id : {"g1", "g2", "picked"})
        visitor.hear("ground_item_removed", Text::format("{\"id\": \"%s\"}", id));
    EXPECT_FALSE(item("picked")->visible());
    // The news gives a cell and a count, not ids. It fits g1 and g2 in the same cell, and each
    // makes one last ring.
    visitor.hear("sank", R"({"x": 5, "y": 6, "layer": 0, "kw": 60, "count": 2, "loot": true})");
    EXPECT_EQ(last_rings, 2);
    pass(500);
    EXPECT_LT(item("g1")->position().y, surface(pond) - 0.15f);
    pass(1000);
    EXPECT_FALSE(item("g1") || item("g2") || item("picked"));
}

TEST_F(Shore, WhatIsCarriedIntoTheWaterMaySinkAtOnce) {
    come();
    std::vector<glm::vec3> dropped;
    visitor.client().ground_items->dropped_in.connect([&](const glm::vec3& at) { dropped.push_back(at); });
    const auto sink = [&](int x, int y) {
        visitor.hear("sank", Text::format(R"({"x": %d, "y": %d, "layer": 0, "kind": "rug-golden-sun", "from": "gone",
                                              "atOnce": true})",
                                          x, y));
    };
    // The area is ten cells wide, so x 50 lies outside it and nothing may drop in.
    sink(50, 6);
    EXPECT_TRUE(dropped.empty());
    // No entity with the id "gone" is there to take over, and the thing must be seen to sink all
    // the same.
    sink(5, 6);
    EXPECT_THAT(dropped, testing::ElementsAre(glm::vec3(5, surface({5, 6}), 6)));
    EXPECT_TRUE(find("sinking"));
    pass(500);
    EXPECT_FALSE(find("sinking"));
}

TEST_F(Shore, ARugSinksAsItLay) {
    come();
    visitor.update(R"({"entityId": "rug", "x": 4, "y": 1, "layer": 0, "kind": "rug-golden-sun", "facing": "east"})");
    // The box is moved to where the rug lies and taken before the news, since the rug's node is
    // gone afterwards. The sinking one must match its place and its turn to the east.
    const Box lay = visitor.node("rug")->bounds().moved(visitor.node("rug")->transform());
    visitor.hear("sank", R"({"x": 4, "y": 1, "layer": 0, "kind": "rug-golden-sun", "from": "rug", "atOnce": true})");
    ASSERT_TRUE(find("sinking") && !visitor.node("rug"));
    const Box sinks = find("sinking")->bounds().moved(find("sinking")->transform());
    EXPECT_NEAR(sinks.low.x, lay.low.x, 0.1f);
    EXPECT_NEAR(sinks.high.z, lay.high.z, 0.1f);
}

TEST_F(Shore, LootLiesOnAFloatThatComesOverIt) {
    come();
    spawn(R"({"id": "g1", "kw": 2, "x": 4, "y": 5, "from": {"x": 2, "y": 1}})");
    // The same thing is now in the area's list, so the hello meets it while it is still in the
    // air.
    lies(R"([{"id": "g1", "kw": 2, "x": 4, "y": 5}])");
    visitor.area().set("areaId", "glen");  // the ground is drawn anew while it flies
    visitor.hello_again();
    pass(100);
    // The flight doesn't outlast the new area: after 100 ms the thing floats with its base under
    // the surface.
    EXPECT_LT(item("g1")->position().y, surface({4, 5}));
    visitor.update(R"({"entityId": "raft", "x": 4, "y": 5, "layer": 0, "kind": "kitchen-table", "facing": "south",
                       "carry": true, "afloat": true, "sinkInMs": 30000})");
    pass(100);
    EXPECT_EQ(item("g1")->position().y, SwimLook::deck_top(surface({4, 5})));
    // The raft leaves with the empty update, so the thing must come down from its deck into the
    // water again.
    visitor.update("");
    pass(100);
    EXPECT_LT(item("g1")->position().y, surface({4, 5}));
}

}  // namespace
