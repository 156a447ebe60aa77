/*
 * Sets up two film shots, "bench" and "door". Each stages an area at night, hangs the hour of dusk
 * in it, places its figures, and then lays down timed events, a camera move and a veil. Staging
 * has to come first, because the later steps use the root, view and slug of the stage.
 */
#include "client/opening/door_shots.h"

#include <cmath>

#include "client/area/portals.h"
#include "client/ground/area_view.h"
#include "client/stage/shot_rigs.h"
#include "film_props.h"

using namespace FilmProps;

FilmBoard::Shots DoorShots::shots() {
    // The makers hold this object by pointer, so it must outlive the list.
    return {{"bench", [this] { return _bench(); }}, {"door", [this] { return _door(); }}};
}

// An island is nearly done. One tap more, and it has a light of its own.
ShotPlan DoorShots::_bench() {
    Film::Scenery scenery;
    scenery.sky = "night";
    scenery.skip = {"signpost", "oba"};
    stage.stage("ember-wilds", scenery);
    ShotRigs::hang_hour(*stage.root, *stage.view, stage.slug, DUSK);
    stage.being("maker", "oba", {{8, 39}, 30});
    // The fade starts before time 0, so the black is already down to about 0.44 when the shot's
    // clock reaches 0.
    veil(stage, {0, 0, 0}, -1, 0.8, 1, 0);

    // It turns about its own middle.
    constexpr float SIZE = 0.035f, ACROSS = 14, DOWN = 11;
    const glm::vec3 over = stage.at(9, 40, 1.5f) + glm::vec3(0.3f, 0, 0);
    Node3D& island = stage.island("the-grove", {0, 0, 0}, SIZE);
    // The place is captured by value, since this runs long after the function has returned.
    stage.every_frame([&island, over](double time) {
        const auto turn = static_cast<float>(0.25 * time);
        const float sine = std::sin(turn), cosine = std::cos(turn);
        island.set_yaw(turn);
        // The island turns about its origin, so its middle, 14 across and 11 down, is turned and
        // scaled too and then taken off. At turn 0 the origin lies 0.49 and 0.385 short of the
        // wanted place.
        island.set_position(over - SIZE * glm::vec3(ACROSS * cosine + DOWN * sine, 0, DOWN * cosine - ACROSS * sine));
    });
    // The direction is worked out when the event fires, from where the body stands then.
    stage.on(1.4, [this, over] { stage.react("maker", "Punch", over - stage.body("maker")->position()); });
    stage.on(1.9, [this, over] {
        stage.light("done", over + glm::vec3(0, 0.3f, 0));
        stage.burst("done", 0.8);
    });
    stage.cam_move(
        {0, 4, {{11.4f, 2.5f, 43.6f}, {8.8f, 1.4f, 39.8f}, 42}, {{10.4f, 2.1f, 42.4f}, {8.8f, 1.5f, 39.8f}, 40}, true});
    return {3.8, 0.6};
}

// The way there is open, too.
ShotPlan DoorShots::_door() {
    Film::Scenery scenery;
    scenery.sky = "night";
    scenery.houses = true;
    scenery.skip = {"signpost"};
    stage.stage("village-of-tev", scenery);
    ShotRigs::hang_hour(*stage.root, *stage.view, stage.slug, DUSK);
    // The result is used unchecked, so the village must have a Portals node.
    stage.view->first<Portals>()->set_visible(false);  // the great door stands there in place of a ring
    stage.great_door("door", {23, 4});
    stage.person("you", {{23, 13}, 180}, {}, you());
    // The walk begins before time 0, so the figure is already under way then.
    stage.on(-0.3, [this] { stage.go("you", 23, 5); });
    stage.cam_move({0, 4, {{23.9f, 1.7f, 15.4f}, {23, 1.9f, 4}, 46}, {{23.4f, 1.5f, 11}, {23, 2.1f, 4}, 42}, true});
    veil(stage, {1, 0.96f, 0.84f}, 3, 3.9, 0, 1);
    return {4.1, 0.5};
}
