#include "client/opening/opening_shots.h"

#include "client/stage/film_stage.h"
#include "client/stage/shot_rigs.h"
#include "client/travel/light_ball.h"

FilmBoard::Shots OpeningShots::shots() {
    return {{"islands", [this] { return _islands(); }},
            {"village", [this] { return _village(); }},
            {"battle", [this] { return _battle(); }},
            {"name", [this] { return _name(); }}};
}

// A light comes over the clouds, to the largest of the islands.
ShotPlan OpeningShots::_islands() {
    Film::Scenery scenery;
    scenery.sky = "cloud-sea";
    scenery.houses = true;
    stage.stage("village-of-tev", scenery);
    stage.miniature("the-grove", {-52, -6, 18}, 1);
    stage.miniature("the-sand-ring", {66, -9, 22}, 1);
    stage.miniature("ember-wilds", {-8, -14, -78}, 1);
    stage.miniature("the-storm-peak", {72, 6, -62}, 1);
    stage.light("you", {-30, 26, 110});
    stage.fly("you", 0, 5.6, {24, 7, 30}, 6);
    stage.cam_move({0, 6, {{-22, 30, 112}, {22, 0, 10}, 42}, {{10, 17, 70}, {24, 3, 26}, 40}, true});
    return {6, 0.5};
}

ShotPlan OpeningShots::_village() {
    Film::Scenery scenery;
    scenery.houses = true;
    stage.stage("village-of-tev", scenery);
    stage.person("you", {{23, 30}, 180});
    stage.go("you", 23, 20);
    stage.cam_move({0, 6, {{23, 4, 38}, {23, 1.5f, 24}, 45}, {{25, 3.2f, 31}, {22, 1.2f, 21}, 42}, true});
    return {6, 1};
}

ShotPlan OpeningShots::_battle() {
    Film::Scenery scenery;
    scenery.sky = "night";
    scenery.houses = true;
    stage.stage("village-of-tev", scenery);
    ShotRigs::hang_hour(*stage.root, *stage.view, stage.slug, {5.8, 6.4, 500});
    stage.person("you", {{23, 24}, 90});
    stage.being("golem", "stone-golem", {{31, 24}, -90});
    stage.on(1, [this] { stage.cast("you", "fireball", {31, 24}, {"golem", 6}); });
    stage.cam_key(0, {27, 3, 33}, {27, 1, 24}, 45);
    return {5, 1};
}

ShotPlan OpeningShots::_name() { return {2, 0}; }
