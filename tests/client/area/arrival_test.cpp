// What an area's answer to the hello changes, and what it leaves alone.
#include <gmock/gmock.h>

#include <thread>

#include "client/area/deaths.h"
#include "client/area/visitor.h"
#include "client/ground/floor_cache.h"
#include "client/rounds/rounds.h"
#include "scene/scene.h"

namespace {

using testing::ElementsAre;

// The area must have at least one door, since the first is read without a check. A door of another
// node type gives an empty name.
std::string name_of_door(Visitor& visitor) {
    const auto* const door = dynamic_cast<const PortalNode*>(visitor.client().scene->portals()->doors()[0]);
    return door ? door->dest_name() : "";
}

TEST(Arrival, BringsTheAreaAndTheBody) {
    Visitor visitor(R"({"slug": "glade", "areaType": "home", "parentCell": [4, 5], "tag": false,
                        "portals": [{"x": 4, "y": 4, "name": "The Wilds"}]})");
    std::vector<std::string> heard;
    visitor.realm.sign_in();
    visitor.realm.enter();
    // Connected after entering but before the frames run, so that the area's answer is still to
    // come and both signals are caught in their order.
    visitor.client().events.area_changed.connect([&](const std::string& name) { heard.push_back(name); });
    visitor.client().events.arrived.connect([&] { heard.emplace_back("arrived"); });
    visitor.realm.run_ms(300);

    const CurrentArea& area = visitor.client().area;
    EXPECT_THAT(heard, ElementsAre("The Glade", "arrived"));
    EXPECT_TRUE(area.is_home && !area.has_tag);
    EXPECT_EQ(area.parent_cell, Cell(4, 5));
    EXPECT_TRUE(area.grid->is_portal({4, 4}));
    ASSERT_TRUE(visitor.client().body->node());
    // The cell's y becomes z in the scene: the body in cell 2, 2 stands at 2, 0, 2.
    EXPECT_EQ(visitor.client().body->node()->position(), glm::vec3(2, 0, 2));
    ASSERT_EQ(visitor.client().scene->portals()->doors().size(), 1U);
    EXPECT_EQ(name_of_door(visitor), "The Wilds");
}

// The same grid object and a single "area_applied" line in the log are the signs that nothing was
// built anew. Doors may change within the standing area, but a change to groundLive makes a new
// one.
TEST(Arrival, AgainInTheSameAreaKeepsWhatStands) {
    Visitor visitor(R"({"portals": [{"x": 4, "y": 4, "name": "The Wilds"}]})");
    visitor.come();
    const auto grid = visitor.client().area.grid;
    const auto applied = [&] {
        return std::count_if(visitor.realm.log.begin(), visitor.realm.log.end(),
                             [](const auto& line) { return line.find("area_applied") != line.npos; });
    };
    visitor.hello_again();
    EXPECT_EQ(visitor.client().area.grid, grid);
    EXPECT_EQ(applied(), 1);

    // As many doors, but another one.
    visitor.area().set("portals", *Json::read(R"([{"x": 6, "y": 6, "name": "The Pass"}])"));
    visitor.hello_again();
    EXPECT_EQ(visitor.client().area.grid, grid);
    EXPECT_TRUE(grid->is_portal({6, 6}) && !grid->is_portal({4, 4}));
    EXPECT_EQ(name_of_door(visitor), "The Pass");

    visitor.hear("portals_update", R"({"portals": []})");
    EXPECT_FALSE(grid->is_portal({6, 6}));
    // The answer is brought in line with the update just heard, so this hello finds no doors on
    // either side and still applies nothing.
    visitor.area().set("portals", Value::array());
    visitor.hello_again();
    EXPECT_EQ(applied(), 1);

    visitor.area().set("groundLive", true);
    visitor.hello_again();
    EXPECT_NE(visitor.client().area.grid, grid);
    EXPECT_EQ(applied(), 2);
    // Counts the area views in the world: the new one must have replaced the old one, not been put
    // beside it.
    int views = 0;
    visitor.client().scene->world().walk([&](const Node& node) {
        views += node.name() == "AreaRoot";
        return true;
    });
    EXPECT_EQ(views, 1);
}

// The floor is prepared from the same 10 by 12 cells on one layer that the area's answer will
// bring. The match between the two is what lets the arrival use it.
TEST(Arrival, TakesTheGroundThatTheTitleHasMadeReady) {
    const std::vector<int> ground(120, 2);
    Visitor visitor;
    visitor.area().set("ground", Value::array(ground));
    FloorCache& floors = *visitor.realm.session.floors;
    floors.threads_override = true;  // the browser has none, and works when it is asked
    floors.prepare("a", 10, 12, 1, ground);
    while (!floors.poll()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    visitor.come();
    // A prepared grid can be taken once, so getting none here shows that the arrival has used it.
    // The mesh must be the prepared cache's own for that grid.
    EXPECT_FALSE(floors.take_grid(10, 12, 1, ground)) << "it has been taken";
    EXPECT_EQ(visitor.client().scene->view()->floor_mesh(), floors.mesh_for(*visitor.client().area.grid));
}

TEST(Arrival, KeepsTheLastAreaInSightUntilTheNextOneStands) {
    Visitor visitor;
    visitor.come();
    Scene scene;
    visitor.client().scene->show_in(scene.root());
    visitor.update(R"({"entityId": "tree", "x": 5, "y": 5, "layer": 0, "kind": "large-tree"})");
    visitor.client().body->gait.wish(Gait::KEY, true);
    // Handles turn false when their node is destroyed, so the test can ask after the old area's
    // nodes without touching freed memory.
    const Handle<Node> tree(visitor.node("tree")), body(visitor.client().body->node());

    visitor.client().forget_area();
    visitor.realm.frame();
    EXPECT_TRUE(tree && tree->shown() && body && body->shown());

    visitor.client().body->gait.refresh(false);  // the run goes on while there is no body
    // Another area id makes this a true change of area, and the facing in the answer must reach
    // both the new body's record and its turn.
    visitor.area().set("areaId", "wilds");
    visitor.ack.set("facing", "east");
    visitor.hello_again();
    const PersonNode& next = *visitor.client().body->node();
    EXPECT_TRUE(next.running());
    EXPECT_EQ(next.turn().y, yaw_toward(1, 0));
    EXPECT_EQ(visitor.client().body->facing, Way::EAST);
    // The next area becomes visible some frames after its answer. Until then the old tree stays in
    // sight and the new body stays hidden, so there is no empty moment between them.
    while (!visitor.client().scene->shows_area()) {
        EXPECT_TRUE(tree && tree->shown() && !next.shown());
        visitor.realm.frame();
        scene.frame(0.02);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(!tree && !body && next.shown());
}

// Edits come in fours, of which the last three are x, y and the ground. The single 0 left at the
// end of the first list makes no edit and spoils nothing.
TEST(Arrival, FollowsLiveGroundByTheDifference) {
    Visitor visitor(R"({"groundLive": true, "groundEdits": [0, 3, 3, 52, 0, 4, 4, 29, 0]})");
    visitor.come();
    const auto grid = visitor.client().area.grid;
    const auto ground = [&](int x, int y) { return grid->ground_at({x, y}); };
    EXPECT_EQ(ground(3, 3), 52);

    // The hello carries the whole list of edits, so a cell that is no longer in it, here 3, 3,
    // goes back to its first ground 2. The grid object stays.
    visitor.area().set("groundEdits", *Json::read("[0, 4, 4, 29, 0, 5, 5, 29]"));
    visitor.hello_again();
    EXPECT_EQ(visitor.client().area.grid, grid);
    EXPECT_EQ(ground(3, 3), 2);
    EXPECT_EQ(ground(5, 5), 29);

    visitor.hear("ground_changed", R"({"cells": [0, 6, 6, 52, 0, 4, "x", 2]})");  // one bad number spoils the list
    EXPECT_EQ(ground(6, 6), 2);
    // Unlike the hello's list, this message adds to what is there: 6, 6 and 4, 4 change, and the
    // rest keeps its ground until the reset puts all cells back to 2.
    visitor.hear("ground_changed", R"({"cells": [0, 6, 6, 52, 0, 4, 4, 2]})");
    EXPECT_EQ(ground(6, 6), 52);
    EXPECT_EQ(ground(4, 4), 2);
    visitor.hear("ground_changed", R"({"reset": true})");
    EXPECT_THAT(grid->ground, testing::Each(2));
}

TEST(Arrival, SaysHowTheRoundStands) {
    // A round without a guard falls back to the Grove Tree, and a boss without a name is called
    // after its kind. A boss that is neither beaten nor waiting to wake says nothing. Part seconds
    // are rounded up: 64.2 becomes 65, told as 1:05.
    const struct {
        const char* round;
        const char* words;  // none: nothing is said
    } cases[] = {
        {R"({"stopToWin": 3, "brood": "golems", "guard": "Grove Tree"})",
         "Stop 3 golems and the Grove Tree will reward you"},
        {R"({"won": true, "stopToWin": 3})",
         "This place is safe — the Grove Tree's reward lies beside it for whoever takes it"},
        {R"({"boss": {"kind": "fire-dragon"}})", nullptr},
        {R"({"boss": {"kind": "fire-dragon"}, "resetInSec": 64.2})",
         "The Fire Dragon is dead — it wakes again in 1:05"},
        {R"({"boss": {"name": "the old one"}, "won": true})", "The old one is dead"},
        {"null", nullptr},
    };
    for (const auto& c : cases) {
        Visitor visitor(Text::format("{\"miniGame\": %s}", c.round).c_str());
        std::vector<std::string> said;
        visitor.realm.sign_in();
        visitor.realm.enter();
        // Connected before the answer arrives, because the words are said once on arrival.
        // Comparing whole lists also catches words said twice.
        visitor.client().rounds->mini_game_notice.connect(
            [&](const std::string& words, bool) { said.push_back(words); });
        visitor.realm.run_ms(200);
        EXPECT_EQ(said, c.words ? std::vector<std::string>{c.words} : std::vector<std::string>{}) << c.round;
    }
}

TEST(Arrival, AfterADeathBrightensTheScreenOrShowsTheRising) {
    Visitor visitor;
    visitor.come();
    std::vector<bool> revived;
    visitor.client().deaths->local_revived.connect([&](bool rises) { revived.push_back(rises); });
    // A death that does not wake at home is answered with a delay: nothing at once, and false
    // within the next 700 ms.
    visitor.client().me.is_dead = true;
    visitor.hello_again();
    EXPECT_TRUE(revived.empty());
    visitor.realm.run_ms(700);
    EXPECT_THAT(revived, ElementsAre(false));

    // Waking at home is told as true by the time the hello is done, with no further waiting.
    visitor.client().me.is_dead = visitor.client().me.wakes_at_home = true;
    visitor.hello_again();
    EXPECT_THAT(revived, ElementsAre(false, true));
}

}  // namespace
