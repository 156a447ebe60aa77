// Pictures of the ground, of what people do to it, and of areas as players see them.
#include "client/area/world_scene.h"
#include "client/control/go_marks.h"
#include "client/control/place_marks.h"
#include "client/stage/shot_run.h"
#include "client/stage/world_shots.h"
#include "core/arguments.h"

namespace {

using Shots = WorldShots&;

constexpr const char* VILLAGE = "village-of-tev";
constexpr const char* WILDS = "ember-wilds";
// take_area puts the two numbers of TEV_SHOTS_LAMPS in place of the first two here and keeps only
// elapsed.
constexpr Atmosphere::Pose NIGHT{5.4, 6.9, 500};

// Joins a cell to whatever else a message has to carry: at(LAKE, chest) gives one object with kind
// "chest", x 51 and y 17. With no second argument the object holds the cell alone.
Value at(const Cell& cell, Value more = Value::object()) {
    more.set("x", cell.x);
    more.set("y", cell.y);
    return more;
}

// A square of 2 * reach + 1 cells a side, row by row from the lowest y. A reach of 1 gives 9 cells
// and a reach of 2 gives 25, while 0 leaves just the middle.
std::vector<Cell> around(const Cell& middle, int reach) {
    std::vector<Cell> cells;
    for (int y = -reach; y <= reach; ++y)
        for (int x = -reach; x <= reach; ++x) cells.push_back(middle + Step{x, y});
    return cells;
}

// Any place: TEV_SHOTS_AREA=ember-wilds TEV_SHOTS_AT=24,24/33,19, and where it is wanted TEV_SHOTS_ZOOM=0.7,
// TEV_SHOTS_YAW=180 and, for another hour than noon, the places of its lamps: TEV_SHOTS_LAMPS=5.4,6.9
void take_area(Shots shots) {
    // A variable that is set but empty counts as not set, and the fallback is used.
    const auto told = [](const char* name, const char* otherwise) {
        const std::string text = environment(name);
        return text.empty() ? std::string(otherwise) : text;
    };
    const std::string area = told("TEV_SHOTS_AREA", VILLAGE), lamps = environment("TEV_SHOTS_LAMPS");
    WorldShots::Spot spot{area, {}};
    spot.zoom = static_cast<float>(ShotRun::real("TEV_SHOTS_ZOOM", environment("TEV_SHOTS_ZOOM"), 1));
    spot.yaw = static_cast<float>(ShotRun::real("TEV_SHOTS_YAW", environment("TEV_SHOTS_YAW"), 0));
    if (!lamps.empty()) {
        // Both numbers are read by index straight afterwards, so a text that does not hold exactly
        // two must not get past this call.
        const auto at = ShotRun::reals("TEV_SHOTS_LAMPS", lamps, 2, 2);
        spot.lamps = Atmosphere::Pose{at[0], at[1], NIGHT.elapsed};
    }
    // One Spot serves the whole list and only its cell changes, so area, zoom, yaw and lamps are
    // shared. "24,24/33,19" in the default area gives the pictures village-of-tev-24-24 and
    // village-of-tev-33-19.
    for (const std::string& place : Text::split(told("TEV_SHOTS_AT", "24,24"), "/")) {
        const auto cell = ShotRun::wholes("TEV_SHOTS_AT", place, 2, 2);
        spot.at = {cell[0], cell[1]};
        shots.spot(Text::format("%s-%d-%d", area, cell[0], cell[1]), spot);
    }
}

// The last number is the zoom, and a larger one shows more ground: 0.6 for the pond, 2.4 for the
// view from afar. Without one, the default of Spot holds.
void take_ground(Shots shots) {
    shots.spot("ground", {VILLAGE, {24, 24}});
    shots.spot("ground-pond", {VILLAGE, {33, 17}, 0.6f});
    shots.spot("ground-far", {VILLAGE, {24, 24}, 2.4f});
}

void take_lava(Shots shots) {
    // These are static so that the eruption's lambdas can use VOLCANO without capturing it, though
    // around takes it by reference. As plain locals they would have to be captured.
    static constexpr Cell SHORE(49, 18), LAKE(51, 17), VOLCANO(45, 12);
    shots.spot("lava", {WILDS, {50, 17}, 0.7f});
    shots.spot("lava-night", {WILDS, {50, 17}, 0.7f, 0, NIGHT});
    // Plays one message at second 0 and takes the picture at three moments after it, so that the
    // effect is seen starting, under way and later on. The lambdas refer to these parameters
    // instead of copying them, so tell has to be done with the film before burns returns.
    const auto burns = [&](const char* name, const char* message, const Value& what, const Cell& seen, float zoom) {
        shots.tell(name, WILDS, SHORE,
                   [&](ToldWorld& world) {
                       world.on(0, [&] { world.tell(message, what); });
                       world.fix_camera(players_look(world.place_of(seen), zoom));
                   },
                   {0.2, 0.6, 1.1});
    };
    const Value chest = Value::object({{"kind", "chest"}});
    burns("lava-thing", "burned", at(LAKE, chest), LAKE, 0.3f);
    burns("lava-loot", "loot_burned", at(LAKE, Value::object({{"kw", 27}})), LAKE, 0.3f);
    shots.tell("lava-eruption", WILDS, SHORE,
               [](ToldWorld& world) {
                   // The cells of the crater are not written down here: all 25 cells about VOLCANO
                   // are put to the area's view, and one eruption is told for each that it calls a
                   // crater pool. If the mountain is moved on the map, VOLCANO has to follow, or
                   // nothing erupts and the pictures show a quiet mountain.
                   world.on(0, [&world] {
                       for (const Cell& cell : around(VOLCANO, 2))
                           if (world.client().scene->view()->crater_pool(cell)) world.tell("volcano_erupted", at(cell));
                   });
                   world.fix_camera(players_look(world.place_of(VOLCANO), 0.8f));
               },
               {0.2, 0.6, 1.1});
}

void take_badlands(Shots shots) {
    shots.spot("badlands", {WILDS, {24, 24}});
    shots.spot("badlands-far", {WILDS, {24, 24}, 2.4f});
    shots.spot("badlands-marsh", {WILDS, {46, 36}, 0.7f});
    shots.spot("badlands-peak", {WILDS, {38, 14}, 0.8f});
}

void take_grove(Shots shots) {
    shots.spot("grove", {"the-grove", {14, 12}, 0.6f});
    shots.spot("grove-night", {"the-grove", {14, 12}, 0.6f, 0, NIGHT});
}

void take_grove_area(Shots shots) {
    // The yaw becomes part of the name as a whole number, from grovearea-0 to grovearea-270. Two
    // angles within the same degree would therefore get the same name.
    for (const float yaw : {0.0f, 90.0f, 180.0f, 270.0f})
        shots.spot(Text::format("grovearea-%d", static_cast<int>(yaw)), {"the-grove", {14, 12}, 1.6f, yaw});
}

void take_new_areas(Shots shots) {
    // The area's name is also the picture's name. All of them are seen at the same cell, so an
    // area added here needs something worth seeing around 14,12.
    for (const char* const area :
         {"the-grove", "the-sand-ring", "the-scuffle-yard", "the-storm-peak", "the-ember-lair"})
        shots.spot(area, {area, {14, 12}, 1.6f});
}

void take_well(Shots shots) {
    shots.spot("well", {VILLAGE, {22, 23}, 0.2f});
    shots.spot("well-night", {VILLAGE, {22, 23}, 0.2f, 0, NIGHT});
}

void take_findable_oba(Shots shots) {
    shots.spot("findobaworld", {WILDS, {9, 41}, 0.6f});
    shots.spot("findobaworld-near", {WILDS, {9, 41}, 0.25f});
}

// The arena, while it is open, in a fight, and once that is over.
void take_pit(Shots shots) {
    constexpr Cell RING(13, 9);
    // The same two bodies and the same fields are told in all three pictures, winner and times
    // included, so that state is the only thing that differs between them.
    for (const char* const state : {"empty", "fighting", "over"})
        shots.tell(Text::format("pit-%s", state), "the-sand-ring", {4, 10}, [&](ToldWorld& world) {
            // They stand two cells to either side of RING, at x 11 and 15 around 13, which keeps
            // both in view of a camera fixed on the ring.
            world.bodies = {{.id = "Ada", .cell = {11, 9}}, {.id = "Ben", .cell = {15, 9}}};
            world.tell("arena_state", Value::object({{"regionId", "the-ring"},
                                                     {"state", state},
                                                     {"fighters", Value::array({"Ada", "Ben"})},
                                                     {"winnerId", "Ada"},
                                                     {"endsAt", 1},
                                                     {"left", 12'000}}));
            world.fix_camera(players_look(world.place_of(RING), 0.9f));
        });
}

void take_holes(Shots shots) {
    shots.spot("holes", {WILDS, {34, 34}, 0.7f});
    shots.spot("holes-near", {WILDS, {32, 36}, 0.25f});
}

// From beside the rim, where nobody stands.
void take_edge(Shots shots) {
    // These are camera looks written out in full. Elsewhere in these sets players_look works the
    // look out from a place and a zoom, which always gives the view that players have.
    const struct {
        const char* name;
        FilmScript::Look look;
    } looks[] = {{"edge", {{24, 6, 62}, {24, 0, 40}, 50}}, {"edge-near", {{30, 4, 50}, {27, -1, 44}, 50}}};
    for (const auto& each : looks)
        shots.film(each.name, [&each](FilmStage& stage) {
            stage.stage(VILLAGE);
            stage.fix_camera(each.look);
        });
    // The set "edge" brings the pictures of the holes along, under the same names that the set
    // "holes" gives them.
    take_holes(shots);
}

// --- Who goes there ---

void take_water(Shots shots) {
    // Each body takes cells steps of way, at cell_ms for a step. Counted from when they set off,
    // the runner needs 16 * 125 ms = 2 s and is 11.6 cells along at 1.45 s, near x 31.6. The
    // swimmer is then about 5.4 cells along, near x 34.4, and the wader has stood at 33,15 since
    // 0.88 s. The diver makes a single step of two cells in 1.3 s.
    const std::vector<ToldWorld::Body> people = {
        {.id = "runner", .cell = {20, 14}, .way = {1, 0}, .cells = 16, .cell_ms = 125},
        {.id = "wader", .cell = {37, 11}, .way = {-1, 1}, .cells = 4, .cell_ms = 220},
        {.id = "swimmer", .cell = {29, 18}, .way = {1, 0}, .cells = 7, .cell_ms = 270},
        {.id = "diver", .cell = {34, 13}, .way = {0, 2}, .cells = 1, .cell_ms = 1300}};
    // The cells and moments follow from the walks above: change a start, a pace or a moment, and
    // the body may be out of the near pictures. The diver is taken later than the others, 0.4 s
    // after the end of its one step.
    const struct {
        const char* name;
        Cell at;
        float zoom;
        double moment;
    } pictures[] = {{"water", {33, 15}, 0.8f, 1.45},
                    {"water-runner", {31, 14}, 0.25f, 1.45},
                    {"water-wader", {34, 14}, 0.25f, 1.45},
                    {"water-swimmer", {33, 18}, 0.3f, 1.45},
                    {"water-diver", {34, 15}, 0.3f, 1.7}};
    for (const auto& picture : pictures)
        shots.tell(picture.name, VILLAGE, {24, 26},
                   [&](ToldWorld& world) {
                       // All four are in each of the pictures, and only camera and moment change,
                       // so the near ones show details of the same scene as the wide one.
                       world.bodies = people;
                       world.fix_camera(players_look(world.place_of(picture.at), picture.zoom));
                   },
                   {picture.moment});
}

// Who lay there before the player came: on the ground, in water and in lava.
void take_fallen(Shots shots) {
    const struct {
        std::string_view name, area;
        Cell at;
    } spots[] = {{"fallen", ToldWorld::MEADOW, {12, 12}},
                 {"fallen-in-water", VILLAGE, {33, 17}},
                 {"fallen-in-lava", WILDS, {51, 17}}};
    for (const auto& spot : spots)
        shots.tell(std::string(spot.name), spot.area, spot.at + Step{-3, 4}, [&](ToldWorld& world) {
            const Value looks = Value::object({{"facing", "east"}});
            // Ada has no hp from the beginning, so she is told as already down and not as someone
            // who falls during the film. Ben, two cells further east, is given no hp of his own
            // and stands there for comparison.
            world.bodies = {{.id = "Ada", .cell = spot.at, .hp = 0, .more = looks},
                            {.id = "Ben", .cell = spot.at + Step{2, 0}, .more = looks}};
            world.fix_camera(players_look(world.place_of(spot.at), 0.3f));
        });
}

// In the marsh, and on the planks across it.
void take_mud(Shots shots) {
    // Both pictures are taken at 2.4 s, when both walks are over: the first body needs 9 * 240 ms
    // = 2.16 s to reach 46,33, and the second 4 * 300 ms = 1.2 s to reach 45,36.
    const auto picture = [&](const char* name, const Cell& at, float zoom) {
        shots.tell(name, WILDS, {37, 38},
                   [&](ToldWorld& world) {
                       world.bodies = {{.id = "muddy", .cell = {37, 33}, .way = {1, 0}, .cells = 9, .cell_ms = 240},
                                       {.id = "wader", .cell = {49, 36}, .way = {-1, 0}, .cells = 4, .cell_ms = 300}};
                       world.fix_camera(players_look(world.place_of(at), zoom));
                   },
                   {2.4});
    };
    picture("mud", {45, 35}, 0.7f);
    picture("mud-near", {44, 33}, 0.25f);
}

// --- Who changes it ---

constexpr Cell SHAPED(14, 12);
// The kw that ground_change writes for each cell and that FilmStage::ground is given in
// take_terraforming.
constexpr int WATER = 19, LAVA = 30, GRASS = 2, PEAK = 51;

// The cells go into one flat list, four numbers to a cell: 0, x, y and kw. For around(SHAPED, 1)
// with WATER it begins 0, 13, 11, 19 and holds 36 numbers. Order and count must stay as they are,
// since nothing in the list marks where a cell ends.
Value ground_change(const std::vector<Cell>& cells, int kw) {
    Value told = Value::array();
    for (const Cell& cell : cells)
        for (const int number : {0, cell.x, cell.y, kw}) told.push(number);
    return Value::object({{"cells", std::move(told)}});
}

void take_terraforming(Shots shots) {
    const struct {
        const char* name;
        int kw;
    } grounds[] = {{"water", WATER}, {"lava", LAVA}, {"peak", PEAK}, {"grass", GRASS}};
    for (const auto& each : grounds)
        shots.film(Text::format("terraforming-%s", each.name),
                   [kw = each.kw](FilmStage& stage) {
                       stage.stage(VILLAGE);
                       // Grass is laid where the village has water, at the cell that
                       // fallen-in-water uses too, because on a meadow the change would hardly
                       // show. The other grounds go to 38,29.
                       const Cell middle = kw == GRASS ? Cell(33, 17) : Cell(38, 29);
                       // The change comes at 0.3 s, so the picture at 0.2 s still shows the old
                       // ground. middle and kw are copied because this runs after the lambda
                       // around it has returned.
                       stage.on(0.3, [&stage, middle, kw] {
                           std::vector<std::pair<Cell, int>> cells;
                           for (const Cell& cell : around(middle, 2)) cells.emplace_back(cell, kw);
                           stage.ground(cells);
                       });
                       stage.fix_camera(players_look(stage.at(middle.x, middle.y), 0.7f));
                   },
                   {0.2, 0.6, 1.4});
}

// The ground goes from under what stands and lies there.
void take_undermined(Shots shots) {
    static constexpr Cell MIDDLE(12, 12);
    const struct {
        // Each row pairs a thing with the message of its end and the new ground. The bench ends
        // with "burned" like the bed although a peak comes up under it, and the field how is what
        // sets its message apart.
        const char *name, *message, *kind;
        Value how;
        int kw;
    } cases[] = {{"undermined-bed", "burned", "bed", Value::object(), LAVA},
                 {"undermined-bench", "burned", "oba-bench", Value::object({{"how", "apart"}}), PEAK},
                 {"undermined-rug", "sank", "rug-golden-sun", Value::object({{"atOnce", true}}), WATER}};
    for (const auto& each : cases)
        shots.tell(each.name, ToldWorld::MEADOW, {9, 12},
                   [&](ToldWorld& world) {
                       // The id "thing" ties the film together: it is placed under it, named by it
                       // in from, and removed by it. All three must agree.
                       Value row = at(MIDDLE, Value::object({{"entityId", "thing"}, {"kind", each.kind}}));
                       row.set("facing", "east");
                       row.set("carry", true);
                       world.tell("placed_spawned", Value::object({{"entities", Value::array({row})}}));
                       // All three messages come in the same moment, after the picture at 0.25 s.
                       // The removal goes last, so that from still names a placed thing when its
                       // end is told. The case is copied, while MIDDLE is static and needs no
                       // capture.
                       world.on(0.3, [&world, each] {
                           Value gone = at(MIDDLE, each.how);
                           gone.set("kind", each.kind);
                           gone.set("from", "thing");
                           world.tell(each.message, gone);
                           world.tell("ground_changed", ground_change(around(MIDDLE, 3), each.kw));
                           world.tell("placed_removed", Value::object({{"entityIds", Value::array({"thing"})}}));
                       });
                       world.fix_camera(players_look(world.place_of(MIDDLE + Step{0, 1}), 0.5f));
                   },
                   {0.25, 0.4, 0.55, 0.8, 1.1, 1.5});
}

// Where it will be cast, the ground that comes of it, and the cast itself, of which the area tells last.
void take_terracast(Shots shots) {
    // No message is told here: the marks are made directly in the area's view, which must
    // therefore exist by the time this lambda runs. Patch and marker each get a PlaceMarks of
    // their own, so that both are seen at once.
    shots.tell("terracast-marks", ToldWorld::MEADOW, {9, 12}, [](ToldWorld& world) {
        AreaView& view = *world.client().scene->view();
        view.make<PlaceMarks>(view.grid()).show_place_patch(around(SHAPED, 1), {SHAPED + Step{2, 0}});
        view.make<PlaceMarks>(view.grid()).show_place_marker({11, 11});
        GoMarks& way = view.make<GoMarks>(view.grid());
        way.show_goal({9, 14});
        way.refuse({12, 14});
        world.fix_camera(players_look(world.place_of({12, 12}), 0.5f));
    });
    for (const auto& each : {std::pair("water", WATER), {"lava", LAVA}})
        shots.tell(Text::format("terracast-%s", each.first), ToldWorld::MEADOW, {9, 12},
                   [spell = each.first, kw = each.second](ToldWorld& world) {
                       world.on(0.1, [&world, spell, kw] {
                           world.tell("ground_changed", ground_change(around(SHAPED, 1), kw));
                           // The 9 is the number of cells in around(SHAPED, 1), so it has to
                           // change along with that reach.
                           world.tell("spell_cast", at(SHAPED, Value::object({{"castId", "g"},
                                                                              {"spellId", spell},
                                                                              {"casterId", ToldWorld::ME},
                                                                              {"delivery", "ground"},
                                                                              {"cells", 9}})));
                       });
                       world.fix_camera(players_look(world.place_of({12, 12}), 0.5f));
                   },
                   {0.15, 0.25, 0.45, 0.7, 1, 1.4});
}

// Mountains from near by, from where players see them.
void take_peaks(Shots shots) {
    shots.spot("peaks", {"ember-wilds", {38, 13}, 0.7f});
    shots.spot("peaks-lair", {"the-ember-lair", {12, 12}, 0.7f});
}

}  // namespace

// The functions above are out of reach for other files, so one without a row here is never taken,
// unless another calls it as take_edge does take_holes. The key names a set and not a picture:
// "lava" alone gives lava, lava-night, lava-thing and more.
WorldSets ShotSets::ground() {
    return {{"peaks", take_peaks},
            {"area", take_area},
            {"ground", take_ground},
            {"lava", take_lava},
            {"badlands", take_badlands},
            {"fallen", take_fallen},
            {"grove", take_grove},
            {"well", take_well},
            {"pit", take_pit},
            {"grovearea", take_grove_area},
            {"mud", take_mud},
            {"terracast", take_terracast},
            {"terraforming", take_terraforming},
            {"undermined", take_undermined},
            {"newareas", take_new_areas},
            {"findobaworld", take_findable_oba},
            {"edge", take_edge},
            {"holes", take_holes},
            {"water", take_water}};
}
