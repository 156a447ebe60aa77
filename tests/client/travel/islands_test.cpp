// Where neighbouring areas are seen, and what is kept of them.
#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "client/travel/firefly_roads.h"
#include "core/files.h"
#include "own_folder.h"
#include "scene/scene.h"

namespace {

using IslandLayout::Plot;

TEST(IslandLayout, FollowsTheWorldMap) {
    const Plot here{{40, 40}, {390, 300}};
    const struct {
        const char* what;
        Plot other;
        glm::vec3 origin;
    } cases[] = {
        {"right beside", {{60, 60}, {391, 300}}, {46, 0, -10}},
        {"far away", {{30, 30}, {226, 331}}, {-77, 0, 20.5f}},
        {"too near for its size", {{12, 12}, {407, 274}}, {34.92f, 0, -18}},
        {"in the same place: east", {{12, 12}, {390, 300}}, {46, 0, 14}},
    };
    for (const auto& c : cases) {
        const glm::vec3 origin = IslandLayout::origins(here, {c.other})[0];
        EXPECT_LT(glm::distance(origin, c.origin), 0.05f) << c.what << ' ' << origin.x << ' ' << origin.z;
        const glm::vec3 back = IslandLayout::origins(c.other, {here})[0];
        if (c.other.map != here.map) EXPECT_LT(glm::distance(back, -origin), 0.001f) << c.what << ", from there";
    }
}

TEST(IslandLayout, KeepsIslandsApart) {
    const Plot here{{40, 40}, {390, 300}};
    const std::vector<Plot> others = {{{30, 30}, {492, 310}}, {{30, 30}, {490, 300}}, {{12, 12}, {390, 250}}};
    const auto origins = IslandLayout::origins(here, others);
    EXPECT_LT(glm::distance(origins[1], glm::vec3(55, 0, 5)), 0.01f) << "the nearer stays";
    for (std::size_t i = 0; i < others.size(); ++i)
        for (std::size_t k = 0; k < i; ++k)
            EXPECT_FALSE(IslandLayout::overlap(origins[i], others[i].size, origins[k], others[k].size,
                                               IslandLayout::GAP - 0.01f))
                << i << ' ' << k;
}

struct Islands : testing::Test {
    Islands() {
        std::filesystem::remove_all(folder);
        PlayerFiles::set_root(folder);
        store.use_realm("wss://one");
    }
    ~Islands() override { std::filesystem::remove_all(folder); }

    static GroundPlan plain(int side, int kw = 2) {
        return {side, side, 1, std::vector<int>(static_cast<std::size_t>(side * side), kw)};
    }
    static bool save(IslandStore& of) {
        IslandStore::Saving saving = of.save();
        while (saving.step()) {
        }
        if (saving.failed()) of.note_failed();
        return !saving.failed();
    }
    NeighbourIslands::Neighbour known(const std::string& name, const std::string& digest, const glm::vec2& map) {
        return {name, digest, store.ground(digest), map};
    }
    void wait_for(std::size_t standing) {
        for (int i = 0; i < 500 && islands.standing() < standing; ++i) {
            scene.frame(0.02);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        EXPECT_EQ(islands.standing(), standing);
    }

    const std::string folder = own_folder("islands");
    IslandStore store;
    Scene scene;
    NeighbourIslands& islands = scene.root().make<NeighbourIslands>(store);
};

TEST_F(Islands, StandAndMoveAndLeave) {
    store.remember("a", "hollow", plain(30, 3));
    store.remember("b", "pass", plain(20));
    const Plot here{{40, 40}, {390, 300}};
    islands.lay_out(here, {known("Golem Hollow", "a", {226, 331}), known("The Pass", "b", {390, 200}),
                           known("golem hollow", "b", {500, 500})});
    EXPECT_EQ(islands.standing(), 0U);
    const FlightAim early = islands.aim_from({0, 0, 20}, {.name = "GolemHollow", .arrival = Cell(29, 15)});
    EXPECT_TRUE(early.is_exact) << "it is known where it will stand";
    wait_for(2);
    const Node* const hollow = islands.child("island-golem-hollow");
    ASSERT_TRUE(hollow);
    EXPECT_EQ(hollow->child<MeshNode>("floor")->own_bounds(), hollow->child<MeshNode>("rim")->own_bounds())
        << "as it comes in, the floor is drawn first";
    const FlightAim aim = islands.aim_from({0, 0, 20}, {.name = "GolemHollow", .arrival = Cell(29, 15)});
    EXPECT_EQ(aim.to, early.to);
    EXPECT_EQ(aim.to, aim.origin + glm::vec3(29, FlightPath::HEAD_Y, 15));
    EXPECT_FALSE(islands.aim_from({}, {.name = "Golem Hollow", .arrival = Cell(30, 15)}).is_exact);
    EXPECT_TRUE(islands.aim_from({}, {.name = "The Badlands", .arrival = Cell(2, 4)}).island.empty());

    // From the pass, the hollow is still in sight: it moves there.
    islands.shift({5, 0, 5});
    islands.lay_out({{20, 20}, {390, 200}}, {known("Golem Hollow", "a", {226, 331})});
    EXPECT_EQ(islands.child("island-golem-hollow"), hollow);
    EXPECT_EQ(islands.standing(), 1U);
    for (int i = 0; i < 500; ++i) scene.frame(0.02);
    const glm::vec3 origin = IslandLayout::origins({{20, 20}, {390, 200}}, {{{30, 30}, {226, 331}}})[0];
    EXPECT_EQ(static_cast<const Node3D*>(hollow)->position(), origin);
    EXPECT_FALSE(islands.stepping()) << "nothing is left to do";
}

// Others can push an island out of the place where the player has just left that area.
TEST_F(Islands, ComeWhereTheAreaItselfStillIs) {
    store.remember("a", "pass", plain(20));
    islands.lay_out({{40, 40}, {390, 300}}, {known("The Pass", "a", {390, 200})});
    const glm::vec3 origin = islands.aim_from({}, {.name = "The Pass"}).origin, left_at = origin + glm::vec3(0, 0, 10);
    islands.hold_at("The Pass", left_at);
    wait_for(1);
    const auto* const pass = islands.child<Node3D>("island-the-pass");
    ASSERT_TRUE(pass);
    for (int i = 0; i < 20; ++i) scene.frame(0.02);
    EXPECT_EQ(pass->position(), left_at);
    islands.let_go("The Pass");
    scene.frame(0.02);
    EXPECT_LT(glm::distance(pass->position(), left_at), 1) << "it moves on from there";
    for (int i = 0; i < 500; ++i) scene.frame(0.02);
    EXPECT_EQ(pass->position(), origin);
}

TEST_F(Islands, AreBuiltOnceForEachGround) {
    const Plot here{{40, 40}, {390, 300}};
    GroundPlan with_hole = plain(12);
    with_hole.ground[30] = 0;
    store.remember("a", "pass", with_hole);
    islands.lay_out(here, {known("The Pass", "a", {390, 200})});
    wait_for(1);
    const auto built = store.built("a");
    ASSERT_TRUE(built && built->rim);

    // Whoever keeps changing the ground there pushes no other area out.
    store.remember("x", "hollow", plain(20));
    for (int i = 0; i < 30; ++i) store.remember("later " + std::to_string(i), "pass", plain(12, 3));
    EXPECT_EQ(store.claims(), Value::object({{"hollow", "x"}, {"pass", "later 29"}}));
    EXPECT_FALSE(store.ground("a"));
    store.remember("a", "pass", with_hole);
    store.keep("a", built);

    // The next run reads it from the device, but no broken file.
    ASSERT_TRUE(save(store));
    const std::string file = store.file_of("a");
    if (file.empty()) return;  // browsers keep none
    for (const bool broken : {false, true}) {
        std::string content = PlayerFiles::read(file).content;
        if (broken) content[content.size() / 2] ^= 1;
        PlayerFiles::write(file, content);
        EXPECT_EQ(FloorCache::opened(content) != nullptr, !broken);
        IslandBuild again(store.ground("a"), file);
        while (again.step()) {
        }
        const auto island = again.take();
        ASSERT_FALSE(island->floor->surfaces().empty());
        EXPECT_EQ(island->floor->surfaces()[0].positions, built->floor->surfaces()[0].positions) << broken;
        EXPECT_EQ(island->rim->surfaces()[0].positions, built->rim->surfaces()[0].positions) << broken;
    }
}

TEST_F(Islands, KeepTheGroundsThatWereAskedForLast) {
    GroundPlan short_one = plain(8);
    short_one.ground.pop_back();
    store.remember("short", "x", short_one);
    EXPECT_FALSE(store.ground("short")) << "it doesn't fit its size";
    for (int i = 0; i < 28; ++i) {
        if (i == 25) store.ground("2");  // somebody looks at it again
        store.remember(std::to_string(i), "area-" + std::to_string(i), plain(4));
    }
    EXPECT_TRUE(store.ground("2") && store.ground("27"));
    EXPECT_FALSE(store.ground("0") || store.ground("3"));
    EXPECT_EQ(store.claims().size(), IslandStore::KEEP);

    // A folder in the file's place: it can't be written, and is tried again.
    EXPECT_TRUE(save(store));
    IslandStore next;
    next.use_realm("wss://other");
    EXPECT_FALSE(next.ground("27"));
    next.use_realm("wss://one");
    EXPECT_TRUE(next.ground("27"));
    store.remember("new", "new", plain(4));
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(std::filesystem::path(folder).parent_path());
    NativeFiles::write(folder, "in the way");
    EXPECT_FALSE(save(store));
    EXPECT_FALSE(store.is_saved());
    std::filesystem::remove_all(folder);
    EXPECT_TRUE(save(store));
    EXPECT_TRUE(store.is_saved());
}

TEST_F(Islands, RoadsLeadToThemAlongTheFlight) {
    store.remember("a", "hollow", plain(30));
    islands.lay_out({{40, 40}, {390, 300}}, {known("Golem Hollow", "a", {226, 331})});
    FireflyRoads& roads = scene.root().make<FireflyRoads>();
    const glm::vec3 feet(0, 0, 20);
    roads.lay({{feet, {.name = "Golem Hollow", .arrival = Cell(29, 15)}},
               {feet, {.name = "The Bazaar", .is_room = true}},
               {feet, {.name = "  "}},
               {feet, {.name = "The Badlands"}}},
              islands);
    EXPECT_EQ(roads.dot_count(), 24U) << "one to the island, and one into the sky";
    const auto* const dots = roads.first<MeshSwarm>();
    const FlightAim aim = islands.aim_from(feet, {.name = "Golem Hollow", .arrival = Cell(29, 15)});
    const glm::vec3 last = glm::vec3(dots->placed(11)[3]);
    EXPECT_LT(glm::distance(last, FlightPath::arc_point(feet + glm::vec3(0, FlightPath::HEAD_Y, 0), aim.to,
                                                        FlightPath::OUTBOUND_RISE, 0.96)),
              0.001f);
    roads.set_glow(0);
    EXPECT_FALSE(dots->visible());
    roads.light_up(glm::vec3(1));
    EXPECT_TRUE(dots->visible());
    roads.light_up(std::nullopt);
    EXPECT_FALSE(dots->visible());
}

}  // namespace
