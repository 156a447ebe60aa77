// Models with bones and clips of their own, carried about as bodies carry them.
#include <gmock/gmock.h>

#include "client/models/item_jitter.h"
#include "client/models/model_parts.h"
#include "client/models/models.h"
#include "scene/scene.h"
#include "scene/skeleton.h"

namespace {

// Sets creatures into a scene and moves them frame by frame. carry changes nothing but the
// position, so a model has to find out from that alone how fast it goes and which clip fits.
class AnimalsTest : public testing::Test {
protected:
    Node3D& animal(const std::string& name) { return scene.root().add(Models::make("creatures/" + name, {})); }
    void carry(Node3D& animal, float speed, double seconds) {
        constexpr double FRAME = 1.0 / 60;
        // The half frame at the end keeps rounding from dropping or adding a step: 0.15 seconds
        // are 9 frames, and 1.0 / 60 is exactly one.
        for (double at = FRAME; at < seconds + FRAME / 2; at += FRAME) {
            animal.set_position(animal.position() + glm::vec3(0, 0, speed * FRAME));
            scene.frame(FRAME);
        }
    }
    // Gives the first skeleton of the walk, or null if there is none. clips doesn't check for
    // that, so it is only for creatures with bones.
    static Skeleton* skeleton(Node3D& animal) {
        Skeleton* found = nullptr;
        animal.walk([&](Node& node) {
            if (!found) found = dynamic_cast<Skeleton*>(&node);
            return !found;
        });
        return found;
    }
    static ClipPlayer& clips(Node3D& animal) { return skeleton(animal)->clips; }

    Scene scene;
};

}  // namespace

TEST_F(AnimalsTest, WalkOrRunAsFastAsTheyGetAlong) {
    // The ram changes from walking to running somewhere between 2.5 and 2.7, while the cat still
    // walks at 4: the limit belongs to the creature.
    const struct {
        const char* name;
        float speed;
        const char* clip;
    } cases[] = {{"ram", 2.5f, "Walk"}, {"ram", 2.7f, "Run"}, {"cat", 4, "Walk"}};
    for (const auto& c : cases) {
        Node3D& one = animal(c.name);
        carry(one, c.speed, 1);
        EXPECT_EQ(clips(one).current(), c.clip) << c.name << ' ' << c.speed;
        // After 0.15 seconds of standing the clip still goes on, after 0.3 it has given way to
        // Idle. This keeps short gaps in the movement from breaking the gait.
        carry(one, 0, 0.15);
        EXPECT_EQ(clips(one).current(), c.clip) << "a pause between two steps";
        carry(one, 0, 0.15);
        EXPECT_EQ(clips(one).current(), "Idle");
    }
}

TEST_F(AnimalsTest, StandOnTheirFeetWhileTheyWalkOn) {
    const struct {
        const char* name;
        float speed, size;
    } cases[] = {{"ram", 3.45f, 1}, {"ram", 1.7f, 1}, {"ram", 5.75f, 1}, {"ram", 3.45f, 0.5f},
                 {"cat", 3.45f, 1}, {"cat", 1.7f, 1}, {"cat", 5.75f, 1}};
    for (const auto& c : cases) {
        Node3D& one = animal(c.name);
        one.set_scale(c.size);
        carry(one, c.speed, 2);
        const Skeleton& bones = *skeleton(one);
        float farthest = 0;
        for (const char* const foot : {"LeftFoot", "RightFoot", "LeftHand", "RightHand"}) {
            const int bone = bones.bone(foot);
            // The last column of the bone's matrix is its origin, brought into the world here. It
            // is a function because each frame moves the foot.
            const auto at = [&] { return bones.to_world(glm::vec3(bones.place(bone)[3])); };
            // Starts higher than the foot comes. One second of steps then finds the height at
            // which it rests.
            float rests_at = 9;
            for (int i = 0; i < 60; ++i) carry(one, c.speed, 1.0 / 60), rests_at = std::min(rests_at, at().y);
            std::optional<float> stands_at;
            for (int i = 0; i < 60; ++i) {
                carry(one, c.speed, 1.0 / 60);
                // A foot within a centimetre of its lowest height, scaled with the creature,
                // counts as standing. Where it came down is remembered, and how far it slides from
                // there is measured. Lifting it forgets the place, so slips of different steps
                // don't add up.
                if (at().y > rests_at + 0.01f * c.size)
                    stands_at.reset();
                else if (!stands_at)
                    stands_at = at().z;
                else
                    farthest = std::max(farthest, std::abs(at().z - *stands_at));
            }
        }
        EXPECT_LT(farthest, 0.1f) << c.name << " at " << c.speed << ", as large as " << c.size;
    }
}

TEST_F(AnimalsTest, GrazeNowAndThen) {
    Node3D& ram = animal("ram");
    std::vector<std::string> seen;
    // 35 seconds of standing, looked at every half second. Only changes of the clip are noted.
    for (int i = 0; i < 70; ++i) {
        carry(ram, 0, 0.5);
        if (seen.empty() || seen.back() != clips(ram).current()) seen.push_back(clips(ram).current());
    }
    // Idle is asked for twice and needs two entries, so the ram must have come back to it after
    // something else.
    EXPECT_THAT(seen, testing::IsSupersetOf({"Idle", "Idle_Eating", "Idle"}));
}

TEST_F(AnimalsTest, ButtBeforeTheyGoOn) {
    Node3D& ram = animal("ram");
    carry(ram, 2, 0.5);
    auto& acts = *ram.offers<ModelParts::Acts>();
    acts.play_attack();
    // The ram is still being moved, but the blow goes first. 0.9 seconds after it began the walk
    // is back, whereas death stays however far the body is carried.
    carry(ram, 2, 0.3);
    EXPECT_EQ(clips(ram).current(), "Headbutt");
    carry(ram, 2, 0.6);
    EXPECT_EQ(clips(ram).current(), "Walk");
    acts.play_death();
    carry(ram, 2, 2);
    EXPECT_EQ(clips(ram).current(), "Death");

    Node3D& cat = animal("cat");
    cat.offers<ModelParts::Acts>()->play_attack();
    carry(cat, 2, 0.5);
    EXPECT_EQ(clips(cat).current(), "Walk") << "it knows no blow";
}

TEST_F(AnimalsTest, KeepStillForAPicture) {
    auto made = Models::make("creatures/pigeon", {});
    // The mark is set before the model enters the scene, so it already holds at the first frame.
    made->marks.set(ItemJitter::HOLDS_STILL, true);
    Node3D& pigeon = scene.root().add(std::move(made));
    carry(pigeon, 3, 2);
    const auto& body = *pigeon.child<Node3D>("Body");
    // This is the place of the body within the pigeon, not of the pigeon itself, which carry has
    // moved by 6.
    EXPECT_EQ(body.position(), glm::vec3(0));
    EXPECT_FLOAT_EQ(body.turn().y, glm::radians(-65.0f));
    EXPECT_EQ(clips(pigeon).current(), "Sit");
    EXPECT_EQ(clips(pigeon).at(), 0);
}

TEST_F(AnimalsTest, HangInTheAir) {
    Node3D& dragon = animal("little_dragon");
    const Box box = dragon.bounds();
    EXPECT_NEAR(box.low.y, 0.55f, 0.001f);
    EXPECT_NEAR(box.centre().x, 0, 0.001f);
    // The height counts from the ground, not from the lowest point of the body, so the 0.55 of air
    // below belongs to it.
    EXPECT_FLOAT_EQ(dragon.offers<ModelParts::Tall>()->height(), box.high.y);
    dragon.offers<ModelParts::Acts>()->play_attack();
    carry(dragon, 0, 0.2);
    EXPECT_EQ(clips(dragon).current(), "DragonArmature|Dragon_Attack");
    carry(dragon, 0, 1);
    EXPECT_EQ(clips(dragon).current(), "DragonArmature|Dragon_Flying");
}
