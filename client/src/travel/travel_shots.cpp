// Pictures of the way from area to area, and of what is seen of the others.
#include "client/area/world_scene.h"
#include "client/stage/world_shots.h"
#include "client/travel/travel.h"
#include "core/text.h"

namespace {

using Shots = WorldShots&;

constexpr const char* VILLAGE = "village-of-tev";
constexpr Cell BEFORE_DOOR(23, 5);  // of the great door to the wilds
// Both count in the same clock as the moments of the pictures. So "hop-6", taken at 0.6, shows the
// player already stepping while the door is still shut, and "hop-10" shows it 0.3 after it opened.
constexpr double STEPS_AT = 0.1, OPENS_AT = 0.7;

// The player steps on a door, which opens a moment later.
void go_through(ToldWorld& world, std::string_view to, const Cell& there) {
    // The islands are awaited before anything is set to happen, so that the moments below don't
    // depend on how long they take to come.
    world.await_islands();
    world.on(STEPS_AT, [&world] { world.walk(Way::NORTH); });
    // `to` and `there` are kept by value, since this runs after the function has returned. `to` is
    // only a view, so its letters must live on: the callers pass literals.
    world.on(OPENS_AT, [&world, to, there] { world.open_door(to, there); });
}

// One telling gives all six pictures. The door is never opened here, so the player stays in the
// village even at 0.9, when `go_through` would have opened it.
void take_gather(Shots shots) {
    shots.tell("gather", VILLAGE, BEFORE_DOOR,
               [](ToldWorld& world) {
                   world.on(STEPS_AT, [&world] { world.walk(Way::NORTH); });
                   world.fix_camera(players_look(world.place_of(BEFORE_DOOR), 0.3f));
               },
               {0.1, 0.2, 0.3, 0.4, 0.5, 0.9});
}

// Whole pictures, as the player sees them on the way.
void take_hop(Shots shots) {
    // Each moment is a telling of its own, from the start. The cast cuts off what is left of the
    // number, so 1.5 gives "hop-15", but 1.0 and 1.05 would share a name.
    for (const double moment : {0.6, 1.0, 1.5, 2.2, 3.0})
        shots.tell(Text::format("hop-%d", static_cast<int>(moment * 10)), VILLAGE, BEFORE_DOOR,
                   [](ToldWorld& world) { go_through(world, "ember-wilds", {14, 43}); }, {moment});
}

// No island is seen where it leads: the ball goes up into the sky.
void take_far_hop(Shots shots) {
    for (const double moment : {1.0, 1.6, 2.4, 3.4})
        shots.tell(Text::format("farhop-%d", static_cast<int>(moment * 10)), VILLAGE, BEFORE_DOOR,
                   [](ToldWorld& world) { go_through(world, "land", {22, 32}); }, {moment});
}

void take_flash(Shots shots) {
    // Named by hundredths, as tenths would make 0.15 a mere 1.
    for (const double moment : {0.15, 0.3, 0.5, 0.9, 1.1})
        shots.tell(Text::format("flash-%d", static_cast<int>(moment * 100)), "home", {8, 1},
                   [](ToldWorld& world) {
                       world.on(0, [&world] { world.walk(Way::NORTH); });
                       // Sooner than in `go_through`, so the first picture, at 0.15, comes just
                       // after the door opens.
                       world.on(0.1, [&world] { world.open_door(VILLAGE, {41, 29}); });
                   },
                   {moment});
}

// All of a flight at once.
void take_hop_bench(Shots shots) {
    shots.film("hopbench", [](FilmStage& stage) {
        stage.stage(VILLAGE);
        const glm::vec3 door = stage.at(23, 4);
        PortalFlight flight;
        flight.begin(door + glm::vec3(0, FlightPath::HEAD_Y, 0),
                     {.to = door + glm::vec3(-9, 0, -22), .island = "there"});
        // At most 24 steps of 0.1, fewer if the flight ends before. Each ball is lit before its
        // step, so "ball-0" shows the very beginning.
        for (int i = 0; i < 24 && flight.is_flying(); ++i) {
            // After 1.2 of flight the goal is confirmed, at the same spot that `begin` was given.
            if (i == 12) flight.arrive_at(door + glm::vec3(-9, 0, -22));
            stage.light(Text::format("ball-%d", i), flight.ball());
            flight.step(0.1);
        }
        stage.fix_camera({door + glm::vec3(17, 9, -9), door + glm::vec3(-4, 5, -11), 50});
    });
}

void take_islands(Shots shots) {
    const struct {
        const char* name;
        Cell at;
        // 0 looks north, 90 east and -90 west.
        float yaw;
    } sights[] = {{"islands-north", {23, 6}, 0}, {"islands-east", {45, 25}, 90}, {"islands-west", {5, 37}, -90}};
    for (const auto& sight : sights)
        shots.tell(sight.name, VILLAGE, sight.at, [&](ToldWorld& world) {
            world.await_islands();
            world.fix_camera(players_look(world.place_of(sight.at), 0.5f, sight.yaw));
        });
    shots.tell("islands-far", VILLAGE, {24, 24}, [](ToldWorld& world) {
        world.await_islands();
        // Not a player's look: the camera stands high above the area and far off.
        world.fix_camera({{24, 90, 110}, {24, 0, 0}, 60});
    });
}

// The roads to them, from where players see them.
void take_roads(Shots shots) {
    const struct {
        const char *name, *area;
        Cell at;
        float zoom, turned;
        // Only "night" sets it. It shares its place and look with "north", so the two pictures
        // differ by the hour alone.
        std::optional<Atmosphere::Pose> lamps = {};
    } sights[] = {{"north", VILLAGE, {23, 12}, 0.25f, 0},
                  {"far", VILLAGE, {24, 26}, 1, 0},
                  {"east", VILLAGE, {42, 26}, 0.25f, 90},
                  {"wilds", "ember-wilds", {14, 40}, 0.25f, 180},
                  {"night", VILLAGE, {23, 12}, 0.25f, 0, Atmosphere::Pose{5.4, 6.9, 500}}};
    for (const auto& sight : sights)
        shots.tell(std::string("roads-") + sight.name, sight.area, sight.at, [&](ToldWorld& world) {
            if (sight.lamps) world.hold_hour(*sight.lamps);
            world.await_islands();
            world.fix_camera(players_look(world.place_of(sight.at), sight.zoom, sight.turned));
        });
}

}  // namespace

// The functions above are known to this file alone, and are reached by these names.
WorldSets ShotSets::travel() {
    return {{"roads", take_roads},        {"gather", take_gather}, {"farhop", take_far_hop}, {"islands", take_islands},
            {"hopbench", take_hop_bench}, {"flash", take_flash},   {"hop", take_hop}};
}
