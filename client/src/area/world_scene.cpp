#include "client/area/world_scene.h"

#include <algorithm>

#include "client/area/arrival.h"
#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/ground/ground_look.h"
#include "client/ground/walls.h"
#include "client/units.h"
#include "client/world_look.h"
#include "client/world_names.h"
#include "core/deferred.h"
#include "scene/scene.h"

namespace {

bool has_lava(const AreaGrid& grid) {
    bool looked_at[65] = {};
    return std::any_of(grid.ground.begin(), grid.ground.end(), [&](std::uint8_t kw) {
        return !std::exchange(looked_at[kw], true) && GroundTypes::is_lava(kw);
    });
}

}  // namespace

WorldScene::WorldScene(ClientMain& client) : _client(client), _unseen(std::make_unique<Node3D>("WorldRoot")) {
    Node3D& world = *_unseen;
    _world = world;
    WorldLook::add_sun(world);
    _camera = &WorldLook::add_camera(world);
    _entities = &world.make<Node3D>("EntitiesRoot");
}

WorldScene::~WorldScene() {
    if (!_unseen && _world) _world->free_now();
}

void WorldScene::show_in(View& view) {
    WorldLook::surround(view);
    view.add(std::move(_unseen));
    view.set_camera(*_camera);
    if (SceneDrawer* const drawer = view.scene() ? view.scene()->drawer() : nullptr) GroundLook::warm_up(*drawer);
}

bool WorldScene::hurt_shows_here() const {
    return RegionRules::has_rule(_client.area.rules, "harm") || has_lava(*_client.area.grid);
}

void WorldScene::show_names(bool on) {
    _names_shown = on;
    WorldNames::show_on(_camera, on);
}

// At the end of the frame, when all that came with the area is known.
void WorldScene::rebuild() {
    Deferred::call(_life, [this] {
        _build_view();
        _client.controls->view.recentre();
    });
}

void WorldScene::_build_view() {
    if (_view) _view->free_later();
    const std::shared_ptr<AreaGrid>& grid = _client.area.grid;
    AreaView& view = _world->make<AreaView>();
    view.enclosure = _client.area.enclosure;
    view.ground_live = _client.area.ground_live;
    view.arrival_cell = _client.me.cell;
    view.make<Walls>(grid);
    _portals = view.make<Portals>(grid);
    view.begin(grid, {});
    view.ground_redrawn.connect(_life, [this](const CellRect& changed) { _reseat_bodies(changed); });
    _view = view;

    ArrivalQueue& jobs = _client.arrival->jobs;
    for (auto& stage : view.deferred_stages()) jobs.add(view, std::move(stage));
    jobs.add(view, [this] { _resnap_bodies(); });
}

// Those that came before the ground stand on it now.
void WorldScene::_resnap_bodies() {
    for (const auto& child : _entities->children())
        if (auto* const node = dynamic_cast<EntityNode*>(child.get())) {
            const Cell cell = Units::cell_of(node->position());
            node->snap_to_cell(cell, _client.footing->standing_y(cell));
        }
}

void WorldScene::_reseat_bodies(const CellRect& changed) {
    for (const auto& child : _entities->children())
        if (auto* const node = dynamic_cast<EntityNode*>(child.get())) {
            const Cell cell = Units::cell_of(node->position());
            if (changed.holds(cell)) node->set_height(_client.footing->standing_y(cell));
        }
}
