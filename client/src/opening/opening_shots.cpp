#include "client/opening/opening_shots.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "client/bodies/person_node.h"
#include "client/stage/shot_rigs.h"
#include "client/travel/light_ball.h"
#include "film_props.h"
#include "rules/world/ground_types.h"

using namespace FilmProps;

namespace {

constexpr const char* VILLAGE = "village-of-tev";
constexpr int FLOWERS = 20;
constexpr Atmosphere::Pose SUNSET{4.35, 7.8, 500}, NIGHT{5.4, 6.9, 500};

// On a bow through these places, without a stop.
using Way = std::array<glm::vec3, 4>;
void sweep(FilmStage& stage, LightBall& ball, double from, double to, const Way& way) {
    stage.every_frame([&ball, from, to, way](double time) {
        const auto share = static_cast<float>(std::clamp((time - from) / (to - from), 0.0, 1.0)), left = 1 - share;
        ball.fly_to(left * left * left * way[0] + 3 * left * left * share * way[1] + 3 * left * share * share * way[2] +
                    share * share * share * way[3]);
    });
}

}  // namespace

FilmBoard::Shots OpeningShots::shots() {
    return {{"islands", [this] { return _islands(); }}, {"arrival", [this] { return _arrival(); }},
            {"brew", [this] { return _brew(); }},       {"dragon", [this] { return _dragon(); }},
            {"wings", [this] { return _wings(); }},     {"name", [this] { return _name(); }},
            {"title", [this] { return _title(); }}};
}

void OpeningShots::_jump(const char* id) { dynamic_cast<PersonNode&>(*stage.body(id)).jump(); }

// A light comes over the clouds, past other islands, and down the street of the largest. We ride behind it.
ShotPlan OpeningShots::_islands() {
    Film::Scenery scenery;
    scenery.sky = "cloud-sea";
    scenery.houses = true;
    stage.stage(VILLAGE, scenery);
    stage.island("the-grove", {-46, -5, 74});
    stage.island("the-sand-ring", {64, -8, 56});
    stage.island("ember-wilds", {-74, -16, -84});
    stage.island("the-storm-peak", {66, 6, -44});
    veil(stage, {0, 0, 0}, -1, 0.9, 1, 0);
    const auto send = [this](const char* id, const Cell& from, const Cell& to) {
        stage.person(id, {from});
        stage.on(2, [this, id, to] { stage.go(id, static_cast<float>(to.x), static_cast<float>(to.y), to.y < 30); });
    };
    send("baker", {22, 33}, {22, 44});
    send("runner", {25, 40}, {24, 28});
    LightBall& light = stage.light("you", {-56, 12, 118});
    sweep(stage, light, -0.5, 5.4, {{{-56, 12, 118}, {-16, 3, 94}, {24, 14, 80}, {23, 2.4f, 29}}});
    stage.cam_move(
        {0, 5.4, {{-6, 2.8f, 8.5f}, {5, -0.6f, -6}, 52}, {{0, 2.2f, 7.5f}, {0, 0.2f, -8}, 48}, true, "you", true});
    return {5.2, 0.5};
}

// It comes down in the square, and somebody stands there.
ShotPlan OpeningShots::_arrival() {
    Film::Scenery scenery;
    scenery.houses = true;
    scenery.skip = {"signpost"};
    stage.stage(VILLAGE, scenery);
    const Cell here(23, 26);
    const glm::vec3 feet = stage.at(23, 26);
    stage.light("light", feet + glm::vec3(-5, 8, 3));
    stage.fly("light", -0.35, 0.75, feet + glm::vec3(0, 1.1f, 0), 1);
    stage.person("friend", {{26, 27}, 250}, {}, friend_of_yours());
    stage.being("cat", "cat", {{20, 25}, 90});
    stage.on(0.75, [this, here] {
        stage.burst("light", 0.45);
        stage.person("you", {here, -12}, {}, you());
    });
    stage.on(1.1, [this] { stage.go("cat", 22, 26); });
    stage.on(1.45, [this] { stage.go("friend", 24.4f, 26.4f); });
    stage.on(1.8, [this] { _jump("you"); });
    stage.cam_move(
        {0, 4, {{20.6f, 2.5f, 31.4f}, {23.2f, 1.7f, 25}, 40}, {{21.6f, 1.7f, 29.6f}, {23.5f, 1.2f, 25}, 40}, true});
    return {3.2, 0.6};
}

// By night they brew what they will need.
ShotPlan OpeningShots::_brew() {
    Film::Scenery scenery;
    scenery.sky = "night";
    scenery.houses = true;
    scenery.skip = {"signpost"};
    stage.stage(VILLAGE, scenery);
    ShotRigs::hang_hour(*stage.root, *stage.view, stage.slug, DUSK);
    stage.person("you", {{43, 8}, 45}, {}, you());
    stage.person("friend", {{45, 10}, 225}, {}, friend_of_yours());
    stage.face("witch", stage.at(44, 9));
    int kw = 21;
    for (const double time : {-0.2, 0.5, 1.2}) {
        stage.on(time, [this, kw] {
            stage.fx->brews.toss(Value::object(
                {{"cauldronId", "cauldron"},
                 {"by", kw == 21 ? "friend" : "you"},
                 {"kw", kw},
                 {"n", 3},
                 {"puff", Value::object({{"category", "attack"}, {"puff", "jet"}, {"a", 30}, {"b", 23}})}}));
        });
        kw = 30;
    }
    stage.cam_move(
        {0, 3, {{47.4f, 2.3f, 5}, {43.6f, 1.1f, 9.4f}, 42}, {{46.6f, 1.7f, 5.6f}, {43.7f, 1.2f, 9.4f}, 40}, true});
    return {2.4, 0.5};
}

// Whoever goes too far finds somebody at home.
ShotPlan OpeningShots::_dragon() {
    Film::Scenery scenery;
    scenery.sky = "night";
    scenery.skip = {"signpost"};
    stage.stage("the-ember-lair", scenery);
    ShotRigs::hang_hour(*stage.root, *stage.view, stage.slug, SUNSET);
    stage.person("you", {{12, 13}, 170}, {}, you());
    stage.person("friend", {{16, 13}, 190}, {}, friend_of_yours());
    stage.on(0.1, [this] { stage.cast("fire-dragon", "fireball", {14, 12}, {}, 9); });
    stage.on(0.9, [this] {
        stage.shake(stage.t_now(), 0.16f, 0.5);
        _jump("you");
        _jump("friend");
    });
    stage.on(1.6, [this] { stage.cast("friend", "water-jet", {14, 7}, {"fire-dragon", 8}, 11); });
    stage.on(2.1, [this] { stage.cast("you", "water-jet", {14, 7}, {"fire-dragon", 48, 0, "strong"}, 11); });
    stage.fly("fire-dragon", 2.95, 4.6, {4, 11, -12}, 1);  // it has had enough
    stage.cam_move({0, 1.4, {{14, 1.3f, 17.8f}, {14, 2.1f, 6}, 46}, {{14, 1.2f, 17}, {14, 2.2f, 6}, 44}});
    stage.cam_move({1.4, 2.4, {{17.6f, 1.2f, 9.4f}, {14, 1.1f, 13}, 46}, {{17.3f, 1.2f, 9.7f}, {14, 1.1f, 13}, 44}});
    stage.cam_move({2.4, 3.1, {{9, 1.5f, 13}, {13, 2.6f, 7.4f}, 52}, {{9.2f, 1.5f, 12.7f}, {13, 2.6f, 7.4f}, 50}});
    stage.cam_move(
        {3.1, 4.4, {{14.4f, 1.2f, 17.6f}, {13.4f, 2.4f, 6}, 48}, {{14.4f, 1.3f, 18}, {12.6f, 3.6f, 6}, 50}, true});
    stage.on(3.4, [this] { _jump("you"); });
    stage.on(3.6, [this] { _jump("friend"); });
    return {4.3, 0.7};
}

// Home is beyond the clouds, and there are shapes for that.
ShotPlan OpeningShots::_wings() {
    Film::Scenery scenery;
    scenery.sky = "cloud-sea";
    scenery.houses = true;
    scenery.skip = {"signpost"};
    stage.stage(VILLAGE, scenery);
    stage.person("you", {{34, 12}, 180}, {}, you());
    stage.on(-0.4, [this] { stage.go("you", 33.4f, 3, true); });
    stage.on(0.75, [this] { _jump("you"); });
    stage.on(0.95, [this] {
        stage.halt("you");
        dynamic_cast<PersonNode&>(*stage.body("you")).set_form("wind-dragon", true);
        stage.light("change", stage.body("you")->position() + glm::vec3(0, 1, 0));
        stage.burst("change", 0.5);
    });
    stage.fly("you", 0.95, 3.6, {40, 9, -34}, 1);
    stage.cam_move(
        {0, 1.2, {{1.2f, 0.9f, -4.2f}, {0, 1.1f, 0}, 46}, {{1.5f, 0.5f, -5}, {0, 1.4f, 0}, 48}, true, "you", true});
    stage.cam_move(
        {1.2, 2.8, {{1.5f, 0.5f, -5}, {0, 1.4f, 0}, 48}, {{3, -1, -4.4f}, {0, 1.4f, 0}, 54}, true, "you", true});
    return {2.8, 0.9};
}

// Its windows are lit, and the light waits for whoever looks on.
ShotPlan OpeningShots::_name() {
    Film::Scenery scenery;
    scenery.sky = "night";
    scenery.houses = true;
    stage.stage(VILLAGE, scenery);
    ShotRigs::hang_hour(*stage.root, *stage.view, stage.slug, NIGHT);
    stage.light("you", {24, 10, 40}, true);
    stage.being("dragon", "wind-dragon", {{40, 10}, 270});
    stage.fly("dragon", -0.7, 5, {-14, 17, 4}, 3);
    stage.cam_move({0, 4, {{20, 14, 70}, {24, 8, 26}, 42}, {{22, 15, 76}, {24, 9, 26}, 42}, true});

    TextStyle letters = TevUI::label_settings(TevUI::pixel_font(), 62, TevUI::GOLD);
    letters.outline = 9;
    letters.outline_colour = TevUI::GOLD_OUTLINE;
    letters.shadow = TevUI::SCRIM;
    letters.shadow_offset = {0, 5};
    Label& name = stage.root->make<Layer>(10).make<Label>("Quillhaven", letters);
    name.pin({0.5f, 0.3f});
    stage.every_frame(
        [&name](double time) { name.set_opacity(std::clamp(static_cast<float>(time - 0.5) / 0.8f, 0.0f, 1.0f)); });
    veil(stage, {0, 0, 0}, 3, 3.7, 0, 1);
    return {3.8, 0.7};
}

// The picture of the title, and of no film. Every window shows another part of it, but all of them its middle: three
// friends at the end of a meadow, and above them where they go.
ShotPlan OpeningShots::_title() {
    constexpr int WIDTH = 40, DEPTH = 17, MIDDLE = 20;
    AreaGrid meadow = AreaGrid::build_for_area(WIDTH, DEPTH);
    std::vector<int> grounds(meadow.cells.size(), GroundTypes::DEFAULT_KW);
    for (int y = 10; y < DEPTH; ++y)  // flowers on both sides, and along the edge
        for (int x = 0; x < WIDTH; ++x)
            if (y == DEPTH - 1 || (y < 14 && std::abs(x - MIDDLE) > 2))
                grounds[static_cast<std::size_t>(y * WIDTH + x)] = FLOWERS;
    meadow.apply_ground(grounds);
    Film::Scenery scenery;
    scenery.sky = "cloud-sea";  // it lights them alone, without the lamps of an hour
    stage.stage_made(std::move(meadow), scenery);
    const auto dressed = [](const char* character, const char* shirt, const char* pants) {
        return Value::object({{"character", character}, {"shirt", shirt}, {"pants", pants}});
    };
    stage.person("left", {{21, 14}, 166}, {}, dressed("foxglove", "marigold", "rust"));
    stage.person("right", {{19, 14}, 194}, {}, dressed("toadstool", "scarlet", "plum"));
    stage.being("wizard", "wizard", {{20, 15}, 180});
    stage.being("cat", "cat", {{18, 13}, 160});
    const struct {
        const char* kind;
        Cell cell;
        float size;
    } around[] = {{"large-tree", {25, 15}, 1},    {"round-bush", {23, 16}, 0.9f}, {"large-tree", {15, 15}, 1},
                  {"round-bush", {17, 16}, 0.8f}, {"fern-clump", {16, 14}, 0.8f}, {"reed-clump", {24, 16}, 1}};
    int count = 0;
    for (const auto& one : around)
        stage.furnish("around-" + std::to_string(count++), one.kind, one.cell, ::Way::SOUTH, one.size);
    stage.island(VILLAGE, {49, 8, 232}).set_turn({0.3f, 3.5f, 0});
    stage.island("the-grove", {124, -16, 330}).set_turn({0.1f, 2.6f, 0});
    stage.island("the-storm-peak", {-62, -8, 330}).set_turn({0.1f, 3.9f, 0});
    stage.root->view()->surroundings.haze = {{0.96f, 0.72f, 0.76f}, 0.27f, 30, 330};  // the clouds' own rose
    stage.cam_key(0, {20, 3.5f, 3.7f}, {20, 1.72f, 14}, 40);
    return {0.1, 3.4};  // by then all of them look at us
}
