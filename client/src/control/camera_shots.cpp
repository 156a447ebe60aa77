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

// Whoever stands behind something tall.
void take_hidden(WorldShots& shots) {
    constexpr Cell MIDDLE{12, 12};
    const struct {
        const char *name, *kind;
        Cell at;
        float zoom;
    } cases[] = {
        {"tent", "bazaar-tent", {11, 13}, 0.3f},   {"tent-far", "bazaar-tent", {11, 13}, 1},
        {"tree", "large-tree", {12, 13}, 0.3f},    {"tower", "lightning-tower", {12, 13}, 0.3f},
        {"inside", "bazaar-tent", {11, 11}, 0.3f}, {"sign", "signpost", {12, 13}, 0.3f},
    };
    for (const auto& c : cases)
        shots.tell(std::string("hidden-") + c.name, ToldWorld::MEADOW, MIDDLE, [&c](ToldWorld& world) {
            world.body("before").kind = c.kind;
            world.body("before").cell = c.at;
            world.body("before").more = Value::object({{"title", "The square"}, {"text", "All ways meet here"}});
            world.client().controls->view.zoom_by(c.zoom);
        });
    for (const char* owner : {"online", "offline"})
        shots.tell(std::string("hidden-house-") + owner, ToldWorld::MEADOW, MIDDLE, [owner](ToldWorld& world) {
            Value house = Value::object({{"x", 11}, {"y", 13}});
            house.set("owner", Value::object({{"name", "Pim"}, {"online", std::string_view(owner) == "online"}}));
            world.tell("houses", Value::object({{"houses", Value::array({house})}}));
            world.client().controls->view.zoom_by(0.3f);
        });
    for (const int y : {40, 38})  // the name over a door
        shots.tell(Text::format("hidden-by-name-%d", 43 - y), "ember-wilds", {14, y},
                   [](ToldWorld& world) { world.client().controls->view.zoom_by(0.3f); });
    for (const bool night : {false, true})
        shots.tell(night ? "hidden-door-night" : "hidden-door", "ember-wilds", {14, 43}, [night](ToldWorld& world) {
            if (night) world.hold_hour({5.4, 6.9, 500});
            world.client().controls->view.zoom_by(0.3f);
        });
}

}  // namespace

WorldSets ShotSets::control() { return {{"camerafollow", take_camera}, {"hidden", take_hidden}}; }
