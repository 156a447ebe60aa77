// Bones: clips, modifiers, and what follows them.
#include "scene/skeleton.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// A quarter turn in radians. Angles are divided by it below, so the tables speak of 1 for an arm
// raised upright and -1 for one hanging down.
constexpr float QUARTER = 1.5707963f;

glm::quat about_z(float angle) { return glm::angleAxis(angle, glm::vec3(0, 0, 1)); }

// An arm of two bones, each one long, that lies along x.
std::shared_ptr<const Rig> arm() {
    // Each bone has a name, the index of its parent, with -1 for none, and its rest. The lower one
    // sits 1 along x from the upper. glm takes the w of a quaternion first, so {1, 0, 0, 0} is no
    // turn.
    return std::make_shared<const Rig>(
        std::vector<Rig::Bone>{{"upper", -1, {}}, {"lower", 0, {{1, 0, 0}, {1, 0, 0, 0}}}});
}

// Turns the upper bone evenly from one angle to another in a second.
std::shared_ptr<const Clip> swing(std::string name, float from, float to) {
    auto clip = std::make_shared<Clip>();
    clip->name = std::move(name);
    clip->length = 1;
    Clip::Track track{"upper", Clip::Track::TURN, false, {0, 1}, {}};
    for (const float angle : {from, to}) {
        const glm::quat turn = about_z(angle);
        // Keys are stored as x, y, z, w, unlike the order of glm's constructor.
        track.values.emplace_back(turn.x, turn.y, turn.z, turn.w);
    }
    // A track for a bone that the rig lacks must be passed over without spoiling the rest of the
    // clip.
    clip->tracks = {track, {"tail", Clip::Track::SCALE, true, {0}, {glm::vec4(9)}}};  // this body has none
    return clip;
}

// A scene with one arm and three clips. The order of the members matters: the skeleton is made in
// the scene, and the reference to its player is taken from the skeleton, before the constructor's
// body adds the clips.
struct Stage {
    Stage() {
        arm_bones.clips.add_library("", {swing("raise", 0, QUARTER), swing("held", QUARTER, QUARTER)});
        arm_bones.clips.add_library("shared", {swing("lower", 0, -QUARTER)});
    }
    // How far the arm is raised, in quarter turns.
    float raised() const {
        // The lower bone begins at the tip of the upper one, so the direction to its origin is the
        // angle of the upper bone.
        const glm::vec3 way(arm_bones.place(1)[3]);
        return std::atan2(way.y, way.x) / QUARTER;
    }
    Scene scene;
    Skeleton& arm_bones = scene.root().make<Skeleton>(arm());
    ClipPlayer& clips = arm_bones.clips;
};

}  // namespace

TEST(Skeleton, PlaysClips) {
    struct Case {
        const char* story;
        const char* clip;
        ClipPlayer::How how;
        std::vector<float> raised;  // after each 0.4 s
    };
    // Each clip lasts 1 s. After 1.2 s a looping one is at 0.2, while one that plays once stays at
    // its end. Backwards it starts at the end: 1 - 0.4 = 0.6.
    const Case cases[] = {
        {"once", "raise", {}, {0.4f, 0.8f, 1, 1}},
        {"again and again", "raise", {.loops = true}, {0.4f, 0.8f, 0.2f, 0.6f}},
        {"slower", "raise", {.speed = 0.5f}, {0.2f, 0.4f, 0.6f, 0.8f}},
        {"backwards", "raise", {.speed = -1}, {0.6f, 0.2f, 0, 0}},
        {"from a library", "shared/lower", {}, {-0.4f, -0.8f, -1, -1}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.story);
        Stage stage;
        std::vector<std::string> ends;
        stage.clips.ended.connect([&](const std::string& name) { ends.push_back(name); });
        ASSERT_TRUE(stage.clips.play(c.clip, c.how));
        for (const float wanted : c.raised) {
            stage.scene.frame(0.4);
            EXPECT_NEAR(stage.raised(), wanted, 1e-3f);
        }
        // The same pose twice at the end means that the clip has run out. It must then have told
        // so just once, and its name is still the current one.
        const bool over = c.raised[2] == c.raised[3];
        EXPECT_EQ(ends.size(), over ? 1u : 0u);
        EXPECT_EQ(stage.clips.playing(), !over);
        EXPECT_EQ(stage.clips.current(), c.clip);
    }
}

TEST(Skeleton, LeadsOneClipIntoTheNext) {
    Stage stage;
    EXPECT_THAT(stage.clips.names(), ElementsAre("raise", "held", "shared/lower"));
    EXPECT_EQ(stage.clips.length("shared/lower"), 1);
    // A clip in a named library is found only by its full name, not by its own name or the
    // library's alone.
    EXPECT_FALSE(stage.clips.play("lower"));
    EXPECT_FALSE(stage.clips.play("shared"));

    stage.clips.play("held", {.blend = 1});  // out of nothing it comes at once
    stage.scene.frame(0);
    EXPECT_NEAR(stage.raised(), 1, 1e-3f);
    // Speed 0 holds the new clip at its start, angle 0, so only the blend moves the arm: after
    // 0.25 of 0.5 s it is half way from 1 to 0.
    stage.clips.play("shared/lower", {.blend = 0.5f, .speed = 0});
    stage.scene.frame(0.25);
    EXPECT_NEAR(stage.raised(), 0.5f, 1e-3f);  // half of each
    stage.scene.frame(0.25);
    EXPECT_NEAR(stage.raised(), 0, 1e-3f);

    stage.clips.play("shared/lower", {.speed = 1});  // goes on from where it is
    stage.scene.frame(0.5);
    EXPECT_NEAR(stage.raised(), -0.5f, 1e-3f);
    stage.clips.pause();
    stage.scene.frame(0.5);
    EXPECT_NEAR(stage.raised(), -0.5f, 1e-3f);
    // While paused, seeking still changes the pose at the next frame, and time does not run on
    // from there. After resuming, 0.1 s leads from 0.2 to 0.3.
    stage.clips.seek(0.2f);
    stage.scene.frame(0.5);
    EXPECT_NEAR(stage.raised(), -0.2f, 1e-3f);
    stage.clips.resume();
    stage.scene.frame(0.1);
    EXPECT_NEAR(stage.raised(), -0.3f, 1e-3f);

    // A clip can be looked into without playing it.
    const auto turn = stage.clips.find("raise")->turn_of("upper", 0.5f);
    ASSERT_TRUE(turn);
    EXPECT_NEAR(glm::angle(*turn), QUARTER / 2, 1e-3f);
    // The clip has no track for this bone, so there is no turn to give.
    EXPECT_FALSE(stage.clips.find("raise")->turn_of("lower", 0.5f));
}

TEST(Skeleton, IsChangedByModifiersInTheirOrder) {
    // Makes a modifier of any function, so that each case can be written where it is used.
    struct Bend final : BoneModifier {
        explicit Bend(std::function<void(Skeleton&)> what) : bend(std::move(what)) {}
        void change(Skeleton& skeleton, double) override { bend(skeleton); }
        std::function<void(Skeleton&)> bend;
    };
    Stage stage;
    stage.clips.play("held");
    stage.clips.pause();
    const auto lay_down = std::make_shared<Bend>([](Skeleton& bones) { bones.set_turn(0, about_z(0)); });
    const auto lift = std::make_shared<Bend>(
        [](Skeleton& bones) { bones.set_place(0, glm::translate(glm::mat4(1), {0, 0, 1}) * bones.place(0)); });
    // The lift comes first, then the turn is laid flat. Setting the turn must keep the height that
    // the first modifier gave, or the hand would not end at z = 1.
    stage.arm_bones.add_modifier(lift);
    stage.arm_bones.add_modifier(lay_down);
    // A node that follows the bone. For a name the rig lacks there is none.
    BoneNode* const hand = stage.arm_bones.hold("lower");
    ASSERT_TRUE(hand);
    EXPECT_FALSE(stage.arm_bones.hold("tail"));
    // Each frame begins anew with the clip, also while it is paused.
    for (int i = 0; i < 3; ++i) stage.scene.frame(0.1);
    // Still at height 1 after three frames: if a frame went on from the last pose, the lift would
    // add up to 3.
    EXPECT_LT(glm::distance(hand->world_position(), {1, 0, 1}), 1e-5f);
    stage.arm_bones.remove_modifier(*lay_down);
    stage.scene.frame(0.1);
    // Without the flattening the clip's upright arm shows again, still lifted by 1.
    EXPECT_LT(glm::distance(hand->world_position(), {0, 1, 1}), 1e-5f);

    // A stretch along an axis of the skeleton shears what is turned, and carries what hangs on it.
    stage.arm_bones.remove_modifier(*lift);
    stage.arm_bones.add_modifier(std::make_shared<Bend>([](Skeleton& bones) {
        bones.set_turn(0, about_z(QUARTER / 2));
        bones.set_place(0, glm::scale(glm::mat4(1), {1, 3, 1}) * bones.place(0));
    }));
    stage.scene.frame(0.1);
    const float half = std::sqrt(0.5f);
    // Turned by an eighth, the lower bone begins at (0.707, 0.707, 0). The stretch makes its y
    // three times as large.
    EXPECT_LT(glm::distance(hand->world_position(), {half, half * 3, 0}), 1e-5f);
    stage.arm_bones.set_frozen(true);
    stage.clips.resume();
    // A frozen skeleton keeps its pose, even with the clip resumed.
    stage.scene.frame(0.5);
    EXPECT_LT(glm::distance(hand->world_position(), {half, half * 3, 0}), 1e-5f);
}
