// People and creatures with bones, as the area leads them.
#include <thread>

#include <gmock/gmock.h>

#include "client/bodies/entity_models.h"
#include "client/bodies/overhead.h"
#include "client/bodies/person_node.h"
#include "client/models/face_catalogue.h"
#include "client/rigged/rigged_model.h"
#include "core/clock.h"
#include "core/json.h"
#include "rules/things/kinds.h"
#include "scene/scene.h"
#include "small_sets.h"

namespace {

// The characters "twig", "bough", "husk" and "braids" have the same id as their set, which
// change() relies on. "tall" and "small" wear the set of "braids" at 1.5 and 0.6 times the height,
// and "none" names no set at all.
const char* const FACES =
    R"({"characters": [{"id": "twig", "set": "twig"}, {"id": "bough", "set": "bough", "height": 1.5},
                                              {"id": "husk", "set": "husk"}, {"id": "braids", "set": "braids"},
                                              {"id": "tall", "set": "braids", "height": 1.5},
                                              {"id": "small", "set": "braids", "height": 0.6}, {"id": "none"}],
                              "shirts": [{"id": "red", "hex": "ff0000"}, {"id": "blue", "hex": "0000ff"}],
                              "pants": [{"id": "green", "hex": "00ff00"}]})";
// "dragon", "wader" and "flier" share the set "wyrm", so they differ in their rules and not in
// their bones. The "formScale" of 0.5 on the dragon is what doubles its steps when a person wears
// it, and "formColours" on the drake says which parts take the wearer's colours.
const char* const KINDS = R"({"kinds": {
    "player": {},
    "dragon": {"family": "creature", "speed": 3, "hpMax": 9, "bodySet": "wyrm", "model": "creatures/dragon",
               "formScale": 0.5},
    "drake": {"family": "creature", "speed": 3, "bodySet": "drake", "model": "creatures/dragon",
              "formColours": {"primary": ["coat"], "secondary": ["markings"], "flame": ["fire"]}},
    "great-dragon": {"family": "creature", "speed": 3, "bodySet": "fire-dragon", "model": "creatures/dragon",
                     "height": 2.5, "formScale": 0.4},
    "hound": {"family": "creature", "speed": 3, "bodySet": "fire-hound", "model": "creatures/dragon", "height": 0.7},
    "wader": {"family": "creature", "speed": 3, "swims": true, "bodySet": "wyrm", "model": "creatures/dragon"},
    "flier": {"family": "creature", "speed": 3, "flies": true, "bodySet": "wyrm", "model": "creatures/dragon",
              "familiar": {"scale": 0.5}}},
  "standIns": {"player": {"standIn": "person"}}})";

// A scene driven by a clock that moves only when a test moves it, so positions and clip times can
// be checked as exact numbers. The members are built first, in their declared order, and then the
// constructor lays out the small sets, before a test makes its first body.
class RiggedBodiesTest : public testing::Test {
protected:
    RiggedBodiesTest() { SmallSets::lay_out(); }

    // Makes a body through the same factory for people and creatures and hands it to the scene's
    // root, which keeps it. The cast throws if the node isn't a T, so creatures have to be asked
    // for as EntityNode. Two bodies of one kind get the same id.
    template <class T = PersonNode>
    T& body(const std::string& kind, const char* character = "twig", bool familiar = false) {
        EntityLook look;
        look.id = "body-" + kind;
        look.kind = kind;
        look.familiar = familiar;
        look.appearance = picks(character);
        auto& node = dynamic_cast<T&>(scene.root().add(EntityModels::make(look)));
        // The tests count their distances from this cell, so a body has to stand there before it
        // is given a target.
        node.snap_to_cell({0, 0});
        return node;
    }
    static Appearance picks(const char* character, const char* shirt = "red") {
        Appearance appearance;
        appearance.read(Value::object({{"character", character}, {"shirt", shirt}, {"pants", "green"}}));
        return appearance;
    }
    // Runs whole frames, the clock first and then the scene, so that a frame sees the time it ends
    // at. The half frame of slack keeps rounding from dropping the last one: 0.1 s at 0.05 gives
    // frames at 0.05 and 0.1, since the limit is 0.125.
    void pass(double seconds, double frame = 0.05) {
        for (double at = frame; at < seconds + frame / 2; at += frame) {
            clock.advance_us(static_cast<std::int64_t>(frame * 1e6));
            scene.frame(frame);
        }
    }
    // Its bones may have to be read first.
    Node& shape(PersonNode& of, const std::string& form, bool on_wing = false) {
        of.set_form(form, on_wing);
        for (int i = 0; i < 500 && !of.find("Form"); ++i) {
            pass(0.01, 0.01);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return *of.find("Form");
    }
    // Its new body may have to be read first.
    void change(PersonNode& person, const char* character, const char* shirt = "red") {
        person.set_appearance(picks(character, shirt));
        // The model is looked up anew in each round, because a change of body puts another one in
        // its place. A reference taken before the loop could outlive its model.
        for (int i = 0; i < 500 && model(person).set().name != character; ++i) {
            pass(0.01, 0.01);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_EQ(model(person).set().name, character);
    }
    // How far a foot that stands slides, while its body goes so many cells a second.
    float slides(EntityNode& body, const Node& drawn, const char* foot, float stands_below, float pace) {
        const Skeleton& bones = skeleton(drawn);
        std::optional<glm::vec3> stood;
        int steps = 0;
        float slid = 0;
        for (int frame = 0; frame < 300; ++frame) {
            // The target runs ahead of the body, so it doesn't stop for want of a goal. At a pace
            // of 5, frame 0 aims at cell 1 and frame 30 at cell 3: half a second makes 2.5 cells,
            // cut to 2, and one more.
            body.set_target_cell({static_cast<int>(static_cast<float>(frame) / 60 * pace) + 1, 0});
            pass(1 / 60.0, 1 / 60.0);
            const glm::vec3 at = bones.to_world(glm::vec3(bones.place(bones.bone(foot))[3]));
            // A lifted foot forgets where it stood, so the next touch starts a new measurement.
            // The first second is left out, as the body is still getting into its stride then.
            if (at.y > stands_below || frame < 60) {
                stood.reset();
                continue;
            }
            if (!stood) stood = at, ++steps;
            slid = std::max(slid, std::abs(at.x - stood->x));
        }
        // Without this, a foot that never came low enough would return a slide of 0 and pass.
        EXPECT_GT(steps, 3) << foot;
        return slid;
    }
    // This and the helpers below need a body with a RiggedModel under it. For bodies that may have
    // none, the tests ask first<RiggedModel>() themselves.
    static RiggedModel& model(const Node& of) { return *of.first<RiggedModel>(); }
    static Skeleton& skeleton(const Node& of) { return model(of).skeleton(); }
    static const std::string& clip(const Node& of) { return model(of).current_clip(); }
    static bool shows_shadow(const Node& of) { return of.find("shadow")->visible(); }

    // Declared ahead of the scene, so it is there before the scene is built and is still there
    // while the scene and its bodies are taken down.
    Clock::ByHand clock;
    Scene scene;
    const FaceCatalogue::Instead faces{*Json::read(FACES)};
    const Kinds::Instead kinds{*Json::read(KINDS)};
};

}  // namespace

TEST_F(RiggedBodiesTest, AreDrawnWhereTheirBodiesCanBeRead) {
    EXPECT_TRUE(body("player").first<RiggedModel>());
    EXPECT_FALSE(body("player", "husk").first<RiggedModel>()) << "a simple body stands in for a broken one";
    EXPECT_FALSE(body("player", "none").first<RiggedModel>());
    EXPECT_FALSE(dynamic_cast<PersonNode*>(&body<EntityNode>("dragon"))) << "whoever looks for people finds no dragon";
}

// The speed of the clip must follow both the pace and the size of the body. At 5 cells a second,
// 0.1 s brings the twig to 0.5. The bough is 1.5 times as tall and takes longer steps, so its clip
// runs at 1.6 / 1.5, about 1.07.
TEST_F(RiggedBodiesTest, StepAsQuicklyAsTheyGetOn) {
    PersonNode &twig = body("player"), &bough = body("player", "bough");
    EXPECT_NEAR(model(twig).bounds().high.y, 2, 0.01f);
    EXPECT_NEAR(model(bough).bounds().high.y, 2 * 2 * 1.5f, 0.01f) << "its model is half as tall";
    for (PersonNode* const one : {&twig, &bough}) one->set_target_cell({1, 0});
    pass(0.1);
    EXPECT_EQ(clip(twig), "shared/Walk");
    EXPECT_NEAR(twig.position().x, 0.5f, 0.001f);
    EXPECT_NEAR(skeleton(twig).clips.speed(), 1.6f, 0.01f);
    EXPECT_NEAR(skeleton(bough).clips.speed(), 1.6f / 1.5f, 0.01f);
    twig.set_running(true);
    twig.set_target_cell({2, 0});
    pass(0.1);
    EXPECT_EQ(clip(twig), "shared/Run_02");
    EXPECT_NEAR(skeleton(twig).clips.speed(), 1.25f, 0.01f);
    // At most 1.5 cells were left when it began to run, which takes under 0.2 s at 8 cells a
    // second, so by now it has long arrived.
    pass(0.5);
    EXPECT_EQ(clip(twig), "shared/Idle 3");
}

// Each step's news comes so much later than it was taken.
TEST_F(RiggedBodiesTest, WalkOnWhileNewsOfThemIsLate) {
    // Each fifth step is 0.2 s late. For the person, whose steps are 0.2 s apart, step 3 comes at
    // 0.6 s and step 4 at 1.0 s instead of 0.8 s. It must go on walking through that gap of 0.4 s.
    const double late[] = {0, 0, 0, 0, 0.2, 0, 0, 0, 0, 0.2, 0, 0, 0, 0, 0.2};
    PersonNode& person = body("player");
    person.set_following(true);
    EntityNode& dragon = body<EntityNode>("dragon");
    for (const auto& [walker, pace] : {std::pair<EntityNode*, double>(&person, 5), {&dragon, 3}}) {
        std::string clips;
        double now = 0;
        for (int step = 0; step < static_cast<int>(std::size(late)); ++step) {
            do {
                now += 0.01;
                pass(0.01, 0.01);
                // A clip is added when it differs from the last one noted, so a walk without a
                // break leaves one name. A halt between two steps would add the idle clip and then
                // the walk again. Step 0 is left out, because the body still stands idle then.
                if (step > 0 && !clips.ends_with(clip(*walker))) clips += " " + clip(*walker);
            } while (now < step / pace + late[step]);
            walker->set_target_cell({step + 1, 0});
        }
        EXPECT_EQ(clips, walker == &person ? " shared/Walk" : " Walk");
    }
}

TEST_F(RiggedBodiesTest, SlideOnNoFoot) {
    if (!BodySets::available("braids")) GTEST_SKIP() << "this build fetches its people";
    const struct {
        const char* character;
        bool runs;
        float pace;
    } cases[] = {{"braids", false, 1}, {"braids", false, 0.5f}, {"braids", true, 1}, {"tall", false, 1},
                 {"tall", true, 1},    {"small", false, 1},     {"small", true, 1}};
    for (const auto& c : cases) {
        PersonNode& person = body("player", c.character);
        person.set_running(c.runs);
        person.set_status_pace(c.pace);
        person.set_following(true);
        // The height under which toes count as standing grows with the body: 0.045 for one that is
        // 1.9 tall, and 0.0675 for one of 2.85. A fixed limit would miss the steps of tall people
        // and catch the swinging feet of small ones.
        const float stands_below = 0.045f * model(person).bounds().high.y / 1.9f;
        EXPECT_LT(slides(person, person, "LeftToes", stands_below, (c.runs ? 8.0f : 5.0f) * c.pace), 0.1f)
            << c.character << (c.runs ? " runs" : " walks") << " at a pace of " << c.pace;
        // The next case makes a body with the same id at the same cell, so this one leaves the
        // scene first.
        person.free_now();
    }
}

TEST_F(RiggedBodiesTest, SlideOnNoPaw) {
    if (!BodySets::available("fire-dragon")) GTEST_SKIP() << "this build comes without the real beasts";
    const struct {
        const char* kind;
        bool is_worn;
        // Worn shapes move at the pace of a person, wild ones at the 3 cells a second of their
        // kind. The pace picks the gait: 8 runs at full pace, 5 walks at full pace, and 2.5 walks
        // at a status pace of 0.5.
        float pace;
    } cases[] = {
        {"great-dragon", false, 3}, {"great-dragon", true, 5}, {"great-dragon", true, 8}, {"great-dragon", true, 2.5f},
        {"hound", false, 3},        {"hound", true, 5},        {"hound", true, 8}};
    for (const auto& c : cases)
        for (const char* const foot : {"LeftFoot", "RightHand"}) {
            EntityNode& who = body<EntityNode>(c.is_worn ? "player" : c.kind);
            if (auto* const player = dynamic_cast<PersonNode*>(&who)) {
                player->set_running(c.pace > 5);
                player->set_status_pace(std::min(c.pace / 5, 1.0f));
                player->set_following(true);
                shape(*player, c.kind);
            }
            // Half a second at rest, so that the height of the foot is taken while it stands.
            pass(0.5);
            const Node& beast = c.is_worn ? *who.find("Form") : who;
            const Skeleton& bones = skeleton(beast);
            // The bone sits above the ground by an amount that depends on the beast, so the limit
            // comes from its own resting height. A fifth more still counts as standing.
            const float stands_at = bones.to_world(glm::vec3(bones.place(bones.bone(foot))[3])).y;
            EXPECT_LT(slides(who, beast, foot, 1.2f * stands_at, c.pace), 0.1f)
                << c.kind << ' ' << foot << ' ' << c.pace;
            who.free_now();
        }
}

TEST_F(RiggedBodiesTest, LeapAndStrikeInTheirTime) {
    PersonNode& person = body("player");
    person.set_target_cell({2, 0});
    person.jump();
    // Three frames of 0.075 s end at 0.225 s, the middle of a leap of 0.45 s, where the body is at
    // its highest. Frames of 0.05 s would not land on that moment.
    pass(0.225, 0.075);
    EXPECT_EQ(clip(person), "shared/Jump");
    EXPECT_NEAR(skeleton(person).clips.speed(), 2, 0.001f) << "0.9 s of clip in 0.45 s";
    EXPECT_NEAR(model(person).world_position().y, 0.3f, 0.001f);
    pass(0.4);
    EXPECT_EQ(model(person).world_position().y, 0);

    person.attack({0, 0, -1});
    pass(0.2);
    EXPECT_EQ(clip(person), "shared/Punch");
    // The blow goes toward -z, half a turn away. The cosine is near -1 for a turn of pi as well as
    // of -pi, so it doesn't matter which way round the body went.
    EXPECT_LT(std::cos(person.turn().y), -0.9f);
    // Copied before the second blow. No frame runs in between, so a smaller value can come only
    // from the clip starting over.
    const float at = skeleton(person).clips.at();
    person.attack();
    EXPECT_LT(skeleton(person).clips.at(), at) << "it strikes anew";
    pass(0.5);
    EXPECT_EQ(clip(person), "shared/Idle 3");
}

TEST_F(RiggedBodiesTest, LieWhereTheyFellAndGetUp) {
    PersonNode& person = body("player");
    // With true the fall is skipped and the clip stands at its end, 1.4 s, after the first frame.
    person.lie_down(true);
    pass(0.05);
    EXPECT_EQ(clip(person), "shared/Fall");
    EXPECT_NEAR(skeleton(person).clips.at(), 1.4f, 0.001f);
    EXPECT_FALSE(person.find("Overhead")->visible());
    person.wake_now();  // who hears of its death once more
    person.lie_down();
    person.get_up();
    // Getting up plays the fall backwards: 0.5 s at 1.4 times the speed takes 0.7 s off the 1.4 s.
    // Had the repeated lie_down() begun the fall anew, the clip would not be here.
    pass(0.5);
    EXPECT_NEAR(skeleton(person).clips.at(), 0.7f, 0.01f) << "backwards, at 1.4 times its speed";
    person.lie_down();
    // The fall goes on from where getting up had brought it: 0.7 s and another 0.3 s make about
    // 1.0 s. From there the way back takes some 0.7 s, so the 1.1 s below are enough to stand.
    pass(0.3);
    EXPECT_GT(skeleton(person).clips.at(), 0.95f) << "who dies while getting up falls again";
    person.get_up();
    pass(1.1);
    EXPECT_EQ(clip(person), "shared/Idle 3");
    EXPECT_TRUE(person.find("Overhead")->visible());
}

TEST_F(RiggedBodiesTest, SwimSitAndSleep) {
    PersonNode& person = body("player");
    person.set_swimming(true, 0.25f, SwimLook::AT_ONCE);
    pass(0.05);
    EXPECT_EQ(clip(person), "shared/Swim_Fwd");
    EXPECT_NEAR(skeleton(person).clips.speed(), 1.08f, 0.001f) << "it treads water";
    EXPECT_FALSE(shows_shadow(person));
    const glm::mat4 pose = SwimLook::pose(0, 1, 0.25f);
    // The swimming pose moves the model and not the person, whose own position stays with the
    // cells. That is why the two transforms must be equal again once it has left the water.
    EXPECT_LT(glm::distance(model(person).world_position(), glm::vec3(pose[3])), 1e-4f);
    person.set_target_cell({1, 0});
    // A swimmer gets on at three quarters of the walking pace: 0.1 s at 3.75 cells a second makes
    // 0.375.
    pass(0.1);
    EXPECT_NEAR(person.position().x, 0.375f, 0.001f);
    person.set_swimming(false);
    pass(1);
    EXPECT_EQ(model(person).world_transform(), person.world_transform());
    EXPECT_TRUE(shows_shadow(person));

    person.set_pose("seated", {0, 0.5f, 0}, 0);
    pass(1);
    EXPECT_NEAR(person.position().z, 0.3f, 0.001f);
    EXPECT_EQ(clip(person), "shared/Sitting_Idle");
    person.set_pose("asleep", {0, 0.5f, 0}, 0);
    pass(2);
    EXPECT_NEAR(person.position().z, 1.55f, 0.001f);
    EXPECT_NEAR(person.position().y, 0.59f, 0.001f);
    EXPECT_TRUE(model(person).is_lying());
    const Node* const legs = skeleton(person).child("legs");
    EXPECT_FALSE(legs->visible()) << "they would come through the quilt";
    const auto* const name = static_cast<Node3D*>(person.find("Overhead"));
    EXPECT_EQ(name->position(), glm::vec3(0, 0.55f, -0.6f));
    // New clothes must not lay out the body afresh, or the name would jump back above a standing
    // head while the person still lies in bed.
    person.set_appearance(picks("twig", "blue"));
    EXPECT_EQ(name->position(), glm::vec3(0, 0.55f, -0.6f)) << "new clothes wake nobody";
    // wake_now() needs no frame: the legs are back and the model is in line with the person as
    // soon as it returns.
    person.wake_now();
    EXPECT_FALSE(model(person).is_lying());
    EXPECT_TRUE(legs->visible());
    EXPECT_EQ(model(person).world_transform(), person.world_transform());
    EXPECT_TRUE(shows_shadow(person));

    person.set_pose("asleep", {0, 0.5f, 0}, 0);
    pass(2);
    person.set_pose("seated", {0, 0.5f, 0}, 0);
    pass(1);
    EXPECT_EQ(clip(person), "shared/Sitting_Idle") << "out of its bed onto a chair";
    EXPECT_NEAR(person.position().z, 0.3f, 0.001f);

    person.set_pose("asleep", {0, 0.5f, 0}, 0);
    pass(2);
    person.set_pose("");
    // A target given to a sleeper has to wait until it is up. Half a second later it still leans
    // back at the bed, and after two seconds in all it stands at the cell.
    person.set_target_cell({0, 0});
    pass(0.5);
    EXPECT_LT(static_cast<Node3D*>(person.find("Body"))->turn().x, -0.1f) << "it takes its time to get up";
    EXPECT_NEAR(person.position().z, 1.55f, 0.001f);
    pass(1.5);
    EXPECT_EQ(person.position(), glm::vec3(0));
}

TEST_F(RiggedBodiesTest, SleepWithTheirHandsOnTheQuilt) {
    if (!BodySets::available("braids")) GTEST_SKIP() << "this build fetches its people";
    PersonNode& person = body("player", "braids");
    person.set_pose("asleep", {0, 0.5f, 0}, 0, true);
    pass(1);
    const Skeleton& bones = skeleton(person);
    for (const char* const hand : {"LeftHand", "RightHand"})
        EXPECT_GT(bones.to_world(glm::vec3(bones.place(bones.bone(hand))[3])).y, person.position().y + 0.2f) << hand;
}

TEST_F(RiggedBodiesTest, PeopleCrawlOutOfTheGroundAndFlop) {
    PersonNode& person = body("player");
    // Starts the body below the ground and lets it rise. One frame later it is still more than 1.4
    // under, and its shadow stays hidden until it is out.
    person.offers<Emerges>()->emerge_from({-1, 0, 0});
    pass(0.05);
    EXPECT_EQ(clip(person), "shared/Walk") << "this one has no clip for crawling";
    EXPECT_LT(model(person).world_position().y, -1.4f);
    EXPECT_FALSE(shows_shadow(person));
    pass(2);
    EXPECT_EQ(model(person).world_position(), glm::vec3(0));
    EXPECT_TRUE(shows_shadow(person));

    auto& flops = *person.offers<Flops>();
    flops.set_flopping(true);
    pass(0.05);
    EXPECT_GT(model(person).world_position().y, 0.18f);
    // The second column is the body's own up axis. For a body at its plain scale, a y below 0.5
    // means that it leans by more than 60 degrees.
    EXPECT_LT(model(person).world_transform()[1].y, 0.5f) << "on its side";
    flops.set_flopping(false);
    // Falls while still partly under the ground. Lying down has to end the rise at once, or the
    // body would lie where nobody sees it.
    person.offers<Emerges>()->emerge_from({-1, 0, 0});
    pass(0.1);
    person.lie_down(true);
    pass(0.1);
    EXPECT_FLOAT_EQ(model(person).world_position().y, 0) << "who dies on the way out lies on the ground";
}

TEST_F(RiggedBodiesTest, StayThemselvesInAnotherBody) {
    PersonNode& person = body("player");
    // All of this state is set before the body changes, because the test is about what gets
    // carried over to the new model and its meshes.
    person.set_carrying("dragon");
    person.set_mud(0.5f);
    person.set_fade(0.4f);
    person.set_tint(TintLook{});
    person.lie_down(true);
    pass(0.05);
    const RiggedModel* const before = &model(person);
    person.set_appearance(picks("twig", "blue"));
    EXPECT_EQ(&model(person), before) << "new clothes are no new body";

    // The set of "husk" can't be read, so the person keeps the bones it has instead of losing its
    // body.
    person.set_appearance(picks("husk"));
    pass(0.05);
    ASSERT_NE(person.first<RiggedModel>(), nullptr) << "what can't be read changes nothing";
    person.set_outlined(true);
    change(person, "bough", "blue");
    EXPECT_EQ(clip(person), "shared/Fall");
    EXPECT_NEAR(skeleton(person).clips.at(), 1.4f, 0.001f) << "it lies there still";
    EXPECT_EQ(model(person).mud(), 0.5f);
    const auto* const torso = skeleton(person).child<MeshNode>("torso");
    // The new torso takes the blue of the shirt, and its alpha is what the fade leaves: 1 - 0.4 =
    // 0.6.
    EXPECT_EQ(torso->tint, (Colour{0, 0, 1, 0.6f}));
    EXPECT_EQ(static_cast<ShaderMaterial&>(*torso->material()).values.get<float>("tint_on"), 1);
    EXPECT_NE(skeleton(person).child("Chest"), nullptr) << "with its load";
    EXPECT_EQ(person.carrying(), "dragon");
    person.set_outlined(false);
    person.set_fade(0);
    EXPECT_EQ(person.find("outline"), nullptr) << "nor does its load keep a rim";
}

TEST_F(RiggedBodiesTest, KeepToSeatAndPillowInAnotherSize) {
    PersonNode& person = body("player");
    person.set_pose("seated", {0, 0.5f, 0}, 0, true);
    change(person, "bough");
    // The offset of the seat grows with the body while the seat itself stays: 1.5 times (0, -0.5,
    // 0.3), and 0.5 up for the seat, gives (0, -0.25, 0.45).
    EXPECT_LT(glm::distance(person.position(), 1.5f * glm::vec3(0, -0.5f, 0.3f) + glm::vec3(0, 0.5f, 0)), 1e-4f);
    person.set_pose("asleep", {0, 0.5f, 0}, 0, true);
    EXPECT_NEAR(person.position().z, 1.5f * 1.55f, 1e-4f);
    change(person, "twig");
    EXPECT_NEAR(person.position().z, 1.55f, 1e-4f);
    EXPECT_EQ(static_cast<Node3D*>(person.find("Overhead"))->position(), glm::vec3(0, 0.55f, -0.6f));
}

TEST_F(RiggedBodiesTest, FadeInAnotherShapeToo) {
    PersonNode& person = body("player");
    person.set_fade(0.4f);
    const auto* const dragon = skeleton(shape(person, "dragon")).first<MeshNode>();
    EXPECT_FLOAT_EQ(dragon->tint.a, 0.6f);
    person.set_fade(0);
    EXPECT_EQ(dragon->tint.a, 1);
}

TEST_F(RiggedBodiesTest, DrawTheirClothesInOneMaterial) {
    const auto part = [](const PersonNode& of, const char* piece) { return skeleton(of).child<MeshNode>(piece); };
    PersonNode &one = body("player"), &other = body("player");
    other.set_appearance(picks("twig", "blue"));
    for (const char* piece : {"head", "torso", "legs"}) {
        // The shirt's colour is held by each mesh node as its tint, so bodies of one set can share
        // mesh and material though one wears red and the other blue.
        EXPECT_EQ(part(one, piece)->material(), part(other, piece)->material());
        EXPECT_EQ(part(one, piece)->mesh(), part(other, piece)->mesh());
    }
    EXPECT_EQ(part(one, "torso")->tint, (Colour{1, 0, 0}));
    EXPECT_EQ(part(other, "torso")->tint, (Colour{0, 0, 1}));
    one.set_tint(TintLook{hex("8fd84a"), {}, 1, 1});
    // A tint look sets values in the material itself, so this person needs a material of its own,
    // or the other one would change colour too. Taking the look off brings it back to the shared
    // one.
    EXPECT_NE(part(one, "torso")->material(), part(other, "torso")->material());
    EXPECT_EQ(part(one, "torso")->overlay(), nullptr);
    one.set_tint(std::nullopt);
    EXPECT_EQ(part(one, "torso")->material(), part(other, "torso")->material());
}

TEST_F(RiggedBodiesTest, TakeTheShapesOfCreaturesWithBones) {
    PersonNode& person = body("player");
    person.set_fade(0.4f);
    const Node& dragon = shape(person, "dragon");
    EXPECT_FLOAT_EQ(skeleton(dragon).first<MeshNode>()->tint.a, 0.6f);
    for (int frame = 0; frame < 60; ++frame) {
        // One cell further for each 12 frames, which is 0.2 s or 5 cells a second: frame 0 aims at
        // cell 1, frame 12 at cell 2, and the last frames at cell 5.
        person.set_target_cell({frame / 12 + 1, 0});
        pass(1 / 60.0, 1 / 60.0);
    }
    EXPECT_EQ(clip(dragon), "Walk");
    EXPECT_NEAR(skeleton(dragon).clips.speed(), 2 * 1.6f, 0.01f) << "half as large, it takes twice as many steps";
    // A jump of many cells is no walk. If its distance counted as ground covered, the legs would
    // race in the next frames.
    person.snap_to_cell({40, 0});
    pass(0.05);
    person.set_target_cell({41, 0});
    pass(0.05);
    EXPECT_LT(skeleton(dragon).clips.speed(), 2 * 2 * 1.6f) << "nobody walked so far in no time";
    person.set_swimming(true, 0.25f, SwimLook::AT_ONCE);
    pass(0.05);
    EXPECT_NEAR(static_cast<Node3D*>(person.find("Overhead"))->position().y,
                0.25f + (1 - SwimLook::CREATURE_SINK) * person.body_top() + 0.3f, 0.001f)
        << "its name is clear of its head in the water";

    person.set_held_still(true);
    // This shape has the same set as the dragon worn just before, so its bones are at hand and the
    // form is looked up without waiting.
    person.set_form("flier", true);
    const Skeleton& bones = skeleton(*person.find("Form"));
    const int wing = bones.bone("LeftWing");
    // A copy of the matrix, so that later frames can't change what they are compared with.
    const glm::mat4 held = bones.place(wing);
    pass(0.3);
    EXPECT_EQ(bones.place(wing), held) << "who is frozen doesn't beat its wings";
    person.set_held_still(false);
    pass(0.3);
    EXPECT_NE(bones.place(wing), held);
}

TEST_F(RiggedBodiesTest, BurnInTheirOwnColoursInAnotherShape) {
    EntityNode& wild = body<EntityNode>("drake");
    const auto skin = [](const Node& of) { return skeleton(of).first<MeshNode>(); };
    EXPECT_EQ(skin(wild)->tint, hex("402020"));
    EXPECT_EQ(skin(wild)->custom, glm::vec4(1, 128 / 255.0f, 0, 1));

    PersonNode& person = body("player");
    const Node& worn = shape(person, "drake");
    // The shirt's red goes to the coat, kept as the tint, and the green of the trousers to the
    // markings, kept in the custom value. The wild drake has colours of its own in both places.
    EXPECT_EQ(skin(worn)->tint, (Colour{1, 0, 0}));
    EXPECT_EQ(skin(worn)->custom, glm::vec4(0, 1, 0, 1));
    person.set_appearance(picks("twig", "blue"));
    const auto fire = [](const Node& of) {
        return static_cast<ShaderMaterial&>(*static_cast<Visual&>(*of.find("fire")).material())
            .values.get<Colour>("colour_mid");
    };
    EXPECT_GT(fire(worn).b, 2 * fire(worn).r);
    EXPECT_EQ(fire(wild), Colour()) << "it keeps its own";
}

TEST_F(RiggedBodiesTest, DieAndRiseAsTheirShapesDo) {
    PersonNode& person = body("player");
    const Node& dragon = shape(person, "flier", true);
    person.lie_down();
    // The worn shape plays its own death, with the clip of its set and not the fall of people, and
    // stops beating its wings for as long as it lies.
    pass(0.3);
    EXPECT_EQ(clip(dragon), "Die");
    EXPECT_FALSE(model(dragon).beats_wings());
    pass(1);
    EXPECT_FLOAT_EQ(skeleton(dragon).clips.at(), 0.8f) << "it lies still";
    person.get_up();
    pass(0.45);
    EXPECT_NEAR(skeleton(dragon).clips.at(), 0.4f, 0.05f);
    pass(0.6);
    EXPECT_EQ(clip(dragon), "Idle");
    EXPECT_TRUE(model(dragon).beats_wings());
    person.lie_down(true);
    pass(0.05);
    EXPECT_FLOAT_EQ(skeleton(dragon).clips.at(), 0.8f);
}

TEST_F(RiggedBodiesTest, CreaturesCrawlOutStrikeAndFall) {
    EntityNode& dragon = body<EntityNode>("dragon");
    dragon.offers<Emerges>()->emerge_from({-1, 0, 0});
    pass(0.05);
    EXPECT_EQ(clip(dragon), "Walk") << "it has no clip for crawling";
    // Here the model sinks below its node, while the node itself keeps to the ground, so the rise
    // doesn't disturb where the creature stands.
    EXPECT_LT(model(dragon).position().y, -1.4f);
    pass(2);
    EXPECT_EQ(dragon.position(), glm::vec3(0));
    EXPECT_EQ(model(dragon).position().y, 0);
    EXPECT_TRUE(shows_shadow(dragon));

    dragon.offers<Strikes>()->attack({1, 0, 0});
    pass(0.3);
    EXPECT_EQ(clip(dragon), "Bite");
    EXPECT_NEAR(skeleton(dragon).clips.speed(), 2, 0.001f);
    EXPECT_NEAR(dragon.offers<Shoots>()->bolt_origin().x, 1.2f * 1.5f + 0.3f, 0.01f) << "out of its mouth";

    // The flash is started right before the death, so it has to fade while the creature lies. It
    // is gone 0.2 s later.
    dragon.flash();
    dragon.die();
    pass(0.2);
    EXPECT_EQ(skeleton(dragon).first<MeshNode>()->flash.a, 0) << "a blow isn't seen for ever on who lies";
    EXPECT_EQ(clip(dragon), "Die");
    // A handle can be asked whether the node still lives, which the plain reference can't once it
    // is gone. The creature is still there 1.2 s after its death and has left by 1.4 s.
    const Handle<EntityNode> gone = dragon;
    pass(1);
    EXPECT_TRUE(gone) << "it lies for a moment";
    pass(0.2);
    EXPECT_FALSE(gone);
}

TEST_F(RiggedBodiesTest, CreaturesKilledOnTheirWayOutFallOnTheGround) {
    EntityNode& dragon = body<EntityNode>("dragon");
    const auto* const name = dragon.first<Overhead>();
    // Taken before it goes under, as the measure for how far the name has sunk with the body.
    const float high = name->top();
    dragon.offers<Emerges>()->emerge_from({-1, 0, 0});
    pass(0.5);
    EXPECT_LT(name->top(), high - 0.5f) << "it rises with the body";
    dragon.die();
    pass(0.2);
    EXPECT_EQ(model(dragon).position().y, 0);
}

TEST_F(RiggedBodiesTest, CreaturesStayWhereTheyArePutAndLookThere) {
    EntityNode& dragon = body<EntityNode>("dragon");
    auto* const walks = dragon.offers<Walks>();
    ASSERT_TRUE(walks);
    // Puts it at a height of its own choosing, off the ground, and the frames that follow must not
    // pull it back to a cell.
    walks->put_at({3, 2, 4});
    walks->look_toward(1);
    pass(0.1);
    EXPECT_EQ(dragon.position(), glm::vec3(3, 2, 4));
    EXPECT_FLOAT_EQ(dragon.turn().y, 1);
}

TEST_F(RiggedBodiesTest, CreaturesFlyAndWade) {
    EntityNode& flier = body<EntityNode>("flier");
    flier.set_target_cell({1, 0});
    pass(0.1);
    EXPECT_EQ(clip(flier), "Idle") << "its wings do the moving";
    // It hovers about 1 above the ground, and the tolerance leaves room for it to bob up and down.
    EXPECT_NEAR(model(flier).position().y, 1, 0.081f);
    EXPECT_TRUE(model(flier).beats_wings());
    EXPECT_EQ(flier.body_half().x, 0.5f) << "what lies on it covers its body, not its wings";
    EXPECT_NEAR(flier.body_ahead() + flier.body_half().y, model(flier).bounds().high.z, 1e-4f) << "and its head";
    EXPECT_NEAR(flier.body_ahead() - flier.body_half().y, -0.9f, 1e-4f) << "but not its tail";
    const Skeleton& bones = skeleton(flier);
    // Read relative to the parent bone, so the bobbing of the whole body doesn't pass for a beat
    // of the wing.
    const auto wing = [&bones] { return bones.in_parent(bones.bone("LeftWing"))[0].y; };
    const float beat = wing();
    flier.offers<Paced>()->set_held_still(true);
    pass(0.2);
    EXPECT_FLOAT_EQ(wing(), beat) << "who is frozen doesn't beat its wings";
    flier.offers<Paced>()->set_held_still(false);
    pass(0.1);
    EXPECT_NE(wing(), beat);
    flier.die();
    pass(0.6);
    EXPECT_EQ(model(flier).position().y, 0);
    EXPECT_NEAR(model(body<EntityNode>("flier", "twig", true)).position().y, 0.5f, 0.081f) << "half as large";

    EntityNode &wader = body<EntityNode>("wader"), &other = body<EntityNode>("dragon");
    // Both are told to swim, but only the wader's kind has "swims". It sinks by 0.35 of 1.8, which
    // is 0.63, while the dragon stays level with the ground.
    for (EntityNode* const one : {&wader, &other}) one->offers<Swims>()->set_swimming(true);
    pass(0.5);
    EXPECT_NEAR(model(wader).position().y, -0.35f * 1.8f, 0.001f);
    EXPECT_EQ(model(other).position().y, 0) << "deep water is its moat";
    for (EntityNode* const one : {&wader, &other}) one->set_target_cell({2, 0});
    pass(0.2);
    EXPECT_FLOAT_EQ(wader.position().x, other.position().x) << "it wades as fast as it walks";
}
