// The light that lies on the ground.
#include "client/effects/ground_light.h"

#include "client/units.h"
#include "engine/render/studio.h"

namespace {

// Seen from above: a ledge to the left, and the ground a level below it to the right.
TEST(GroundLight, LiesOnItsOwnLevelAlone) {
    Studio studio;
    studio.camera.set_position({0, 10, 0});
    studio.camera.set_turn({-PI / 2, 0, 0});
    const auto stone = PlainMaterial::unlit({0.2f, 0.2f, 0.2f});
    studio.put(Shapes::plane({2, 4}), stone, {-1, 0, 0});
    studio.put(Shapes::plane({4, 4}), stone, {0, -Units::LEVEL_HEIGHT, 0});
    studio.scene.root().add(GroundLight::make({1, 0.7f, 0.3f}, 2)).set_position({-0.5f, 0, 0});

    GroundLight::set_strength(studio.camera, 1);
    studio.shoot();
    EXPECT_GT(studio.at(-1, 0).colour.r, 0.3f);
    EXPECT_EQ(studio.at(0.3f, 0), "#333333ff");
    GroundLight::set_strength(studio.camera, 0);
    studio.shoot();
    EXPECT_EQ(studio.at(-1, 0), "#333333ff");
}

}  // namespace
