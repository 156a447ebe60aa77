/*
 * Builds the scenes that pictures are taken of. Ground, portals and placed things come from JSON
 * files in one content folder; a file that can't be read is logged and gives an empty result.
 * world_root() lays out sky and light, area_view() puts walls, portals, houses and growth on a
 * grid, and stand() and place() add bodies, which the growth looks for among the children of the
 * root given to area_view(). hang_hour() needs the area and a camera to be there already.
 */
#include "client/stage/shot_rigs.h"

#include <filesystem>
#include <map>

#include "client/area/portals.h"
#include "client/bodies/entity_models.h"
#include "client/bodies/thing_node.h"
#include "client/control/chase_camera.h"
#include "client/ground/area_view.h"
#include "client/ground/ground_heights.h"
#include "client/ground/growth.h"
#include "client/ground/walls.h"
#include "client/homes/houses_view.h"
#include "client/homes/room.h"
#include "client/stage/lookdev.h"
#include "client/world_look.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "rules/things/kinds.h"

namespace {

constexpr std::string_view HOME = "home_area";

Cell cell_in(const Value& pair) {
    const Value::Array& parts = pair.items();
    // A missing or short pair becomes cell 0, 0 and is not reported.
    return parts.size() < 2 ? Cell(0, 0) : Cell(parts[0].as_int<int>(), parts[1].as_int<int>());
}

EntityLook plain_look(std::string_view kind, const EntityId& id) {
    EntityLook look;
    look.id = id;
    look.kind = kind;
    look.show_health_bar = false;
    return look;
}

}  // namespace

// --- The content files ---

std::string ShotRigs::content_dir() {
    // A folder named in the environment wins over the one beside the game's own files.
    if (std::string told = environment("TEV_SHOTS_CONTENT"); !told.empty()) return told;
    return std::filesystem::absolute(GameFiles::native_path("") + "/../content").lexically_normal().string();
}

std::optional<Value> ShotRigs::read_json(const std::string& path) {
    const auto file = NativeFiles::read(path);
    // An empty file counts as unreadable too, since only the content is looked at.
    if (file.content.empty()) {
        Log::error("shots: could not read %s", path);
        return std::nullopt;
    }
    std::optional<Value> read = Json::read(file.content);
    if (!read) Log::error("shots: %s is not JSON", path);
    return read;
}

std::shared_ptr<AreaGrid> ShotRigs::ground_grid_from_file(const std::string& path) {
    const auto file = NativeFiles::read(path);
    // Text that can't be parsed becomes a null value, which is not an object, so both kinds of
    // failure end in the nullptr below; the log tells them apart.
    const Value area = Json::read(file.content).value_or(Value());
    if (file.content.empty())
        Log::error("shots: could not read ground file %s", path);
    else if (!area.is_object())
        Log::error("shots: %s is not a ground file", path);
    if (!area.is_object()) return nullptr;

    const int width = int_of<int>(area, "width"), height = int_of<int>(area, "height"),
              layers = int_of<int>(area, "layers", 1);
    std::vector<int> ground;
    // Each row is text with numbers parted by spaces. Doubled spaces are skipped, but a word that
    // is no number is kept as -1, so that the cells after it don't move up by one.
    for (const Value& row : area["rows"].items())
        for (const std::string& kw : Text::split(row.as_text(), " "))
            if (!kw.empty()) ground.push_back(static_cast<int>(Text::to_int(kw).value_or(-1)));
    auto grid = std::make_shared<AreaGrid>(AreaGrid::build_for_area(width, height, layers));
    if (!grid->apply_ground(ground)) {
        Log::error("shots: %s has %d cells for %dx%dx%d", path, ground.size(), width, height, layers);
        return nullptr;
    }
    Log::line("shots: ground from %s (%dx%d)", path, width, height);
    return grid;
}

std::shared_ptr<AreaGrid> ShotRigs::ground_grid_of(std::string_view area_slug) {
    return ground_grid_from_file(Text::format("%s/areas/%s.ground.json", content_dir(), area_slug));
}

std::optional<Value> ShotRigs::world_file() { return read_json(content_dir() + "/quillhaven.world.json"); }

// An unknown slug and an unreadable world file both give a default cell, so the caller can't tell
// them from a real entry there.
Cell ShotRigs::entry_of(std::string_view area_slug) {
    const Value world = world_file().value_or(Value());
    for (const Value& area : world["areas"].items())
        if (text_of(area, "slug") == area_slug) return cell_in(area["entry"]);
    return {};
}

std::optional<Value> ShotRigs::placed_in(std::string_view area_slug) {
    return read_json(Text::format("%s/areas/%s.placed.json", content_dir(), area_slug));
}

int ShotRigs::add_world_portals(AreaGrid& grid, const Value& world, std::string_view slug) {
    struct Area {
        std::string name;
        bool is_room = false;
    };
    std::map<std::string, Area> areas;
    // An area that has a parent counts as a room, and its portals are marked as leading indoors.
    for (const Value& area : world["areas"].items())
        areas[text_of(area, "slug")] = {text_of(area, "name"), !area["parentAreaSlug"].is_null()};

    int count = 0;
    for (const Value& row : world["portals"].items()) {
        if (text_of(row, "fromAreaSlug") != slug) continue;
        const std::string& to = text_of(row, "toAreaSlug");
        const auto known = areas.find(to);
        Portal portal;
        portal.dest_area_id = to;
        portal.dest = cell_in(row["toCell"]);
        portal.dest_special = text_of(row, "toSpecial");
        // The home portal is always called Home, even when its target area is known by another
        // name; a target that the world doesn't list shows its slug.
        portal.dest_name = portal.dest_special == HOME ? "Home" : known != areas.end() ? known->second.name : to;
        portal.dest_interior = known != areas.end() && known->second.is_room;
        grid.set_portal(cell_in(row["fromCell"]), std::move(portal));
        ++count;
    }
    return count;
}

// --- The world, and its sky ---

Node3D& ShotRigs::world_root(View& view, const SkyWanted& sky) {
    Node3D& root = view.make<Node3D>("WorldRoot");
    WorldLook::surround(view);
    SkyBackdrop::use_as_background(view.surroundings);
    auto backdrop = std::make_unique<SkyBackdrop>();
    backdrop->set_painted(sky.painted);
    backdrop->set_room(sky.room);
    root.add(std::move(backdrop));  // with its picture, which else would come some frames later
    WorldLook::add_sun(root);
    // The child named "sun" is dereferenced here, so the sun has to be added first.
    if (sky.daylight)
        Lookdev::apply_daylight(view.surroundings, *root.child<DirectionalLight>("sun"), backdrop_of(root));
    return root;
}

SkyBackdrop* ShotRigs::backdrop_of(const Node& root) { return root.child<SkyBackdrop>("SkyBackdrop"); }

// Root must already hang in a view that has a camera, as both are dereferenced. The pose comes
// after mood and place, and the houses take their glow from what it leaves in atmosphere.last.
Atmosphere& ShotRigs::hang_hour(Node& root, AreaView& area, std::string_view slug, const Atmosphere::Pose& lamps) {
    View& view = *root.view();
    Atmosphere& atmosphere = root.make<Atmosphere>();
    atmosphere.set_mood(slug, !area.enclosure.empty());
    atmosphere.setup(view, *view.camera(), backdrop_of(root));
    atmosphere.set_place(area.grid(), slug, &area);
    atmosphere.pose(lamps);
    if (auto* const houses = area.child<HousesView>("Houses"); houses && atmosphere.last)
        houses->set_glow(atmosphere.last->look.halos.value_or(0), atmosphere.last->grading);
    return atmosphere;
}

// --- The area ---

AreaView& ShotRigs::area_view(Node& root, const std::shared_ptr<AreaGrid>& grid, std::string_view enclosure,
                              const HouseRules::Houses* houses) {
    AreaView& view = root.make<AreaView>();
    view.enclosure = enclosure;
    view.make<Walls>(grid);
    view.make<Portals>(grid);
    if (Enclosures::is_room_kind(view.enclosure)) view.make<Room>(grid, view.enclosure, std::nullopt);
    if (houses && !houses->empty()) view.make<HousesView>(grid, *houses).set_name("Houses");
    // The callback looks at root's children each time it is called, so things added after the area
    // are covered as well. It holds its own copy of the houses, whose pointer may be gone by then,
    // but only a reference to root.
    view.make<Growth>(grid, [&root, sites = houses ? *houses : HouseRules::Houses()] {
        CellSet cells;
        const auto cover = [&cells](const std::vector<Cell>& all) { cells.insert(all.begin(), all.end()); };
        for (const auto& [at, house] : sites) cover(HouseRules::site_cells(at));
        for (const auto& child : root.children())
            if (const auto* const thing = dynamic_cast<ThingNode*>(child.get())) cover(thing->cells());
        return cells;
    });
    view.build(grid);
    return view;
}

float ShotRigs::standing_y(const AreaGrid& grid, const Cell& cell) {
    return GroundMesh::standing_height(grid, {cell.x, cell.y});
}

// --- Who and what stands there ---

EntityNode& ShotRigs::stand(Node& parent, EntityLook look, const Cell& cell, float y) {
    EntityNode& node = parent.add(EntityModels::make(look));
    node.snap_to_cell(cell, y);
    // Renewed only now that the node is in the tree and on its cell, because the callback from
    // area_view() asks the things under root which cells they cover.
    if (auto* const growth = parent.first<Growth>()) growth->renew();
    return node;
}

EntityNode& ShotRigs::place(Node& parent, const AreaGrid& grid, std::string_view kind, const EntityId& id,
                            const Cell& cell) {
    return stand(parent, plain_look(kind, id), cell, standing_y(grid, cell));
}

// Builds a body from a row of placed things. Creatures show the name of their kind; a title from
// the row is only used if the node turns out to be a ThingNode.
EntityNode& ShotRigs::place(Node& parent, const AreaGrid& grid, const Value& row, const EntityId& id) {
    EntityLook look = plain_look(text_of(row, "objectKind"), id);
    look.facing = way_named(text_of(row, "facing"));
    if (Kinds::row(look.kind).family == Family::CREATURE) look.display_name = Kinds::name_of(look.kind);
    const Cell cell(int_of<int>(row, "x"), int_of<int>(row, "y"));
    EntityNode& node = stand(parent, std::move(look), cell, standing_y(grid, cell));
    if (auto* const thing = dynamic_cast<ThingNode*>(&node)) thing->set_words(text_of(row, "title"), "");
    return node;
}

// --- The camera ---

void ShotRigs::chase(Camera& camera, const glm::vec3& focus, float zoom, float yaw, float tilt) {
    // Position and gaze share the same lifted point, so the offset alone decides the angle and
    // distance of the view.
    const glm::vec3 aim = focus + ChaseCamera::focus_lift(zoom);
    camera.set_position(aim + ChaseCamera::offset(zoom, yaw, tilt));
    camera.look_at(aim);
}

Camera& ShotRigs::chase_camera(Node& parent, const glm::vec3& focus, float zoom, float yaw, float tilt) {
    Camera& camera = WorldLook::add_camera(parent);
    chase(camera, focus, zoom, yaw, tilt);
    return camera;
}
