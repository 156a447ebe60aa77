/*
 * Checks how the bodies of creatures move: how they follow their cell, leap, croak, swim, come out
 * of the ground, fall and die. Each test makes bodies from a small table of kinds, gives them
 * orders, steps clock and scene together with pass, and reads the result. Two places matter
 * throughout: the node's own, which follows the cell, and that of the model inside it, which
 * carries hops and flight.
 */
#include <gmock/gmock.h>

#include "client/bodies/entity_models.h"
#include "core/clock.h"
#include "core/json.h"
#include "rules/things/kinds.h"
#include "scene/scene.h"
#include "scene/visual.h"

namespace {

// Kinds without a model have a row in standIns, a box or a ball, so they need no model of their
// own.
const char* const KINDS = R"({"kinds": {
    "walker": {"family": "creature", "speed": 3, "hpMax": 5},
    "hopper": {"family": "creature", "speed": 3, "hops": true},
    "frog": {"family": "creature", "speed": 3, "hops": true, "model": "creatures/pond_frog"},
    "glombi": {"family": "creature", "speed": 3, "hops": true, "model": "creatures/glombi"},
    "flier": {"family": "creature", "speed": 4, "flies": true, "hpMax": 5},
    "homing": {"family": "creature", "speed": 4, "flies": true, "roams": {"roost": {"sitSec": [1, 2]}}},
    "wader": {"family": "creature", "speed": 2, "swims": true},
    "fish": {"family": "creature", "speed": 2, "swims": true, "aquatic": true},
    "dragon": {"family": "creature", "speed": 3, "model": "creatures/dragon", "familiar": {"scale": 0.45, "speed": 4}}},
  "standIns": {"walker": {"standIn": "box"}, "hopper": {"standIn": "box"}, "flier": {"standIn": "ball"},
               "homing": {"standIn": "ball"}, "wader": {"standIn": "box"}, "fish": {"standIn": "box"}}})";

class CreaturesTest : public testing::Test {
protected:
    // The id comes from the kind, so two of one kind share it. Without a node to go under, the
    // body hangs on the root of the scene.
    EntityNode& creature(const std::string& kind, bool familiar = false, bool ridden = false, Node* under = nullptr) {
        EntityLook look;
        look.id = "c-" + kind;
        look.kind = kind;
        look.familiar = familiar;
        look.ridden = ridden;
        EntityNode& node = (under ? *under : scene.root()).add(EntityModels::make(look));
        node.snap_to_cell({0, 0});
        return node;
    }
    void pass(double seconds, double frame = 0.01) {
        // Half a frame of slack keeps rounding from losing the last step: 0.55 s at 0.01 makes 55
        // frames, and 0.01 s makes one.
        for (double at = frame; at < seconds + frame / 2; at += frame) {
            clock.advance_us(static_cast<std::int64_t>(frame * 1e6));
            scene.frame(frame);
        }
    }
    static Node3D& model(const EntityNode& node) {
        // A scaled familiar has its model inside "Size"; otherwise the model is the node's first
        // child. Whatever else hangs on the node must come after it.
        const Node* const size = node.child("Size");
        return static_cast<Node3D&>(*(size ? size : &node)->children().front());
    }
    // The highest that its model comes on the way.
    float peak_to(EntityNode& node, const Cell& cell) {
        float peak = 0;
        node.set_target_cell(cell);
        for (int i = 0; i < 100; ++i) {
            pass(0.01);
            // The same cell is told again after each step, as repeated news would do, and that
            // must not start the leap anew.
            node.set_target_cell(cell);
            peak = std::max(peak, model(node).position().y);
        }
        return peak;
    }

    // The table must be in place before a test makes its first creature.
    const Kinds::Instead kinds{*Json::read(KINDS)};
    Clock::ByHand clock;
    Scene scene;
};

}  // namespace

TEST_F(CreaturesTest, FollowTheirCell) {
    const struct {
        const char* kind;
        float behind, pace;
    } cases[] = {
        {"walker", 0.5f, 3.45f},  // a little faster than it could
        {"walker", 4, 8},
        {"walker", 7, 700},  // at once
        {"homing", 0.25f, 4 * (0.35f + 0.65f / 3)},
        {"homing", 1.5f, 4 * 1.65f},
        {"flier", 0.5f, 4.6f},
    };
    // The way made in a single frame of 0.01 s gives the pace. A walker of speed 3 that is half a
    // cell behind goes 3 * 1.15 = 3.45, four cells behind it goes 8, and seven cells are made up
    // within the frame, hence 700. The homing one is slower when it is near: 4 * (0.35 + 0.65 / 3)
    // is about 2.27.
    for (const auto& c : cases) {
        EntityNode& node = creature(c.kind);
        Node3D& place = scene.root().make<Node3D>();
        node.move_under(place);
        node.set_position({1 - c.behind, 0, 0});
        const float from = node.position().x;
        node.set_target_cell({1, 0});
        pass(0.01);
        EXPECT_NEAR((node.position().x - from) / 0.01f, c.pace, 0.01f) << c.kind << ' ' << c.behind;
    }
}

TEST_F(CreaturesTest, MakeOneLeapOfEachMove) {
    EntityNode& node = creature("hopper");
    // The heights fit 0.3 times the root of the way: 0.3 for one cell and 0.357 for a diagonal of
    // 1.414. Four cells would give 0.6, but 0.39 is expected, so long leaps stay low.
    EXPECT_NEAR(peak_to(node, {1, 0}), 0.3f, 0.003f);
    EXPECT_NEAR(peak_to(node, {2, 1}), 0.357f, 0.003f);
    EXPECT_NEAR(peak_to(node, {2, 5}), 0.39f, 0.003f);

    // News that come in the air stretch the leap; it doesn't land in between.
    node.set_target_cell({2, 6});
    pass(0.1);
    node.set_target_cell({2, 7});
    for (int i = 0; i < 20; ++i) {
        pass(0.01);
        EXPECT_GT(model(node).position().y, 0.05f) << i;
    }
}

TEST_F(CreaturesTest, LeapOncePerCellUnderARider) {
    Node3D& rider = scene.root().make<Node3D>();
    EntityNode& node = creature("hopper", false, true, &rider);
    int landings = 0;
    bool was_up = false;
    for (int i = 1; i <= 300; ++i) {
        // The rider goes three cells in 300 steps, and the hopper beneath it has to come down once
        // for each.
        rider.set_position({static_cast<float>(i) * 0.01f, 0, 0});
        pass(0.01);
        const bool up = model(node).position().y > 0.05f;
        // It counts the steps from above 0.05 to below it; touching the ground for several frames
        // is one landing.
        landings += was_up && !up;
        was_up = up;
    }
    EXPECT_EQ(landings, 3);
    // The rider carries the node, so its own place must not change.
    EXPECT_EQ(node.position(), glm::vec3(0));

    // Half way between two cells the leap is high, which gives the freeze below something to undo.
    for (const float x : {3.1f, 3.5f}) {
        rider.set_position({x, 0, 0});
        pass(0.01);
    }
    ASSERT_GT(model(node).position().y, 0.2f);
    node.offers<Paced>()->set_held_still(true);  // frozen in the air
    pass(0.5);
    // Held still, it comes down to the ground and loses its tilt, though its rider is still
    // between cells.
    EXPECT_EQ(model(node).position(), glm::vec3(0));
    EXPECT_EQ(model(node).turn(), glm::vec3(0));
}

TEST_F(CreaturesTest, CroakWhileTheySit) {
    EntityNode& frog = creature("frog");
    const Node3D& throat = *model(frog).child<Node3D>("Throat");
    const auto wait_for_croak = [&] {
        // The pause before a croak isn't fixed, so this waits up to 9 s. At rest the throat's
        // scale is exactly 1.
        for (int i = 0; i < 900 && throat.scale().y == 1; ++i) pass(0.01);
        return throat.scale().y > 1;
    };
    ASSERT_TRUE(wait_for_croak());
    pass(0.3);
    EXPECT_FLOAT_EQ(throat.scale().y, 1.75f);
    EXPECT_FLOAT_EQ(model(frog).turn().x, -0.26f);
    pass(0.5);
    EXPECT_EQ(throat.scale().y, 1);
    ASSERT_TRUE(wait_for_croak());
    frog.set_target_cell({1, 0});
    // A leap breaks the croak off within two frames instead of letting it run out.
    pass(0.02);
    EXPECT_EQ(throat.scale().y, 1) << "who leaps is silent";
}

TEST_F(CreaturesTest, StandAsHighAsTheirKindDoes) {
    EXPECT_EQ(model(creature("flier")).position().y, 1);
    EXPECT_EQ(model(creature("flier", false, true)).position().y, 0) << "its rider flies";

    EntityNode& wild = creature("dragon");
    EntityNode& made = creature("dragon", true);
    EXPECT_EQ(wild.child("Size"), nullptr);
    EXPECT_FLOAT_EQ(made.child<Node3D>("Size")->scale().y, 0.45f);
    // The bolt must leave from the scaled body: at 0.45 of the size, its origin is at 0.45 of the
    // height.
    EXPECT_NEAR(made.offers<Shoots>()->bolt_origin().y, 0.45f * wild.offers<Shoots>()->bolt_origin().y, 0.001f);

    const struct {
        const char* kind;
        float height;
    } cases[] = {{"wader", -0.35f * 0.6f}, {"fish", 0}, {"walker", 0}};
    // Swimming alone moves nothing; the height is taken on with the next snap_to_cell, and given
    // back in the same way. The wader sinks by 0.35 * 0.6 = 0.21, while the aquatic fish stays
    // level.
    for (const auto& c : cases) {
        EntityNode& node = creature(c.kind);
        node.offers<Swims>()->set_swimming(true);
        EXPECT_EQ(node.position().y, 0) << c.kind;
        node.snap_to_cell({1, 0});
        EXPECT_FLOAT_EQ(node.position().y, c.height) << c.kind;
        node.offers<Swims>()->set_swimming(false);
        node.snap_to_cell({1, 0});
        EXPECT_EQ(node.position().y, 0) << c.kind;
    }
}

TEST_F(CreaturesTest, LeapOutOfAHopInPlace) {
    constexpr float HOP = 0.08f;
    EntityNode& node = creature("hopper");
    peak_to(node, {1, 0});
    // Between moves it hops on the spot at times of its own, so this waits up to 6 s for a hop to
    // reach 0.08. A leap that went on from there would start too high.
    for (int i = 0; i < 600 && model(node).position().y < HOP; ++i) pass(0.01);
    ASSERT_GE(model(node).position().y, HOP);
    node.set_target_cell({2, 0});
    pass(0.01);
    EXPECT_LT(model(node).position().y, HOP) << "the leap begins on the ground";
}

TEST_F(CreaturesTest, ComeAndGo) {
    EntityNode& node = creature("glombi");
    node.set_target_cell({1, 0});
    node.offers<Emerges>()->emerge_from({0, 0, 0});
    EXPECT_LT(model(node).position().y, -0.5f) << "it is still in the ground";
    pass(1.55);
    EXPECT_EQ(node.position(), glm::vec3(1, 0, 0));
    EXPECT_EQ(model(node).position().y, 0);

    const Node* const aura = node.child("Aura");
    ASSERT_NE(aura, nullptr) << "beside the model";
    const auto* const light = static_cast<const Visual*>(aura->child("Reach"));
    // A flash colours the body but not the light of the aura, which is why the aura hangs beside
    // the model.
    node.flash();
    EXPECT_GT(static_cast<const Visual*>(model(node).child("Body"))->flash.a, 0);
    EXPECT_EQ(light->flash.a, 0);
    // The node is freed some time after die, so a handle is needed to ask whether it is gone; the
    // reference is of no use by then.
    const Handle<EntityNode> gone(node);
    node.die();
    EXPECT_FALSE(aura->visible());
    node.offers<Falls>()->fall({1, 0, 0});
    pass(0.2);
    EXPECT_EQ(node.position().x, 1) << "the dead don't fall";
    pass(0.2);
    EXPECT_FALSE(gone);

    EntityNode& faller = creature("walker");
    const Handle<EntityNode> over(faller);
    // This way has no part along the ground, so there is no side to fall to, and +z is taken.
    faller.offers<Falls>()->fall({0, 5, 0});
    pass(0.55);
    EXPECT_NEAR(faller.position().z, 0.6f, 0.02f) << "outward, though the way told nothing";
    EXPECT_NEAR(faller.position().y, -1.5f, 0.1f);
    pass(0.6);
    EXPECT_FALSE(over);
}

TEST_F(CreaturesTest, LieOnTheirSideOnDryLand) {
    EntityNode& node = creature("fish");
    node.offers<Flops>()->set_flopping(true);
    // First it is thrown up, then it lies turned by a quarter, 1.57. When the flopping ends it is
    // upright in the next frame, without easing back.
    pass(0.16);
    EXPECT_NEAR(model(node).position().y, 0.34f, 0.01f);
    pass(0.3);
    EXPECT_NEAR(model(node).turn().z, 1.57f, 0.001f);
    node.offers<Flops>()->set_flopping(false);
    pass(0.01);
    EXPECT_EQ(model(node).turn().z, 0);
    EXPECT_EQ(model(node).position(), glm::vec3(0));
}
