// Things: how they stand, what a blow shows, and the ways in which they go.
#include "client/bodies/thing_node.h"

#include <gmock/gmock.h>

#include "client/bodies/entity_models.h"
#include "client/bodies/health_bar.h"
#include "core/clock.h"
#include "core/json.h"
#include "core/text.h"
#include "scene/scene.h"

namespace {

using testing::FloatNear;

// Every thing gets the same id and stands at cell (4, 3) on level 1, which is where the expected
// heights below come from.
struct Things : testing::Test {
    ThingNode& put(const std::string& kind, EntityLook look = {}) {
        look.id = "thing";
        look.kind = kind;
        // A cast to a reference throws if the kind makes some other node, so the test ends here
        // and not later on a wrong type.
        auto& node = dynamic_cast<ThingNode&>(scene.root().add(EntityModels::make(look)));
        node.snap_to_cell({4, 3}, 1);
        return node;
    }
    void pass(double seconds) {
        // Goes in steps of 20 ms and rounds up: pass(0.05) gives three frames, which is 60 ms.
        for (double at = 0; at < seconds; at += 0.02) {
            clock.advance_ms(20);
            scene.frame(0.02);
        }
    }
    // Tells of the whole scene, so it is of use only while a single thing has been put there.
    bool is_gone() { return scene.root().children().empty(); }

    Clock::ByHand clock;
    Scene scene;
};

TEST_F(Things, StandOverTheMiddleOfWhatTheyCover) {
    EntityLook look;
    look.facing = Way::EAST;
    ThingNode& table = put("kitchen-table", look);
    EXPECT_EQ(table.position(), glm::vec3(4, 1, 3));
    // The node stays on its cell; the model below it, its first child, is what turns and moves by
    // half a cell.
    const auto& model = static_cast<Node3D&>(*table.children().front());
    EXPECT_EQ(model.position(), glm::vec3(0, 0, 0.5f));
    EXPECT_FLOAT_EQ(model.turn().y, glm::half_pi<float>());
    EXPECT_FALSE(table.stepping());
}

TEST_F(Things, ShowHealthAndTheTimeThatIsLeft) {
    const struct {
        const char* kind;
        const char* tower;
        bool harm;
        // With 150000 ms left the strip is at one half. A tower that tells no time left has a bar
        // all the same, with a ratio of -1.
        float life;  // below 0: no strip
        bool bar;
    } cases[] = {
        {"chest", "null", true, -1, false},
        {"grove-tree", "null", true, -1, true},
        {"grove-tree", "null", false, -1, false},
        {"tower", R"({"spell": "freeze-tower-gold", "type": "freeze", "leftMs": 150000})", false, 0.5f, true},
        {"tower", R"({"type": "freeze"})", true, -1, true},
    };
    for (const auto& c : cases) {
        EntityLook look;
        look.tower = *Json::read(c.tower);
        look.show_health_bar = c.harm;
        const auto* const bar = put(c.kind, look).child<HealthBar>("HealthBar");
        ASSERT_EQ(bar != nullptr, c.bar) << c.kind << ' ' << c.tower;
        if (bar) EXPECT_NEAR(bar->life_ratio(), c.life, 0.01) << c.tower;
        // Freed at once, so that the next case finds no older thing in the scene.
        scene.root().children().front()->free_now();
    }
}

TEST_F(Things, EndEachInItsWay) {
    const struct {
        const char* kind;
        double seconds;
    } cases[] = {{"chest", 0.4}, {"lightning-tower", 0.8}};
    for (const auto& c : cases) {
        ThingNode& thing = put(c.kind);
        thing.die();
        // Dying twice must neither fail nor change when the thing goes: it is still there 0.1
        // seconds before its time and gone shortly after it.
        thing.die();
        pass(c.seconds - 0.1);
        EXPECT_FALSE(is_gone()) << c.kind;
        pass(0.16);
        EXPECT_TRUE(is_gone()) << c.kind;
    }
}

TEST_F(Things, PaleForAMomentAfterABlow) {
    ThingNode& rock = put("boulder");
    auto& mesh = *rock.children().front()->first<MeshNode>();
    rock.flash();
    EXPECT_GT(mesh.flash.a, 0);
    pass(0.1);
    // The second blow starts the time anew: the rock is still pale 0.2 seconds after the first
    // one, yet clear 0.18 seconds after the second.
    rock.flash();
    pass(0.1);
    EXPECT_GT(mesh.flash.a, 0);
    pass(0.08);
    EXPECT_EQ(mesh.flash.a, 0);
    EXPECT_FALSE(rock.stepping());
}

TEST_F(Things, FloatByTheirTopAndGoUnder) {
    ThingNode& table = put("kitchen-table");
    std::vector<std::string> rings;
    table.set_afloat([&](const glm::vec3& at, float size, bool last) {
        // The thing stands on level 1, so the rings lie DECK_ABOVE below that.
        EXPECT_THAT(at.y, FloatNear(1 - SwimLook::DECK_ABOVE, 0.001f));
        rings.push_back(Text::format("%d%s", static_cast<int>(size), last ? " last" : ""));
    });
    const auto& model = static_cast<Node3D&>(*table.children().front());
    const float top = model.position().y;
    EXPECT_NEAR(top, -0.68, 0.05);  // of the table, not of the flowers on it
    pass(1);
    EXPECT_NEAR(model.position().y, top, SwimLook::BOB + 1e-4);
    table.sink();
    table.sink();
    // The second sink() adds no ring, or there would be another "2 last".
    EXPECT_THAT(rings, testing::ElementsAre("2", "2 last"));
    pass(0.5);
    EXPECT_LT(table.deck_y(), 0.9f);
    pass(0.4);
    EXPECT_TRUE(is_gone());

    ThingNode& lamp = put("lamp");
    // An empty function will do where nobody draws the rings.
    lamp.set_afloat({});
    EXPECT_LT(static_cast<Node3D&>(*lamp.children().front()).position().y, -1) << "its foot carries nobody";
}

TEST_F(Things, AreOutlinedOnce) {
    ThingNode& rock = put("boulder");
    const auto shells = [&] {
        int count = 0;
        // The comma adds to the count and then returns true, so the walk goes on through the whole
        // tree.
        rock.walk([&](Node& node) { return count += node.name() == "outline", true; });
        return count;
    };
    rock.set_outlined(true);
    rock.set_outlined(true);
    EXPECT_EQ(shells(), 1);
    rock.set_outlined(false);
    EXPECT_EQ(shells(), 0);
}

}  // namespace
