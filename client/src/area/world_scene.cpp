#include "client/area/world_scene.h"

#include "client/area/arrival.h"
#include "client/area/entities.h"
#include "client/area/ground_effects.h"
#include "client/area/ground_items.h"
#include "client/area/houses.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/ground/floor_cache.h"
#include "client/ground/ground_look.h"
#include "client/ground/growth.h"
#include "client/ground/walls.h"
#include "client/opening/opening.h"
#include "client/relief.h"
#include "client/rounds/arena_client.h"
#include "client/session/account_session.h"
#include "client/sky/sky_look.h"
#include "client/spells/spell_effects.h"
#include "client/stage/lookdev_corner.h"
#include "client/travel/travel.h"
#include "client/units.h"
#include "client/world_look.h"
#include "client/world_names.h"
#include "core/clock.h"
#include "core/deferred.h"
#include "render/renderer.h"
#include "rules/things/kinds.h"
#include "scene/scene.h"

namespace {

// That it waits for the rest of the ground, and what stands on it.
constexpr std::int64_t LONGEST_MS = 1000, LONGEST_IN_OPENING_MS = 10'000;

// Its shaders are made meanwhile, and the change takes no frame.
void warm_up_simple_paint(SceneDrawer& drawer) {
    const bool was = std::exchange(GroundLook::simple, true);
    GroundLook::FloorPaint(1, 1, {}).warm_up(drawer);
    GroundLook::simple = was;
}

}  // namespace

WorldScene::WorldScene(ClientMain& client) : _client(client), _unseen(std::make_unique<Node3D>("WorldRoot")) {
    Node3D& world = *_unseen;
    _world = world;
    WorldLook::add_sun(world);
    _camera = &WorldLook::add_camera(world);
    _place = _make_place();
}

WorldScene::~WorldScene() {
    if (!_unseen && _world) _world->free_now();
}

void WorldScene::show_in(View& view) {
    WorldLook::surround(view);
    view.add(std::move(_unseen));
    view.set_camera(*_camera);
    _client.sky->show_in(view);
    if (Lookdev::active() && Lookdev::daylight()) {
        _client.sky->atmosphere().set_enabled(false);
        Lookdev::apply_daylight(view.surroundings, *_world->child<DirectionalLight>("sun"),
                                view.child<SkyBackdrop>("SkyBackdrop"));
    }
    if (!view.scene()) return;
    view.scene()->camera_due.connect(_life, [this](double seconds) { _client.controls->viewpoint.frame(seconds); });
    view.scene()->root().detail = 1;
    if (SceneDrawer* const drawer = view.scene()->drawer()) {
        GroundLook::warm_up(*drawer);
        WaterFx::warm_up(*drawer);
        Footprints::warm_up(*drawer);
        SpellEffects::warm_up(*drawer);
        ArenaBoundary::warm_up(*drawer);
        _relief = std::make_unique<Relief>(GroundLook::simple ? 1 : 0);
    }
}

bool WorldScene::hurt_shows_here() const {
    return RegionRules::has_rule(_client.area.rules, "harm") || _client.area.has_lava;
}

void WorldScene::show_names(bool on) { WorldNames::show_on(_camera, on); }

bool WorldScene::toggle_ground_animation() {
    const bool on = !AreaView::ground_animation;
    if (_place.view) _place.view->set_ground_animation(on);
    return AreaView::ground_animation = on;
}

void WorldScene::warm_up(const Node& thing) const {
    auto* const renderer = _world->scene() ? dynamic_cast<Renderer*>(_world->scene()->drawer()) : nullptr;
    if (!renderer) return;
    thing.walk([&](const Node& node) {
        const auto* const mesh = dynamic_cast<const MeshNode*>(&node);
        if (mesh && mesh->mesh()) renderer->warm_up(*mesh->mesh());
        return true;
    });
}

WorldScene::Place WorldScene::_make_place() {
    Place place;
    Node3D& root = _world->make<Node3D>("Place");
    place.root = root;
    root.set_visible(false);
    place.entities = &root.make<Node3D>("EntitiesRoot");
    return place;
}

// --- From one area to the next ---

void WorldScene::area_forgotten() {
    if (std::exchange(_stands, false))
        _left = _place.root;
    else
        _place.root->free_now();
    _place = _make_place();
}

// At the end of the frame, when all that came with the area is known.
void WorldScene::rebuild() {
    Deferred::call(*_place.root, [this] {
        _build_view();
        _client.controls->viewpoint.recentre();
    });
}

void WorldScene::_build_view() {
    const std::shared_ptr<AreaGrid>& grid = _client.area.grid;
    if (_place.view) _place.view->free_later();
    AreaView& view = _place.root->make<AreaView>();
    view.enclosure = _client.area.enclosure;
    view.ground_live = _client.area.ground_live;
    view.arrival_cell = _client.me.cell;
    view.make<Walls>(grid);
    _client.houses->stand_in(view);
    _place.portals = view.make<Portals>(grid);
    _place.growth = view.make<Growth>(grid, [this] { return _covered(); });
    _place.effects = view.make<EffectClock>(
        Box{{-4, -6, -4}, {static_cast<float>(grid->width) + 4, 8, static_cast<float>(grid->height) + 4}});
    view.begin(grid, _floor_at_hand());
    view.ground_redrawn.connect(_life, [this](const CellRect& changed) { _reseat_bodies(changed); });
    _place.view = view;
    _began_ms = Clock::now_ms();
    _reseat_bodies({0, 0, grid->width, grid->height});
    _client.opening->place_over_arrival();

    // The ground comes before what stands on it, though the area has told of that first.
    ArrivalQueue& jobs = _client.arrival->jobs;
    jobs.put_first(view, view.deferred_stages());
    jobs.add(view, [this] { _client.sky->place(); });
    _client.ground_items->lie_in(view);
    _client.ground_effects->lie_in(view, *_place.effects);
    _client.arenas->stand_in(view);
    if (LookdevCornerScript::wanted(_client.area.slug))
        jobs.add(view, [&view, &footing = *_client.footing] {
            view.make<LookdevCornerScript>().build([&footing](const Cell& cell) { return footing.standing_y(cell); });
        });
}

// What was made ready meanwhile, or still is. Else it is built beside the frames, unless the player would see that
// there is no ground.
GroundStart WorldScene::_floor_at_hand() {
    GroundStart start{.threaded = !_stands && _world->in_scene()};
    _awaits_floor = false;
    if (_client.area.ground_live) return start;
    FloorCache& floors = *_client.session.floors;
    const AreaGrid& grid = *_client.area.grid;
    start.floor = floors.mesh_for(grid);
    start.cells = floors.cells_for(grid);
    if (const auto island = start.floor ? nullptr : _client.travel->floor_for(grid)) {
        start.floor = island->floor;
        start.cells = island->cells;
    }
    start.awaiting = _awaits_floor = start.threaded && floors.building(grid);
    _keeps_floor &= !start.floor && !start.awaiting;
    return start;
}

void WorldScene::_take_awaited_floor() {
    FloorCache& floors = *_client.session.floors;
    const AreaGrid& grid = *_client.area.grid;
    floors.poll();
    if (floors.building(grid)) return;
    _awaits_floor = false;
    if (auto floor = floors.mesh_for(grid))
        _place.view->adopt_floor(std::move(floor), floors.cells_for(grid));
    else
        _place.view->build_floor_off_thread();
}

void WorldScene::_keep_floor() {
    const AreaGrid& grid = *_client.area.grid;
    if (!std::exchange(_keeps_floor, false) || _client.area.ground_live) return;
    _client.session.floors->store(
        grid, _place.view->floor_mesh(),
        FloorCache::digest_of(grid.width, grid.height, grid.layers, {grid.ground.begin(), grid.ground.end()}));
}

// A slow device gets a cheaper picture.
void WorldScene::_relieve(double seconds) {
    Scene* const scene = _world->scene();
    if (!_relief || !scene || !scene->draws) return;
    const bool was_to_come = _relief->will_spare_paint(), is_another = _relief->frame(seconds);
    if (_relief->will_spare_paint() && !was_to_come && scene->drawer()) warm_up_simple_paint(*scene->drawer());
    if (!is_another) return;
    scene->root().detail = _relief->detail();
    if (std::exchange(GroundLook::simple, _relief->spares_paint()) != GroundLook::simple && _place.view)
        _place.view->repaint();
    if (std::exchange(GroundLook::sparse, _relief->spares_pixels()) != GroundLook::sparse && _place.view)
        _place.view->regrow();
}

bool WorldScene::may_stand() const {
    if (!_place.view) return false;
    const AreaView& view = *_place.view;
    // Else trees would stand in the air where their ground is still being drawn.
    const bool opens = _client.opening->hides_world();
    const std::int64_t longest_ms = opens ? LONGEST_IN_OPENING_MS : LONGEST_MS;
    const bool is_whole = _client.arrival->jobs.empty() && (view.settled() || !_world->in_scene());
    if (is_whole || Clock::now_ms() - _began_ms < longest_ms) return is_whole && view.ground_ready();
    // Nobody comes down on a few cells in the void.
    const Travel& travel = *_client.travel;
    const bool comes_down = opens || travel.awaits_arrival();
    return travel.has_ground_there() || (comes_down ? view.ground_whole() : view.ground_ready());
}

void WorldScene::frame(double seconds) {
    if (_stands) return _relieve(seconds);
    if (_awaits_floor && _place.view) _take_awaited_floor();
    if (_client.travel->still_shows_last() || !may_stand()) return;
    _keep_floor();
    if (_client.opening->hides_world()) return;
    _place.root->set_visible(true);
    _stands = true;
    _client.travel->arrive(std::exchange(_left, {}));
    _client.sky->show_place();
    _client.controls->viewpoint.recentre();
}

void WorldScene::cover_changed() {
    if (_place.growth) _place.growth->renew();
}

CellSet WorldScene::_covered() const {
    CellSet covered;
    const auto cover = [&covered](const std::vector<Cell>& cells) { covered.insert(cells.begin(), cells.end()); };
    for (const auto& [id, entity] : _client.entities->all)
        if (entity.is_thing()) cover(entity.cells());
    for (const auto& [at, house] : _client.houses->all)
        if (house.is_owned()) cover(HouseRules::site_cells(at));
    return covered;
}

void WorldScene::_reseat_bodies(const CellRect& changed) {
    for (const auto& child : _place.entities->children())
        if (auto* const node = dynamic_cast<EntityNode*>(child.get())) {
            const Cell cell = Units::cell_of(node->position());
            if (!changed.holds(cell)) continue;
            node->set_height(_client.footing->height_for(*node, Kinds::row(node->kind), cell));
        }
}
