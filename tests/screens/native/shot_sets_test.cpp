// The sets of pictures: none of them got lost, and one of each sort leaves pictures of something.
#include "screens/manual/shot_sets.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <set>

#include "core/files.h"
#include "core/text.h"
#include "own_folder.h"

namespace {

constexpr const char* NAMES =
    "ground lava cards rarity bag allcards cardinplace badlands items model tag wizard witch esmeralda spellstab chest "
    "furniture rest cast standins sky-things pigeons glombi realms grove recipesigns well lanef gather skyplates "
    "atmosphere pit chardefault faces bodies lookdev hands bodiesgif frog tree rugseller tent house villager death "
    "farhop grovearea shed hud pickup mud mudmonster islands sky thumbstick camerafollow controls spellbar terracast "
    "spellbook spellrecipes sideeffects towerlife towers herd natures transform stage3c land familiars dragons cauldron "
    "mentors swim spelllooks duel dialogue welcome questlist questline workshop terraforming newareas findobaworld "
    "picklist round3 runjump edge holes map hopbench flash hop title tip age water hurt";

}  // namespace

TEST(ShotSets, AreThereForEachName) {
    std::set<std::string_view> known;
    for (const ShotSet& set : shot_sets()) known.insert(set.name);
    for (const std::string& name : Text::split(NAMES, " ")) EXPECT_TRUE(known.contains(name)) << name;
}

TEST(ShotSets, LeavePictures) {
    const std::string folder = own_folder("shot-sets");
    PlayerFiles::set_root(folder);
    setenv("TEV_SHOTS_DIR", folder.c_str(), 1);
    setenv("TEV_SHOTS_SCALE", "0.1", 1);
    setenv("TEV_SHOTS_PICK", "hud_tip,the-sand-ring,towers,witch,rest-south", 1);
    ScreenShots shots;
    const std::pair<const char*, const char*> sets[] = {{"tip", "hud_tip"},
                                                        {"newareas", "the-sand-ring"},
                                                        {"towers", "towers"},
                                                        {"witch", "witch"},
                                                        {"rest", "rest-south"}};
    for (const auto& [set, picture] : sets) {
        EXPECT_TRUE(shots.take_set(set)) << set;
        const auto file = Picture::read(NativeFiles::read(Text::format("%s/g-%s.png", folder, picture)).content);
        ASSERT_TRUE(file) << picture;
        EXPECT_EQ(file->width(), 128);
        EXPECT_NE(*file, Picture(file->width(), file->height(), file->colour(0, 0))) << "nothing is seen: " << picture;
    }
    EXPECT_FALSE(shots.take_set("nobody-made-it"));
    for (const char* const told : {"TEV_SHOTS_DIR", "TEV_SHOTS_SCALE", "TEV_SHOTS_PICK"}) unsetenv(told);
    std::filesystem::remove_all(folder);
}

TEST(ShotSets, SayWhatIsNotThere) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const struct {
        const char *set, *name, *told, *said;
    } runs[] = {{"tpi", "TEV_SHOTS_PICK", "", "no set \"tpi\""},
                {"tip", "TEV_SHOTS_PICK", "tpi", "TEV_SHOTS_PICK"},
                {"things", "TEV_SHOTS_KINDS", "frog", "no thing \"frog\""}};
    const auto take = [](const char* set, const char* name, const char* told) {
        setenv("TEV_SHOTS_DIR", std::filesystem::temp_directory_path().c_str(), 1);
        setenv("TEV_SHOTS_ONLY", set, 1);
        setenv(name, told, 1);
        ScreenShots().run();
    };
    for (const auto& run : runs) EXPECT_EXIT(take(run.set, run.name, run.told), testing::ExitedWithCode(1), run.said);
}
