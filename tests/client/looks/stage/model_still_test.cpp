// Pictures of models that are drawn off the screen.
#include "client/stage/model_still.h"

#include "client/stage/stage.h"
#include "engine/render/studio.h"

// Checks how far the eye stands from a model so that the whole of it fits, and how stills are
// requested, shared, drawn and drawn again on a new device. A request answers at once with an
// empty texture, and frames have to run until nothing is awaited before it shows anything.
TEST(Stage, ShowsAllOfAModelInAnyShapeOfPicture) {
    const float fov = glm::radians(38.0f);
    const auto away = [fov](const glm::vec3& size, float width_by_height) {
        return glm::length(Stage::eye_for(size, fov, width_by_height));
    };
    constexpr glm::vec3 BENCH(3, 1, 1), POST(0.3f, 3, 0.3f);
    EXPECT_LT(away(BENCH, 3), away(BENCH, 1));
    // A picture narrower than it is high brings no further change: at 0.3 the eye stands where it
    // does for a square.
    EXPECT_FLOAT_EQ(away(BENCH, 0.3f), away(BENCH, 1));
    EXPECT_FLOAT_EQ(away(POST, 3), away(POST, 1));
    // Even a model without size needs some distance, or the eye would have no direction to look
    // in.
    EXPECT_GT(away({0, 0, 0}, 1), 0);
}

TEST(ModelStill, DrawsEachModelOnceInEachColourAndSize) {
    Studio studio;
    View& world = studio.scene.root();
    const auto chair = [&world](const char* colour, int px = 32) {
        return ModelStill::request(world, "objects/kitchen_chair", hex(colour), px);
    };
    const auto red = chair("ff0000");
    EXPECT_EQ(chair("ff0000"), red);
    EXPECT_NE(chair("0000ff"), red);
    EXPECT_NE(chair("ff0000", 16), red);
    EXPECT_TRUE(red->empty());
    EXPECT_TRUE(ModelStill::request(world, "objects/dream", {}, 32)->empty());

    const auto shows = PlainMaterial::unlit({}, Blending::ALPHA);
    shows->texture = red;
    studio.put(Shapes::quad({4, 4}), shows);
    // It goes with a lost device, and comes back.
    for (int i = 0; i < 2; ++i) {
        // Shoots before it asks, so at least one frame is drawn in each round.
        do studio.shoot();
        while (ModelStill::awaited(world));
        EXPECT_EQ(red->size(), glm::vec2(32));
        const Colour middle = studio.at(0, 0).colour;
        // Light and shade change the exact colour, so only the tint is checked.
        EXPECT_GT(middle.r, 2 * middle.b);
        // The quad reaches 2 units each way from the middle, so this point is still on it, near a
        // corner that the chair leaves clear.
        EXPECT_EQ(studio.at(-1.9f, 1.9f), "000000");
        EXPECT_EQ(world.scene()->views().size(), 0u);
        // The texture is emptied but stays the same object, so the material that holds it shows
        // the chair again in the second round.
        studio.renderer->begin_anew(Device::open_gl());
        EXPECT_TRUE(red->empty());
    }
}
