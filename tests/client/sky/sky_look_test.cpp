// The sky in the running game: what the area hears of it, and what comes out of it.
#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/session/device_choices.h"
#include "client/sky/sky_look.h"

namespace {

using testing::IsEmpty;
using testing::SizeIs;

// Somebody with the sky of the hours, in an area that asks what he sees.
struct Stargazer : Visitor {
    explicit Stargazer(const char* look) {
        SkyPref::set_look(look);
        ack.set("skySeen", true);
        ack.set("sky", Value::object({{"epochMs", 0}, {"nowMs", night() * 1000}}));
        come();
    }
    static std::int64_t night() {
        for (std::int64_t at = 0;; at += 10)
            if (SkyClock::hour(SkyClock::table(), static_cast<double>(at), 1440).frame.fireflies.value_or(0) > 0.97)
                return at;
    }
    // How often since the arrival, and what last.
    std::pair<std::ptrdiff_t, bool> said() {
        realm.run_ms(200);
        return {std::count(realm.heard.begin(), realm.heard.end(), "sky_seen"),
                flag_of(realm.last["sky_seen"], "night")};
    }
};

TEST(SkyLook, TellsTheAreaOfTheNightOnce) {
    Stargazer visitor("on");
    EXPECT_EQ(visitor.said(), std::pair(std::ptrdiff_t{0}, true));
    visitor.client().sky->atmosphere().tick();
    EXPECT_EQ(visitor.said(), std::pair(std::ptrdiff_t{0}, true));
    EXPECT_EQ(visitor.client().sky->next_sky_look(), "land-below");
    EXPECT_EQ(visitor.said(), std::pair(std::ptrdiff_t{1}, false));
    EXPECT_EQ(visitor.client().sky->sky_word(), "sky: the land far below (hold)");
}

TEST(SkyLook, SeesNoNightUnderAPaintedSky) {
    Stargazer visitor("open-sea");
    EXPECT_EQ(visitor.said().first, 0);
}

TEST(SkyThingsNode, FollowsTheLightsAroundThePlayer) {
    Scene scene;
    SkyThingsNode& things = scene.root().make<SkyThingsNode>();
    const auto show = [&](const char* payload) { things.set_lights(*Json::read(payload)); };
    show(R"({"lights": [{"id": "s1", "kw": 56, "x": 3, "y": 4}, {"id": "s2", "kw": 38, "x": 5, "y": 5}, 7]})");
    ASSERT_THAT(things.lights(), SizeIs(2));
    MeshNode* const first = things.lights().at("s1").node.get();

    things.body_at = [] { return glm::vec3(9, 0, 9); };
    MeshNode* const caught = things.lights().at("s2").node.get();
    show(R"({"lights": [{"id": "s1", "kw": 56, "x": 4, "y": 4}], "caught": ["s2"]})");
    ASSERT_THAT(things.lights(), SizeIs(1));
    EXPECT_EQ(things.lights().at("s1").node.get(), first);
    for (int i = 0; i < 6; ++i) scene.frame(0.05);
    EXPECT_LT(glm::distance(caught->position(), glm::vec3(9, 1, 9)), 3) << "it flies to whoever caught it";
    for (int i = 0; i < 40; ++i) scene.frame(0.05);
    EXPECT_NEAR(first->position().x, 4, 0.26);
    EXPECT_THAT(things.children(), SizeIs(1));

    show(R"({"lights": [{"id": "s9", "kw": 99, "x": 1, "y": 1}]})");
    EXPECT_THAT(things.lights(), IsEmpty());
}

TEST(SkyThingsNode, CleansUpAfterWhatFell) {
    Scene scene;
    SkyThingsNode& things = scene.root().make<SkyThingsNode>();
    for (const char* fall : {R"({"kind": "star", "x": 3, "y": 3, "inSec": 1.2})", R"({"kind": "lightning", "x": 3})",
                             R"({"kind": "hail", "x": 4, "y": 4, "stones": [{"x": 4, "y": 5, "inSec": 0.5}]})"})
        things.fall(*Json::read(fall));
    EXPECT_GT(things.children().size(), 10u);
    for (int i = 0; i < 50; ++i) scene.frame(0.05);
    EXPECT_THAT(things.children(), IsEmpty());
}

// Between the player and the eye, as the players' camera stands.
TEST(SkyThingsNode, StrikesNoWiderBesideTheEye) {
    Scene scene;
    scene.root().set_size(1000, 500);
    Camera& camera = scene.root().make<Camera>();
    camera.set_position({4, 18, 14});
    camera.look_at({4, 0, 0});
    SkyThingsNode& things = scene.root().make<SkyThingsNode>();
    for (int i = 0; i < 20; ++i) things.fall(*Json::read(R"({"kind": "lightning", "x": 4, "y": 10})"));
    for (const auto& child : things.children()) {
        const auto* const bolt = dynamic_cast<const MeshNode*>(child.get());
        if (!bolt || bolt->mesh()->surfaces().front().positions.size() < 30) continue;
        const std::vector<glm::vec3>& corners = bolt->mesh()->surfaces().front().positions;
        for (std::size_t i = 0; i < corners.size(); i += 2)
            if (camera.sees(corners[i]) && camera.sees(corners[i + 1]))
                EXPECT_LT(glm::distance(camera.to_screen(corners[i]), camera.to_screen(corners[i + 1])), 10);
    }
}

}  // namespace
