/*
 * Puts samples of ground, scenery, fire, spells and two bodies into a small view of its own, so
 * that what it takes to draw them is built ahead. on_enter() notes the time and asks for the sky
 * picture; on_step() then runs one entry of STAGES at a time. After the last it waits for the area
 * to settle and for pictures to be drawn, and _finish() keeps the player's body, drops the view
 * and reports the milliseconds. The stages share _view, _area and _grid, which the first two set
 * up.
 */
#include "client/stage/material_warmup.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "client/area/portals.h"
#include "client/bodies/entity_models.h"
#include "client/control/seen_through.h"
#include "client/effects/flames.h"
#include "client/ground/area_view.h"
#include "client/ground/walls.h"
#include "client/homes/houses_view.h"
#include "client/models/great_door.h"
#include "client/models/models.h"
#include "client/models/stand_in.h"
#include "client/session/device_choices.h"
#include "client/sky/atmosphere.h"
#include "client/sky/sky_painted.h"
#include "client/spells/spell_effects.h"
#include "client/travel/light_ball.h"
#include "client/world_look.h"
#include "core/clock.h"
#include "core/json.h"
#include "rules/world/ground_types.h"

namespace {

constexpr int WIDTH = 18, HEIGHT = 12;  // of the ground, in cells
constexpr glm::vec3 MIDDLE((WIDTH - 1) / 2.0f, 0, (HEIGHT - 1) / 2.0f);
constexpr int FINDS_A_ROW = 16;
constexpr const char *OWN = "warm-self", *ANOTHER = "warm-other";

}  // namespace

// The order counts. _show_world sets _view and _grid, _show_floor sets _area and starts the body
// sets, and _show_own_body sets _own, which _finish() takes out. A stage can't move ahead of one
// whose field it uses.
const std::array<void (MaterialWarmup::*)(), 12> MaterialWarmup::STAGES = {
    &MaterialWarmup::_show_world,   &MaterialWarmup::_show_floor,    &MaterialWarmup::_show_landforms,
    &MaterialWarmup::_show_hour,    &MaterialWarmup::_show_finds,    &MaterialWarmup::_show_scenery,
    &MaterialWarmup::_show_thinned, &MaterialWarmup::_show_fire,     &MaterialWarmup::_show_ball,
    &MaterialWarmup::_show_spells,  &MaterialWarmup::_show_own_body, &MaterialWarmup::_show_another,
};

MaterialWarmup::MaterialWarmup(Player player) : Node("MaterialWarmup"), _player(std::move(player)) {
    set_stepping(true);
}

MaterialWarmup::~MaterialWarmup() = default;

void MaterialWarmup::on_enter() {
    _began_us = Clock::now_us();
    const std::string sky = SkyPref::look();
    if (SkyPainted::has(sky))
        SkyPainted::request(*this, sky, [this](std::shared_ptr<Texture> picture) { _sky = std::move(picture); });
}

void MaterialWarmup::on_step(double /*seconds*/) {
    if (Models::are_being_made()) return;  // beside the frames: nobody else need make them
    if (_stage < STAGES.size()) {
        // The entries tell whether their body set is ready. Stages before the own body go on
        // meanwhile; from there on both sets are there, so _show_another needs no wait of its own.
        const bool bodies_come =
            std::any_of(_bodies.begin(), _bodies.end(), [](const auto& ready) { return !ready(); });
        if (bodies_come && STAGES[_stage] == &MaterialWarmup::_show_own_body) return;
        return (this->*STAGES[_stage++])();
    }
    // The tests stop at the first that holds, so _settles counts down only on steps with a settled
    // area and a drawn picture. Were it 3, two such steps would return and the third would finish.
    if (!_area->settled() || !_was_drawn() || --_settles > 0) return;
    _finish();
}

// Since it was asked last, and with all that is there.
bool MaterialWarmup::_was_drawn() {
    // The exchange stands first, so the count is remembered on each call. Without a drawer, or in
    // a scene that doesn't draw, the answer is yes, or the wait might have no end.
    const int pictures = _view->drawn_count();
    return std::exchange(_pictures, pictures) != pictures || !scene()->drawer() || !scene()->draws;
}

void MaterialWarmup::_finish() {
    set_stepping(false);
    // The body is a child of the view, so it has to come out before the view is let go.
    _kept = take_out(*_own);
    _view->free_later();
    _done = true;
    // Last, with _kept and _done already set. Microseconds become milliseconds: 2500000 is told as
    // 2500.
    finished(static_cast<double>(Clock::now_us() - _began_us) / 1000);
}

void MaterialWarmup::release_body() {
    _kept.reset();
    _sky.reset();
}

// --- The stages ---

void MaterialWarmup::_show_world() {
    constexpr int PIXELS_ACROSS = 64, PIXELS_DOWN = 36;
    _view = make<View>("warmup", PIXELS_ACROSS, PIXELS_DOWN);
    _view->marks.set("patient", true);  // browsers build shaders beside the frames, until somebody asks for one
    WorldLook::surround(*_view);
    WorldLook::add_sun(*_view);
    Camera& camera = WorldLook::add_camera(*_view);
    camera.set_position(MIDDLE + glm::vec3(0, 13, 9));
    camera.look_at(MIDDLE);
    _grid = warm_grid();
}

void MaterialWarmup::_show_floor() {
    _area = _view->make<AreaView>();
    _area->make<Walls>(_grid);
    _area->make<Portals>(_grid);
    _area->begin(_grid);
    // Asked for this early so that the sets can load during the stages in between. An empty answer
    // is not stored, since on_step() calls each entry.
    for (const char* const id : {OWN, ANOTHER})
        if (auto ready = EntityModels::prepare_body_set(EntityModels::rigged_set_for(_look_of(id)), *_area))
            _bodies.push_back(std::move(ready));
}

void MaterialWarmup::_show_landforms() {
    for (const auto& stage : _area->deferred_stages()) stage();
}

void MaterialWarmup::_show_hour() {
    constexpr double NIGHT = 7;  // for both lamps
    // Lives to the end of the stage, so setup(), pose() and set_place() all run within its
    // lifetime.
    const SkyBackdrop reads_its_pictures;
    Atmosphere& hour = _view->make<Atmosphere>();
    hour.setup(*_view, *_view->camera(), nullptr);
    hour.pose(Atmosphere::Pose{NIGHT, NIGHT});
    hour.set_place(_grid, "warm", &*_area);
}

void MaterialWarmup::_show_finds() {
    // Elements without a model leave a gap. Number 1 stands at x 2, z 1, number 16 at x 1, z 2 and
    // number 64 at x 1, z 5, all on the ground.
    for (int kw = 1; kw <= 64; ++kw)
        if (auto model = Models::of_element(kw))
            _view->add(std::move(model)).set_position({1 + kw % FINDS_A_ROW, 0.5f, 1 + kw / FINDS_A_ROW});
}

// A site, a house whose owner is away and one with lit windows, and a thing in each paint.
void MaterialWarmup::_show_scenery() {
    HouseRules::Houses houses;
    for (const char* owner : {"null", R"({"online": false})", R"({"online": true, "name": "Somebody"})"}) {
        // The size is read before the house is added, which puts the three sites at x 0, 4 and 8.
        const Cell site(4 * static_cast<int>(houses.size()), 3);
        houses.set(site, {site, *Json::read(owner)});
    }
    HousesView& street = _area->make<HousesView>(_grid, houses);
    street.build();
    street.set_glow(1, true);
    float x = 1;
    // x grows before it is used, so the eight things stand from 2.5 to 13.
    for (const char* kind : {"moon-well", "heart-leaf-bush", "rug-ruby-medallion", "frogspawn", "lightning-tower",
                             "bazaar-tent", "workshop-hut", "oba-bench"})
        _view->add(StandIn::model_or_stand_in(kind)).set_position({x += 1.5f, 1, 8});
}

// What the player can stand behind.
void MaterialWarmup::_show_thinned() {
    Node3D& all = _view->make<Node3D>();
    all.make<GreatDoor>(PortalNode::Look()).set_position(MIDDLE);
    for (const char* kind : {"large-tree", "lightning-tower", "bazaar-tent"})
        all.add(StandIn::model_or_stand_in(kind)).set_position(MIDDLE);
    SeenThrough::set_density(all, 0.5f);
}

void MaterialWarmup::_show_fire() { _view->add(looping_flames()).set_position(MIDDLE); }

void MaterialWarmup::_show_ball() {
    LightBall& ball = _view->make<LightBall>();
    ball.show(MIDDLE);
    ball.beat();
}

void MaterialWarmup::_show_spells() { SpellEffects::show_all(*_view, MIDDLE + glm::vec3(0, 1, 0)); }

void MaterialWarmup::_show_own_body() { _own = _add_body(OWN, MIDDLE + glm::vec3(-1, 0, 1)); }
void MaterialWarmup::_show_another() { _add_body(ANOTHER, MIDDLE + glm::vec3(1, 0, 1)); }

// Both the early loading in _show_floor() and _add_body() go through here, so a set is prepared
// from the same look its body is later made from.
EntityLook MaterialWarmup::_look_of(const std::string& id) const {
    EntityLook look;
    look.id = id;
    look.is_local = id == OWN;
    look.seed = look.is_local ? _player.seed : id;
    look.display_name = look.is_local ? _player.display_name : "Someone";
    if (look.is_local) look.appearance = _player.appearance;
    return look;
}

EntityNode& MaterialWarmup::_add_body(const std::string& id, const glm::vec3& at) {
    EntityNode& body = _view->add(EntityModels::make(_look_of(id)));
    body.snap_to_cell({static_cast<int>(at.x), static_cast<int>(at.z)});
    return body;
}

std::shared_ptr<AreaGrid> MaterialWarmup::warm_grid() {
    constexpr int GRASS = 2, A_ROW = 8, VOLCANO_X = 10, VOLCANO_Y = 2, VOLCANO_SIDE = 5;
    int volcano = GRASS;
    // Counts down, so the lowest volcanic number is the one that stays; without one it remains
    // grass.
    for (int kw = 64; kw > 0; --kw)
        if (GroundTypes::is_volcano(kw)) volcano = kw;
    std::vector<int> ground(static_cast<std::size_t>(WIDTH * HEIGHT), GRASS);
    const auto lay = [&](int x, int y, int kw) { ground[static_cast<std::size_t>(y * WIDTH + x)] = kw; };
    // Eight to a row in the corner: 9 lies at (0, 1) and 64 at (7, 7). The volcano covers (10, 2)
    // to (14, 6) and so overwrites none of them.
    for (int kw = 1; kw <= 64; ++kw) lay((kw - 1) % A_ROW, (kw - 1) / A_ROW, kw);
    for (int i = 0; i < VOLCANO_SIDE * VOLCANO_SIDE; ++i)
        lay(VOLCANO_X + i % VOLCANO_SIDE, VOLCANO_Y + i / VOLCANO_SIDE, volcano);
    const auto grid = std::make_shared<AreaGrid>(AreaGrid::build_for_area(WIDTH, HEIGHT));
    grid->apply_ground(ground);
    grid->apply_portal_list(Value::array({Value::object({{"x", 9}, {"y", 6}, {"name", "Warm"}})}));
    return grid;
}
