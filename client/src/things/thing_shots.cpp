// Pictures of things: those of the kinds' table side by side, and what can be picked up.
#include <algorithm>
#include <cmath>

#include "client/bodies/person_node.h"
#include "client/bodies/thing_node.h"
#include "client/control/controls.h"
#include "client/ground/ground_heights.h"
#include "client/models/item_jitter.h"
#include "client/models/models.h"
#include "client/models/stand_in.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/stage/stage.h"
#include "client/stage/world_shots.h"
#include "core/arguments.h"
#include "core/lists.h"
#include "core/random.h"
#include "core/text.h"
#include "rules/bodies/rest_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/ground_types.h"
#include "scene/shapes.h"

namespace {

using Shots = WorldShots&;
using Kindly = std::vector<std::string>;

// --- Side by side, with room between them ---

constexpr int SPACING = 3;

Kindly kinds_that(const std::function<bool(const KindRow& row)>& are) {
    Kindly kinds;
    for (const std::string& kind : Kinds::all_kinds())
        if (Kinds::row(kind).family != Family::CREATURE && are(Kinds::row(kind))) kinds.push_back(kind);
    return kinds;
}

void rest_on(Node& lawn, EntityLook look, const Cell& cell) {
    const std::string kind = std::exchange(look.kind, "player");
    const auto [x, height, z] = RestRules::seat_offset(kind, look.facing);
    look.id += "-guest";
    auto& guest = dynamic_cast<PersonNode&>(ShotRigs::stand(lawn, look, cell, 0));
    guest.set_pose(Kinds::row(kind).rest, {cell.x + x, height, cell.y + z},
                   static_cast<float>(PlacementRules::yaw_of(kind, look.facing)), true);
}

struct Show {
    Way facing = Way::SOUTH;
    bool with_guests = false;   // where a body can rest, somebody does
    bool as_stand_ins = false;  // what is seen of a kind without a model
};

void take_kinds(Shots shots, const std::string& name, const Kindly& kinds, const Show& how = {}) {
    shots.take(name, [&] {
        ShotScene scene(shots.device);
        Node3D& lawn = ShotRigs::world_root(scene.world);
        lawn.make<MeshNode>(Shapes::plane({200, 200}), PlainMaterial::lit({0.45f, 0.66f, 0.3f}));
        const int count = static_cast<int>(kinds.size());
        const int columns = std::max(1, static_cast<int>(std::ceil(std::sqrt(count * 1.6))));
        const int rows = (count + columns - 1) / columns;
        for (int i = 0; i < count; ++i) {
            const std::string& kind = kinds[static_cast<std::size_t>(i)];
            const Cell cell(i % columns * SPACING, i / columns * SPACING);
            if (how.as_stand_ins) {
                lawn.add(StandIn::build(kind)).set_position({cell.x, 0, cell.y});
                continue;
            }
            EntityLook look;
            look.id = Text::format("thing-%d", i);
            look.kind = kind;
            look.show_health_bar = false;
            look.facing = how.facing;
            look.label = "Somebody's land";
            look.sheds = 1 + i % 64;
            auto& thing = dynamic_cast<ThingNode&>(ShotRigs::stand(lawn, look, cell, 0));
            thing.set_words("Welcome to the Grove", "Every sign here is a spell");
            if (how.with_guests && !Kinds::row(kind).rest.empty()) rest_on(lawn, look, cell);
        }
        const glm::vec3 middle(static_cast<float>((columns - 1) * SPACING) / 2, 0.4f,
                               static_cast<float>((rows - 1) * SPACING) / 2);
        Camera& camera = lawn.make<Camera>("camera");
        camera.fov = glm::radians(40.0f);
        const float away = std::max(2.4f * static_cast<float>(columns), 4 * static_cast<float>(rows)) + 1;
        camera.set_position(middle + glm::normalize(glm::vec3(0, 9, 7)) * away);
        camera.look_at(middle);
        scene.pass(2);
        return scene.shoot();
    });
}

// All of them, or those that are named.
void take_things(Shots shots) {
    const std::string named = environment("TEV_SHOTS_KINDS");
    const Kindly all = kinds_that([](const KindRow&) { return true; });
    const Kindly wanted = named.empty() ? all : Text::split(named, ",");
    for (const std::string& kind : wanted)
        if (!holds(all, kind)) ShotRun::give_up("TEV_SHOTS_KINDS: there is no thing \"%s\"", kind);
    take_kinds(shots, "things", wanted);
}

void take_furniture(Shots shots) {
    const Kindly all = kinds_that([](const KindRow& row) { return row.carryable || row.placeable; });
    take_kinds(shots, "furniture", all);
    take_kinds(shots, "furniture-turned", all, {.facing = Way::WEST});
}

void take_rest(Shots shots) {
    const Kindly seats = kinds_that([](const KindRow& row) { return !row.rest.empty(); });
    for (const Way way : {Way::SOUTH, Way::EAST, Way::NORTH})
        take_kinds(shots, Text::format("rest-%s", word_of(way)), seats, {.facing = way, .with_guests = true});
}

void take_stand_ins(Shots shots) { take_kinds(shots, "standins", Kinds::all_kinds(), {.as_stand_ins = true}); }

void take_trees(Shots shots) {
    take_kinds(shots, "tree", kinds_that([](const KindRow& row) {
                   return !row.flat &&
                          (row.id.ends_with("-tree") || row.id.ends_with("-bush") || row.id.ends_with("-clump"));
               }));
    shots.spot("tree-grove", {"the-grove", {14, 11}, 0.35f});
}

// Tansy's neighbour sells them before his tent.
void take_rug_seller(Shots shots) {
    take_kinds(shots, "rugseller-rugs", kinds_that([](const KindRow& row) { return row.id.starts_with("rug-"); }));
    shots.spot("rugseller", {"village-of-tev", {26, 23}, 0.4f});
}

void take_signs(Shots shots) {
    shots.spot("recipesigns", {"the-sand-ring", {4, 9}, 0.25f});
    shots.spot("recipesigns-grove", {"the-grove", {25, 18}, 0.25f});
}

// --- What can be picked up ---

constexpr int COLUMNS = 11;  // of 65

std::vector<std::unique_ptr<Node3D>> all_items() {
    std::vector<std::unique_ptr<Node3D>> items;
    for (int kw = 1; kw <= 64; ++kw) items.push_back(Models::of_element(kw));
    items.push_back(Models::of_spell("fireball"));
    return items;
}

// As they are seen on tiles.
Picture tiles(ShotDevice& device) {
    constexpr int PX = 96;
    auto items = all_items();
    Picture sheet(PX * COLUMNS, PX * ((static_cast<int>(items.size()) - 1) / COLUMNS + 1));
    for (int i = 0; i < static_cast<int>(items.size()); ++i) {
        auto& item = items[static_cast<std::size_t>(i)];
        if (!item) continue;
        Scene scene;
        scene.set_drawer(&device.renderer);
        View& view = scene.root().make<View>("tile", PX, PX);
        const Element* const element = GroundTypes::element_of(i + 1);
        item->marks.set(ItemJitter::HOLDS_STILL, true);
        Stage(view).show(std::move(item), Stage::Seen::STANDING);
        scene.frame(0);
        const int x = i % COLUMNS * PX, y = i / COLUMNS * PX;
        sheet.fill(hex(element ? element->colour : "e6cc99").mixed({0.99f, 0.96f, 0.9f}, 0.5f), {x, y, PX, PX});
        sheet.blend(view.read(), x, y);
    }
    return sheet;
}

// As they lie there, before the game's own camera.
Picture lying_on(int kw, ShotDevice& device) {
    constexpr int ROWS = 6, MARGIN = 8, SHORE = 4;
    const auto grid = std::make_shared<AreaGrid>(AreaGrid::build_for_area(COLUMNS + 2 * MARGIN, ROWS + 2 * MARGIN));
    std::vector<int> ground;
    for (int y = 0; y < grid->height; ++y)
        for (int x = 0; x < grid->width; ++x) {
            const bool shore = std::min({x, y, grid->width - 1 - x, grid->height - 1 - y}) < SHORE;
            ground.push_back(shore ? GroundTypes::DEFAULT_KW : kw);
        }
    grid->apply_ground(ground);
    ShotScene scene(device);
    Node3D& root = ShotRigs::world_root(scene.world);
    ShotRigs::area_view(root, grid);
    int count = 0;
    for (auto& item : all_items()) {
        const Cell cell(MARGIN + count % COLUMNS, MARGIN + count / COLUMNS);
        ++count;
        if (!item) continue;
        Node3D& place = root.make<Node3D>();
        place.set_position({cell.x, GroundMesh::surface_height(*grid, cell), cell.y});
        place.add(std::move(item));
    }
    ShotRigs::chase_camera(root, {MARGIN + COLUMNS / 2, 0, MARGIN + ROWS / 2}, 0.5f);
    return scene.shoot(1);
}

void take_items(Shots shots) {
    shots.take("items", [&] { return tiles(shots.device); });
    const struct {
        const char* name;
        int kw;
    } grounds[] = {{"grass", 2}, {"sand", 57}, {"snow", 51}, {"water", 19}};
    for (const auto& [name, kw] : grounds)
        shots.take(Text::format("items-%s", name), [&, of = kw] { return lying_on(of, shots.device); });
}

// All that somebody had, around the place of his death.
void take_spill(Shots shots) {
    shots.tell("items-spilled", ToldWorld::MEADOW, {12, 13}, [](ToldWorld& world) {
        Random chance(7);
        Value rows = Value::array();
        for (int i = 0; i < 2200; ++i)
            rows.push(Value::object({{"id", Text::format("g%d", i)},
                                     {"kw", 1 + i % 64},
                                     {"x", chance.whole(8, 16)},
                                     {"y", chance.whole(8, 14)}}));
        world.tell("mini_game_reset", Value::object({{"groundItems", rows}}));
        world.client().controls->view.zoom_by(0.4f);
    });
}

}  // namespace

WorldSets ShotSets::things() {
    return {{"things", take_things},       {"items", take_items}, {"spill", take_spill},
            {"furniture", take_furniture}, {"rest", take_rest},   {"standins", take_stand_ins},
            {"recipesigns", take_signs},   {"tree", take_trees},  {"rugseller", take_rug_seller}};
}
