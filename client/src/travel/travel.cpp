#include "client/travel/travel.h"

#include <algorithm>
#include <utility>

#include "client/area/arrival.h"
#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/chase_camera.h"
#include "client/control/controls.h"
#include "client/hidden_by.h"
#include "client/opening/opening.h"
#include "client/session/account_session.h"
#include "client/sky/sky_look.h"
#include "client/things/knocking.h"
#include "client/things/own_land.h"
#include "client/world_names.h"
#include "core/clock.h"
#include "core/numbers.h"
#include "scene/particles.h"

namespace {

constexpr std::int64_t REFUSED_MS = 1500;  // whoever is sent back from a door can walk away from it
constexpr double KEPT_SEC = 6;             // the last area, at the latest
constexpr double RISING_SEC = 0.4;         // of what stands there
constexpr float CAMERA_LIFT = 1.3f;
constexpr double CAMERA_HASTE = 11, CAMERA_TURNS_SEC = 0.3, CAMERA_RETURNS_SEC = 0.5;

glm::vec3 head_over(const glm::vec3& feet) { return feet + glm::vec3(0, FlightPath::HEAD_Y, 0); }

// What stands on a place's ground has come out of it so far.
void raise_things(Node3D& place, double share) {
    const glm::vec3 grown(1, std::max(Numbers::smooth_step(0, 1, share), 0.01), 1);
    for (const auto& part : place.children()) {
        auto* const bodies = dynamic_cast<Node3D*>(part.get());
        if (!part->offers<AreaView>()) {
            if (bodies) bodies->set_scale(grown);
            continue;
        }
        for (const auto& overlay : part->children())
            if (overlay->offers<AreaOverlay>()) dynamic_cast<Node3D&>(*overlay).set_scale(grown);
    }
}

}  // namespace

Travel::Travel(ClientMain& client)
    : _client(client),
      _islands(client.scene->world().make<NeighbourIslands>(*client.session.islands)),
      _roads(client.scene->world().make<FireflyRoads>()),
      _ball(client.scene->world().make<LightBall>()),
      _flash(client.scene->world().make<PortalFlash>()),
      _gathering(*_ball),
      _neighbours(client, *_islands) {
    client.body->moved.connect([this](Way) { _has_stepped = true; });
    client.game.stepped.connect([this](const Cell&) { _has_stepped = true; });
    client.body->checks.set(MoveChecks::TRAVEL, [this](const MoveRules::Move&) { return holds_body(); });
    client.sky->atmosphere().look_changed.connect(
        _life, [this](const HourFrame& look, bool) { _roads->set_glow(static_cast<float>(look.roads.value_or(1))); });
}

// --- At the door ---

bool Travel::holds_body() const { return _gathering.holds_body() || _flight.is_flying() || _flash->awaits_arrival(); }

std::optional<WayOut> Travel::_way_out_at(const Cell& cell) const {
    if (const Portal* const portal = _client.area.grid->get_portal(cell))
        return WayOut{portal->dest_name, portal->dest_interior, portal->dest_special == "home_area", portal->arrival};
    const Value door = _client.own_land->land_portal_door_at(cell);
    return door.is_null() ? std::nullopt : std::optional(WayOut{.name = text_of(door, "destName")});
}

bool Travel::has_door_near(const Cell& cell, int reach) const {
    for (int y = -reach; y <= reach; ++y)
        for (int x = -reach; x <= reach; ++x)
            if (is_door({cell.x + x, cell.y + y, cell.layer})) return true;
    return false;
}

bool Travel::_is_hop(const WayOut& way) const { return !way.is_room && !_client.area.is_interior; }

// The body goes into the light as soon as it has stepped on a door, and comes back out when it isn't on one after all.
void Travel::_tend_door() {
    const bool has_stepped = std::exchange(_has_stepped, false);
    PersonNode* const body = _client.body->node();
    if (!body || (!has_stepped && !_gathering.holds_body())) return;
    const Cell& cell = _client.body->record.grid_position;
    const std::optional<WayOut> way = _client.me.is_dead ? std::nullopt : _way_out_at(cell);
    const bool is_on_hop = way && _is_hop(*way);
    if (_gathering.holds_body()) {
        if (is_on_hop) return;
        _gathering.give_back();
        _client.log("CLIENT_EVENT type=portal_ungather");
    } else if (is_on_hop && !_flight.is_flying() && body->visible() && Clock::now_ms() >= _refused_until_ms) {
        _client.controls->approach.give_up();
        _gathering.gather(*body);
        _client.log("CLIENT_EVENT type=portal_gather x=%d y=%d", cell.x, cell.y);
    }
}

void Travel::passage_refused() {
    _refused_until_ms = Clock::now_ms() + REFUSED_MS;
    if (_gathering.holds_body()) _client.log("CLIENT_EVENT type=portal_ungather");
    _gathering.give_back();
    if (!_flight.is_flying() && !_flash->awaits_arrival()) return;
    _flight.turn_back(_client.footing->place_of(_client.me.cell));
    _flash->open_again();
    _client.log("CLIENT_EVENT type=portal_flight_cancelled");
}

// --- The way ---

void Travel::passage_begun(const Passage& passage) {
    _let_go_of_last();
    if (passage.after_death) return _gathering.drop();
    const Cell& door = _client.me.cell;
    const glm::vec3 feet = _client.footing->place_of(door);
    const std::string house = _client.knocking->take_entered_name();
    WayOut way = house.empty() ? _way_out_at(door).value_or(WayOut()) : WayOut{.name = house, .is_room = true};
    way.is_room |= passage.into_a_room;
    _last = {.place = {}, .name = _client.area.name};
    if (_is_hop(way)) return _fly(feet, way);
    if (_flight.is_flying()) _end_flight();
    _gathering.take_off();  // the ball is seen until the white covers it
    _flash->begin(way.is_room ? PortalFlash::Way::IN : PortalFlash::Way::OUT, head_over(feet));
    _client.log("CLIENT_EVENT type=portal_flight_begin dest=%s island= exact=false flash=%d", way.name,
                way.is_room ? 1 : 2);
}

void Travel::_fly(const glm::vec3& feet, const WayOut& way) {
    _flash->end();
    PersonNode* const body = _client.body->node();
    if (!_gathering.take_off()) {
        _ball->show(head_over(feet));
        if (body) body->set_hidden(HiddenBy::FLIGHT, true);
    }
    _flight.begin(_ball->at(), _islands->aim_from(feet, way));
    _looked_at = feet + ChaseCamera::focus_lift(_client.controls->view.zoom());
    _client.controls->viewpoint.take(Viewpoint::FLIGHT, _life, [this] { return _pose(); });
    _islands->set_paused(true);
    flying_changed(true);
    const FlightAim& aim = _flight.aim();
    _client.log("CLIENT_EVENT type=portal_flight_begin dest=%s island=%s exact=%s flash=0", way.name, aim.island,
                aim.is_exact);
}

CameraPose Travel::_pose() const {
    const auto turned = static_cast<float>(Numbers::smooth_step(0, CAMERA_TURNS_SEC, _flight.elapsed()));
    CameraPose pose;
    pose.focus = glm::mix(_looked_at, _ball->at(), turned);
    pose.place = _ball->at() + _client.controls->view.offset() * CAMERA_LIFT;
    pose.haste = CAMERA_HASTE;
    return pose;
}

void Travel::_fly_on(double seconds) {
    _flight.step(seconds);
    if (!_flight.is_flying()) return _end_flight();
    if (_flight.state() == PortalFlight::State::BURST)
        return _ball->show_burst(static_cast<float>(_flight.burst_share()));
    _ball->fly_to(_flight.ball());
    _roads->light_up(_flight.ball());
    if (_flight.is_circling() == _ball->beats()) return;
    _flight.is_circling() ? _ball->beat() : _ball->end_beat();
}

void Travel::_end_flight() {
    _flight.end();
    _ball->hide();
    _roads->light_up(std::nullopt);
    _islands->set_paused(false);
    _client.controls->viewpoint.give_back(Viewpoint::FLIGHT, CAMERA_RETURNS_SEC);
    flying_changed(false);
}

void Travel::passage_abandoned() {
    _gathering.drop();
    if (_flash->is_under_way()) _ball->hide();
    _flash->end();
    _let_go_of_last();
    if (!_flight.is_flying()) return;
    _end_flight();
    _client.controls->viewpoint.give_back(Viewpoint::FLIGHT);
}

// --- The next area ---

bool Travel::has_ground_there() const { return _flight.awaits_arrival() && _islands->stands(_flight.aim().island); }

std::shared_ptr<const BuiltIsland> Travel::floor_for(const AreaGrid& grid) const {
    return _flight.awaits_arrival() ? _islands->built_for(_flight.aim().island, grid) : nullptr;
}

void Travel::arrive(Handle<Node3D> last) {
    if (_flight.awaits_arrival()) return _land(last);
    if (last) _remains.take(*last);
    _flash->open(head_over(_client.footing->place_of(_client.me.cell)));
    if (_seen_from == _client.arrival->area_id_shown()) return;
    _islands->clear();
    _roads->clear();
}

// The new area stands at the world's origin, and the island that it takes the place of somewhere else: all that was
// there before moves over, and nobody sees it.
void Travel::_land(const Handle<Node3D>& last) {
    const FlightAim& aim = _flight.aim();
    const std::string island = aim.island;
    const glm::vec3 feet = _client.footing->place_of(_client.me.cell);
    const glm::vec3 below_sky = feet + glm::vec3(0, FlightPath::SKY_HEIGHT / 2, 0);
    const glm::vec3 by = island.empty() ? below_sky - _flight.ball() : -aim.origin;
    Camera& camera = _client.scene->camera();
    camera.set_position(camera.position() + by);
    _looked_at += by;
    _flight.shift(by);
    _ball->shift(by);
    _islands->shift(by);
    _roads->shift(by);
    if (last) {
        last->set_position(last->position() + by);
        last->walk([&by](Node& node) {
            if (auto* const smoke = dynamic_cast<Particles*>(&node)) smoke->carry(by);
            if (WorldNames::is_name(node))
                node.set_hidden(HiddenBy::FLIGHT, true);  // they shine through the new ground
            return true;
        });
        last->set_frozen(true);
        _last.place = last;
    }
    _risen = 0;
    if (_client.scene->view()->ground_whole())
        _islands->drop(island);
    else
        _stand_in = island;
    _client.scene->view()->set_hidden(HiddenBy::FLIGHT, !_stand_in.empty());
    _flight.arrive_at(feet);
    _client.log("CLIENT_EVENT type=portal_flight_swap island=%s shift=%.1f,%.1f,%.1f", island, by.x, by.y, by.z);
}

void Travel::_show_ground() {
    _client.scene->view()->set_hidden(HiddenBy::FLIGHT, false);
    _islands->drop(std::exchange(_stand_in, {}));
}

void Travel::area_forgotten() {
    if (!_stand_in.empty()) _show_ground();
}

// The new area's things rise once it is there. Those of the last one sink back before its island takes its place.
void Travel::_tend_places(double seconds) {
    if (AreaView* const here = _risen < 1 ? _client.scene->view() : nullptr) {
        _risen = std::min(_risen + seconds / RISING_SEC, 1.0);
        raise_things(dynamic_cast<Node3D&>(*here->parent()), _risen);
    }
    if (!_last.place) return;
    _last.seconds += seconds;
    if (_last.seconds < KEPT_SEC && !_islands->stands(_last.name)) return;
    _last.left -= seconds / RISING_SEC;
    raise_things(*_last.place, _last.left);
    if (_last.left <= 0) _let_go_of_last();
}

void Travel::_let_go_of_last() {
    if (!_last.place) return;
    _remains.take(*_last.place);
    _islands->let_go(_last.name);
}

// --- What lies around it ---

// The islands also stand ready while nothing of the world is shown yet.
void Travel::_look_around() {
    const bool may_come = _client.scene->shows_area() || _client.opening->hides_world();
    if (!_neighbours.news || _flight.is_flying() || !_stand_in.empty() || !may_come) return;
    const Neighbours::Sight sight = *std::exchange(_neighbours.news, std::nullopt);
    _seen_from = sight.area_id;
    if (sight.map) {
        const AreaGrid& grid = *_client.area.grid;
        _islands->lay_out({{grid.width, grid.height}, *sight.map}, sight.all);
        if (_last.place) _islands->hold_at(_last.name, _last.place->position());
        lay_roads();
    } else {
        _islands->clear();
        _roads->clear();
    }
    _client.log("CLIENT_EVENT type=islands area=%s islands=%d dots=%d", sight.area_id, sight.all.size(),
                _roads->dot_count());
}

void Travel::hide_surroundings(std::uint32_t why, bool on) const {
    _islands->set_hidden(why, on);
    _roads->set_hidden(why, on);
}

void Travel::lay_roads() {
    if (_client.area.is_interior || _seen_from != _client.arrival->area_id_shown()) return _roads->clear();
    std::vector<FireflyRoads::Door> doors;
    for (const auto& [cell, portal] : _client.area.grid->portals)
        if (const auto way = _way_out_at(cell)) doors.push_back({_client.footing->place_of(cell), *way});
    _roads->lay(doors, *_islands);
}

// --- Every frame ---

void Travel::frame(double seconds) {
    _tend_door();
    _gathering.step(seconds);
    if (_flight.is_flying()) _fly_on(seconds);
    _flash->step(seconds, _client.scene->camera());
    if (_flash->is_closed() && !_gathering.holds_body()) _ball->hide();
    if (PersonNode* const body = _client.body->node())
        body->set_hidden(HiddenBy::FLIGHT, _gathering.is_gathered() || _is_in_air());
    if (!_stand_in.empty() && _client.scene->view()->ground_whole()) _show_ground();
    _tend_places(seconds);
    _remains.frame();
    _look_around();
}
