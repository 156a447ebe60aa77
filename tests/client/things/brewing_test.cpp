// The player's own cauldron, from its opening to what comes of it.
#include "client/things/brewing.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "scene/scene.h"

namespace {

using testing::ElementsAre;

// Follows the player's own cauldron through the messages of the realm and the calls of the client.
// Before each test the visitor comes in, both signals are written down as short words in told, and
// a pot is opened; the tests then toss things in, end the brewing in different ways and compare
// told in order. The tests of the view need no visitor: they ask Brewing for its camera and check
// the angles and the places on the screen.
struct Pot : testing::Test {
    void SetUp() override {
        visitor.come();
        // Whose pot it is decides between "in" and "by", not who threw: toss() always names x as
        // the thrower, and drops into "pot" still count as the player's own.
        brewing().cauldron_dropped.connect([this](const Value&, bool mine) { told.emplace_back(mine ? "in" : "by"); });
        // Written as the reason and the number of things lost, such as "left 1".
        brewing().cauldron_closed.connect(
            [this](const std::string& why, int lost) { told.push_back(Text::format("%s %d", why, lost)); });
        visitor.hear("cauldron_opened", R"({"ok": true, "entityId": "pot", "x": 3, "y": 2, "layer": 0, "n": 0})");
    }
    Brewing& brewing() { return *visitor.client().brewing; }
    void toss(const char* pot, int kw) {
        visitor.hear("cauldron_dropped", Text::format(R"({"cauldronId": "%s", "by": "x", "kw": %d})", pot, kw));
    }

    Visitor visitor;
    std::vector<std::string> told;
};

TEST_F(Pot, KnowsWhatWentIntoIt) {
    toss("pot", 2), toss("other", 20), toss("pot", 2);
    // Opening the same pot again with the count it already has must not forget what went in.
    visitor.hear("cauldron_opened", R"({"ok": true, "entityId": "pot", "x": 3, "y": 2, "layer": 0, "n": 2})");
    EXPECT_THAT(brewing().cauldron_seq(), ElementsAre(2, 2));
    EXPECT_TRUE(brewing().cauldron_drop(2));
    toss("pot", 2);
    // Once the brewing is done, the pot takes nothing more.
    EXPECT_TRUE(brewing().cauldron_done());
    EXPECT_FALSE(brewing().cauldron_drop(2));

    // The result of somebody else's pot leaves this one open. The player's own result ends it
    // without the closed signal, so told holds nothing but the four drops.
    visitor.hear("brew_result", R"({"cauldronId": "other", "by": "x", "kind": "accident"})");
    EXPECT_TRUE(brewing().is_out());
    visitor.hear("brew_result", R"({"cauldronId": "pot", "by": "me", "kind": "accident"})");
    EXPECT_FALSE(brewing().is_out());
    EXPECT_THAT(told, ElementsAre("in", "by", "in", "in"));
}

TEST_F(Pot, MayBeToldToStandAnywhere) {
    // The place is close to the largest 32-bit number, so sums with it can easily overflow; the
    // pot has to open all the same.
    visitor.hear("cauldron_opened", R"({"ok": true, "entityId": "far", "x": 2000000000, "y": 2, "layer": 0, "n": 0})");
    EXPECT_TRUE(brewing().is_out());
}

TEST_F(Pot, EndsAWalk) {
    Controls& controls = *visitor.client().controls;
    // The walk has to be under way first, or the check that opening the pot ends it would show
    // nothing.
    ASSERT_TRUE(controls.tap_walk.go_to({8, 8}));
    EXPECT_TRUE(brewing().open_cauldron());
    EXPECT_FALSE(controls.approach.is_live() || controls.tap_walk.is_live());
}

TEST_F(Pot, IsLostWithTheAreaAndWithTheLink) {
    toss("pot", 2);
    visitor.client().forget_area();
    // Takes the words out and leaves told empty, so that the second loss is compared by itself.
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("in", "left 1"));
    EXPECT_FALSE(visitor.client().controls->viewpoint.has(Viewpoint::CAULDRON));
    visitor.hear("cauldron_opened", R"({"ok": true, "entityId": "pot", "x": 3, "y": 2, "layer": 0, "n": 0})");
    visitor.realm.hang_up_on_client();
    // The client learns of the lost link in this frame. Nothing was in the new pot, hence "left
    // 0".
    visitor.realm.frame();
    EXPECT_THAT(told, ElementsAre("left 0"));
}

TEST(CauldronView, LooksOverWhatStandsBeforeThePot) {
    // Looks at the row alone, so the wall runs through every column and the x of the cell makes no
    // difference.
    const auto tilt_behind = [](const Cell& wall, float height) {
        return Brewing::clear_tilt({9, 0, 10}, {10, 0, 10},
                                   [&](const Cell& cell) { return cell.y == wall.y ? height : 0.0f; });
    };
    EXPECT_EQ(tilt_behind({0, 9}, 4), 0);  // to the north
    EXPECT_EQ(tilt_behind({0, 11}, 0.7f), 0);
    // Rows grow towards the camera. A roof of 2.6 two rows before the pot asks for a tilt, and a
    // higher one in the same row for more, whereas 0.7 in the row between is low enough to look
    // over.
    const float over_roof = tilt_behind({0, 12}, 2.6f);
    EXPECT_GT(over_roof, 0);
    EXPECT_GT(tilt_behind({0, 12}, 4), over_roof);
    EXPECT_EQ(tilt_behind({0, 18}, 4), 0);                                                         // behind the camera
    EXPECT_GT(Brewing::clear_tilt({10, 0, 10}, {10, 0, 9}, [](const Cell&) { return 0.0f; }), 0);  // over the brewer
}

// The left part of the screen is for the pouch. Upright, all of the pot is in view as well.
TEST(CauldronView, ShowsThePairBesideThePouch) {
    const glm::vec3 me(10, 0, 10);
    // A wide screen and two upright ones, the last with the pot diagonally behind the player.
    for (const auto& [size, pot] : {std::pair(glm::vec2(844, 390), glm::vec3(11, 0, 10)),
                                    {glm::vec2(390, 844), glm::vec3(11, 0, 10)},
                                    {glm::vec2(390, 844), glm::vec3(9, 0, 9)}}) {
        Scene scene;
        scene.root().set_screen_size(size);
        Camera& camera = scene.root().make<Camera>("camera");
        const CameraPose pose = Brewing::cauldron_frame(me, pot, size.x / size.y);
        camera.set_position(pose.place);
        camera.look_at(pose.focus);
        camera.fov = pose.fov;
        camera.off_centre = pose.off_centre;
        // The focus is meant to sit three quarters across and six tenths down: about (633, 234) on
        // the wide screen and (292, 506) on the upright ones. The shift off centre brings it
        // there, since look_at alone would put it in the middle.
        const glm::vec2 middle = camera.to_screen(pose.focus);
        EXPECT_NEAR(middle.x, size.x * 0.75f, 3);
        EXPECT_NEAR(middle.y, size.y * 0.6f, 4);
        // Two points on the pot, left and right of its middle at a height of 0.72, stand for its
        // whole width.
        for (const float side : {-0.45f, 0.45f}) {
            const glm::vec2 rim = camera.to_screen(pot + glm::vec3(side, 0.72f, 0));
            EXPECT_TRUE((Rect{{0, 0}, size}.holds(rim))) << size.x << ": " << rim.x << ',' << rim.y;
        }
        // On the wide screen the player must also stay clear of the pouch: 10 + 844 * 0.42 + 20 is
        // about 384, and the body at a height of 0.9 has to be to the right of that.
        if (size.x > size.y) EXPECT_GT(camera.to_screen(me + glm::vec3(0, 0.9f, 0)).x, 10 + size.x * 0.42f + 20);
    }
}

}  // namespace
