// Effects of a moment: their places are dealt out in turn, and their clock begins anew.
#include "client/effects/effect_clock.h"

#include <gtest/gtest.h>

#include "client/effects/footprints.h"
#include "scene/scene.h"
#include "scene/shapes.h"

namespace {

constexpr Box EVERYWHERE{{-10, -10, -10}, {10, 10, 10}};

TEST(EffectClock, BeginsAnewOnceNothingIsLeftToSee) {
    Scene scene;
    auto& clock = scene.root().make<EffectClock>(EVERYWHERE);
    const auto look = std::make_shared<ShaderMaterial>(nullptr);
    // Room for three sparks, so that the fourth one has to take a used place.
    EffectSwarm& sparks = clock.add_swarm("sparks", Shapes::quad({1, 1}), 3, look);
    EXPECT_FALSE(sparks.visible() || clock.stepping());

    sparks.add({.seconds = 1});
    scene.frame(0.75);
    // Added at 0.75 with a delay of 0.25, it starts at 1 and ends at 1.5. That start is what
    // custom(1).x holds.
    sparks.add({.seconds = 0.5, .delay = 0.25});
    EXPECT_EQ(sparks.custom(1).x, 1);
    scene.frame(0.5);
    EXPECT_TRUE(sparks.visible());
    EXPECT_EQ(look->values.get<float>("now"), 1.25f);
    // Now at 1.75 both sparks are over, so the swarm hides and the clock goes back to 0.
    scene.frame(0.5);
    EXPECT_FALSE(sparks.visible() || clock.stepping());
    EXPECT_EQ(clock.now(), 0);
    // The starts have to be moved far into the past: a spark left with a start of 1 would show
    // again as soon as the new count came to 1.
    for (std::size_t i = 0; i < sparks.count(); ++i) EXPECT_LT(sparks.custom(i).x, -100) << "it would be seen again";

    for (int i = 0; i < 2; ++i) sparks.add({});
    EXPECT_EQ(sparks.custom(0).x, 0) << "the fourth takes the place of the first";
}

TEST(Footprints, LieBesideTheWay) {
    Scene scene;
    auto& clock = scene.root().make<EffectClock>(EVERYWHERE);
    Footprints prints(clock);
    // Without mud there is no print, and not even a swarm is made for them.
    prints.leave({}, {1, 0, 0}, 0, 1);
    EXPECT_FALSE(prints.prints());
    const struct {
        glm::vec3 heading;
        // Strength grows with mud up to 1 and then stays: 0.5 gives 0.425, while 1 and 2 both give
        // 0.85.
        double mud;
        int foot;
        glm::vec3 at;
        float strength;
    } cases[] = {
        {{1, 0, 0}, 2, 1, {-0.18f, 0.02f, -0.17f}, 0.85f},
        {{1, 0, 0}, 0.5, -1, {-0.18f, 0.02f, 0.17f}, 0.425f},
        {{0, 0, 0}, 1, 1, {0.17f, 0.02f, -0.18f}, 0.85f},
    };
    for (const auto& c : cases) {
        prints.leave({}, c.heading, c.mud, c.foot);
        const EffectSwarm& left = *prints.prints();
        // The last column of the matrix is the place. A heading of zero is taken as along z, so
        // that print lies 0.18 back on z and 0.17 aside on x.
        const glm::vec3 at(left.placed(left.made() - 1)[3]);
        EXPECT_LT(glm::distance(at, c.at), 0.001f) << left.made();
        EXPECT_FLOAT_EQ(left.custom(left.made() - 1).y, c.strength);
    }
}

}  // namespace
