/*
 * Builds the world a film plays in and puts bodies on it. Staging an area, a room or a made grid
 * sets the grid first and then raises the root, camera, view and spell effects, and the calls that
 * add ground, bodies or copies of areas need all of these. Bodies are entered under an id, through
 * which the acts, the camera and the effects find them again. Dropping the stage clears the script
 * and the ids before it frees the nodes.
 */
#include "client/stage/film_stage.h"

#include "client/area/ground_items.h"
#include "client/bodies/entity_models.h"
#include "client/bodies/health_bar.h"
#include "client/effects/ground_light.h"
#include "client/ground/area_view.h"
#include "client/ground/growth.h"
#include "client/ground/lying_things.h"
#include "client/homes/enclosures.h"
#include "client/models/great_door.h"
#include "client/models/models.h"
#include "client/rigged/rigged_person.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/travel/light_ball.h"
#include "core/lists.h"
#include "core/random.h"
#include "text/world_text.h"

namespace {

constexpr int PLANK = 37;  // the floor of a room
constexpr int NAMES_COUNT = 16;
constexpr const char* NAMES[NAMES_COUNT] = {"Oba",  "Ada",  "Juniper", "Pip", "Wren", "Tomas", "Saffron", "Milo",
                                            "Hana", "Cleo", "Bertil",  "Ivy", "Nils", "Rosa",  "Emeka",   "Fern"};
constexpr const char* ROOFS[] = {"scarlet",    "marigold",  "teal", "rose", "violet",
                                 "cornflower", "tangerine", "sky",  "leaf", "plum"};
constexpr const char* WALLS[] = {"midnight", "navy",      "wine",  "plum",    "forest",
                                 "teal",     "chocolate", "denim", "charcoal"};

// The n-th house of an area, and who lives there.
Value house_row(const Value& site, int n) {
    // Seeded by the house's number alone, so it looks the same in every run.
    Random chance(static_cast<std::uint64_t>(7 + 131 * n));
    const auto draw = [&chance](std::size_t of) { return (chance.next() >> 32) % of; };
    // Neighbours never share a roof: each number moves five on among ten colours and the draw
    // shifts that by at most two. House 1 picks from places 5 to 7, so cornflower, tangerine or
    // sky.
    const std::string roof = ROOFS[(5 * static_cast<std::size_t>(n) + draw(3)) % std::size(ROOFS)];
    std::string wall = WALLS[draw(std::size(WALLS))];
    // Teal and plum are in both lists. The first wall colour is no roof colour, so the two always
    // differ after this.
    if (wall == roof) wall = WALLS[0];
    return Value::object({{"x", site["x"]},
                          {"y", site["y"]},
                          {"owner", Value::object({{"entityId", Text::format("e-%d", n)},
                                                   {"name", NAMES[n % NAMES_COUNT]},
                                                   {"seed", Text::format("seed-%d", n)},
                                                   {"appearance", Value::object({{"shirt", roof}, {"pants", wall}})},
                                                   {"online", true}})}});
}

}  // namespace

FilmStage::~FilmStage() { drop_stage(); }

// --- The scene ---

void FilmStage::stage(const std::string& area_slug, const Film::Scenery& scenery) {
    grid = ShotRigs::ground_grid_of(area_slug);
    if (!grid) ShotRun::end();
    slug = area_slug;
    const auto world = ShotRigs::world_file(), things = ShotRigs::placed_in(slug);
    if (!world || !things) ShotRun::end();
    // The portals have to be in the grid before _raise builds the view from it.
    ShotRigs::add_world_portals(*grid, *world, slug);
    const Value& placed = *things;
    const HouseRules::Houses houses = scenery.houses ? _houses_on(placed) : HouseRules::Houses();
    _raise(scenery, &houses);

    int count = 0;
    for (const Value& row : placed["placements"].items()) {
        const std::string& kind = text_of(row, "objectKind");
        if (text_of(row, "kind") != "object" || kind == HouseRules::KIND || holds(scenery.skip, kind)) continue;
        // One count runs through all kinds, so a tree, a rock and a tree get the endings 0, 1 and
        // 2. Skipped rows use up no number.
        EntityNode& thing = ShotRigs::place(*root, *grid, row, Text::format("%s-%d", kind, count++));
        _bodies[thing.entity_id] = thing;
        // The first thing of a kind can also be found by the bare name of its kind.
        if (!body(kind)) _bodies[kind] = thing;
    }
    if (scenery.items) _lay_items(placed);
}

void FilmStage::stage_room(const std::string& enclosure, int width, int height) {
    AreaGrid room(width, height);
    // Every cell gets the same floor before the door is set in.
    room.apply_ground(std::vector<int>(room.cells.size(), PLANK));
    Portal door;
    door.dest_area_id = "village-of-tev";
    door.dest = {2, 3};
    door.dest_name = "Village of Tev";
    // The door is in the middle of the first row: a room 7 wide has it at x 3.
    room.set_portal({width / 2, 0}, std::move(door));
    Film::Scenery scenery;
    scenery.enclosure = enclosure;
    stage_made(std::move(room), scenery);
    // Has to come after stage_made, which writes its own name here.
    slug = enclosure;
}

void FilmStage::stage_made(AreaGrid made, const Film::Scenery& scenery) {
    grid = std::make_shared<AreaGrid>(std::move(made));
    slug = "made";
    _raise(scenery);
}

void FilmStage::_raise(const Film::Scenery& scenery, const HouseRules::Houses* houses) {
    const std::string sky = scenery.sky.empty() ? std::string(SkyPainted::DEFAULT) : scenery.sky;
    // Night is let through although it need not be among the painted skies; the root is then given
    // no sky name.
    if (sky != SkyPainted::NIGHT && !SkyPainted::has(sky)) ShotRun::give_up("there is no sky %s", sky);
    root = &ShotRigs::world_root(_picture, {sky == SkyPainted::NIGHT ? "" : sky, scenery.enclosure});
    cam = &root->make<Camera>("film");
    cam->near_plane = 0.1f;
    cam->far_plane = 600;
    cam->make_current();
    // The ground light is on only in enclosures that count as rooms.
    GroundLight::set_strength(*cam, Enclosures::is_room_kind(scenery.enclosure) ? 1 : 0);
    view = &ShotRigs::area_view(*root, grid, scenery.enclosure, houses);
    // The effects ask for the view, bodies and heights when they need them, so they also find
    // bodies added after this point. An id whose body is no entity gives them null.
    fx = std::make_unique<SpellEffects>(SpellAir::Place{
        [this] { return view; }, [this](const EntityId& id) { return dynamic_cast<EntityNode*>(body(id)); },
        [this](const Cell& cell) { return at(static_cast<float>(cell.x), static_cast<float>(cell.y)); }});
}

void FilmStage::drop_stage() {
    // The script goes first, because its callbacks work on the bodies and effects taken away
    // below. A second call does no harm, as the root is null by then. The grid and slug stay until
    // the next stage is set.
    _forget();
    _bodies.clear();
    _furniture.clear();
    _routes.clear();
    if (root) root->free_now();
    root = nullptr;
    view = nullptr;
    cam = nullptr;
    fx.reset();
}

HouseRules::Houses FilmStage::_houses_on(const Value& placed) const {
    HouseRules::Houses houses;
    Value rows = Value::array();
    // A house's number is the count of houses before it, so the order of the placements decides
    // its colours and its owner's name.
    for (const Value& row : placed["placements"].items())
        if (text_of(row, "objectKind") == HouseRules::KIND) rows.push(house_row(row, static_cast<int>(rows.size())));
    HouseRules::merge(houses, rows);
    return houses;
}

void FilmStage::_lay_items(const Value& placed) {
    LyingThings& lying = view->make<LyingThings>(grid, "ground_items");
    std::vector<std::string> scrolls;
    int count = 0;
    for (const Value& row : placed["placements"].items()) {
        const std::string& sort = text_of(row, "kind");
        const Cell cell(int_of<int>(row, "x"), int_of<int>(row, "y"));
        if (sort == "spell") {
            const std::string& spell = text_of(row, "spellId");
            // Only the first scroll of each spell is laid out; later rows with the same spell get
            // no model.
            auto scroll = holds(scrolls, spell) ? nullptr : Models::of_spell(spell);
            scrolls.push_back(spell);
            if (scroll) lying.lay_on(cell, lying.add(std::move(scroll)), LyingThings::SCROLL_ABOVE);
        }
        // An element row stands for as many items as its count, or one if none is told. Other
        // sorts give zero and skip the loop.
        for (int left = sort == "element" ? int_of<int>(row, "count", 1) : 0; left > 0; --left) {
            const std::string id = Text::format("gi-%d", count++);
            auto item = Models::of_element(int_of<int>(row, "kw"));
            // The number is already used up here, so the ids of later items don't depend on which
            // models exist. The resting place is worked out from the id.
            if (!item) continue;
            Node3D& node = lying.make<Node3D>(id);
            node.add(std::move(item));
            node.set_position(GroundItems::resting_place(*grid, id, cell));
            lying.lay(cell, node);
        }
    }
}

void FilmStage::ground(const std::vector<std::pair<Cell, int>>& cells) {
    std::vector<int> told;
    // The view takes one flat list with four numbers to a cell.
    for (const auto& [cell, kw] : cells) told.insert(told.end(), {0, cell.x, cell.y, kw});
    if (!told.empty()) view->apply_ground_changes(told);
}

std::vector<Node3D*> FilmStage::split(int pieces, const std::function<int(const Cell& cell)>& piece_of) {
    std::vector<Node3D*> all;
    for (int piece = 0; piece < pieces; ++piece) {
        // Each piece is a full copy of the grid with the other pieces' cells emptied, so all of
        // them keep the same coordinates and fit together until they are moved. A cell whose piece
        // number is outside the range shows up in none.
        const auto part = std::make_shared<AreaGrid>(grid->copy());
        for (int y = 0; y < part->height; ++y)
            for (int x = 0; x < part->width; ++x)
                if (part->has_ground({x, y}) && piece_of({x, y}) != piece) part->set_ground({x, y}, 0);
        all.push_back(&root->make<Node3D>(Text::format("piece-%d", piece)));
        all.back()->make<AreaView>().build(part);
    }
    // The whole ground is hidden, not freed, since fx and later calls still use the view. The
    // pieces belong to the root and go with it.
    view->set_visible(false);
    return all;
}

void FilmStage::miniature(const std::string& area_slug, const glm::vec3& at, float size) {
    const auto ground = ShotRigs::ground_grid_of(area_slug);
    if (!ground) ShotRun::end();
    Node3D& holder = root->make<Node3D>("miniature-" + area_slug);
    holder.set_position(at);
    holder.set_scale(size);
    holder.make<AreaView>().build(ground);
    // Some of it comes later.
    every_frame([holder = Handle<Node3D>(holder)](double) {
        if (!holder) return;
        holder->walk([](Node& node) {
            if (auto* const mesh = dynamic_cast<Visual*>(&node); mesh && mesh->name() != "ground")
                mesh->set_visible(false);
            return true;
        });
    });
}

// Unlike a miniature it keeps its houses and things. They aren't entered as bodies, so they can't
// be found by id; the caller moves the island through the returned node, which the root owns.
Node3D& FilmStage::island(const std::string& area_slug, const glm::vec3& at, float size) {
    const auto ground = ShotRigs::ground_grid_of(area_slug);
    const auto placed = ShotRigs::placed_in(area_slug);
    if (!ground || !placed) ShotRun::end();
    Node3D& island = root->make<Node3D>("island-" + area_slug);
    island.set_position(at);
    island.set_scale(size);
    const HouseRules::Houses houses = _houses_on(*placed);
    ShotRigs::area_view(island, ground, {}, &houses);
    int count = 0;
    for (const Value& row : (*placed)["placements"].items())
        if (text_of(row, "kind") == "object" && text_of(row, "objectKind") != HouseRules::KIND)
            ShotRigs::place(island, *ground, row, Text::format("%s-%d", area_slug, ++count));
    return island;
}

void FilmStage::moon(float x, float y, float across) {
    // Does nothing before a stage is raised or where it has no backdrop.
    if (SkyBackdrop* const sky = root ? ShotRigs::backdrop_of(*root) : nullptr) sky->place_moon({x, y}, across);
}

float FilmStage::ground_y(const Cell& cell) const { return ShotRigs::standing_y(*grid, cell); }

glm::vec3 FilmStage::at(float x, float z, float lift) const {
    // The height is that of the nearest cell while x and z stay as given: 2.6 and 3.2 take the
    // height of cell 3,3. Along a slope it therefore changes in steps.
    const Cell cell(static_cast<int>(std::lround(x)), static_cast<int>(std::lround(z)));
    return {x, ground_y(cell) + lift, z};
}

// --- Who and what stands there ---

Node3D* FilmStage::body(std::string_view id) const {
    const auto found = _bodies.find(id);
    return found == _bodies.end() ? nullptr : found->second.get();
}

EntityNode& FilmStage::_stand(const std::string& id, EntityLook look, const Film::Place& place) {
    // The id given here overrides one already in the look, so the node and its entry agree.
    look.id = id;
    return _place(id, root->add(EntityModels::make(look)), place);
}

EntityNode& FilmStage::_place(const std::string& id, EntityNode& node, const Film::Place& place) {
    node.snap_to_cell(place.cell, ground_y(place.cell));
    view->first<Growth>()->renew();
    // Using an id again points it at the new node; the old one stays in the scene but can't be
    // found by that id.
    _bodies[id] = node;
    const float yaw = glm::radians(place.yaw_deg);
    // Walkers are turned even for yaw 0. Others are left alone then, so a turn that came with
    // their look, such as a facing, is kept.
    if (auto* const walker = node.offers<Walks>())
        walker->look_toward(yaw);
    else if (place.yaw_deg != 0)
        node.set_yaw(yaw);
    return node;
}

EntityNode& FilmStage::person(const std::string& id, const Film::Place& place, const std::string& display_name,
                              const Value& look, bool is_local) {
    EntityLook person;
    person.is_local = is_local;
    // Made from the id, so the same id gives the same seed in each shot.
    person.seed = "trailer-" + id;
    person.display_name = display_name;
    person.appearance.read(look);
    return _stand(id, std::move(person), place);
}

EntityNode& FilmStage::wearing(const std::string& id, const std::string& set_name, const Film::Place& place,
                               float height) {
    auto set = BodySets::get(set_name);
    // An unknown or four-legged set falls back to a plain person, and the height is then not used.
    if (!set || set->is_four_legged) return person(id, place);
    EntityLook look;
    look.id = id;
    look.seed = "trailer-" + id;
    return _place(id, root->make<RiggedPerson>(look, std::move(set), height), place);
}

EntityNode& FilmStage::being(const std::string& id, const std::string& kind, const Film::Place& place,
                             const Film::Health& told) {
    EntityLook look;
    look.kind = kind;
    EntityNode& node = _stand(id, std::move(look), place);
    // Health below zero means none was told, so the bar is hidden. The call to health finds the
    // node by its id and so has to follow _stand.
    if (told.hp >= 0)
        health(id, told.hp, told.hp_max);
    else if (auto* const bar = node.child<HealthBar>("HealthBar"))
        bar->set_visible(false);
    return node;
}

EntityNode& FilmStage::tower(const std::string& id, const Cell& cell, const std::string& type_id,
                             const std::string& material) {
    EntityLook look;
    look.kind = "tower";
    look.show_health_bar = false;
    look.tower = Value::object({{"spell", ""},
                                {"type", type_id},
                                {"material", material},
                                {"target", "enemy"},
                                {"reach", 3},
                                {"everySec", 2},
                                {"expiresAt", nullptr}});
    return _stand(id, std::move(look), {cell});
}

EntityNode& FilmStage::furnish(const std::string& id, const std::string& kind, const Cell& cell, Way facing,
                               float size) {
    EntityLook look;
    look.kind = kind;
    look.facing = facing;
    look.show_health_bar = false;
    EntityNode& node = _stand(id, std::move(look), {cell});
    node.set_scale(size);
    // Kept for rest, which needs the kind, facing and size to find the seat. Without this entry
    // nobody could sit or lie on it.
    _furniture[id] = {kind, cell, facing, size};
    return node;
}

void FilmStage::great_door(const std::string& id, const Cell& cell, const std::string& door_name, float size,
                           float yaw_deg) {
    PortalNode::Look look;
    look.dest_name = door_name;
    GreatDoor& door = root->make<GreatDoor>(look);
    door.set_position(at(static_cast<float>(cell.x), static_cast<float>(cell.y)));
    door.set_yaw(glm::radians(yaw_deg));
    door.set_scale(size);
    door.show_name(1);
    if (auto* const sign = door.first<WorldText>()) sign->layers = 1;  // it stays where names are left out
    _bodies[id] = door;
}

LightBall& FilmStage::light(const std::string& id, const glm::vec3& at, bool beats) {
    LightBall& ball = root->make<LightBall>();
    // The place is given to the ball and not to its node, which is why place_of and move treat
    // balls apart.
    ball.show(at);
    if (beats) ball.beat();
    _bodies[id] = ball;
    return ball;
}

void FilmStage::burst(const std::string& id, double seconds) {
    // An id that isn't a ball of light is passed over.
    if (auto* const ball = dynamic_cast<LightBall*>(body(id))) ball->burst(seconds);
}
