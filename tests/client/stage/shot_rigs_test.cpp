// Areas that are put together straight from their files.
#include "client/stage/shot_rigs.h"

#include <gtest/gtest.h>

#include "client/control/chase_camera.h"
#include "core/files.h"
#include "core/log.h"
#include "json.h"
#include "own_folder.h"
#include "scene/scene.h"

namespace {

// Builds areas from their files, without a server or a running game, and checks what comes out.
// Ground files are written to a folder of the test's own and read back, with the log caught to see
// why one was refused. Portals are laid from a world description onto an empty grid, and the
// camera is compared with the offset of the game's own.
TEST(ShotRigs, ReadsGroundAsItLiesInItsFile) {
    const std::string file = own_folder("shot-rigs") / "ground.json";
    // An empty file counts as unreadable, while a list or a text that breaks off is read but is no
    // ground file. The last one has the right form but too few numbers: 3 and 2 make 5, where
    // 3x2x1 needs 6.
    const struct {
        const char* text;
        const char* said;  // in place of %s stands the file
    } refused[] = {
        {"", "shots: could not read ground file %s"},
        {"[1, 2]", "shots: %s is not a ground file"},
        {"{\"width\": 3", "shots: %s is not a ground file"},
        {R"({"width": 3, "height": 2, "rows": ["2 2 2", "2 16"]})", "shots: %s has 5 cells for 3x2x1"},
    };
    std::string said;
    std::filesystem::create_directories(own_folder("shot-rigs"));
    // Keeps just the latest line, which is compared right after each refused file.
    const Log::Catch ears([&](Log::Level, std::string_view line) { said = line; });
    EXPECT_FALSE(ShotRigs::ground_grid_from_file(file)) << "there is none yet";
    for (const auto& c : refused) {
        ASSERT_TRUE(NativeFiles::write(file, c.text));
        EXPECT_FALSE(ShotRigs::ground_grid_from_file(file)) << c.text;
        EXPECT_EQ(said, Text::format(c.said, file));
    }
    // Only the order of the numbers counts, not how they are spaced.
    ASSERT_TRUE(NativeFiles::write(file, R"({"width": 3, "height": 2, "rows": ["2 2 2", "  2   16 2 "]})"));
    const auto grid = ShotRigs::ground_grid_from_file(file);
    ASSERT_TRUE(grid);
    // Cells are given as column and row from 0, so {1, 1} is the middle number of the second row,
    // however many spaces stand around it.
    EXPECT_EQ(grid->ground_at({1, 1}), 16);
    EXPECT_EQ(grid->ground_at({2, 1}), 2);
    std::filesystem::remove_all(own_folder("shot-rigs"));
}

TEST(ShotRigs, OpensTheDoorsThatLeaveAnArea) {
    // Three doors leave the glade: one to a listed area, one to a special place and one to an area
    // that is not listed. The fourth leaves the tent and must not appear in the glade's grid.
    const Value world = json(R"({
        "areas": [{"slug": "glade", "name": "The Glade"}, {"slug": "tent", "name": "Tent", "parentAreaSlug": "glade"}],
        "portals": [
            {"fromAreaSlug": "glade", "fromCell": [1, 0], "toAreaSlug": "tent", "toCell": [3, 4]},
            {"fromAreaSlug": "glade", "fromCell": [2, 0], "toAreaSlug": "tent", "toSpecial": "home_area"},
            {"fromAreaSlug": "glade", "fromCell": [3, 0], "toAreaSlug": "nowhere", "toCell": null},
            {"fromAreaSlug": "tent", "fromCell": [4, 0], "toAreaSlug": "glade"}]})");
    AreaGrid grid(8, 8);
    EXPECT_EQ(ShotRigs::add_world_portals(grid, world, "nowhere"), 0);
    EXPECT_EQ(ShotRigs::add_world_portals(grid, world, "glade"), 3);
    EXPECT_FALSE(grid.get_portal({4, 0}));
    // A listed area gives its name, and an unlisted one goes by its slug. Where no cell is told
    // the door leads to {0, 0}. The tent and the home count as interiors, the unknown area does
    // not.
    const struct {
        Cell at;
        const char* name;
        Cell leads_to;
        bool inside;
    } doors[] = {{{1, 0}, "Tent", {3, 4}, true}, {{2, 0}, "Home", {0, 0}, true}, {{3, 0}, "nowhere", {0, 0}, false}};
    for (const auto& door : doors) {
        const Portal* const portal = grid.get_portal(door.at);
        ASSERT_TRUE(portal) << door.name;
        EXPECT_EQ(portal->dest_name, door.name);
        EXPECT_EQ(portal->dest, door.leads_to) << door.name;
        EXPECT_EQ(portal->dest_interior, door.inside) << door.name;
    }
}

TEST(ShotRigs, StandsTheCameraWhereTheGameWould) {
    Scene scene;
    const Camera& camera = ShotRigs::chase_camera(scene.root(), {5, 0, 5});
    // Looking at {5, 0, 5}, the camera stands 9 above it and 7 further along z.
    EXPECT_EQ(camera.position(), glm::vec3(5, 9, 12));
    // A camera looks along its own negative z. Taking its position away leaves a direction of
    // length one, which is why the offset is normalized before the two are compared.
    const glm::vec3 ahead = camera.to_world({0, 0, -1}) - camera.position();
    EXPECT_LT(glm::distance(ahead, glm::normalize(-ChaseCamera::OFFSET)), 1e-4f);
}

}  // namespace
