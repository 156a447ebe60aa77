// The stage of films: what stands on it by which name, and what of it is seen.
#include "client/stage/film_stage.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "client/bodies/health_bar.h"
#include "core/files.h"
#include "own_folder.h"
#include "scene/scene.h"
#include "scene/visual.h"

namespace {

// An area of its own, told by its content files.
class Glade : public testing::Test {
protected:
    // The members, the folder's name among them, are ready before this body runs. The files and
    // the variable come after the stage has been built, so the content is there from the first
    // call of stage() on.
    Glade() {
        std::filesystem::create_directories(_content + "/areas");
        const std::pair<const char*, const char*> files[] = {
            {"quillhaven.world.json", R"({"areas": [{"slug": "glade"}]})"},
            {"areas/glade.ground.json", R"({"width": 4, "height": 2, "rows": ["2 2 2 2", "2 2 2 2"]})"},
            {"areas/glade.placed.json", R"({"placements": [
                {"kind": "object", "objectKind": "lounge-chair", "x": 0, "y": 0},
                {"kind": "object", "objectKind": "lamp", "x": 1, "y": 0},
                {"kind": "object", "objectKind": "signpost", "x": 1, "y": 1},
                {"kind": "object", "objectKind": "lounge-chair", "x": 2, "y": 0}]})"}};
        for (const auto& [name, text] : files) EXPECT_TRUE(NativeFiles::write(_content + "/" + name, text));
        // The last argument replaces a value that is set already.
        setenv("TEV_SHOTS_CONTENT", _content.c_str(), 1);
    }
    ~Glade() override {
        // The variable belongs to the whole process; left set, it would send later tests to a
        // folder that no longer exists.
        unsetenv("TEV_SHOTS_CONTENT");
        std::filesystem::remove_all(_content);
    }

    // Must stay above the stage, which takes its root when it is built and has to go before it.
    Scene scene;
    FilmStage stage{scene.root()};

private:
    const std::string _content = own_folder("film-stage");
};

TEST_F(Glade, KnowsThingsByTheirPlaceAndTheFirstOfEachByItsKind) {
    Film::Scenery scenery;
    scenery.skip = {"signpost"};
    stage.stage("glade", scenery);
    // The signpost is left out and takes no number: the second chair is fourth in the file and is
    // still called lounge-chair-2.
    ASSERT_TRUE(stage.body("lounge-chair-0") && stage.body("lamp-1") && stage.body("lounge-chair-2"));
    EXPECT_EQ(stage.body("lounge-chair"), stage.body("lounge-chair-0"));
    EXPECT_FALSE(stage.body("signpost"));
    // Both the names and the root are gone afterwards, so pointers taken from the stage before
    // this must not be used.
    stage.drop_stage();
    EXPECT_FALSE(stage.body("lamp-1") || stage.root);
}

TEST_F(Glade, ShowsHealthOnceItIsTold) {
    stage.stage("glade");
    // The bar exists from the start and is merely hidden; the same node is looked at again once
    // the health is told.
    const Node3D& bar = *stage.being("golem", "stone-golem", {{1, 1}}).child<HealthBar>("HealthBar");
    EXPECT_FALSE(bar.visible());
    stage.health("golem", 3, 9);
    EXPECT_TRUE(bar.visible());
}

TEST_F(Glade, ShowsTheGroundAloneInMiniature) {
    stage.stage("glade");
    stage.miniature("glade", {0, 5, 0}, 0.1f);
    stage.step(0);
    int seen = 0;
    // Furniture may be part of the miniature as long as it is hidden; among the visuals that are
    // shown, just the ground is allowed.
    stage.root->child<Node3D>("miniature-glade")->walk([&seen](Node& node) {
        const auto* const mesh = dynamic_cast<Visual*>(&node);
        if (mesh && mesh->shown()) {
            EXPECT_EQ(mesh->name(), "ground");
            ++seen;
        }
        return true;
    });
    // Without this count the test would also pass if nothing at all were shown.
    EXPECT_EQ(seen, 1);
}

}  // namespace
