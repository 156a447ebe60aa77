// The people that come as files: each can be drawn, and knows the clips that it names.
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>

#include "core/files.h"
#include "core/json.h"
#include "scene/model.h"
#include "scene/skeleton.h"

// Goes through the folders of bodies and checks each set that borrows its clips from a shared
// library: the model can be made, its skeleton has the bones that other things rely on, and the
// clips named in its meta.json are in the library and move bones it has.
TEST(BodySets, StandOnTheBonesOfTheirClips) {
    int sets = 0;
    for (const auto& folder : std::filesystem::directory_iterator(GameFiles::native_path("bodies"))) {
        const std::string slug = folder.path().filename().string(), path = "bodies/" + slug + "/";
        if (!GameFiles::exists(path + "meta.json")) continue;
        SCOPED_TRACE(slug);
        ++sets;
        const Value about = Json::read(GameFiles::read(path + "meta.json").value_or("")).value_or(Value());
        const auto body = ModelShelf::file(path + slug + ".glb"),
                   library = ModelShelf::file("bodies/clips/" + about["clipsFrom"].as_text() + ".glb");
        // Has to come before the assertion below, since without a name there is no library to
        // load.
        if (about["clipsFrom"].as_text().empty()) continue;  // with clips of its own
        ASSERT_TRUE(body && library);
        const std::unique_ptr<Node3D> made = body->make();
        const auto* const skeleton = made->first<Skeleton>();
        ASSERT_TRUE(skeleton && skeleton->first<MeshNode>());

        // A bone that the skeleton lacks gives a negative index.
        for (const char* held : {"Hips", "Chest", "Head", "RightHand"}) EXPECT_GE(skeleton->bone(held), 0) << held;

        std::vector<std::string> names;
        for (const auto& clip : library->clips()) {
            names.push_back(clip->name);
            // One track that finds its bone is enough, so a clip may also move bones that this
            // body doesn't have.
            EXPECT_TRUE(std::any_of(clip->tracks.begin(), clip->tracks.end(), [skeleton](const Clip::Track& track) {
                return skeleton->bone(track.bone) >= 0;
            })) << clip->name;
        }
        for (const auto& [key, clip] : about["clips"].entries())
            EXPECT_THAT(names, testing::Contains(clip["name"].as_text())) << key;
    }
    // Without this, an empty or misplaced folder would pass unnoticed.
    EXPECT_GT(sets, 0);
}
