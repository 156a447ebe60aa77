// Pictures of the sky: its hours, its painted panoramas, and what comes out of it.
#include "client/stage/shot_rigs.h"
#include "client/stage/world_shots.h"

namespace {

using Shots = WorldShots&;

constexpr const char* VILLAGE = "village-of-tev";

struct Hour {
    const char* name;
    Atmosphere::Pose lamps;
};
constexpr Hour HOURS[] = {
    {"day", {3, 9, 500}}, {"dusk", {4.35, 7.8, 500}}, {"night", {5.4, 6.9, 500}}, {"dawn", {7.7, 4.3, 500}}};

void take_atmosphere(Shots shots) {
    for (const Hour& hour : HOURS)
        shots.spot(Text::format("atmosphere-%s", hour.name), {VILLAGE, {24, 24}, 0.7f, 0, hour.lamps});
}

// Over the rooftops, and from the edge down to what lies below.
constexpr FilmScript::Look FAR{{20, 7, 44}, {26, 7.5f, 0}, 60}, DOWN{{24, 9, 32}, {24, -2, 64}, 60};

void take_sky(Shots shots) {
    // The plan may keep a reference to the hour, because HOURS lasts as long as the program.
    for (const Hour& hour : HOURS)
        shots.film(Text::format("sky-%s", hour.name), [&hour](FilmStage& stage) {
            stage.stage(VILLAGE, {.sky = std::string(SkyPainted::NIGHT), .houses = true});
            ShotRigs::hang_hour(*stage.root, *stage.view, stage.slug, hour.lamps);
            stage.fix_camera(FAR);
        });
}

void take_plates(Shots shots) {
    // Here the name is captured by value, since the loop variable is gone after each round.
    for (const std::string_view sky : SkyPainted::ids())
        shots.film(Text::format("skyplates-%s", sky), [sky](FilmStage& stage) {
            stage.stage(VILLAGE, {.sky = std::string(sky)});
            stage.fix_camera(DOWN);
        });
}

void take_sky_things(Shots shots) {
    constexpr Cell HERE(16, 29);
    // Tells one message at time 0, at the night hour, and takes a picture at each moment. The plan
    // refers to the arguments of this call, so it must not be kept beyond it.
    const auto falls = [&](const char* name, const char* type, const Value& what, const WorldShots::Moments& moments) {
        shots.tell(
            name, VILLAGE, HERE,
            [&](ToldWorld& world) {
                world.hold_hour(HOURS[2].lamps);
                world.on(0, [&] { world.tell(type, what); });
                world.fix_camera(players_look(world.place_of(HERE), 0.6f));
            },
            moments);
    };
    const auto drop = [](const char* kind) {
        Value stones = Value::array();
        // Five stones around HERE: x runs from 14 to 18 while y goes 27, 29, 31, 28, 30, so no two
        // share a row or a column.
        for (int i = 0; i < 5; ++i) stones.push(Value::object({{"x", 14 + i}, {"y", 27 + i * 2 % 5}}));
        return Value::object({{"kind", kind}, {"x", 17}, {"y", 28}, {"inSec", 1}, {"stones", stones}});
    };
    // With inSec at 1, the first two moments come before that second is over and the third comes
    // after it. The lightning below has all its moments early in that second.
    falls("sky-things-star", "sky_fall", drop("star"), {0.5, 0.9, 1.15});
    falls("sky-things-hail", "sky_fall", drop("hail"), {0.5, 0.9, 1.15});
    falls("sky-things-lightning", "sky_fall", drop("lightning"), {0.06, 0.15, 0.4});
    Value lights = Value::array();
    // Eight lights in a row of columns from 13 to 20, with y going 27, 30, 28, 31, 29, 27, 30, 28.
    // Even ones have kw 38 and odd ones 56.
    for (int i = 0; i < 8; ++i)
        lights.push(Value::object(
            {{"id", Text::format("l%d", i)}, {"kw", i % 2 ? 56 : 38}, {"x", 13 + i}, {"y", 27 + i * 3 % 5}}));
    falls("sky-things-lights", "sky_lights", Value::object({{"lights", lights}}), {1.2});
}

}  // namespace

// The key is the name of a set, and its function takes all the pictures in that set.
WorldSets ShotSets::sky() {
    return {{"sky-things", take_sky_things},
            {"skyplates", take_plates},
            {"atmosphere", take_atmosphere},
            {"sky", take_sky}};
}
