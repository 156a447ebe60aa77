#include "client/opening/opening_shots.h"

#include "client/bodies/person_node.h"
#include "client/stage/film_stage.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/theme/tev_ui.h"
#include "client/travel/light_ball.h"
#include "core/text.h"
#include "ui/screen.h"

namespace {

constexpr const char* VILLAGE = "village-of-tev";
constexpr Atmosphere::Pose SUNSET{4.35, 7.8, 500}, NIGHT{5.4, 6.9, 500};

Value worn(const char* hair, const char* shirt, const char* pants) {
    return Value::object({{"hair", hair}, {"shirt", shirt}, {"pants", pants}});
}

// All of an area that floats beside the one on the stage.
void show_island(FilmStage& stage, const std::string& slug, const glm::vec3& at) {
    stage.miniature(slug, at, 1);
    Node3D& island = *stage.root->child<Node3D>("miniature-" + slug);
    const auto grid = ShotRigs::ground_grid_of(slug);
    const auto placed = ShotRigs::placed_in(slug);
    if (!placed) ShotRun::end();
    int count = 0;
    for (const Value& row : (*placed)["placements"].items())
        if (text_of(row, "kind") == "object") ShotRigs::place(island, *grid, row, Text::format("%s-%d", slug, ++count));
}

// Over the whole picture, from one opacity to another.
void veil(FilmStage& stage, const Colour& colour, double from, double to, float first, float last) {
    Panel& panel = stage.root->make<Layer>(20).make<Panel>(TevUI::box(colour));
    panel.fill();
    panel.set_opacity(0);
    stage.every_frame([&panel, from, to, first, last](double time) {
        const auto share = static_cast<float>((time - from) / (to - from));
        panel.set_opacity(share < 0 ? 0 : glm::mix(first, last, std::min(share, 1.0f)));
    });
}

}  // namespace

FilmBoard::Shots OpeningShots::shots() {
    return {{"islands", [this] { return _islands(); }},
            {"arrival", [this] { return _arrival(); }},
            {"brew", [this] { return _brew(); }},
            {"battle", [this] { return _battle(); }},
            {"name", [this] { return _name(); }}};
}

void OpeningShots::_jump(const char* id) { dynamic_cast<PersonNode&>(*stage.body(id)).jump(); }

// A light comes over the clouds, to the largest of the islands.
ShotPlan OpeningShots::_islands() {
    Film::Scenery scenery;
    scenery.sky = "cloud-sea";
    scenery.houses = true;
    stage.stage(VILLAGE, scenery);
    show_island(stage, "the-grove", {-50, -7, 34});
    show_island(stage, "the-sand-ring", {60, -10, 34});
    show_island(stage, "ember-wilds", {-30, -16, -70});
    show_island(stage, "the-storm-peak", {58, 4, -52});
    veil(stage, {0, 0, 0}, -1, 0.9, 1, 0);
    stage.light("you", {-15, 21, 97});
    stage.fly("you", 0.2, 3.4, {5, 13, 70}, 2);
    stage.fly("you", 3.5, 5.9, {23, 4, 26}, 3);
    stage.cam_move({0, 6.2, {{-18, 24, 104}, {16, 3, 18}, 44}, {{17, 9, 56}, {23.5f, 1.5f, 25}, 42}, true});
    return {6, 0.5};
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
    stage.person("friend", {{26, 27}, 250}, {}, worn("braids", "marigold", "rust"));
    stage.being("cat", "cat", {{21, 27}, 60});
    stage.on(0.75, [this, here] {
        stage.burst("light", 0.45);
        stage.person("you", {here, -12}, {}, worn("bun", "teal", "plum"));
    });
    stage.on(1.45, [this] { stage.go("friend", 24.4f, 26.4f); });
    stage.on(1.8, [this] { _jump("you"); });
    stage.cam_move(
        {0, 4, {{20.6f, 2.5f, 31.4f}, {23.2f, 1.7f, 25}, 40}, {{21.6f, 1.7f, 29.6f}, {23.5f, 1.2f, 25}, 40}, true});
    return {3.2, 0.6};
}

ShotPlan OpeningShots::_brew() {
    Film::Scenery scenery;
    scenery.sky = "witching-hour";
    scenery.skip = {"signpost"};
    stage.stage(VILLAGE, scenery);
    stage.person("you", {{43, 10}, 150}, {}, worn("bun", "teal", "plum"));
    int kw = 21;
    for (const double time : {-0.2, 0.5, 1.2}) {
        stage.on(time, [this, kw] {
            stage.fx->brews.toss(Value::object(
                {{"cauldronId", "cauldron"},
                 {"by", "you"},
                 {"kw", kw},
                 {"n", 3},
                 {"puff", Value::object({{"category", "attack"}, {"puff", "jet"}, {"a", 30}, {"b", 23}})}}));
        });
        kw = 30;
    }
    stage.cam_move(
        {0, 3, {{46.8f, 2.1f, 6.4f}, {43.2f, 1.1f, 9.8f}, 42}, {{46, 1.8f, 6.9f}, {43.3f, 1.2f, 9.8f}, 40}, true});
    return {2.6, 0.5};
}

// At dusk somebody has to keep the village.
ShotPlan OpeningShots::_battle() {
    Film::Scenery scenery;
    scenery.sky = "night";
    scenery.houses = true;
    scenery.skip = {"signpost", "lounge-chair", "kitchen-chair", "kitchen-table", "tansy", "hobb"};
    stage.stage(VILLAGE, scenery);
    ShotRigs::hang_hour(*stage.root, *stage.view, stage.slug, SUNSET);
    stage.person("you", {{22, 26}, 90}, {}, worn("bun", "teal", "plum"));
    stage.person("friend", {{21, 28}, 100}, {}, worn("braids", "marigold", "rust"));
    stage.being("golem", "stone-golem", {{28, 26}, 270});
    stage.go("golem", 26.4f, 26.2f);
    stage.on(0.5, [this] { stage.cast("you", "fireball", {26, 26}, {"golem", 6}, 9); });
    stage.on(1.35, [this] { stage.cast("friend", "water-jet", {26, 27}, {"golem", 8}, 10); });
    stage.on(2.2, [this] { stage.cast("you", "fireball", {26, 26}, {"golem", 24, 0, "strong"}, 9); });
    stage.on(2.85, [this] {
        stage.shake(stage.t_now(), 0.14f, 0.5);
        dynamic_cast<EntityNode&>(*stage.body("golem")).die();
    });
    stage.cam_move(
        {0, 4.2, {{28.2f, 1.8f, 30.2f}, {24.8f, 1.4f, 26}, 46}, {{27, 1.4f, 29.4f}, {24.2f, 1.4f, 26}, 46}, true});
    stage.on(3, [this] { _jump("you"); });
    stage.on(3.15, [this] { _jump("friend"); });
    return {3.8, 0.7};
}

// Its windows are lit, and the light waits for whoever looks on.
ShotPlan OpeningShots::_name() {
    Film::Scenery scenery;
    scenery.sky = "night";
    scenery.houses = true;
    stage.stage(VILLAGE, scenery);
    ShotRigs::hang_hour(*stage.root, *stage.view, stage.slug, NIGHT);
    stage.light("you", {24, 10, 40}, true);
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
