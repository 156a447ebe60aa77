// What stands between the camera and the player.
#include "client/control/seen_through.h"

#include <gtest/gtest.h>

#include "client/area/entities.h"
#include "client/area/visitor.h"
#include "client/bodies/health_bar.h"
#include "client/control/controls.h"
#include "client/models/great_door.h"
#include "client/models/models.h"
#include "scene/scene.h"
#include "text/world_text.h"

namespace {

TEST(SeenThrough, KnowsWhatHidesSomebody) {
    const GreatDoor door({});
    // The eye is 9 up and 7 before the door. Its line to {0, 1, -1} crosses the door's plane at
    // height 2. The line to {0, 1, -12} crosses it at about 6, which is over the top, and the one
    // to {4, 1, -1} crosses 3.5 to the side.
    const glm::vec3 eye(0, 9, 7);
    EXPECT_TRUE(SeenThrough::hides(door, {0, 1, -1}, eye));
    EXPECT_FALSE(SeenThrough::hides(door, {0, 1, 1}, eye)) << "in front of it";
    EXPECT_FALSE(SeenThrough::hides(door, {4, 1, -1}, eye)) << "beside it";
    EXPECT_FALSE(SeenThrough::hides(door, {0, 1, -12}, eye)) << "seen above it";
}

TEST(SeenThrough, LeavesNamesAndHealthToBeRead) {
    GreatDoor door({.dest_name = "The Old Grove"});
    const std::unique_ptr<Node3D> signpost = Models::make("objects/signpost", Colour());
    for (Node* const thing : {static_cast<Node*>(&door), static_cast<Node*>(signpost.get())})
        SeenThrough::set_density(*thing, 0.25f);
    // The name over the door stays whole while the rest of the door thins. The signpost's text
    // thins along with the board it is written on.
    EXPECT_EQ(door.first<WorldText>()->density, 1);
    EXPECT_EQ(signpost->first<WorldText>()->density, 0.25f) << "on its board";
    Node3D tower;
    // Nothing else is put into the tower, so the first mesh found below is one of the bar's own.
    tower.make<HealthBar>(2.0f);
    SeenThrough::set_density(tower, 0.5f);
    EXPECT_EQ(tower.first<MeshNode>()->density, 1);
}

// The player stands at (2, 2), and the camera looks north.
TEST(SeenThrough, ThinsATreeWhileThePlayerIsBehindIt) {
    Visitor visitor;
    visitor.come();
    Scene scene;
    visitor.client().scene->show_in(scene.root());
    scene.draws = false;
    // Lets the given number of frames pass, then reads the tree's first mesh. Realm and scene
    // advance by the same step, the realm in milliseconds and the scene in seconds, so that their
    // clocks stay together.
    const auto density = [&](const char* tree, int frames) {
        for (; frames > 0; --frames) {
            visitor.realm.frame();
            scene.frame(TestRealm::FRAME_MS / 1000.0);
        }
        return visitor.client().entities->node_of(tree)->first<MeshNode>()->density;
    };
    // The id stays the same from call to call, so density() can go on asking for "hides" wherever
    // the tree stands.
    const auto stand_trees = [&](int y) {
        visitor.update(Text::format(R"({"entityId": "hides", "x": 2, "y": %d, "layer": 0, "kind": "large-tree"})", y));
    };
    stand_trees(1);
    EXPECT_EQ(density("hides", 30), 1) << "behind the player";
    // Row 3 is south of the player, between them and a camera that looks north.
    stand_trees(3);
    EXPECT_EQ(density("hides", 30), 0.25f);
    stand_trees(1);
    // Density changes over some frames, and the exact value is asked for, so the wait has to
    // outlast the whole change.
    EXPECT_EQ(density("hides", 60), 1);

    // Behind the camera, which is in its leaves.
    visitor.client().controls->view.zoom_by(0.3f);
    // The result is dropped: this call is there for its 60 frames, which let the zoom settle
    // before the tree is moved.
    density("hides", 60);
    visitor.update(R"({"entityId": "hides", "x": 3, "y": 6, "layer": 0, "kind": "large-tree"})");
    EXPECT_EQ(density("hides", 60), 0.25f);
}

TEST(SeenThrough, ShowsTheFoesBehindWhatThePlayerGuards) {
    // The player is at (2, 2). A tree at (4, 3) hides a golem at (4, 1) but not the player, and
    // thins to a half. At (2, 3) it hides both, and the stronger thinning of 0.25 holds. A golem
    // at (4, 6) is nearer to the camera than the tree, which then stays whole.
    const struct {
        const char* name;
        Cell tree, golem;
        float density;
    } cases[] = {
        {"behind it", {4, 3}, {4, 1}, 0.5f},
        {"before it", {4, 3}, {4, 6}, 1},
        {"behind it, as the player is", {2, 3}, {2, 1}, 0.25f},
    };
    // Each case has its own visitor and scene, so no density is carried over from the one before.
    for (const auto& c : cases) {
        Visitor visitor;
        visitor.come();
        Scene scene;
        visitor.client().scene->show_in(scene.root());
        scene.draws = false;
        visitor.update(Text::format(R"({"entityId": "tree", "kind": "grove-tree", "x": %d, "y": %d, "layer": 0},
                                       {"entityId": "golem", "kind": "stone-golem", "x": %d, "y": %d, "layer": 0})",
                                    c.tree.x, c.tree.y, c.golem.x, c.golem.y));
        visitor.run_ms(scene, 2000);
        EXPECT_EQ(visitor.node("tree")->first<MeshNode>()->density, c.density) << c.name;
    }
}

TEST(SeenThrough, ThinsWhoeverStandsBeforeThePlayersCauldron) {
    Visitor visitor;
    visitor.come();
    Scene scene;
    visitor.client().scene->show_in(scene.root());
    scene.draws = false;
    // Wen stands one row south of the pot and one column east of the player, and so covers the pot
    // but not the player.
    visitor.update(R"({"entityId": "pot", "kind": "cauldron", "x": 3, "y": 2, "layer": 0},
                      {"entityId": "wen", "kind": "player", "x": 3, "y": 3, "layer": 0})");
    const auto density = [&](const char* who) { return visitor.node(who)->first<MeshNode>()->density; };
    visitor.run_ms(scene, 1000);
    EXPECT_EQ(density("wen"), 1) << "before anybody's";
    // The message names the pot by its id. From then on whoever covers it is thinned, and the pot
    // itself keeps its density of 1.
    visitor.hear("cauldron_opened", R"({"ok": true, "entityId": "pot", "x": 3, "y": 2, "layer": 0, "n": 0})");
    visitor.run_ms(scene, 2000);
    EXPECT_EQ(density("wen"), 0.25f);
    EXPECT_EQ(density("pot"), 1);
    visitor.hear("cauldron_closed", R"({"reason": "closed", "lost": 0})");
    visitor.run_ms(scene, 1000);
    EXPECT_EQ(density("wen"), 1);
}

TEST(SeenThrough, ThinsNamesThatHideThePlayerOrEachOther) {
    Visitor visitor(
        R"({"width": 20, "height": 14, "houses": [{"x": 11, "y": 2, "owner": {"name": "Pim", "online": true}}]})");
    // Has to be set before come(), so that the player arrives in row 10 and there is room for
    // others to the north and south.
    visitor.ack.set("y", 10);
    visitor.come();
    Scene scene;
    visitor.client().scene->show_in(scene.root());
    scene.draws = false;
    // The cast is to a reference, so a "Name" node that is no Visual throws here and doesn't pass
    // for some density.
    const auto density = [&](const char* who) {
        return dynamic_cast<const Visual&>(*visitor.node(who)->find("Name")).density;
    };
    // Two rows nearer to the camera, Esmeralda's name falls on the player. Aldous and Hobb are one
    // column apart, too close for both names, and Aldous is nearer to the player, 4 cells against
    // 5. Juniper stands just north of Pim's house.
    visitor.update(R"({"entityId": "before", "kind": "player", "displayName": "Esmeralda", "x": 2, "y": 12, "layer": 0},
                      {"entityId": "behind", "kind": "player", "displayName": "Gil", "x": 2, "y": 8, "layer": 0},
                      {"entityId": "beside", "kind": "player", "displayName": "Aldous the Elder", "x": 6, "y": 10, "layer": 0},
                      {"entityId": "farther", "kind": "player", "displayName": "Hobb", "x": 7, "y": 10, "layer": 0},
                      {"entityId": "at a door", "kind": "player", "displayName": "Juniper", "x": 12, "y": 1, "layer": 0})");
    visitor.run_ms(scene, 1500);
    // A name over the player goes altogether, while one that gets in the way of another name fades
    // to 0.25.
    EXPECT_EQ(density("before"), 0);
    for (const char* const covered : {"farther", "at a door"}) EXPECT_EQ(density(covered), 0.25f) << covered;
    for (const char* const read : {"me", "behind", "beside"}) EXPECT_EQ(density(read), 1) << read;
}

}  // namespace
