/*
 * Checks what great doors have in common and what is their own. The meshes of the four parts are
 * shared by all doors, while how far the vortex is open and the name above belong to each door.
 */
#include "client/models/great_door.h"

#include <gtest/gtest.h>

#include "text/world_text.h"

namespace {

TEST(GreatDoor, IsBuiltOnceForAll) {
    GreatDoor door({.dest_name = "The Ember Wilds"}), shut({.state = PortalNode::State::BLOCKED});
    std::size_t triangles = 0;
    for (const char* const part : {"door_frame", "door_ring", "door_pearls", "door_vortex"}) {
        const auto* const mesh = dynamic_cast<const MeshNode*>(door.find(part));
        ASSERT_TRUE(mesh) << part;
        // Compares pointers, so a mesh that merely looks the same would fail.
        EXPECT_EQ(mesh->mesh(), dynamic_cast<const MeshNode*>(shut.find(part))->mesh()) << part;
        triangles += mesh->mesh()->surfaces()[0].corner_count() / 3;
    }
    EXPECT_LE(triangles, 7000U);
    // It stands on the ground, a little sunk in.
    EXPECT_NEAR(door.bounds().low.y, -0.1, 0.02);

    // Reads the value the shader gets. The cast is unchecked, so the vortex must keep a
    // ShaderMaterial.
    const auto open_of = [](Node& of) {
        const auto* const vortex = dynamic_cast<const MeshNode*>(of.find("door_vortex"));
        return std::static_pointer_cast<ShaderMaterial>(vortex->material())->values.get<float>("open");
    };
    EXPECT_EQ(open_of(door), 1);
    EXPECT_EQ(open_of(shut), 0);
    // More than fully open is cut down to 1.
    shut.set_open(1.7f);
    EXPECT_EQ(open_of(shut), 1);
    EXPECT_EQ(open_of(door), 1);

    EXPECT_FALSE(shut.first<WorldText>());
    ASSERT_TRUE(door.first<WorldText>());
    // At 0 the name is hidden, but its node stays.
    door.show_name(0);
    EXPECT_FALSE(door.first<WorldText>()->visible());
}

}  // namespace
