// The people that come as files: each can be drawn, and knows the clips that it names.
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>

#include "core/files.h"
#include "core/json.h"
#include "scene/model.h"
#include "scene/skeleton.h"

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
        if (about["clipsFrom"].as_text().empty()) continue;  // with clips of its own
        ASSERT_TRUE(body && library);
        const std::unique_ptr<Node3D> made = body->make();
        const auto* const skeleton = made->first<Skeleton>();
        ASSERT_TRUE(skeleton && skeleton->first<MeshNode>());

        for (const char* held : {"Hips", "Chest", "Head", "RightHand"}) EXPECT_GE(skeleton->bone(held), 0) << held;

        std::vector<std::string> names;
        for (const auto& clip : library->clips()) {
            names.push_back(clip->name);
            EXPECT_TRUE(std::any_of(clip->tracks.begin(), clip->tracks.end(), [skeleton](const Clip::Track& track) {
                return skeleton->bone(track.bone) >= 0;
            })) << clip->name;
        }
        for (const auto& [key, clip] : about["clips"].entries())
            EXPECT_THAT(names, testing::Contains(clip["name"].as_text())) << key;
    }
    EXPECT_GT(sets, 0);
}

// Their rest is straight, so that a turn is a bend.
TEST(BodySets, BendNoHatNorHairFurtherThanItMay) {
    const auto library = ModelShelf::file("bodies/clips/people.glb");
    if (!library) GTEST_SKIP() << "this build fetches its people";
    int bones = 0;
    for (const auto& clip : library->clips())
        for (const Clip::Track& track : clip->tracks) {
            const bool is_hat = track.bone.find("Hat") != std::string::npos;
            if (!is_hat && track.bone.find("Hair") == std::string::npos) continue;
            ++bones;
            float bent = 0;
            for (const glm::vec4& turn : track.values)
                bent = std::max(bent, glm::degrees(2 * std::acos(std::min(std::abs(turn.w), 1.0f))));
            EXPECT_LT(bent, is_hat ? 36 : 51) << clip->name << ' ' << track.bone;
        }
    EXPECT_GT(bones, 0);
}
