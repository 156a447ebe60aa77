// Pictures of the 3D world, judged by their pixels.
#include "engine/render/studio.h"
#include "scene/mesh_builder.h"

TEST(World, DrawsFrontsOnly) {
    Studio studio;
    const auto red = PlainMaterial::unlit(hex("ff0000"));
    Surface clockwise;  // seen from the camera
    clockwise.positions = {{-1, 0, 0}, {-1, 1, 0}, {0, 0, 0}};
    Surface counter = clockwise;
    turn_over(counter);
    studio.put(Mesh::make(clockwise), red);
    studio.put(Mesh::make(counter), red, {1.5f, 0, 0});
    MeshNode& mirrored = studio.put(Mesh::make(clockwise), red, {0, -1.5f, 0});
    mirrored.set_scale({-1, 1, 1});
    studio.shoot();
    EXPECT_EQ(studio.at(-0.8f, 0.2f), "ff0000");
    EXPECT_EQ(studio.at(0.7f, 0.2f), "000000");
    EXPECT_EQ(studio.at(0.8f, -1.3f), "ff0000");
}
