/*
 * Gives a world its sun, camera, sky colour and ambient light, each set up by a separate call on a
 * node or view the caller owns.
 */
#include "client/world_look.h"

#include "scene/light.h"

namespace {

constexpr Colour SKY{0.612f, 0.784f, 0.925f};

}  // namespace

void WorldLook::add_sun(Node& world) {
    auto& sun = world.make<DirectionalLight>("sun");
    // The sun shines down at 55 degrees, turned 35 to the side.
    sun.set_turn({glm::radians(-55.0f), glm::radians(-35.0f), 0});
    sun.strength = 0.9f;
}

Camera& WorldLook::add_camera(Node& world) {
    auto& camera = world.make<Camera>("camera");
    camera.near_plane = 0.3f;
    camera.far_plane = 600;
    camera.fov = glm::radians(FOV_DEG);
    return camera;
}

void WorldLook::surround(View& view) {
    view.surroundings.colour = SKY;
    view.surroundings.ambient = {1, 1, 1};
    view.surroundings.ambient_strength = 0.45f;
}
