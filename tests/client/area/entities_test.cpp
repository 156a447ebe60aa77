// Who is in the area, how each leaves it, and which cells things close.
#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/units.h"
#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"
#include "scene/scene.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Feeds rows and messages to a client through a Visitor and checks which nodes are drawn, what the
// client's entity map holds, which grid cells are walkable and how high bodies stand. A row that
// drops out of an update leaves the map at once, while its node may stay drawn to play an end, so
// map and nodes are checked apart. What the area sends at the hello is set before come(), and
// later changes to it take effect with hello_again(). Rows sent by update() replace those of the
// update before, except for placed things, which have a list of their own.
constexpr const char* GOLEM = R"({"entityId": "golem", "x": 5, "y": 5, "layer": 0, "kind": "stone-golem"})";
constexpr const char* OAK = R"({"entityId": "chest", "x": 7, "y": 7, "layer": 0, "kind": "chest", "carry": true})";
constexpr const char* RUG =
    R"({"entityId": "rug", "x": 1, "y": 6, "layer": 0, "kind": "rug-golden-sun", "carry": true, "facing": "south"})";
constexpr const char* RAM = R"({"entityId": "ram", "x": 3, "y": 5, "layer": 0, "kind": "ram"})";
constexpr const char* TREE = R"({"entityId": "tree", "x": 8, "y": 2, "layer": 0, "kind": "large-tree"})";

// Joins the rows with commas, as an update takes them inside one array. No rows give an empty
// text, the same as an update that names nobody.
std::string list(std::initializer_list<const char*> rows) {
    std::string text;
    for (const char* row : rows) text += (text.empty() ? "" : ", ") + std::string(row);
    return text;
}

TEST(Entities, LeaveByTheirOwnEndOrQuietly) {
    const struct {
        bool placed_apart;
        const char* stay;  // who plays an end, and so is still seen
    } cases[] = {{true, ""}, {false, "golem rug tree"}};
    for (const auto& c : cases) {
        Visitor visitor;
        // This has to happen before come(), since the hello carries the list. Without a placed
        // list the golem, rug and tree play an end; with one, all four go quietly.
        if (!c.placed_apart) visitor.ack.erase("placed");
        visitor.come();
        visitor.update(list({GOLEM, OAK, RUG, TREE}));
        EXPECT_THAT(visitor.drawn(), ElementsAre("golem", "chest", "rug", "tree"));
        visitor.update("");
        // The map is empty in both cases, even while three nodes are still drawn. Code that asks
        // who is here must not go by the nodes.
        EXPECT_TRUE(visitor.client().entities->all.empty());
        EXPECT_EQ(Text::join(visitor.drawn(), " "), c.stay);
    }
}

TEST(Entities, ComeAndGoThroughTheDoorBesideThem) {
    Scene scene;
    scene.draws = false;
    Visitor visitor(R"({"portals": [{"x": 5, "y": 4}]})");
    visitor.come();
    visitor.client().scene->show_in(scene.root());
    // An empty first update makes the goat a newcomer in the second, so it enters by the door at
    // (5, 4) and not straight on its own cell (5, 5).
    visitor.update("");
    visitor.update(R"({"entityId": "goat", "x": 5, "y": 5, "layer": 0, "kind": "goat"})");
    ASSERT_TRUE(visitor.node("goat"));
    // A handle turns false when its node is gone, which the last check relies on. A plain pointer
    // would dangle there.
    const Handle<EntityNode> goat = *visitor.node("goat");
    const auto is_at_door = [&] { return Units::cell_of(goat->position()) == Cell(5, 4); };
    const auto pass_ms = [&](int ms) {
        // Realm and scene advance together in steps of 20 ms, which is 0.02 s for the scene. A
        // time that is no multiple of 20 is rounded up.
        for (; ms > 0; ms -= 20) {
            visitor.realm.frame(20);
            scene.frame(0.02);
        }
    };
    EXPECT_TRUE(is_at_door());
    pass_ms(1000);
    EXPECT_FALSE(is_at_door());
    visitor.update("");
    pass_ms(500);
    // The goat has left the update but walks back first: after 500 ms it is at the door and still
    // there, after 700 ms it is gone.
    ASSERT_TRUE(goat) << "it is on its way";
    EXPECT_TRUE(is_at_door());
    pass_ms(200);
    EXPECT_FALSE(goat);
}

TEST(Entities, ThatArePlacedStayUntilTheirOwnListSaysOtherwise) {
    Visitor visitor;
    for (const char* row : {OAK, RUG, TREE})
        visitor.ack.entries().set("placed", [&] {
            // The list is read, extended and set again, so after three turns it holds the chest,
            // the rug and the tree.
            Value placed = visitor.ack["placed"];
            placed.push(*Json::read(row));
            return placed;
        }());
    visitor.come();
    visitor.update(GOLEM);
    // The golem came by an update and leaves with the next one. The other three are missing from
    // both updates and stay.
    visitor.update("");
    EXPECT_THAT(visitor.drawn(), ElementsAre("chest", "rug", "tree"));

    visitor.hear("placed_removed", R"({"entityIds": ["chest", "rug"], "died": []})");
    EXPECT_THAT(visitor.drawn(), ElementsAre("rug", "tree"));  // a rug rolls itself up
    // The tree is named among the dead, so its node stays for its end, although the map is empty
    // by then.
    visitor.hear("placed_removed", R"({"entityIds": ["tree"], "died": ["tree"]})");
    EXPECT_THAT(visitor.drawn(), ElementsAre("rug", "tree"));
    EXPECT_TRUE(visitor.client().entities->all.empty());

    // The number and the entity without a place or kind stand beside a good row, so the list is
    // read with entries in it that cannot be used.
    visitor.hear("placed_spawned", Text::format("{\"entities\": [%s, 3, {\"entityId\": \"nowhere\"}]}", TREE));
    visitor.ack.set("placed", Value::array());
    visitor.hello_again();  // a list that no longer names it
    EXPECT_TRUE(visitor.client().entities->all.empty());
}

TEST(Entities, CloseTheirCellsAndOpenThemAgain) {
    Visitor visitor;
    visitor.come();
    const auto is_open = [&](int x, int y) { return visitor.client().area.grid->is_walkable({x, y}); };
    // The table covers (3, 5), (3, 6) and (3, 7). The chest can be carried and leaves its cell
    // open.
    visitor.update(list({TREE, OAK, R"({"entityId": "bench", "x": 3, "y": 5, "layer": 0, "kind": "table",
                                          "facing": "east"})"}));
    EXPECT_FALSE(is_open(8, 2));
    EXPECT_TRUE(is_open(7, 7));
    EXPECT_FALSE(is_open(3, 7));  // it is three long, and lies from north to south
    EXPECT_TRUE(is_open(4, 5));
    // The tree and the table are missing here, so the cells they closed must open again.
    visitor.update(OAK);
    EXPECT_TRUE(is_open(8, 2) && is_open(3, 5) && is_open(3, 7));

    // A new grid is closed below all that stands on it.
    visitor.update(TREE);
    visitor.area().set("groundLive", true);
    visitor.hello_again();
    EXPECT_FALSE(is_open(8, 2));
}

TEST(Entities, AreMadeInTheirTime) {
    Visitor visitor;
    visitor.come();
    // The golem is told at (5, 5) and moved to (6, 5) before it is made. The second row has no
    // kind, so that must be kept from the first.
    visitor.realm.tell_client("area_update", *Json::read(Text::format("{\"entities\": [%s]}", GOLEM)));
    visitor.hear("area_update", R"({"entities": [{"entityId": "golem", "x": 6, "y": 5, "layer": 0}]})");
    visitor.realm.run_ms(100);
    ASSERT_TRUE(visitor.node("golem"));
    EXPECT_EQ(visitor.node("golem")->position(), glm::vec3(6, 0, 5));  // where its newest row says

    visitor.realm.tell_client("area_update", *Json::read(Text::format("{\"entities\": [%s]}", TREE)));
    visitor.update("");  // it has left before it was made
    visitor.realm.run_ms(100);
    EXPECT_FALSE(visitor.node("tree"));

    visitor.realm.tell_client("area_update", *Json::read(Text::format("{\"entities\": [%s]}", RAM)));
    // The ram dies before its node exists. It leaves the map at once, yet the node is still made
    // so that its end can be shown.
    visitor.hear("entity_died", R"({"entityId": "ram"})");
    EXPECT_FALSE(visitor.client().entities->all.contains("ram"));
    visitor.realm.run_ms(100);
    EXPECT_THAT(visitor.drawn(), testing::Contains("ram")) << "its end is seen";
}

TEST(Entities, StandAsHighAsTheirKindDoesThere) {
    constexpr int MUD = 48, SHALLOWS = 29;
    // The area is ten cells wide, so index 11 * n is the cell (n, n): 55 is (5, 5) and 77 is (7,
    // 7). That is why height() takes one number for both coordinates.
    std::vector<int> ground(120, 2);
    while (!GroundTypes::is_swim(ground[55])) ++ground[55];
    ground[66] = 0;  // a hole
    ground[77] = MUD;
    ground[88] = SHALLOWS;
    Visitor visitor;
    visitor.area().set("ground", Value::array(ground));
    visitor.come();
    // Kind and place make up the id, as in "bat7", so a new node is made for each pair. Its height
    // is set to 3 first, so an answer of 3 means that the height was kept.
    const auto height = [&](const std::string& kind, int at) {
        visitor.update(Text::format("{\"entityId\": \"%s%d\", \"x\": %d, \"y\": %d, \"layer\": 0, \"kind\": \"%s\"}",
                                    kind, at, at, at, kind));
        visitor.realm.run_ms(100);
        EntityNode& node = *visitor.node(Text::format("%s%d", kind, at));
        node.set_height(3);
        return visitor.client().footing->height_for(node, Kinds::row(kind), {at, at});
    };
    EXPECT_EQ(height("pigeon", 6), 3);  // over nothing it keeps its height
    EXPECT_EQ(height("stone-golem", 4), 0);
    EXPECT_LT(height("player", 5), 0);

    const float surface = GroundMesh::surface_height(*visitor.client().area.grid, {7, 7});
    EXPECT_LT(height("player", 7), surface - 1.1f);
    for (const char* const low : {"fire-hound", "chest"}) {
        // The order matters: height() makes the node that the second part looks up by name.
        const float feet = height(low, 7), top = feet + visitor.node(std::string(low) + "7")->body_top();
        EXPECT_LT(feet, surface) << low;
        EXPECT_GT(top, surface + 0.1f) << low << " is seen";
    }
    EXPECT_GT(height("bat", 7) + visitor.node("bat7")->aloft(), surface) << "it flies over the mud";
    EXPECT_EQ(height("lily-pad", 8), height("stone-golem", 8)) << "it was made to float there";
}

}  // namespace
