// Pictures of what the player's own camera sees: from each distance, turned, and after a walk.
#include "client/control/controls.h"
#include "client/stage/world_shots.h"
#include "core/text.h"

namespace {

constexpr const char* VILLAGE = "village-of-tev";

void take_camera(WorldShots& shots) {
    for (const float zoom : {0.16f, 0.28f, 0.6f, 1.0f, 1.6f, 2.4f})
        shots.tell(Text::format("camerafollow-%d", static_cast<int>(zoom * 100)), VILLAGE, {22, 30},
                   [zoom](ToldWorld& world) { world.client().controls->view.zoom_by(zoom); });
    shots.tell("camerafollow-turned", VILLAGE, {22, 30}, [](ToldWorld& world) {
        world.client().controls->view.zoom_by(0.4f);
        world.client().controls->view.turn_by({420, -60});
    });
    shots.tell("camerafollow-walk", VILLAGE, {22, 30},
               [](ToldWorld& world) {
                   for (int i = 0; i < 8; ++i) world.on(i * 0.22, [&world] { world.walk(Way::NORTH); });
               },
               {1.7});
}

}  // namespace

WorldSets ShotSets::control() { return {{"camerafollow", take_camera}}; }
