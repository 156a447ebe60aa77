// What bodies with bones are made of: their pieces, their clips, and what bends them.
#include <thread>

#include <gmock/gmock.h>

#include "client/rigged/body_set.h"
#include "core/json.h"
#include "scene/scene.h"
#include "small_sets.h"

namespace {

class BonesTest : public testing::Test {
protected:
    BonesTest() { SmallSets::lay_out(); }
    Scene scene;
};

}  // namespace

TEST_F(BonesTest, ArePartOfOnePiece) {
    const std::pair<const char*, BodyParts::Piece> cases[] = {
        {"Neck", BodyParts::HEAD},         {"LeftEyeLid", BodyParts::HEAD},  {"HairOverHips", BodyParts::HEAD},
        {"LeftUpperLeg", BodyParts::LEGS}, {"mixamo:Hips", BodyParts::LEGS}, {"Spine", BodyParts::TORSO},
        {"LeftHand", BodyParts::TORSO}};
    for (const auto& [bone, piece] : cases) EXPECT_EQ(BodyParts::piece_of_bone(bone), piece) << bone;
}

TEST_F(BonesTest, CutTheirMeshIntoPieces) {
    const Rig rig({{"Head", -1, {}}, {"Spine", -1, {}}, {"Hips", -1, {}}});
    Surface surface;
    for (int corner = 0; corner < 6; ++corner) {
        surface.positions.emplace_back(corner, 0, 0);
        const auto bone = static_cast<std::uint16_t>(corner / 2);
        surface.bones.insert(surface.bones.end(), {bone, 1, 0, 0});
        surface.weights.insert(surface.weights.end(), {0.5f, 0.5f, 0, 0});
    }
    // Two corners decide; three that differ leave it to the torso.
    surface.indices = {0, 1, 4, 5, 4, 0, 1, 3, 5};
    const BodyParts::Pieces pieces = BodyParts::split(Mesh(surface), rig);
    const auto corners = [&](BodyParts::Piece piece) {
        std::vector<float> at;
        const Surface& own = pieces[piece]->surfaces().at(0);
        for (const std::uint32_t index : own.indices) at.push_back(own.positions[index].x);
        return at;
    };
    EXPECT_THAT(corners(BodyParts::HEAD), testing::ElementsAre(0, 1, 4));
    EXPECT_THAT(corners(BodyParts::LEGS), testing::ElementsAre(5, 4, 0));
    EXPECT_THAT(corners(BodyParts::TORSO), testing::ElementsAre(1, 3, 5));
}

TEST_F(BonesTest, FindTheirClipsByAnythingButSpelling) {
    const std::pair<const char*, const char*> same[] = {
        {"Run 2", "run_02"}, {"Casual Walk", "Casual_Walk"}, {"--Idle 3!", "idle 003"}, {"Run 10", "run-10"}};
    for (const auto& [a, b] : same) EXPECT_EQ(BodyClips::matching(a), BodyClips::matching(b)) << a;
    EXPECT_NE(BodyClips::matching("Run 10"), BodyClips::matching("Run 1"));
    EXPECT_NE(BodyClips::matching("Idle"), BodyClips::matching("Idle 3"));

    const auto twig = BodySets::get("twig"), wyrm = BodySets::get("wyrm");
    ASSERT_TRUE(twig && wyrm);
    EXPECT_EQ(twig->clips.name(BodyClip::RUN), "shared/Run_02");
    EXPECT_EQ(twig->clips.name(BodyClip::SWIM), "shared/Swim_Fwd") << "which it doesn't name";
    EXPECT_EQ(wyrm->clips.name(BodyClip::ATTACK), "Bite");
    EXPECT_FALSE(wyrm->clips.has(BodyClip::SIT));
}

TEST_F(BonesTest, PlayWhatTheBodyDoes) {
    BodyClips clips;
    clips.names.fill("any");
    const struct {
        const char* story;
        Doing doing;
        std::optional<ClipChoice> clip;
    } cases[] = {
        {"a blow plays to its end", {.acts = true, .moves = true}, std::nullopt},
        {"a small body takes quick steps", {.moves = true, .cadence = 2}, ClipChoice{BodyClip::WALK, 3.2f}},
        {"it runs", {.talks = true, .moves = true, .runs = true}, ClipChoice{BodyClip::RUN, 1.25f}},
        {"wings do the moving", {.moves = true, .flies = true}, ClipChoice{BodyClip::IDLE}},
        {"it walks into the water", {.in_water = 0.2f, .swims = true, .moves = true}, ClipChoice{BodyClip::WALK, 1.6f}},
        {"it swims", {.in_water = 1, .swims = true, .moves = true}, ClipChoice{BodyClip::SWIM, 1.8f, 0.25f}},
        {"it treads water", {.in_water = 1, .swims = true, .treads = true}, ClipChoice{BodyClip::SWIM, 1.08f, 0.25f}},
        {"it climbs out", {.in_water = 0.9f, .moves = true, .cadence = 2}, ClipChoice{BodyClip::WALK, 1.6f, 0.24f}},
        {"it talks on a seat", {.sits = true, .talks = true}, ClipChoice{BodyClip::SIT_TALK}},
        {"it talks", {.talks = true}, ClipChoice{BodyClip::TALK}},
    };
    for (const auto& c : cases) {
        const auto clip = clip_for(c.doing, clips);
        ASSERT_EQ(clip.has_value(), c.clip.has_value()) << c.story;
        if (!clip) continue;
        EXPECT_EQ(clip->clip, c.clip->clip) << c.story;
        EXPECT_FLOAT_EQ(clip->speed, c.clip->speed) << c.story;
        EXPECT_FLOAT_EQ(clip->blend, c.clip->blend) << c.story;
    }
    clips.names[static_cast<std::size_t>(BodyClip::SIT_TALK)].clear();
    EXPECT_EQ(clip_for({.sits = true, .talks = true}, clips)->clip, BodyClip::SIT);
}

TEST_F(BonesTest, AreBentByTheirStance) {
    const auto bones = std::make_shared<const Rig>(
        std::vector<Rig::Bone>{{"Spine", -1, {}}, {"Head", 0, {{0, 1, 0}}}, {"LeftShoulder", 0, {}}});
    const auto tip = [&](const char* bends, const char* bone, const glm::vec3& of) {
        Skeleton skeleton(bones);
        Posture(*bones, Posture::resolve(*Json::read(bends))).change(skeleton, 0);
        return glm::vec3(skeleton.place(skeleton.bone(bone)) * glm::vec4(of, 1));
    };
    const struct {
        const char* bends;
        const char* bone;
        glm::vec3 of, at;
    } cases[] = {
        {R"({"Head": 90})", "Head", {0, 1, 0}, {0, 1, -1}},               // it looks up
        {R"({"Spine": -90, "Head": 90})", "Head", {0, 1, 0}, {0, 1, 1}},  // bends add up
        {R"({"shoulders": 90})", "LeftShoulder", {0, 0, 1}, {1, 0, 0}},
        {R"({"neck": 1.5, "Spine": 0, "Tail": 30})", "Head", {0, 0, 0}, {0, 1.5f, 0}},
        {R"("nobody-knows")", "Head", {0, 1, 0}, {0, 2, 0}},
    };
    for (const auto& c : cases) EXPECT_LT(glm::distance(tip(c.bends, c.bone, c.of), c.at), 1e-5f) << c.bends;
}

TEST_F(BonesTest, BreatheAndBeatTheirWings) {
    EXPECT_NEAR(RestPose::breath_at(1.05f), 0.5f, 1e-5f);
    EXPECT_NEAR(RestPose::breath_at(2.1f), 1, 1e-5f);

    const auto twig = BodySets::get("twig");
    const std::unique_ptr<Node3D> body = twig->model->make();
    Skeleton& skeleton = *body->first<Skeleton>();
    RestPose rest(skeleton.rig(), twig->lying_legs, twig->sleeping_arms, 2);
    rest.change(skeleton, 2.1);
    const auto deep = [&](const char* bone) { return skeleton.place(skeleton.bone(bone))[2].z; };
    EXPECT_NEAR(deep("Chest"), 1.18f, 1e-4f);
    EXPECT_NEAR(deep("UpperChest"), 1, 1e-4f);
    EXPECT_NE(skeleton.in_parent(skeleton.bone("RightUpperLeg"))[1].z, 0) << "as the clip has it";

    const auto wyrm = BodySets::get("wyrm");
    const std::unique_ptr<Node3D> beast = wyrm->model->make();
    Skeleton& bones = *beast->first<Skeleton>();
    WingBeat wings(bones.rig(), wyrm->measures.wings);
    wings.change(bones, 0.25 / 0.9);
    EXPECT_NEAR(bones.in_parent(bones.bone("LeftWing"))[0].y, std::sin(glm::radians(28.0f)), 1e-4f);
    EXPECT_NEAR(bones.in_parent(bones.bone("RightWing"))[0].y, -std::sin(glm::radians(28.0f)), 1e-4f);
}

TEST_F(BonesTest, ComeBesideTheFrames) {
    EXPECT_FALSE(BodySets::available("nobody"));
    EXPECT_FALSE(BodySets::prepare("nobody", scene.root()));
    const auto is_ready = BodySets::prepare("bough", scene.root());
    ASSERT_TRUE(is_ready);
    for (int frame = 0; frame < 500 && !is_ready(); ++frame) {
        scene.frame(0.01);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(is_ready());
    EXPECT_EQ(BodySets::get("bough"), BodySets::get("bough")) << "read once";
    EXPECT_FALSE(BodySets::prepare("bough", scene.root()));

    EXPECT_TRUE(BodySets::available("husk"));
    EXPECT_EQ(BodySets::get("husk"), nullptr);
    EXPECT_FALSE(BodySets::available("husk")) << "nobody tries again";
}
