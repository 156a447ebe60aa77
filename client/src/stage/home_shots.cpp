// Pictures of tents, huts, houses and lands: as they stand somewhere, and from inside.
#include "client/stage/world_shots.h"

namespace {

using Shots = WorldShots&;

constexpr Atmosphere::Pose NIGHT{5.4, 6.9, 500};

// From where players see a room, and from its floor.
void take_room(Shots shots, const std::string& name, const std::string& kind) {
    // The zoom also decides the name: for "tent", 0.8 gives tent-inside and 0.25 gives
    // tent-inside-near. A further zoom on the same side of 0.5 would repeat one of these names.
    for (const float zoom : {0.8f, 0.25f})
        shots.film(name + (zoom < 0.5f ? "-inside-near" : "-inside"), [&kind, zoom](FilmStage& stage) {
            stage.stage_room(kind);
            stage.furnish("chest", "chest", {4, 3});
            stage.furnish("rug", "rug-ruby-medallion", {8, 5});
            // One cell from the middle of the view, which is on the rug at 8,5, so the person
            // stays in the near picture too.
            stage.person("you", {{8, 6}, 20});
            stage.fix_camera(players_look(stage.at(8, 5), zoom));
        });
}

void take_tent(Shots shots) {
    shots.spot("tent", {"village-of-tev", {26, 23}, 0.35f});
    // Seen from the other side: the yaw turns by 180 and the cell moves from y 23 to y 20, past
    // the tent.
    shots.spot("tent-behind", {"village-of-tev", {26, 20}, 0.35f, 180});
    take_room(shots, "tent", "bazaar-tent");
}

void take_house(Shots shots) {
    // The house faces the other way from the tent, so here it is the front that needs the yaw of
    // 180.
    shots.spot("house", {"village-of-tev", {41, 25}, 0.35f, 180});
    shots.spot("house-behind", {"village-of-tev", {41, 28}, 0.35f});
    shots.spot("house-night", {"village-of-tev", {41, 25}, 0.35f, 180, NIGHT});
    shots.film("house-inside", [](FilmStage& stage) {
        // This room is staged by its enclosure and not by a kind, so take_room cannot take it, and
        // it stays unfurnished.
        Film::Scenery scenery;
        scenery.enclosure = "player-home";
        stage.stage("home", scenery);
        stage.fix_camera(players_look(stage.at(8, 5), 0.8f));
    });
}

void take_shed(Shots shots) {
    shots.spot("shed", {"ember-wilds", {8, 39}, 0.35f});
    shots.spot("shed-behind", {"ember-wilds", {8, 36}, 0.35f, 180});
}

void take_workshop(Shots shots) {
    take_room(shots, "workshop", "workshop-hut");
    shots.spot("workshop-bench", {"ember-wilds", {8, 41}, 0.2f});
}

void take_land(Shots shots) {
    shots.spot("land", {"land", {22, 32}, 0.7f});
    shots.spot("land-far", {"land", {22, 20}, 2.4f});
    shots.spot("land-door", {"land", {22, 36}, 0.3f});
}

}  // namespace

WorldSets ShotSets::homes() {
    return {{"tent", take_tent},
            {"house", take_house},
            {"shed", take_shed},
            {"land", take_land},
            {"workshop", take_workshop}};
}
